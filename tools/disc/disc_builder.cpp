/*
 * Walks the source tree, turns its entries into named files and then checks the whole.
 * ConvertFolder goes down through plain folders and puts the paths together. ConvertEntry gives a
 * file to ConvertFile, and a folder with an extension to JoinFolder, which sends what lies inside
 * through ConvertEntry again before it joins the results. A Source can hold several folders, the
 * nearest first, where kits add to one. The conversions leave notes as they go, so the checks in
 * ConvertSources come after all of them.
 */
#include "disc/disc_builder.h"

#include <algorithm>
#include <map>
#include <set>

#include "disc/bank_source.h"
#include "disc/character_check.h"
#include "disc/floor_source.h"
#include "disc/font_writer.h"
#include "disc/gaiji_writer.h"
#include "disc/gift_check.h"
#include "disc/image_writer.h"
#include "disc/map_source.h"
#include "disc/message_writer.h"
#include "disc/model_source.h"
#include "disc/monster_source.h"
#include "disc/motion_source.h"
#include "disc/notes.h"
#include "disc/pack_writer.h"
#include "disc/part_source.h"
#include "disc/person_source.h"
#include "disc/pictures_source.h"
#include "disc/place_check.h"
#include "disc/room_source.h"
#include "disc/row_check.h"
#include "disc/score_writer.h"
#include "disc/script_source.h"
#include "disc/shot_source.h"
#include "disc/sound_pack.h"
#include "disc/source.h"

namespace fs = std::filesystem;

static ByteVector ConvertFont(const fs::path& source) { return MakeTim2(DrawFont(source)); }

static ByteVector ConvertGaiji(const fs::path& source) { return MakeTim2(DrawGaiji(source)); }

static ByteVector JoinPictures(const fs::path& folder, const std::vector<NamedFile>& files) {
    std::vector<ArchivePicture> pictures;
    for (const NamedFile& file : files) {
        // In the archive a picture goes by its name without the extension: sky.tm2 is sky. The
        // error below names no folder, since JoinFolder adds it.
        const fs::path name = file.name;
        if (name.extension() != ".tm2") throw std::runtime_error(file.name + " isn't a picture");
        pictures.push_back({name.stem().string(), file.data});
    }
    NoteArchive(folder, pictures);
    return MakeImageArchive(pictures);
}

struct FileRule {
    const char* extension;
    const char* discExtension;
    ByteVector (*convert)(const fs::path& source);
};
static constexpr FileRule kFileRules[] = {
    {".png", ".tm2", ConvertPicture},       {".font", ".tm2", ConvertFont},       {".mes", ".mes", ConvertMessages},
    {".model", ".mds", ConvertModel},       {".obj", ".mds", ConvertModel},       {".script", ".stb", ConvertScript},
    {".score", ".sq", ConvertScore},        {".mid", ".sq", ReadSource},          {".gaiji", ".tm2", ConvertGaiji},
    {".part", ".pts", ConvertPart},         {".layout", ".edt", ConvertLayout},   {".floor", ".cfg", ConvertFloor},
    {".pictures", ".img", ConvertPictures}, {".monster", ".chr", ConvertMonster},
};

// These go to the disc as they are.
constexpr std::string_view kCopied[] = {".cfg", ".txt", ".ico", ".wav"};

// Sources that become several files.
struct FilesRule {
    const char* extension;
    std::vector<NamedFile> (*convert)(const fs::path& source);
};
static constexpr FilesRule kFilesRules[] = {
    {".motion", ConvertMotion}, {".bank", ConvertBank}, {".sf2", CutBank},          {".monsters", ConvertMonsters},
    {".shots", ConvertShots},   {".room", ConvertRoom}, {".person", ConvertPerson}, {".keeper", ConvertKeeper}};

static ByteVector JoinFiles(const fs::path&, const std::vector<NamedFile>& files) { return MakePack(files); }

static ByteVector JoinCharacter(const fs::path& folder, const std::vector<NamedFile>& files) {
    // A .chr folder with nothing but .chr files in it is a pack of characters and has no info.cfg
    // to check.
    const bool holdsPacks =
        std::ranges::all_of(files, [](const NamedFile& file) { return file.name.ends_with(".chr"); });
    if (!holdsPacks) CheckCharacter(folder, files);
    return MakePack(files);
}

// Menus have packs of their own, among them characters.
static ByteVector JoinMenuPack(const fs::path& folder, const std::vector<NamedFile>& files) {
    const bool isCharacter = std::ranges::any_of(files, [](const NamedFile& file) { return file.name == "info.cfg"; });
    return isCharacter ? JoinCharacter(folder, files) : MakePack(files);
}

struct FolderRule {
    const char* extension;
    ByteVector (*join)(const fs::path& folder, const std::vector<NamedFile>& files);
};
static constexpr FolderRule kFolderRules[] = {
    {".img", JoinPictures}, {".pak", JoinFiles},     {".mpd", JoinFiles}, {".chr", JoinCharacter},
    {".pac", JoinMenuPack}, {".snd", MakeSoundPack}, {".scn", MakeScene},
};

// A link _kit falls under this as well: it never becomes an entry itself, and only AddEntries
// follows it.
static bool IsLeftOut(const fs::path& path) {
    const std::string name = path.filename().string();
    return name.starts_with('.') || name.starts_with('_') || name.ends_with('~') || name == "README.md" ||
           path.extension() == ".functions" || path.extension() == ".rows" || path.extension() == ".words";
}

// A file; or a folder, and the others that it is like.
using Source = std::vector<fs::path>;

static void AddEntries(const fs::path& folder, std::map<std::string, Source>& entries) {
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
        if (IsLeftOut(entry.path())) continue;
        Source& source = entries[entry.path().filename().string()];
        // What is there already wins over what a kit brings. Only folders of the same name are
        // kept side by side, the nearer one in front, and Entries later merges what is in them.
        if (source.empty() || (entry.is_directory() && fs::is_directory(source.front())))
            source.push_back(entry.path());
    }
    if (error) throw SourceError(folder, error.message());
    // This comes last, so that the folder's own entries are in place first. A kit may link to
    // another kit, which then counts for less than both.
    if (fs::is_symlink(folder / kKitFolder)) AddEntries(folder / kKitFolder, entries);
}

// In the order of their names.
static std::map<std::string, Source> Entries(const Source& folders) {
    // A directory is read in no fixed order; the map sorts the names and so keeps packs the same
    // from run to run.
    std::map<std::string, Source> entries;
    for (const fs::path& folder : folders) AddEntries(folder, entries);
    return entries;
}

// Descriptions of the interiors of houses, which lie in a folder "in".
static void CheckText(const fs::path& source, const ByteVector& contents) {
    const std::string_view text(reinterpret_cast<const char*>(contents.data()), contents.size());
    // The text lies one folder further down, as in/h01/a.cfg does, where the parent of its parent
    // is "in".
    const bool isInterior = source.parent_path().parent_path().filename() == "in" && source.extension() == ".cfg";
    if (isInterior) CheckInterior(source, text);
}

static std::vector<NamedFile> ConvertFile(const fs::path& source) {
    for (const FilesRule& rule : kFilesRules) {
        if (source.extension() == rule.extension) return rule.convert(source);
    }
    for (const FileRule& rule : kFileRules) {
        if (source.extension() != rule.extension) continue;
        fs::path name = source.stem();
        // sky.mip.png loses both endings and becomes sky.tm2, while system.bin.mes stays
        // system.bin, since a name that still has an extension gets no other.
        if (name.extension() == ".mip") name = name.stem();
        if (!name.has_extension()) name += rule.discExtension;
        return {{name.string(), rule.convert(source)}};
    }
    if (source.filename() == "info.cfg") return {{source.filename().string(), TextBytes(ReadInfo(source))}};
    if (source.filename() == "mapinfo.cfg") return {{source.filename().string(), ConvertMap(source)}};
    if (std::ranges::find(kCopied, source.extension().string()) == std::end(kCopied))
        throw SourceError(source, "nothing is made of such a file: demo/README.md lists them");
    ByteVector contents = ReadSource(source);
    CheckText(source, contents);
    if (source.filename() == "sqtbl.txt") NoteTunes(contents);
    const bool isText = source.extension() == ".cfg" || source.extension() == ".txt";
    // The game leaves out a word that the very end of a text cuts off.
    if (isText && !contents.empty() && contents.back() != std::byte{'\n'}) contents.push_back(std::byte{'\n'});
    return {{source.filename().string(), contents}};
}

static std::vector<NamedFile> ConvertEntry(const Source& source);

// The folders are layers of one: the first gives the name and the rule, and the entries of all are
// converted and joined. A folder without an extension inside a joined one ends here with an error,
// as only ConvertFolder goes down into such.
static NamedFile JoinFolder(const Source& folders) {
    const fs::path& folder = folders.front();
    const auto rule = std::ranges::find_if(
        kFolderRules, [&](const FolderRule& candidate) { return folder.extension() == candidate.extension; });
    if (rule == std::end(kFolderRules)) throw SourceError(folder, "no rule makes a file of such a folder");
    std::vector<NamedFile> files;
    for (const auto& [name, entry] : Entries(folders))
        std::ranges::move(ConvertEntry(entry), std::back_inserter(files));
    // A SourceError knows its place already and goes on unchanged; a plain runtime_error, such as
    // that of JoinPictures, gets the folder as its place.
    try {
        return {folder.filename().string(), rule->join(folder, files)};
    } catch (const SourceError&) {
        throw;
    } catch (const std::runtime_error& error) {
        throw SourceError(folder, error.what());
    }
}

static std::vector<NamedFile> ConvertEntry(const Source& source) {
    const bool isFolder = fs::is_directory(source.front());
    std::vector<NamedFile> files = isFolder ? std::vector{JoinFolder(source)} : ConvertFile(source.front());
    // Files inside packs pass through here too and are noted by their bare names, without a path.
    for (const NamedFile& file : files) NoteMade(Made::File, file.name);
    return files;
}

static void ConvertFolder(const Source& folder, const std::string& discPath, std::vector<NamedFile>& files) {
    for (const auto& [name, entry] : Entries(folder)) {
        // A folder without an extension is only a step in the path; one with an extension becomes
        // a file.
        if (fs::is_directory(entry.front()) && !entry.front().has_extension()) {
            ConvertFolder(entry, discPath + name + "/", files);
            continue;
        }
        for (NamedFile& file : ConvertEntry(entry)) files.push_back({discPath + file.name, std::move(file.data)});
    }
}

// What a text or picture in English is called in another language. Those of the first one have names of two kinds.
static std::vector<std::string> NamesInLanguages(const std::string& name) {
    static constexpr std::string_view kMenus = "commenu/a_usa/";
    std::vector<std::string> names;
    if (name.starts_with(kMenus)) {
        for (const std::string folder : {"jpn", "eng", "fre", "ger", "ita", "spa"}) {
            // The first "usa" in the name is that of the folder, so commenu/a_usa/x.img gives
            // commenu/a_jpn/x.img and so on.
            names.push_back(std::string(name).replace(name.find("usa"), folder.size(), folder));
        }
        return names;
    }
    const size_t mark = name.starts_with("img_1/") ? name.find("_1/") : name.rfind("_1.");
    const bool isText = name.ends_with(".mes") || name.ends_with(".pak") || name.starts_with("img_1/");
    if (mark == name.npos || !isText) return names;
    // The character behind "_1" stays with the second half: menu_1.mes splits into menu and .mes,
    // which give menu.mes, menu_0.mes, menu_2.mes and so on. For img_1/a.img it is the folder that
    // changes, to img/a.img or img_0/a.img.
    const std::string before = name.substr(0, mark), behind = name.substr(mark + 2);
    for (const char* number : {"", "_0", "_2", "_3", "_4", "_5", "_6"}) names.push_back(before + number + behind);
    return names;
}

// Whoever plays in a language that lacks a file has the English one.
static void AddLanguages(std::vector<NamedFile>& files) {
    std::set<std::string> names;
    for (const NamedFile& file : files) names.insert(file.name);
    // The count is taken before the loop, so added copies aren't gone through again, and an index
    // still holds when push_back moves the vector. A name that exists already isn't inserted, so a
    // language's own file stays.
    for (size_t i = 0, count = files.size(); i < count; i++) {
        for (const std::string& name : NamesInLanguages(files[i].name)) {
            if (names.insert(name).second) files.push_back({name, ByteVector(files[i].data)});
        }
    }
}

std::vector<NamedFile> ConvertSources(const fs::path& folder) {
    std::vector<NamedFile> files;
    ConvertFolder({folder}, "", files);
    AddLanguages(files);
    CheckPlaces();
    CheckGifts(folder);
    CheckRows(folder);
    ReportMissing();
    return files;
}
