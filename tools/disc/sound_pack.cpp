#include "disc/sound_pack.h"

#include <algorithm>
#include <stdexcept>
#include <tuple>

#include "disc/pack_writer.h"
#include "disc/source.h"
#include "sound/formats.h"

// Letters in the order in which banks have to load, and a bank before its sequences.
static auto LoadOrder(const std::string& name) {
    const std::string_view letters = SoundPack::kLoadOrder;
    return std::tuple(letters.find(name[SoundPack::kLetter]), name.ends_with(SoundPack::kSequence), name);
}

static void CheckName(const std::string& name) {
    const std::string_view letters = SoundPack::kLoadOrder;
    if (name.size() == SoundPack::kNameSize && letters.find(name[SoundPack::kLetter]) != letters.npos) return;
    throw std::runtime_error("\"" + name.substr(0, name.rfind('.')) +
                             "\" isn't a name for a sound: it has six characters, the last one of " +
                             std::string(letters));
}

ByteVector MakeSoundPack(const std::filesystem::path& folder, const std::vector<NamedFile>& files) {
    std::vector<NamedFile> members;
    std::vector<std::string> loaded;
    for (const NamedFile& file : files) {
        if (file.name.ends_with(".wav")) continue;  // a source of banks
        members.push_back(file);
        if (!file.name.ends_with(SoundPack::kBankHeader) && !file.name.ends_with(SoundPack::kSequence)) continue;
        CheckName(file.name);
        loaded.push_back(file.name);
    }
    std::ranges::sort(loaded, {}, LoadOrder);
    std::string list;
    for (const std::string& member : loaded) list += member + "\n";
    members.push_back({folder.stem().string() + ".txt", TextBytes(list)});
    return MakePack(members);
}
