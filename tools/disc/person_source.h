// People as short texts: a body, what they wear, and what they carry; demo/README.md describes them.
//
// Bodies, hair, hats, clothes and things lie in a folder _kit/people above the text, and so do their motions.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"

// NAME.chr, a whole character. Its pictures are called after it, so that all names differ. Throws SourceError.
std::vector<NamedFile> ConvertPerson(const std::filesystem::path& source);

// NAME.pac, the same person behind the counter of a shop.
std::vector<NamedFile> ConvertKeeper(const std::filesystem::path& source);
