// Files of towns, as bytes. The disc builder writes from the same description.
//
// All numbers are little-endian. A scene (".scn") is a parts table (core/formats.h) of part files.

#pragma once

#include <cstddef>
#include <cstdint>

// Part files. A model has an offset from the file's start and a size; without a size it isn't there.
namespace PartFile {
inline constexpr size_t kInfo = 0x04;  // offset of the info block
struct Model {
    size_t offset, size;
};
// By PartsModel (map_records.h).
inline constexpr Model kModels[] = {{0x48, 0x58}, {0x4C, 0x5C}, {0x50, 0x60}, {0x54, 0x64}, {0x90, 0x94},
                                    {0x78, 0x7C}, {0xA8, 0xAC}, {0xD8, 0xDC}, {0xC0, 0xC4}};
inline constexpr size_t kHeaderSize = 0xE0;
}  // namespace PartFile

// The info block; offsets count from its start. Behind its header come cells, names and points (part_formats.h).
namespace PartInfo {
inline constexpr size_t kOwnSize = 0x00;  // of the header
inline constexpr size_t kTotalSize = 0x04;
inline constexpr size_t kWidth = 0x08;  // cells
inline constexpr size_t kHeight = 0x0C;
inline constexpr size_t kValue = 0x10;
inline constexpr size_t kPosition = 0x24;       // three floats
inline constexpr size_t kRotation = 0x30;       // radians
inline constexpr size_t kCells = 0x3C;          // offset of the codes: a byte a cell, row by row
inline constexpr size_t kElementValues = 0x40;  // six
inline constexpr size_t kElementNames = 0x58;   // six offsets; 0: none
inline constexpr size_t kPoints = 0x70;         // offset
inline constexpr size_t kPointCount = 0x74;
inline constexpr size_t kHeaderSize = 0x78;
}  // namespace PartInfo

// Layouts: what stands in a town. A header, the parts, and an end mark, which is a part of kind -1.
namespace LayoutFile {
inline constexpr size_t kCount = 0;
inline constexpr size_t kTotalSize = 2;
inline constexpr size_t kFirstPart = 4;  // offset
inline constexpr size_t kHeaderSize = 8;
inline constexpr size_t kPartSize = 16;
inline constexpr size_t kKind = 0;      // of the part; 16 bits, like the next
inline constexpr size_t kRotation = 2;  // quarter turns, -1 to 2
inline constexpr size_t kPlace = 4;     // three floats
}  // namespace LayoutFile
