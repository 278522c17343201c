// Files of the disc.
//
// All data files lie in one archive, "DATA.DAT", with its index "DATA.HD2" (formats.h). How paths are found:
// name_tree.h. A loader writes exactly the file's size and never more than the given room: a file that doesn't fit
// counts as missing. Loading blocks, and makes up the vertical blanks that pass.

#pragma once

#include <cstdint>

#include "platform/reader.h"

// Reads the index. Stops the program when the archive is missing or its index is damaged; a damaged record is left out.
void InitCDFile();

struct DATA_HEADER {
    int size = 0;         // bytes
    uint32_t sector = 0;  // from the start of the disc
};
// Null: no such file, or a larger one than there is room for, which is reported.
const DATA_HEADER* SearchFile(std::string_view path, size_t room = SIZE_MAX);

// 1, or 0 and the size 0: no such file, or no room for it. Anything up to a colon in the path is dropped. A missing
// file says its name, unless it may be missing.
enum FileNeed { kFileExpected, kFileOptional };
int LoadFile2(const char* path, Bytes buffer, int* size = nullptr, FileNeed need = kFileExpected);
// The same for files without which the game can't go on: it stops when one is missing.
int LoadFile(const char* path, Bytes buffer, int* size = nullptr);

// Writes a file on the development host. 0: it, or any part of it, couldn't be written.
int WriteFile(const char* path, ConstBytes contents);
