// Pack files: a chain of named files in one piece of memory (formats.h), used in place.
//
// A file that a pack doesn't have is a span without data. A damaged pack ends where its chain leaves it.

#pragma once

#include "platform/reader.h"

// Loads a pack and makes it the current one. 0: it can't be loaded, and there is no current pack.
int LoadPackFile(const char* path, Bytes buffer, int* size = nullptr);

// By the last component of the path, in any letter case.
Bytes GetPackFile(const char* path);  // from the current pack
Bytes GetPackFile(Bytes pack, const char* path);
// The n-th file; `name` gets its name.
Bytes GetPackFile(Bytes pack, int index, std::string_view* name = nullptr);

struct PackEntry {
    std::string_view name;
    Bytes data;
};
// The files whose extension (all behind the first dot of the name) is `extension`, in order. Returns how many.
int GetPackFileExt(Bytes pack, const char* extension, std::span<PackEntry> entries);
