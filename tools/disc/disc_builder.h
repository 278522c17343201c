// Makes a disc from a folder of sources that people edit.
//
// The folder mirrors the disc: the path of a file is its path in the archive. Three rules, from the tables in
// disc_builder.cpp, turn sources into what the game reads:
//   - A file whose extension is in kFileRules is converted; its name on the disc has the extension given there, or
//     the one that stands before it: system.bin.mes becomes system.bin. Those in kCopied go to the disc as they are;
//     only the last line of a text gets the line break that it lacks.
//   - A folder whose name has an extension becomes one file that holds what lies in the folder: kFolderRules.
//     Such folders can stand in one another: town.pak/town.img/sky.png.
//   - Files in a folder come in the order of their names, which is also their order in packs and archives.
// A link named _kit in a folder takes in what lies in another one, but for what the folder has itself.
// What a language lacks it has from English: another language's file stands beside the English one.
// README.md files and names that start with a dot or end with ~ are left out, and so is what other sources use: names
// that start with an underscore, *.functions, *.rows and *.words.
//
// For a new kind of source, write a function from the source to the bytes of the file (in a file of its own here, and
// with the format described in a formats.h that the game's reader includes too) and add a line to a table. Whatever it
// can't use, it reports with SourceError (source.h), naming file and line.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "disc/archive_writer.h"

// The files of the archive. Throws SourceError.
std::vector<NamedFile> ConvertSources(const std::filesystem::path& folder);
