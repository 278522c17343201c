// What the sources of a place tell of each other. Each is made by itself; when all have been read, CheckPlaces() notes
// what doesn't fit: the game would leave it out in silence, or show it black.
//
// Ground, houses and water are drawn one after the other, each with the pictures of one archive. So a part's pictures
// must lie in the archive that belongs to how the map uses it.

#pragma once

#include <filesystem>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "disc/image_writer.h"

struct PartPicture {
    std::filesystem::path model;
    std::string name;
};
void NotePart(const std::filesystem::path& part, const std::vector<PartPicture>& pictures, const std::set<int>& doors);
// An archive, by its source: a folder or a text. What its pictures lack for models and menus is noted, too.
void NoteArchive(const std::filesystem::path& archive, std::span<const ArchivePicture> pictures);
// `source` is the text that says so: the map itself, or what it includes.
void NotePartUse(const std::filesystem::path& map, const std::filesystem::path& source, int line,
                 const std::filesystem::path& part, const std::filesystem::path& archive);
// The door of the part that was used last leads somewhere.
void NoteDoorUse(int door);
void CheckPlaces();
