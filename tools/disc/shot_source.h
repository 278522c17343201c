// What monsters throw, as a text that people edit: demo/dun/effect/monsters.shots tells how.

#pragma once

#include "disc/archive_writer.h"

// A character for each. Throws SourceError.
std::vector<NamedFile> ConvertShots(const std::filesystem::path& source);
