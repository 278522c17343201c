// Sources of the disc: reading them, and what to say when one is wrong.

#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

#include "disc/writer.h"

// What several sources share. A folder with a link of this name in it also has all that lies there, but for what it has
// itself.
inline constexpr const char* kKitFolder = "_kit";

// The file itself, for a path through links: the one to edit.
std::string RealName(const std::filesystem::path& file);

// "demo/img/logo.png: isn't a PNG file". A line number stands behind the name.
class SourceError : public std::runtime_error {
public:
    SourceError(const std::filesystem::path& file, const std::string& what)
        : std::runtime_error(RealName(file) + ": " + what) {}
    SourceError(const std::filesystem::path& file, int line, const std::string& what)
        : std::runtime_error(RealName(file) + ":" + std::to_string(line) + ": " + what) {}
};

ByteVector ReadSource(const std::filesystem::path& file);
std::string ReadTextSource(const std::filesystem::path& file);
void WriteResult(const std::filesystem::path& file, const ByteVector& contents);
// A file that is like that already isn't touched: what depends on it needn't be built again.
void WriteTable(const std::filesystem::path& file, const std::string& table);

// A file that a source names: beside it, or in a folder "_kit" further up. Whoever links to a kit may have some of its
// sources anew. None: an empty path.
std::filesystem::path FindBeside(const std::filesystem::path& source, const std::string& name);
// A file of a folder, or of the kit that it links to, by its path from there. None: an empty path.
std::filesystem::path FindInFolder(const std::filesystem::path& folder, const std::filesystem::path& name);

// A text as the bytes of a file.
ByteVector TextBytes(std::string_view text);
