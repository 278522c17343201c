// Models as texts that people edit; demo/README.md describes them.

#pragma once

#include <filesystem>

#include "disc/writer.h"

// The model or collision file. Throws SourceError.
ByteVector ConvertModel(const std::filesystem::path& source);
