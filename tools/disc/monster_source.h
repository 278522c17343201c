// What the texts of disc/monster_list.h become.

#pragma once

#include "disc/archive_writer.h"

// The characters and scripts of the monsters in a list. Throws SourceError.
std::vector<NamedFile> ConvertMonsters(const std::filesystem::path& source);

// A single character of a list, for who only stands somewhere: the source names it and the list.
ByteVector ConvertMonster(const std::filesystem::path& source);

// The game's table of monsters and floors, as C++, from all lists in a folder (src/monster/monster_table.cpp).
std::string MakeMonsterTable(const std::filesystem::path& folder);
