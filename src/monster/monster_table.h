// The monsters' table: what each kind is like, what it shoots, and where it lives.
//
// Ten kinds of forgotten things live in every dungeon, and two that pretend to be boxes. The same kind is stronger in
// deeper places, but behaves alike: a row is made of its kind and its place. Elders are large ones on a floor of their
// own; the great ones at the bottom have rows written out.

#pragma once

#include <array>

#include "actors/dungeon_hero.h"
#include "battle/monster_record.h"

inline constexpr int kMonsterRows = 167;
inline constexpr int kMonsterShots = 34;

extern const std::array<MONSTOR_DATA, kMonsterRows> MonstorTable;
// Rows of the table name these: MONSTOR_DATA::shot.
extern const BT_SHOT_EFFECT MonsterShots[kMonsterShots];

// Whose files a row borrows while it has none of its own: those of its kind in the first dungeon. Their scripts tell
// how hard and how far the small ones strike there.
struct MonsterStandIn {
    int row = -1;  // -1: nobody can stand in
    float strength = 1;
    float size = 1;
    Vector light{};  // added to the scene's, so that they look as if they came from there
};
MonsterStandIn FindStandIn(int row);

// Who lives on a floor.
struct FloorMonsters {
    struct Share {
        int row = -1;     // of the table
        int percent = 0;  // of those who are placed
    };
    int count = 0;  // twice as many are placed
    Share share[kMonsterKinds] = {};

    void Add(int row, int percent);
};
// `back`: 1 on the floor's other side, where those of three floors further down live.
FloorMonsters GetFloorMonsters(int dungeon, int floor, int back);
