// Pack files: named files one after another, which the game uses in place.

#pragma once

#include "disc/archive_writer.h"

// Throws std::runtime_error for a name that is too long.
ByteVector MakePack(const std::vector<NamedFile>& files);
