// Sound packs: banks and sequences, with the list that says in which order they load.

#pragma once

#include <filesystem>

#include "disc/archive_writer.h"

// Takes note of the tunes for which the table of sequences has a line.
void NoteTunes(const ByteVector& table);

// Of a folder and the files made of it. Throws std::runtime_error for a sound that the game wouldn't find.
ByteVector MakeSoundPack(const std::filesystem::path& folder, const std::vector<NamedFile>& files);
