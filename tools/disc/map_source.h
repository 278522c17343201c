// Maps and layouts of towns; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <functional>
#include <span>
#include <vector>

#include "disc/part_source.h"

// The description of a map, with those that it includes. Throws SourceError for what the game would leave out: unknown
// words, arguments of another kind, numbers that don't exist, and parts that the scene beside it doesn't have.
ByteVector ConvertMap(const std::filesystem::path& source);
// The description of an interior.
void CheckInterior(const std::filesystem::path& file, std::string_view text);

// Where parts stand: a row of letters for each row of cells, with a letter for each cell that a part takes.
struct LayoutPart {
    int kind = 0;
    int rotation = 0;  // quarter turns, -1 to 2
    int area = 0;
    int x = 0, z = 0;  // the first cell of its rectangle
    int width = 1, height = 1;
};
std::vector<LayoutPart> ReadLayout(const std::filesystem::path& source,
                                   const std::function<PartShape(int kind)>& shapeOf);

struct LayoutArea {
    float x = 0, y = 0, z = 0;
    float unit = 100;
};
ByteVector MakeLayoutFile(std::span<const LayoutPart> parts, std::span<const LayoutArea> areas);

// The layout file. Areas and shapes come from the map beside it.
ByteVector ConvertLayout(const std::filesystem::path& source);
