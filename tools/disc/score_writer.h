// Music written as text, as a Standard MIDI File. demo/README.md describes the notation.

#pragma once

#include <filesystem>

#include "disc/writer.h"

// Throws SourceError.
ByteVector ConvertScore(const std::filesystem::path& source);
