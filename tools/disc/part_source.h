// Parts of towns and scenes as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"

// The part file. Throws SourceError.
ByteVector ConvertPart(const std::filesystem::path& source);

// Several parts as a scene; each is named after its file.
ByteVector MakeScene(const std::filesystem::path& folder, const std::vector<NamedFile>& parts);

// The part's size in cells, as it stands unturned.
struct PartSize {
    int width = 1;
    int height = 1;
};
PartSize ReadPartSize(const std::filesystem::path& source);
