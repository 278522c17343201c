// The language of events, dungeons and monsters, compiled for the game's script machine. demo/README.md describes it.

#pragma once

#include <filesystem>

#include "disc/writer.h"

// Throws SourceError.
ByteVector ConvertScript(const std::filesystem::path& source);
// A script that another source stands for, such as a monster's, which names parts of its model.
ByteVector ConvertScript(const std::filesystem::path& source, const std::string& text, const std::string& model = "");
