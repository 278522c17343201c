// The insides of houses as short texts: a shell, a light, and what stands in it; demo/README.md describes them.
//
// What rooms share lies in a folder _kit/rooms above the text.

#pragma once

#include <filesystem>
#include <vector>

#include "disc/archive_writer.h"

// All files of the room but its messages: scene, light and pictures for three times of the day, and the script that
// shows who is at home, unless an event.script lies beside it. Throws SourceError.
std::vector<NamedFile> ConvertRoom(const std::filesystem::path& source);
