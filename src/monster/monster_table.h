// The monsters' table: what each kind is like, what it shoots, and where it lives.
//
// Who is what and lives where stands in texts, demo/dun/monstor/*.monsters; the build makes the table of them. Ten
// kinds of forgotten things live in every dungeon, and two that pretend to be boxes: stronger in deeper places, but
// alike.

#pragma once

#include <span>

#include "actors/dungeon_hero.h"
#include "battle/monster_record.h"

inline constexpr int kMonsterShots = 34;

extern const std::span<const MONSTOR_DATA> MonstorTable;
// Rows of the table name these: MONSTOR_DATA::shot.
extern const BT_SHOT_EFFECT MonsterShots[kMonsterShots];

// Who lives on a floor.
struct FloorMonsters {
    struct Share {
        int row = -1;     // of the table
        int percent = 0;  // of those who are placed
        int number = 0;   // exactly so many stand there; 0: as the percents have it
    };
    int count = 0;  // twice as many are placed
    Share share[kMonsterKinds] = {};
};
// `back`: 1 on the floor's other side, where those of three floors further down live.
FloorMonsters GetFloorMonsters(int dungeon, int floor, int back);
