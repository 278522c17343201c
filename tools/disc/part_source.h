// Parts of towns and scenes as texts that people edit; demo/README.md describes them.

#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <vector>

#include "disc/archive_writer.h"
#include "disc/source_text.h"

// The part file. Throws SourceError.
ByteVector ConvertPart(const std::filesystem::path& source);
// The same for a text that another source stands for, with a model and what people run into.
ByteVector ConvertPart(SourceText text, const ByteVector& model, const ByteVector& collision);

// Several parts as a scene; each is named after its file.
ByteVector MakeScene(const std::filesystem::path& folder, const std::vector<NamedFile>& parts);

// The cells that a part covers, as it stands unturned: CellCode, row by row (town/map/map_records.h).
struct PartShape {
    int width = 1;
    int height = 1;
    std::vector<uint8_t> cells;
};
// "x" and "d" for cells that are taken, digits for others. Throws std::runtime_error.
PartShape ReadPartShape(int width, int height, std::string_view codes);
PartShape ReadPartShape(const std::filesystem::path& source);
