// Music written as text, as a Standard MIDI File. demo/README.md describes the notation.

#pragma once

#include <filesystem>
#include <set>

#include "disc/writer.h"
#include "platform/reader.h"

// Throws SourceError.
ByteVector ConvertScore(const std::filesystem::path& source);

// The programs that a MIDI file asks for.
std::set<int> UsedPrograms(ConstBytes file);
