/*
 * Packs the files of a folder together with a generated list of load order. Names of banks and
 * sequences are checked before they are sorted by letter, a sequence is compared with the bank of
 * the same letter, and settings take the pack's name. A bad name or a pack that is too large
 * throws, while a program that a bank lacks only makes a note. NoteTunes and MakeSoundPack meet in
 * the notes on Made::Tune: one enters the lines of a table, the other the sequences in use.
 */
#include "disc/sound_pack.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <stdexcept>
#include <tuple>

#include "disc/notes.h"
#include "disc/pack_writer.h"
#include "disc/score_writer.h"
#include "disc/source.h"
#include "sound/formats.h"

// Letters in the order in which banks have to load, and a bank before its sequences.
static auto LoadOrder(const std::string& name) {
    const std::string_view letters = SoundPack::kLoadOrder;
    // False sorts before true, so among equal letters a name that ends as a sequence comes last;
    // the full name settles the rest.
    return std::tuple(letters.find(name[SoundPack::kLetter]), name.ends_with(SoundPack::kSequence), name);
}

static void CheckName(const std::string& name) {
    const std::string_view letters = SoundPack::kLoadOrder;
    if (name.size() == SoundPack::kNameSize && letters.find(name[SoundPack::kLetter]) != letters.npos) return;
    throw std::runtime_error("\"" + name.substr(0, name.rfind('.')) +
                             "\" isn't a name for a sound: it has six characters, the last one of " +
                             std::string(letters));
}

void NoteTunes(const ByteVector& table) {
    std::istringstream lines{std::string(AsText(table))};
    for (std::string line; std::getline(lines, line);) NoteMade(Made::Tune, line.substr(0, line.find_first_of(" \t")));
}

// The instruments of a bank's header, by their numbers.
static std::set<int> Programs(ConstBytes header) {
    constexpr size_t kRecord = 38, kNumber = 20;
    std::set<int> programs;
    const size_t chunk = AsText(header).find("phdr");
    if (chunk == std::string_view::npos) return programs;
    const Reader bank(header.subspan(chunk));
    const size_t end = 8 + bank.U32(4);
    // The last record only ends the list.
    for (size_t at = 8; at + 2 * kRecord <= end; at += kRecord) programs.insert(bank.U16(at + kNumber));
    return programs;
}

// A sequence is played by the bank of its letter.
static void CheckPrograms(const std::filesystem::path& folder, const std::vector<NamedFile>& files,
                          const NamedFile& sequence) {
    const auto plays = [&](const NamedFile& file) {
        // The size is tested first, so that the letter is looked up in names long enough.
        return file.name.size() == SoundPack::kNameSize && file.name.ends_with(SoundPack::kBankHeader) &&
               file.name[SoundPack::kLetter] == sequence.name[SoundPack::kLetter];
    };
    const auto bank = std::ranges::find_if(files, plays);
    // Without such a bank in the folder there is nothing to compare with.
    if (bank == files.end()) return;
    const std::set<int> programs = Programs(bank->data);
    for (const int program : UsedPrograms(sequence.data)) {
        if (programs.contains(program)) continue;
        Note(folder,
             sequence.name + " asks for program " + std::to_string(program) + ", which " + bank->name + " lacks");
    }
}

ByteVector MakeSoundPack(const std::filesystem::path& folder, const std::vector<NamedFile>& files) {
    const std::string name = folder.stem().string();
    std::vector<NamedFile> members;
    std::vector<std::string> loaded;
    bool isForDungeons = false;
    for (const NamedFile& file : files) {
        if (file.name.ends_with(".wav")) continue;  // a source of banks
        // A copy, so that the new name below doesn't reach `files`.
        members.push_back(file);
        // The game looks for settings by the pack's name, also in one that has those of another.
        if (file.name.ends_with(".cfg")) {
            members.back().name = name + ".cfg";
            isForDungeons = AsText(file.data).find("TABLE 1") != std::string_view::npos;
        }
        // Other files go into the pack but not into the list.
        if (!file.name.ends_with(SoundPack::kBankHeader) && !file.name.ends_with(SoundPack::kSequence)) continue;
        CheckName(file.name);
        loaded.push_back(file.name);
        if (!file.name.ends_with(SoundPack::kSequence)) continue;
        CheckPrograms(folder, files, file);
        NoteUse(Made::Tune, file.name, folder, file.name + " has no line in sound/tbl/sqtbl.txt");
    }
    std::ranges::sort(loaded, {}, LoadOrder);
    std::string list;
    for (const std::string& member : loaded) list += member + "\n";
    members.push_back({name + ".txt", TextBytes(list)});
    ByteVector pack = MakePack(members);
    // Room is counted in units of 16 bytes, and the list and settings take part of it too.
    const size_t most = 16 * static_cast<size_t>(isForDungeons ? SoundPack::kDungeonUnits : SoundPack::kTownUnits);
    if (pack.size() > most)
        throw std::runtime_error("has " + std::to_string(pack.size()) + " bytes of sounds, but there is room for " +
                                 std::to_string(most));
    return pack;
}
