// Sound packs: banks and sequences, with the list that says in which order they load.

#pragma once

#include "disc/archive_writer.h"

// A folder's files; `name` is that of the pack. Throws std::runtime_error for a sound that the game wouldn't find.
ByteVector MakeSoundPack(const std::string& name, const std::vector<NamedFile>& files);
