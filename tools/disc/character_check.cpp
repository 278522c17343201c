#include "disc/character_check.h"

#include <algorithm>

#include "core/command_text.h"
#include "core/name_tree.h"
#include "disc/source.h"

namespace {

struct Command {
    std::string_view word;
    const char* arguments;
    bool namesFiles = false;  // of the folder: with all its texts
};

// As src/actors reads them: character_pack.cpp and texture_anime.cpp, and cloth_file.cpp.
constexpr Command kInfoCommands[] = {
    {"VERTEX_ANIME", "i"},
    {"SHADOW_VERTEX_ANIME", "i"},
    {"MODEL", "s", true},
    {"SHADOW_MODEL", "s", true},
    {"MOTION", "isss", true},
    {"SHADOW_MOTION", "sss", true},
    {"KEY", "iif"},
    {"KEY_START", "i"},
    {"MOTION_END", ""},
    {"CLOTH", "s", true},
    {"BODY_SIZE", "fff"},
    {"ALLOC_MDT", "s"},
    {"ALLOC_DBUFF", "s"},
    {"ALLOC_SHADOW_MDT", "s"},
    {"ALLOC_SHADOW_DBUFF", "s"},
    {"IMG", "is", true},
    {"IMG_END", ""},
    {"FOOT", "ff"},
    {"EVENT", "fii"},
    {"TEX_ANIME", "ii"},
    {"TEX_ANIME_DATA", "siiiisiiii"},
    {"TEX_ANIME_DATA2", "siiiisiiiiiii"},
    {"TEX_SCROLL_DATA", "siiiisiiffii"},
};
constexpr Command kClothCommands[] = {
    {"SIZE", "ii"},     {"FRAME", "s"},      {"NORMAL", "f"},  {"FOLLOW", "fff"},           {"K", "fff"},
    {"GRAVITY", "fff"}, {"WINDEFFECT", "f"}, {"POLYDIV", "s"}, {"BOUND", "sfffffffffffff"},
};

class CharacterCheck {
public:
    CharacterCheck(const std::filesystem::path& folder, const std::vector<NamedFile>& files)
        : folder(folder), files(files) {}

    void Check(const NamedFile& file, std::span<const Command> commands, CommandTextRules rules) const {
        const std::string_view text(reinterpret_cast<const char*>(file.data.data()), file.data.size());
        CCommandText reader(text, rules);
        for (std::string_view word; reader.ReadWord(&word);) {
            const auto fail = [&](const std::string& what) {
                const auto line = 1 + std::count(text.data(), word.data(), '\n');
                throw SourceError(folder / file.name, static_cast<int>(line), what);
            };
            const auto command = std::ranges::find(commands, word, &Command::word);
            if (command == commands.end()) fail("unknown word \"" + std::string(word) + "\"");
            CommandArgument arguments[kMaxCommandArguments];
            if (reader.ReadArguments(command->arguments, arguments) != ArgumentResult::Read) {
                fail(std::string(word) + " takes " + Describe(command->arguments));
            }
            for (size_t i = 0; command->namesFiles && command->arguments[i]; i++) {
                const std::string name = arguments[i].text;
                if (name.empty()) continue;  // a number, or left out
                const auto named =
                    std::ranges::find_if(files, [&](const NamedFile& f) { return SameName(f.name, name); });
                if (named == files.end()) fail("there is no file " + name);
                if (word == "CLOTH") Check(*named, kClothCommands, {.comments = false});
            }
        }
    }

private:
    static std::string Describe(std::string_view arguments) {
        std::string text;
        for (const char type : arguments) {
            if (!text.empty()) text += ", ";
            text += type == 's' ? "a name in quotes" : type == 'i' ? "a whole number" : "a number";
        }
        return text;
    }

    const std::filesystem::path& folder;
    const std::vector<NamedFile>& files;
};

}  // namespace

void CheckCharacter(const std::filesystem::path& folder, const std::vector<NamedFile>& files) {
    const auto info = std::ranges::find(files, "info.cfg", &NamedFile::name);
    if (info == files.end()) throw SourceError(folder, "has no info.cfg");
    CharacterCheck(folder, files).Check(*info, kInfoCommands, {});
}
