/*
 * Gathers what is learnt while places are converted and compares it at the end. NotePart and
 * NoteArchive record what parts need and what archives hold; NotePartUse and NoteDoorUse record
 * where a part stands and which of its doors lead on. CheckPlaces brings these together by
 * canonical path, writes its notes and empties the three containers. It has to run after all the
 * others, as parts, archives and uses may be noted in any order. Only NoteDoorUse depends on
 * order: it adds to the latest use.
 */
#include "disc/place_check.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <map>
#include <set>

#include "core/formats.h"
#include "disc/notes.h"

namespace fs = std::filesystem;

namespace {

// One placing of a part in a map. Notes point to `source` and `line`.
struct PartUse {
    fs::path map, source;
    int line;
    fs::path part, archive;
    std::set<int> doors;  // that lead somewhere
};

struct Part {
    std::vector<PartPicture> pictures;
    std::set<int> doors;
};

// By the files themselves: places share them by links.
std::map<fs::path, Part> parts;
std::map<fs::path, std::set<std::string>> archives;
std::vector<PartUse> uses;

}  // namespace

void NotePart(const fs::path& part, const std::vector<PartPicture>& pictures, const std::set<int>& doors) {
    // Canonical paths lead through links to the one real file, so a part that is reached by
    // several paths has one entry. Noting it again replaces the entry.
    parts[fs::canonical(part)] = {pictures, doors};
}

void NoteArchive(const fs::path& archive, std::span<const ArchivePicture> pictures) {
    const fs::path file = fs::canonical(archive);
    // But for those of the people whom menus show.
    const bool isForMenus =
        std::ranges::find(file, "commenu") != file.end() &&
        std::ranges::none_of(file, [](const fs::path& folder) { return folder.extension() == ".chr"; });
    std::set<std::string>& names = archives[file];
    for (const ArchivePicture& picture : pictures) {
        names.insert(picture.name);
        NoteMade(Made::Picture, picture.name);
        // Copies the two bytes, since a field in the byte vector needn't be aligned for a
        // uint16_t.
        const auto number = [&](size_t field) {
            uint16_t value = 0;
            std::memcpy(&value, &picture.tim2[Tim2::kPictureHeader + field], sizeof value);
            return value;
        };
        const unsigned width = number(Tim2::kWidth), height = number(Tim2::kHeight);
        // True for powers of two alone, so 64 x 48 gets a note because of the 48, and so would a
        // size of 0.
        if (!std::has_single_bit(width) || !std::has_single_bit(height)) {
            NoteFlaw(Made::Picture, picture.name, archive,
                     picture.name + " has " + std::to_string(width) + " x " + std::to_string(height) +
                         " pixels: on models, both must be 8, 16, 32, 64, 128, 256 or 512");
        }
        if (isForMenus && number(Tim2::kColours) == 0)
            Note(archive, picture.name + " has no palette, as menus need it");
    }
}

void NotePartUse(const fs::path& map, const fs::path& source, int line, const fs::path& part, const fs::path& archive) {
    uses.push_back({map, source, line, fs::canonical(part), fs::canonical(archive), {}});
}

void NoteDoorUse(int door) {
    // A door that comes before any part has nothing to belong to and is passed over.
    if (!uses.empty()) uses.back().doors.insert(door);
}

// Models find a picture by its name alone, and of two the one that was loaded last.
static void CheckNames() {
    // Equal names matter only within one map. The set holds an archive once, however many parts
    // use it, so it is never compared with itself.
    std::map<fs::path, std::set<fs::path>> archivesOf;
    for (const PartUse& use : uses) archivesOf[use.map].insert(use.archive);
    for (const auto& [map, used] : archivesOf) {
        std::map<std::string, fs::path> places;
        for (const fs::path& archive : used) {
            for (const std::string& name : archives[archive]) {
                // The first archive by path keeps the name; each later one that has it gets a note
                // that points back to the first.
                const auto [place, isNew] = places.emplace(name, archive);
                if (isNew) continue;
                Note(archive, name + " is also the name of a picture in " + place->second.filename().string());
            }
        }
    }
}

void CheckPlaces() {
    CheckNames();
    // Holds what was said already: source and line for doors, archive and name for pictures.
    std::set<std::pair<fs::path, std::string>> noted;
    for (const PartUse& use : uses) {
        for (const int door : parts[use.part].doors) {
            // The order of the two tests counts: only a door that leads nowhere may enter `noted`.
            // A line gets one note, so of two such doors the lower number is named.
            if (use.doors.contains(door) || !noted.emplace(use.source, std::to_string(use.line)).second) continue;
            Note(use.source, use.line,
                 "door " + std::to_string(door) + " of " + use.part.filename().string() + " doesn't open: MAPJUMP " +
                     std::to_string(door) + " below it would say where it leads");
        }
        const auto archive = archives.find(use.archive);
        if (archive == archives.end()) continue;
        for (const PartPicture& picture : parts[use.part].pictures) {
            // Keyed by archive, so a picture that is missing there is noted at its first use and
            // not again for other parts or maps.
            if (archive->second.contains(picture.name) || !noted.emplace(use.archive, picture.name).second) continue;
            Note(use.source, use.line,
                 picture.model.filename().string() + " is drawn with the pictures of " +
                     use.archive.filename().string() + ", which has no " + picture.name);
        }
    }
    // A later round of conversions starts with nothing from this one.
    parts.clear();
    archives.clear();
    uses.clear();
}
