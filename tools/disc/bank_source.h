// Sound banks from texts that describe instruments and effects, and from SoundFonts. demo/README.md tells how to write
// such a text. A bank is two files (sound/formats.h).

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"

// All throw SourceError.
ByteVector MakeBankFont(const std::filesystem::path& source);
std::vector<NamedFile> ConvertBank(const std::filesystem::path& source);
std::vector<NamedFile> CutBank(const std::filesystem::path& soundFont);
