// Where things may lie on the parts of random floors: data of the game.

#pragma once

#include <span>

#include "battle/floor.h"
#include "party/dungeon_rows.h"

std::span<const FREE_AREA> GetFreeAreas(const DungeonRow& dungeon);
