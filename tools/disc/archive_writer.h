// The disc's archive: "DATA.DAT" with its index "DATA.HD2".

#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "disc/writer.h"

struct NamedFile {
    std::string name;  // in an archive: the whole path, with slashes
    ByteVector data;
};

struct DiscArchive {
    ByteVector index;  // DATA.HD2
    ByteVector data;   // DATA.DAT
};

// Throws std::runtime_error for names that the game can't tell apart.
DiscArchive MakeArchive(const std::vector<NamedFile>& files);
void WriteArchive(const std::filesystem::path& folder, const std::vector<NamedFile>& files);
