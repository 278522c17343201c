// What lies on a memory card, as bytes.
//
// One directory in the card's root holds a file with the options, icon.sys with three icons, and up to twelve games.
// All numbers are little-endian.

#pragma once

#include <cstddef>

#include "party/save_data.h"

inline constexpr int kSaveFiles = 12;
inline constexpr char kSaveFileBase[] = "velmoraine";  // and the file's number, 0 to 11
inline constexpr const char* kSaveIcons[] = {"vlicon.ico", "vlicon_c.ico", "vlicon_d.ico"};
inline constexpr char kSaveVersion[] = "velmoraineVer1.9";

// A game: the record as it lies in memory, the version, and check bytes, each the sum of a block of the record.
namespace SaveFile {
inline constexpr size_t kVersion = sizeof(CSaveData);
inline constexpr size_t kVersionSize = 32;  // filled up with zeros
inline constexpr size_t kCheckBytes = kVersion + kVersionSize;
inline constexpr size_t kCheckedBlock = 64;
inline constexpr size_t kSize = kCheckBytes + sizeof(CSaveData) / kCheckedBlock;
}  // namespace SaveFile
static_assert(SaveFile::kSize == 79527);

// "icon.sys", which tells the console's card browser how to show the directory.
namespace IconSys {
inline constexpr size_t kLineBreak = 6;  // of the title, in bytes
inline constexpr size_t kTransparency = 12;
inline constexpr size_t kCornerColours = 16;    // 4 x RGBA, whole numbers
inline constexpr size_t kLightDirections = 80;  // 3 x 4 floats, like the next
inline constexpr size_t kLightColours = 128;
inline constexpr size_t kAmbient = 176;  // 4 floats
inline constexpr size_t kTitle = 192;    // Shift-JIS
inline constexpr size_t kTitleSize = 68;
inline constexpr size_t kIconNames = 260;  // 3 x 64 characters: shown, while copied, while deleted
inline constexpr size_t kIconNameSize = 64;
inline constexpr size_t kSize = 964;
}  // namespace IconSys
