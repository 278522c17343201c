// Maps and layouts of towns; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "disc/part_source.h"

// Throws SourceError for what the game would leave out: unknown words, arguments of another kind, numbers that don't
// exist, and parts that the scene beside it doesn't have.
void CheckMap(const std::filesystem::path& file, std::string_view text);
// The description of an interior.
void CheckInterior(const std::filesystem::path& file, std::string_view text);

struct LayoutPart {
    int kind = 0;
    int rotation = 0;  // quarter turns, -1 to 2
    int area = 0;
    int x = 0, z = 0;           // the first cell that it covers
    int width = 1, height = 1;  // as it is turned
};
// `sizeOf` tells how large a kind is unturned.
std::vector<LayoutPart> ReadLayout(const std::filesystem::path& source,
                                   const std::function<PartSize(int kind)>& sizeOf);

// The layout file. Areas and sizes come from the map beside it.
ByteVector ConvertLayout(const std::filesystem::path& source);
