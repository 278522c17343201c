// Motions as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"

// The motion files, named like the source and its shadow model. Throws SourceError.
std::vector<NamedFile> ConvertMotion(const std::filesystem::path& source);
