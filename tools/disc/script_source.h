// The language of events, dungeons and monsters, compiled for the game's script machine. demo/README.md describes it.

#pragma once

#include <filesystem>

#include "disc/writer.h"

// Throws SourceError.
ByteVector ConvertScript(const std::filesystem::path& source);
// A script that another source stands for.
ByteVector ConvertScript(const std::filesystem::path& source, const std::string& text);
