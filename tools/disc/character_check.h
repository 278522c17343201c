// Checks the texts that put a character together. The game passes over what it doesn't understand there, and the
// character stands still or has no cape.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "disc/archive_writer.h"

// An "info.cfg", with the texts that it includes.
std::string ReadInfo(const std::filesystem::path& source);
// A character's folder and the files made of it. Throws SourceError for unknown words, arguments of another kind and
// files that the folder doesn't have.
void CheckCharacter(const std::filesystem::path& folder, const std::vector<NamedFile>& files);
