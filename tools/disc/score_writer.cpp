/*
 * Turns a score, a text of words between blanks, into a MIDI file with a single track, and lists
 * the programs that a MIDI file selects. Words are read one by one and change the state of the
 * current part or append events at absolute ticks. Each part starts again at tick 0, so the events
 * of all parts lie in one list out of order until the end, when they are sorted and written with
 * the delay before each. A repeat moves the reading position back rather than copying events.
 * UsedPrograms walks through a finished file on its own.
 */
#include "disc/score_writer.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <vector>

#include "disc/source.h"

namespace {

constexpr int kTicks = 480;  // a beat
constexpr int kParts = 16;

struct MidiEvent {
    int time;
    std::vector<uint8_t> bytes;
};

class CScore {
public:
    explicit CScore(const std::filesystem::path& source) : file(source), text(ReadTextSource(source)) {}

    ByteVector Convert() {
        for (std::string word = Next(); !word.empty(); word = Next()) ReadWord(word);
        EndPart();
        return MakeFile();
    }

private:
    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }

    // Empty at the end of the text.
    std::string Next() {
        for (; position < text.size(); position++) {
            // A "#" begins a comment only at the start of a word, or "c#5" would lose its end.
            if (text[position] == '#' && (position == 0 || std::isspace(text[position - 1]))) {
                position = std::min(text.find('\n', position), text.size() - 1);
            }
            if (!std::isspace(text[position])) break;
            if (text[position] == '\n') line++;
        }
        const size_t start = position;
        while (position < text.size() && !std::isspace(text[position])) position++;
        return text.substr(start, position - start);
    }

    float ToNumber(std::string_view word) const {
        float number = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc() || end != word.data() + word.size()) Fail(std::string(word) + " isn't a number");
        return number;
    }
    int ToInteger(std::string_view word, int least, int most) const {
        const float number = ToNumber(word);
        if (number < least || number > most || number != std::floor(number)) {
            Fail(std::string(word) + " isn't one of " + std::to_string(least) + " to " + std::to_string(most));
        }
        return static_cast<int>(number);
    }
    int NextInteger(int least, int most) { return ToInteger(Next(), least, most); }

    void Add(int time, std::vector<uint8_t> bytes) { events.push_back({time, std::move(bytes)}); }
    void AddForPart(int time, int status, int first, int second) {
        Add(time, {static_cast<uint8_t>(status | part), static_cast<uint8_t>(first), static_cast<uint8_t>(second)});
    }

    void ReadWord(const std::string& word) {
        if (word == "tempo") {
            const int length = 60'000'000 / NextInteger(20, 300);  // of a beat in microseconds
            Add(time, {0xFF, 0x51, 3, static_cast<uint8_t>(length >> 16), static_cast<uint8_t>(length >> 8),
                       static_cast<uint8_t>(length)});
        } else if (word == "beats") {
            barTicks = NextInteger(1, 16) * kTicks;
        } else if (word == "part") {
            StartPart(NextInteger(0, 127));
        } else if (part < 0) {
            Fail(word + " stands before the first part");
        } else if (word == "volume") {
            AddForPart(time, 0xB0, 7, NextInteger(0, 127));
        } else if (word == "pan") {
            AddForPart(time, 0xB0, 10, NextInteger(0, 127));
        } else if (word == "loud") {
            velocity = NextInteger(1, 127);
        } else if (word == "held") {
            held = NextInteger(1, 100);
        } else if (word == "|") {
            if (time % barTicks != 0) Fail("the bar isn't full or overflows");
        } else if (word == "(") {
            if (repeatStart > 0) Fail("repeats don't stand in one another");
            // Behind the "(" and so at least 1, which leaves 0 free to say that nothing repeats.
            repeatStart = position;
            repeatLine = line;
            repeatsLeft = -1;
        } else if (word.starts_with(")")) {
            Repeat(ToInteger(word.substr(1), 1, 1000));
        } else {
            ReadNotes(word);
        }
    }

    void StartPart(int program) {
        EndPart();
        // The part is also the channel, the low four bits of a status byte, so 15 is the last one.
        if (++part == kParts) Fail("there are at most 16 parts");
        Add(0, {static_cast<uint8_t>(0xC0 | part), static_cast<uint8_t>(program)});
        // barTicks isn't among these: `beats` goes on for the parts that follow.
        octave = 4;
        length = kTicks;
        velocity = 100;
        held = 95;
    }

    void EndPart() {
        if (repeatStart > 0) {
            // The message should name the line of the "(", not the one where the part ends.
            line = repeatLine;
            Fail("this \"(\" isn't closed before its part ends");
        }
        // `time` is behind the full length of the last note, and so not before its key is let go.
        // The end event therefore never needs a negative delay.
        scoreEnd = std::max(scoreEnd, time);
        time = 0;
    }

    // `count` times in all.
    void Repeat(int count) {
        if (repeatStart == 0) Fail("nothing begins with \"(\" here");
        // With ")3" the first arrival sets 3 and counts down to 2, the second to 1, both going
        // back; the third reaches 0 and goes on. The notes are read again each time, with the
        // octave and length that the last round left.
        if (repeatsLeft < 0) repeatsLeft = count;
        if (--repeatsLeft <= 0) {
            repeatStart = 0;
            return;
        }
        position = repeatStart;
        line = repeatLine;
    }

    // "c#5+e5+g5:1.5": keys and for how many beats.
    void ReadNotes(const std::string& word) {
        const size_t colon = word.find(':');
        if (colon != word.npos) {
            const float beats = ToNumber(word.substr(colon + 1));
            if (beats <= 0 || beats > 1000) Fail(word + " must last longer than 0 and up to 1000 beats");
            // Stays for the words that follow. Rounding to ticks lets three notes of 0.333 beats,
            // 160 ticks each, fill a beat exactly.
            length = static_cast<int>(std::lround(beats * kTicks));
        }
        const std::string notes = word.substr(0, colon);
        // The keys of a chord start together. `start` may equal the size, so that an empty name
        // behind a last "+" is read and refused; "r" only lets time pass.
        for (size_t start = 0; notes != "r" && start <= notes.size();) {
            const size_t end = std::min(notes.find('+', start), notes.size());
            const int key = ReadKey(notes.substr(start, end - start));
            AddForPart(time, 0x90, key, velocity);
            AddForPart(time + length * held / 100, 0x80, key, 64);
            start = end + 1;
        }
        time += length;
    }

    // "c#5". Without a number it is in the octave of the note before.
    int ReadKey(std::string_view note) {
        static constexpr int kKeys[] = {9, 11, 0, 2, 4, 5, 7};  // a to g
        const std::string name(note);
        if (note.empty() || note[0] < 'a' || note[0] > 'g') Fail(name + " isn't a note");
        int key = kKeys[note[0] - 'a'];
        note.remove_prefix(1);
        if (note.starts_with('#')) key++;
        if (note.starts_with('b')) key--;
        if (note.starts_with('#') || note.starts_with('b')) note.remove_prefix(1);
        if (!note.empty()) octave = ToInteger(note, -1, 9);
        // Octave -1 begins at key 0: "c4" is 0 + 12 * 5 = 60.
        key += 12 * (octave + 1);
        if (key < 0 || key > 127) Fail("there is no note " + name);
        return key;
    }

    ByteVector MakeFile() {
        // Keys are let go before others are pressed.
        const auto order = [](const MidiEvent& event) { return 2 * event.time + ((event.bytes[0] & 0xF0) == 0x90); };
        std::ranges::stable_sort(events, {}, order);
        // Added after sorting, since it must come last even among events of the same time.
        events.push_back({scoreEnd, {0xFF, 0x2F, 0}});
        ByteVector track;
        const auto put = [](ByteVector& target, uint32_t value, int bytes) {
            while (bytes-- > 0) target.push_back(static_cast<std::byte>(value >> 8 * bytes));
        };
        int last = 0;
        for (const MidiEvent& event : events) {
            const int delay = event.time - last;
            // Seven bits a byte, highest first, with the top bit set on all but the last: 480
            // becomes 83 60. Once a higher group isn't 0, the shifted delay isn't either, so zero
            // groups in the middle are written too.
            for (int shift = 21; shift > 0; shift -= 7) {
                if (delay >> shift) track.push_back(static_cast<std::byte>(0x80 | (delay >> shift & 0x7F)));
            }
            track.push_back(static_cast<std::byte>(delay & 0x7F));
            for (const uint8_t byte : event.bytes) track.push_back(static_cast<std::byte>(byte));
            last = event.time;
        }
        ByteVector file = TextBytes("MThd");
        put(file, 6, 4);
        put(file, 0, 2);  // one track
        put(file, 1, 2);
        put(file, kTicks, 2);
        const ByteVector name = TextBytes("MTrk");
        file.insert(file.end(), name.begin(), name.end());
        put(file, static_cast<uint32_t>(track.size()), 4);
        file.insert(file.end(), track.begin(), track.end());
        return file;
    }

    std::filesystem::path file;
    std::string text;
    size_t position = 0;
    int line = 1;

    std::vector<MidiEvent> events;
    int barTicks = 4 * kTicks;
    int scoreEnd = 0;

    int part = -1;
    int time = 0;
    int octave = 4;
    int length = kTicks;
    int velocity = 100;
    int held = 95;  // percent of a note's length

    size_t repeatStart = 0;  // 0: nothing repeats
    int repeatLine = 0;
    int repeatsLeft = 0;
};

}  // namespace

ByteVector ConvertScore(const std::filesystem::path& source) { return CScore(source).Convert(); }

// Reads a track's numbers of seven bits a byte.
static uint32_t TakeLength(const Reader& midi, size_t& at) {
    uint32_t length = 0;
    uint8_t byte;
    do {
        byte = midi.U8(at++);
        length = length << 7 | (byte & 0x7F);
    } while (byte & 0x80);
    return length;
}

std::set<int> UsedPrograms(ConstBytes file) {
    const Reader midi(file);
    std::set<int> programs;
    size_t chunk = 0;
    const auto size = [&] {
        return size_t{8} +
               (midi.U8(chunk + 4) << 24 | midi.U8(chunk + 5) << 16 | midi.U8(chunk + 6) << 8 | midi.U8(chunk + 7));
    };
    for (; midi.Has(chunk, 8); chunk += size()) {
        if (midi.Text(chunk, 4) != "MTrk") continue;
        const size_t end = std::min(chunk + size(), midi.Size());
        uint8_t status = 0;
        for (size_t at = chunk + 8; at < end;) {
            TakeLength(midi, at);  // time
            // A byte below 0x80 here is already data: the event shares the status of the one
            // before it.
            if (midi.U8(at) & 0x80) status = midi.U8(at++);
            const int kind = status & 0xF0;
            if (kind == 0xF0) {
                // A meta event has a byte for its kind before its length.
                if (status == 0xFF) at++;
                const uint32_t length = TakeLength(midi, at);
                at += length;
            } else {
                if (kind == 0xC0) programs.insert(midi.U8(at));
                at += kind == 0xC0 || kind == 0xD0 ? 1 : 2;
            }
        }
    }
    return programs;
}
