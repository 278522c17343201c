// Models as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>

#include "disc/mesh_builder.h"

// The model or collision file. Throws SourceError.
ByteVector ConvertModel(const std::filesystem::path& source);

SourceModel ReadModel(const std::filesystem::path& source);
