/*
 * Checks a character's texts against tables of the known commands. ReadInfo puts included texts in
 * place of their include lines and checks each of them alone, while its own line numbers still
 * hold. CheckCharacter runs later on the finished files: it goes through the joined text again,
 * looks up the files that it names, and from there goes on into the cloth texts.
 */
#include "disc/character_check.h"

#include <algorithm>
#include <sstream>

#include "actors/formats.h"
#include "core/name_tree.h"
#include "disc/command_check.h"
#include "disc/source.h"

namespace {

// As src/actors reads them: character_pack.cpp and texture_anime.cpp, and cloth_file.cpp.
constexpr CommandRule kInfoCommands[] = {
    {"VERTEX_ANIME", "i"},
    {"SHADOW_VERTEX_ANIME", "i"},
    {"MODEL", "s"},
    {"SHADOW_MODEL", "s"},
    {"MOTION", "isss"},
    {"SHADOW_MOTION", "sss"},
    {"KEY", "iif"},
    {"KEY_START", "i"},
    {"MOTION_END", ""},
    {"CLOTH", "s"},
    {"BODY_SIZE", "fff"},
    {"ALLOC_MDT", "s"},
    {"ALLOC_DBUFF", "s"},
    {"ALLOC_SHADOW_MDT", "s"},
    {"ALLOC_SHADOW_DBUFF", "s"},
    {"IMG", "is"},
    {"IMG_END", ""},
    {"FOOT", "ff"},
    {"EVENT", "fii"},
    {"TEX_ANIME", "ii"},
    {"TEX_ANIME_DATA", "siiiisiiii"},
    {"TEX_ANIME_DATA2", "siiiisiiiiiii"},
    {"TEX_SCROLL_DATA", "siiiisiiffii"},
};
constexpr CommandRule kClothCommands[] = {
    {"SIZE", "ii"},     {"FRAME", "s"},      {"NORMAL", "f"},  {"FOLLOW", "fff"},           {"K", "fff"},
    {"GRAVITY", "fff"}, {"WINDEFFECT", "f"}, {"POLYDIV", "s"}, {"BOUND", "sfffffffffffff"},
};

}  // namespace

std::string ReadInfo(const std::filesystem::path& source) {
    static constexpr std::string_view kInclude = "include ";
    std::istringstream lines(ReadTextSource(source));
    std::string info;
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        number++;
        // The word has to stand at the very start of a line with one space behind it; everything
        // else is passed on as it is.
        if (!line.starts_with(kInclude)) {
            // getline drops the line break, so each line gets one back, also a last line that had
            // none.
            info += line + '\n';
            continue;
        }
        const std::string name = line.substr(kInclude.size());
        const std::filesystem::path inner = FindBeside(source, name);
        if (!std::filesystem::is_regular_file(inner)) throw SourceError(source, number, "there is no file " + name);
        const std::string text = ReadTextSource(inner);
        // With no function to look at the commands, only words and arguments are checked here.
        // Whether the named files exist is known only once the folder is converted. Includes don't
        // nest: the table has no such word.
        CheckCommands(inner, text, kInfoCommands, kCharacterTextRules, {});
        info += text;
    }
    return info;
}

// Of the character's folder: the files that a command names must be there, but for those left out.
static const NamedFile* FindNamed(const CheckedCommand& command, const char* name,
                                  const std::vector<NamedFile>& files) {
    const auto named = std::ranges::find_if(files, [&](const NamedFile& f) { return SameName(f.name, name); });
    if (named == files.end()) command.fail("there is no file " + std::string(name));
    // The fail above throws, so the end of the list is never dereferenced.
    return &*named;
}

static std::string_view Text(const NamedFile& file) {
    return {reinterpret_cast<const char*>(file.data.data()), file.data.size()};
}

void CheckCharacter(const std::filesystem::path& folder, const std::vector<NamedFile>& files) {
    // Weapons and effects call theirs after themselves.
    const auto info = std::ranges::find_if(files, [](const NamedFile& f) { return f.name.ends_with(".cfg"); });
    if (info == files.end()) throw SourceError(folder, "has no info.cfg");
    static constexpr std::string_view kNamesFiles[] = {"MODEL",         "SHADOW_MODEL", "MOTION",
                                                       "SHADOW_MOTION", "CLOTH",        "IMG"};
    CheckCommands(folder / info->name, Text(*info), kInfoCommands, kCharacterTextRules,
                  [&](const CheckedCommand& command) {
                      // Other commands take names too, such as ALLOC_MDT or TEX_ANIME_DATA, but
                      // those aren't looked up among the files.
                      if (std::ranges::find(kNamesFiles, command.word) == std::end(kNamesFiles)) return;
                      for (const CommandArgument& argument : command.arguments) {
                          // An empty text names no file, so a command may leave a name out.
                          if (!argument.text[0]) continue;
                          const NamedFile* const file = FindNamed(command, argument.text, files);
                          if (command.word == "CLOTH")
                              CheckCommands(folder / file->name, Text(*file), kClothCommands, kClothTextRules, {});
                      }
                  });
}
