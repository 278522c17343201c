/*
 * Turns written messages, from a text file or handed over one by one, into a binary file of 16-bit
 * codes. ReadMessages() goes through a file line by line, follows its includes and feeds one
 * MessageWriter, which collects the codes of each message and lays out table and texts in Take().
 * Begin() must come before any line, since lines go to the message begun last, and Take() comes
 * once, at the end, because it closes that message. What can't be written throws; lines that
 * exceed the window's room are only noted, and only if a room is set.
 */
#include "disc/message_writer.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <optional>
#include <set>

#include "disc/message_letters.h"
#include "disc/notes.h"
#include "disc/source.h"
#include "script/formats.h"
#include "thing_facts.h"

using namespace MessageFile;
namespace fs = std::filesystem;

namespace {

constexpr size_t kMostCodes = 699;  // what a window shows of a message, without its end

// What a message has room for: in a balloon, unless a file says otherwise.
struct Room {
    int lines = 4;
    int letters = 40;
};

// Refers to the path without copying it, so the path has to outlive the place.
struct Place {
    const fs::path& file;
    int line;

    [[noreturn]] void Fail(const std::string& what) const { throw SourceError(file, line, what); }
    void Doubt(const std::string& what, const Room& room) const {
        Note(file, line,
             what + ", and the window has room for " + std::to_string(room.lines) + " of " +
                 std::to_string(room.letters) + " letters: [window LINES LETTERS] says otherwise");
    }
};

// {NAME} and {NAME NUMBER}. The number is added to the code, or with `down` taken off.
struct Tag {
    std::string_view name;
    int code;
    int numbers = 0;  // how many there are; 0: the tag has none
    bool down = false;
};
// PutTag() handles slot and width before it searches here, so entries with these names would never
// be reached. With `down`, {number 2} becomes kTextInSlot3 - 1 - 2.
constexpr Tag kTags[] = {
    {"plain", kColour},
    {"white", kColour + 1},
    {"yellow", kColour + 2},
    {"cyan", kColour + 3},
    {"green", kColour + 4},
    {"dark", kColour + 5},
    {"gold", kColour + 6},
    {"grey", kColour + 7},
    {"violet", kColour + 16},
    {"alarm", kLastColour},
    {"name", kName, 6},
    {"text", kText, kTextInLastSlot - kText},
    {"number", kTextInSlot3 - 1, 8, true},
    {"value", kValue},
    {"wait", kPause, 256},
    {"move", kMove, 256},
    {"spaces", kSpaceWidth, 256},
    {"bumps", kShape + kBumps},
    {"spikes", kShape + kSpikes},
    {"thought", kShape + kThought},
    {"shout", kShape + kShout},
};

// Tells which codes AddLine() counts against the width of a line. The ranges rest on the order of
// the codes: one added between kShape and kMove, for instance, counts as taking no room.
bool TakesRoom(uint16_t code) {
    const bool changesState =
        (code >= kShape && code < kMove) || (code >= kColour && code < kGaiji) || (code >= kPause && code < kLineBreak);
    return !changesState;
}

// The next line, without what can't be seen at its end.
std::string_view TakeLine(std::string_view& text) {
    // The last line may lack its line break; both minimums then keep to the end of the text.
    const size_t end = std::min(text.find('\n'), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    // For a blank line the search gives npos, and npos + 1 is 0, so the result is empty.
    return line.substr(0, line.find_last_not_of(" \t\r") + 1);
}

class MessageWriter {
public:
    std::optional<Room> room;

    void Begin(int number, const Place& at) {
        if (number < 0 || number > INT16_MAX) at.Fail("a message has a number from 0 to 32767");
        // Included files share this writer, so a number can't come twice among them either.
        if (!numbers.insert(number).second) at.Fail("message " + std::to_string(number) + " is there already");
        // Closes the message before this one, so it must precede push_back().
        End();
        messages.push_back({number, {}});
        isPageEmpty = true;
        breaks = lines = 0;
        colour = kColour;
    }
    void AddLine(std::string_view line, const Place& at);
    // Right below the text, whatever blank lines have followed it.
    void AddBelow(std::string_view line, const Place& at) {
        // After three blank lines breaks is 4 and becomes 1; at the start of a page it stays 0.
        breaks = std::min(breaks, 1);
        AddLine(line, at);
    }
    ByteVector Take(const fs::path& file);
    const std::set<int>& Numbers() const { return numbers; }

private:
    struct Message {
        int number;
        std::vector<uint16_t> codes;
    };

    void Put(int code) { messages.back().codes.push_back(static_cast<uint16_t>(code)); }
    void PutTag(std::string_view tag, const Place& at);
    void PutPause(int code, const Place& at);
    void End();

    std::vector<Message> messages;
    std::set<int> numbers;
    bool isPageEmpty = true;
    int breaks = 0;  // line breaks before the next text: there are none at the start and the end of a page
    int lines = 0;   // above this one on its page
    int colour = kColour;
};

// A colour lasts until the end of its message.
void MessageWriter::End() {
    if (messages.empty()) return;
    // A {plain} at the end has already set this back, and nothing is added.
    if (colour != kColour) Put(kColour);
    Put(kEnd);
}

// Line breaks are owed first and written only when another line follows on the page. Text, a blank
// line and text again take breaks from 1 to 2, so two kLineBreak codes stand between them, while
// blank lines before --- or the end of the message leave nothing.
void MessageWriter::AddLine(std::string_view line, const Place& at) {
    constexpr std::string_view kChoice = "* ";

    std::vector<uint16_t>& codes = messages.back().codes;
    if (line.empty()) {
        if (!isPageEmpty) breaks++;
        return;
    }
    if (line == "---") {
        if (isPageEmpty) at.Fail("there is nothing on the page that ends here");
        Put(kPageBreak);
        isPageEmpty = true;
        breaks = lines = 0;
        return;
    }
    // Blank lines in between take up lines of the window too.
    lines += breaks;
    for (; breaks > 0; breaks--) Put(kLineBreak);
    const size_t start = codes.size();
    if (line.starts_with(kChoice)) {
        for (int i = 0; i < 3; i++) Put(kSpace);  // room for the cursor
        line.remove_prefix(kChoice.size());
    }
    while (!line.empty()) {
        if (line.front() == '{') {
            const size_t end = line.find('}');
            if (end == line.npos) at.Fail("a \"{\" has no \"}\"");
            PutTag(line.substr(1, end - 1), at);
            line.remove_prefix(end + 1);
            continue;
        }
        // Kept to quote all bytes of a character that has no code.
        const std::string_view rest = line;
        const uint16_t code = LetterCode(TakeCharacter(line));
        if (code == 0) {
            at.Fail("the game has no letter \"" + std::string(rest.substr(0, rest.size() - line.size())) + "\"");
        }
        Put(code);
    }
    // The limit is for the whole message with all its pages, not for this line.
    if (codes.size() > kMostCodes) at.Fail("the message is too long for a window");
    // A line of nothing but colours and the like isn't one.
    const auto letters = std::count_if(codes.begin() + static_cast<ptrdiff_t>(start), codes.end(), TakesRoom);
    // breaks stays 0, so the next line of text goes on in this same line.
    if (letters == 0) return;
    if (room && letters > room->letters) at.Doubt("a line of " + std::to_string(letters) + " letters", *room);
    // lines counts those above: with room for 4, the fifth line finds 4 here. The sixth finds 5
    // and doesn't repeat the note.
    if (room && lines == room->lines) at.Doubt("a page with more lines", *room);
    isPageEmpty = false;
    breaks = 1;
}

// Looks for a picture first, then for slot and width, which compute their codes in their own way,
// and last in kTags. Whatever is left over is an error.
void MessageWriter::PutTag(std::string_view text, const Place& at) {
    const std::string quoted = std::string("{").append(text) + "}";
    const size_t space = text.find(' ');
    const std::string_view name = text.substr(0, space);
    const std::string_view argument = space == text.npos ? "" : text.substr(space + 1);
    // Stays -1 without an argument, which range() refuses: {wait} alone fails.
    int number = -1;
    const auto result = std::from_chars(argument.data(), argument.data() + argument.size(), number);
    // The digits must reach the end of the argument, so 12x is no number.
    const bool isNumber = result.ec == std::errc() && result.ptr == argument.data() + argument.size();
    if (!argument.empty() && !isNumber) at.Fail(quoted + " needs a number behind its name");

    const auto pictures = MessagePictures();
    const auto picture = std::ranges::find(pictures, name);
    if (picture != pictures.end() && argument.empty())
        return Put(kGaiji + static_cast<int>(picture - pictures.begin()));

    const auto range = [&](int numbers) {
        if (number < 0 || number >= numbers) {
            at.Fail("the number in " + quoted + " must be from 0 to " + std::to_string(numbers - 1));
        }
    };
    if (name == "slot") {
        range(10);
        // Codes run against the numbers, in two groups: slot 0 is kTextInSlot3 + 3 and slot 3 is
        // kTextInSlot3; slot 4 is kTextInLastSlot + 5 and slot 9 is kTextInLastSlot.
        return Put(number < 4 ? kTextInSlot3 + 3 - number : kTextInLastSlot + 9 - number);
    }
    if (name == "width") {
        range(4 * 256);
        // One code covers four widths: 100 to 103 all give kJustify + 25.
        return Put(kJustify + number / 4);
    }
    const auto* tag = std::ranges::find(kTags, name, &Tag::name);
    if (tag == std::end(kTags) || (tag->numbers == 0 && !argument.empty())) at.Fail("there is no " + quoted);
    if (tag->numbers == 0) {
        // Remembered for End(), which has to undo it.
        if (tag->code >= kColour && tag->code <= kLastColour) colour = tag->code;
        return Put(tag->code);
    }
    range(tag->numbers);
    const int code = tag->code + (tag->down ? -number : number);
    if (tag->code == kPause) return PutPause(code, at);
    Put(code);
}

// The game waits on letters, not on what lies between them.
void MessageWriter::PutPause(int code, const Place& at) {
    // Steps back over spaces and line breaks and inserts the pause behind what comes before them.
    // A {wait 30} that begins the line after "Yes." thus lands behind the full stop, in front of
    // the line break.
    std::vector<uint16_t>& codes = messages.back().codes;
    size_t place = codes.size();
    while (place > 0 && (codes[place - 1] == kSpace || codes[place - 1] == kLineBreak)) place--;
    // A pause can't move to the page before, so one at the start of a page fails.
    if (place == 0 || codes[place - 1] == kPageBreak) at.Fail("there is no letter on this page to wait at");
    codes.insert(codes.begin() + static_cast<ptrdiff_t>(place), static_cast<uint16_t>(code));
}

// Writes a count, then one record for each message with its number and place, then the texts, all
// in the order in which the messages were begun.
ByteVector MessageWriter::Take(const fs::path& file) {
    End();
    const int count = static_cast<int>(messages.size());
    Writer out;
    out.Put(static_cast<int16_t>(count));
    out.Put(uint16_t{0});  // not read
    // The records are filled in later, as a text's place is known only once the texts before it
    // are written.
    out.Zeros(messages.size() * kRecordSize);
    for (size_t i = 0; i < messages.size(); i++) {
        // Counted in codes of two bytes, from the start of the texts: behind a message of 12
        // codes, the next place is 12 higher.
        const size_t place = (out.Size() - TextOffset(count, 0)) / 2;
        if (place > INT16_MAX) throw SourceError(file, "has too much text for one file");
        out.Set(kRecords + i * kRecordSize, static_cast<int16_t>(messages[i].number));
        out.Set(kRecords + i * kRecordSize + 2, static_cast<int16_t>(place));
        out.PutBytes(std::as_bytes(std::span(messages[i].codes)));
    }
    return out.Take();
}

// [NUMBER], and behind the number whatever helps people. What stands behind the bracket begins the text.
int ReadHeading(std::string_view& line, const Place& at) {
    int number = -1;
    const size_t end = line.find(']');
    const auto result = std::from_chars(line.data() + 1, line.data() + line.size(), number);
    // The search for the bracket is checked before *result.ptr is read: if there is a "]", the
    // digits can't have run to the end of the line.
    if (result.ec != std::errc() || end == line.npos || !std::strchr(" ]", *result.ptr)) {
        at.Fail("a message begins with its number: [100] or [100 the gardener's greeting]");
    }
    // Skips the spaces too; if nothing follows, the line becomes empty and the text begins below.
    line.remove_prefix(std::min(line.find_first_not_of(' ', end + 1), line.size()));
    return number;
}

// `things` holds for one file only, while the window's room lives in the writer: an included file
// inherits it, and a change made there lasts after the include.
void ReadMessages(MessageWriter& writer, const fs::path& source, int depth) {
    static constexpr std::string_view kInclude = "[include ", kWindow = "[window ", kThings = "[things ";
    const std::string contents = ReadTextSource(source);
    std::string_view text = contents;
    bool hasMessage = false;
    int things = -1, thing = 0;  // messages from there on explain things; the one that this message does
    const auto addFacts = [&](const Place& at) {
        // Each line with a bracket but a heading clears hasMessage once the facts are added, so
        // they can't be added twice.
        if (!hasMessage || things < 0) return;
        for (const std::string& fact : FactsOf(thing)) writer.AddBelow(fact, at);
    };
    for (int number = 1; !text.empty(); number++) {
        const Place at{source, number};
        std::string_view line = TakeLine(text);
        if (line.starts_with('#')) continue;
        // The facts belong to the message above, so they must be added before Begin() or an
        // include starts another.
        if (line.starts_with('[')) addFacts(at);
        if (line.starts_with(kInclude) && line.ends_with(']')) {
            // A file that includes itself would otherwise go on without end. The first file has
            // depth 0, so nine may be open at once.
            if (depth == 8) at.Fail("files include each other");
            const std::string_view file = line.substr(kInclude.size(), line.size() - kInclude.size() - 1);
            // The path is relative to the file that names it, not to the working directory.
            ReadMessages(writer, fs::canonical(source).parent_path() / file, depth + 1);
            hasMessage = false;
            continue;
        }
        if (line.starts_with(kWindow)) {
            Room room;
            const std::string numbers(line.substr(kWindow.size()));
            if (std::sscanf(numbers.c_str(), "%d %d]", &room.lines, &room.letters) != 2) {
                at.Fail("a window's room is written as [window LINES LETTERS]");
            }
            writer.room = room;
            hasMessage = false;
            continue;
        }
        if (line.starts_with(kThings)) {
            if (std::sscanf(std::string(line).c_str(), "[things %d]", &things) != 1) {
                at.Fail("texts that explain things begin with [things NUMBER]");
            }
            hasMessage = false;
            continue;
        }
        if (line.starts_with('[')) {
            const int message = ReadHeading(line, at);
            writer.Begin(message, at);
            // Numbers count from the start given: behind [things 500], message 512 asks for 12.
            if (things >= 0) thing = ThingNamed(message - things);
            hasMessage = true;
            if (line.empty()) continue;
        }
        if (hasMessage) {
            writer.AddLine(line, at);
        } else if (!line.empty()) {
            at.Fail("a text needs a number above it, as in [100]");
        }
    }
    // No bracket follows the last message, so its facts are added here.
    addFacts({source, 0});
}

}  // namespace

ByteVector MakeMessageFile(const std::vector<SourceMessage>& messages) {
    // Without a room, long lines and pages cause no notes here.
    MessageWriter writer;
    for (const SourceMessage& message : messages) {
        const Place at{message.file, message.line};
        writer.Begin(message.number, at);
        // All lines of a text report the place where the message stands.
        for (std::string_view text = message.text; !text.empty();) writer.AddLine(TakeLine(text), at);
    }
    return writer.Take(messages.empty() ? fs::path() : messages.front().file);
}

std::string MessageName(const fs::path& folder, int number) {
    // The canonical path gives a folder one name, however it was reached.
    return fs::canonical(folder).string() + ':' + std::to_string(number);
}

ByteVector ConvertMessages(const fs::path& source) {
    MessageWriter writer;
    writer.room = Room();
    ReadMessages(writer, source, 0);
    // Messages from included files get the folder of the including source as well.
    for (const int number : writer.Numbers()) NoteMade(Made::Message, MessageName(source.parent_path(), number));
    return writer.Take(source);
}
