// Sound packs: what their lists name goes to the driver, and what is loaded is kept in the bank slots.

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <string>
#include <string_view>

#include "core/archive.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "platform/sound.h"
#include "sound/driver.h"
#include "sound/formats.h"

// Entry n belongs to kSlots[n], and n is also the area number given to the driver.
static constinit SND_BANK_SLOT midi_state[kSoundAreas];

static constexpr int kNone = -1;
// The order matters: `dependent` is an index into this same table (c names 2, which is e, and i
// names 3, which is g), and GetSequenceInfo() works out a slot from a port.
static constexpr struct {
    char letter;
    int sequencePort;
    int effectPort;
    int dependent = kNone;  // the slot whose bank goes with this one
} kSlots[kSoundAreas] = {
    {'a', kMusicPort, kNone}, {'c', kNone, kElementPort, 2}, {'e', kAmbientPort, kNone}, {'g', kNone, kPlacePort},
    {'i', 2, kStepPort, 3},   {'m', kNone, kMenuPort},       {'q', kNone, kSpecialPort}, {'s', kNone, kVoicePort},
};

// The tables.

static constinit SND_SQ_INF sq_inf_tbl[400] = {};
// Counts the lines filled. Slots keep pointers into the table above, so reading it again changes
// what loaded sequences point to.
static constinit int sequenceLines = 0;
static constinit SND_SE_INF se_inf_tbl[3000] = {};
// A line's place in the table is the number by which the driver's callers know it, so lines must
// keep the order of the file.
static constinit int effectLines = 0;

// The words behind a table's heading.
class CTableReader {
public:
    explicit CTableReader(std::string_view table) : text(table) {
        // Without any line break the whole text counts as heading, and nothing is left: min()
        // turns "not found" into the full length.
        text.remove_prefix(std::min(text.find_first_of("\r\n"), text.size()));
    }
    // Empty at the end.
    std::string_view Next() {
        // Separators in a row count as one, so "3, 12;100" gives "3", "12" and "100". An empty
        // field can't be written: the next word would move into its place.
        constexpr std::string_view kSeparators = " ;,\t\r\n";
        text.remove_prefix(std::min(text.find_first_not_of(kSeparators), text.size()));
        const std::string_view word = text.substr(0, text.find_first_of(kSeparators));
        text.remove_prefix(word.size());
        return word;
    }

private:
    std::string_view text;
};

static int ReadNumber(std::string_view word, size_t digits) {
    int number = 0;
    // Reads at most `digits` characters and stops at the first that doesn't fit, so "1000" with 3
    // digits is 100. A word that doesn't start with a number gives 0.
    std::from_chars(word.data(), word.data() + std::min(word.size(), digits), number);
    return number;
}

int CSound::LoadSeInf(const char* path, Bytes buffer) {
    int size = 0;
    LoadFile(path, buffer, &size);
    CTableReader table(AsText(buffer.first(static_cast<size_t>(size))));
    effectLines = 0;
    while (effectLines < static_cast<int>(std::size(se_inf_tbl))) {
        // The three are read from left to right, as the language promises for one declaration. A
        // last line that lacks a word ends the table and isn't stored.
        const std::string_view program = table.Next(), index = table.Next(), volume = table.Next();
        if (volume.empty()) break;
        se_inf_tbl[effectLines++] = {static_cast<int8_t>(ReadNumber(program, 4)),
                                     static_cast<int8_t>(ReadNumber(index, 4)),
                                     static_cast<int16_t>(ReadNumber(volume, 4))};
    }
    return size;
}

int CSound::LoadSqInf(const char* path, Bytes buffer) {
    int size = 0;
    LoadFile(path, buffer, &size);
    CTableReader table(AsText(buffer.first(static_cast<size_t>(size))));
    sequenceLines = 0;
    while (sequenceLines < static_cast<int>(std::size(sq_inf_tbl))) {
        const std::string_view name = table.Next(), volume = table.Next();
        if (volume.empty()) break;
        // Clearing the line first matters: copy() adds no terminator, and FindSequenceLine()
        // compares the name as a C string.
        SND_SQ_INF& line = sq_inf_tbl[sequenceLines++] = {};
        name.copy(line.name, SoundPack::kNameSize);
        line.volume = ReadNumber(volume, 3);
    }
    return size;
}

int CSound::GetSeNo(int program, int index) const {
    // Only filled lines are searched, and of two lines with the same program and index the first
    // counts.
    for (int number = 0; number < effectLines; number++) {
        if (se_inf_tbl[number].program == program && se_inf_tbl[number].index == index) return number;
    }
    return -1;
}

const SND_SE_INF* CSound::GetSeInfTbl() const { return se_inf_tbl; }

static const SND_SQ_INF* FindSequenceLine(std::string_view name) {
    for (const SND_SQ_INF& line : std::span(sq_inf_tbl, static_cast<size_t>(sequenceLines))) {
        if (name == line.name) return &line;
    }
    return nullptr;
}

// Loading.

SND_BANK_SLOT* CSound::GetMidiState() const { return midi_state; }

const SND_SQ_INF* CSound::GetSequenceInfo(int port, int sequence) const {
    // Slots with sequences lie at twice their port: port 2 is slot 4, letter i.
    const SND_BANK_SLOT& slot = midi_state[2 * port];
    return Within(sequence, slot.sequences) ? slot.sequenceInfo[sequence] : nullptr;
}

// The address, or 0.
static int CopyToDriver(ConstBytes data) {
    // The block belongs to the caller, who has to give it back with sceSifFreeIopHeap().
    const int address = sceSifAllocIopHeap(static_cast<int>(data.size()));
    if (address == 0) {
        std::printf("AllocIopHeap Err\n");
        return 0;
    }
    std::printf("AllocIopHeap %d \n", address);
    if (!ezTransToIOP(address, data)) std::printf("ezTransToIOP Err\n");
    return address;
}

static void LoadSequence(SND_BANK_SLOT& slot, const std::string& name, ConstBytes data) {
    if (data.empty()) {
        std::printf("%s isn't in the pack\n", name.c_str());
        return;
    }
    // Names are compared whole, with the ".sq". The table has to be read before any pack, as a
    // sequence without a line is left out.
    const SND_SQ_INF* const line = FindSequenceLine(name);
    if (!line) {
        std::printf("################SQ_TBL NOT FOUND NEME=%s ##################\n", name.c_str());
        return;
    }
    if (slot.sequences == kMaxSequences) {
        std::printf("%s: a pack has at most %d sequences of one letter\n", name.c_str(), kMaxSequences);
        return;
    }
    // All checks come before this, so a refused sequence takes no driver memory. Accepted ones are
    // numbered from 0 in the order of the list.
    const int address = CopyToDriver(data);
    if (address == 0) return;
    slot.sequence[slot.sequences] = address;
    slot.sequenceInfo[slot.sequences] = line;
    slot.sequences++;
}

static void AttachBank(int slot, int header) {
    midi_state[slot].header = header;
    // A header of 0 detaches the bank. Either way the ports end at volume 0, so whoever loads a
    // bank has to set their volume afterwards.
    for (const int port : {kSlots[slot].sequencePort, kSlots[slot].effectPort}) {
        if (port == kNone) continue;
        ezMidi(kSoundAttachBank + port, {.header = header, .area = slot});
        ezMidi(kSoundVolume + port, 0);
    }
}

// Its ports fall silent.
static void UnloadBank(int slotNumber) {
    SND_BANK_SLOT& slot = midi_state[slotNumber];
    sceSifFreeIopHeap(slot.header);
    for (int i = 0; i < slot.sequences; i++) sceSifFreeIopHeap(slot.sequence[i]);
    slot.sequences = 0;
    AttachBank(slotNumber, 0);
    // Unloading slot 1 (c) goes on to slot 2 (e) and ends there, as that has no dependent.
    if (kSlots[slotNumber].dependent != kNone) UnloadBank(kSlots[slotNumber].dependent);
}

// Hands the waves over and leaves the header in the driver's memory: its address, or 0.
static int TransHdBd(int slot, ConstBytes header, ConstBytes waves) {
    // Both halves are checked before anything is copied, so half a bank takes no driver memory.
    if (waves.empty() || header.empty()) {
        std::printf("%s LOAD Err!!!!!!!!!!!!!!!!!!!!!\n", waves.empty() ? "BD" : "HD");
        return 0;
    }
    const int address = CopyToDriver(waves);
    if (address == 0) return 0;
    ezMidi(kSoundStoreWaves, {.waves = address, .waveSize = static_cast<int>(waves.size()), .area = slot});
    // The waves were only passing through this block; the header copied next is what stays until
    // UnloadBank().
    sceSifFreeIopHeap(address);
    return CopyToDriver(header);
}

static void LoadMember(std::string name, Bytes pack) {
    // The letter is read without a length check: the caller passes names of exactly nine
    // characters.
    const auto isMeant = [&](const auto& candidate) { return candidate.letter == name[SoundPack::kLetter]; };
    const auto* const rule = std::ranges::find_if(kSlots, isMeant);
    if (rule == std::end(kSlots)) return;
    const int slot = static_cast<int>(rule - kSlots);
    const ConstBytes data = GetPackFile(pack, name.c_str());
    // A sequence whose slot has no sequence port is skipped without a message, as is a name of
    // another kind.
    if (name.ends_with(SoundPack::kSequence) && rule->sequencePort != kNone) {
        LoadSequence(midi_state[slot], name, data);
    } else if (name.ends_with(SoundPack::kBankHeader)) {
        name.replace(name.size() - 2, 2, SoundPack::kBankWaves);
        // The old bank goes first, which frees its memory for the new one. Its sequences go too,
        // so a list has to name a slot's bank before the sequences. If the transfer fails, the
        // slot stays without a bank.
        UnloadBank(slot);
        AttachBank(slot, TransHdBd(slot, data, GetPackFile(pack, name.c_str())));
    }
}

int CSound::LoadSoundFileFromPack(const char* listName, Bytes pack) {
    std::printf("SND_INF= %s \n", listName);
    std::string_view list = AsText(GetPackFile(pack, listName));
    while (!list.empty()) {
        const std::string_view line = list.substr(0, list.find('\n'));
        // The last line may lack its line break, so the step over it is held to what is left.
        list.remove_prefix(std::min(line.size() + 1, list.size()));
        // Shorter lines are skipped, and what follows the ninth character is ignored, such as the
        // "\r" of a line ending. Slots that the list doesn't name keep their banks, unless they
        // depend on one that is replaced.
        if (line.size() >= SoundPack::kNameSize) LoadMember(std::string(line.substr(0, SoundPack::kNameSize)), pack);
    }
    return 0;
}
