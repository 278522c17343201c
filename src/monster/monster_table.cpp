/*
 * Holds the constant data about monsters and answers who lives on a given floor. The rows and the
 * floors' lists come in through the included table, while the shots are written out here and are
 * known by their index in the array. GetFloorMonsters is the way in: it turns a floor counted from
 * 0 into a list number counted from 1 and has FindFloor search for it. For the other side it
 * starts at a deeper floor and walks back up until IsOrdinary accepts one. Callers get a copy, and
 * a floor without a list gives an empty one instead of an error.
 */
#include "monster/monster_table.h"

#include <algorithm>

#include "battle/dungeon_services.h"
#include "battle/hit_volumes.h"

namespace {

// One list of the floors' table. Dungeon and number together are the key; the lists may stand in
// any order, but a second one with the same pair would not be found, as the search stops at the
// first match.
struct ListedFloor {
    // Compared unchanged with the dungeon that GetFloorMonsters is given, while `number` is one
    // more than its floor.
    int dungeon;
    int number;  // from 1
    // The first share has to name a real row, because IsOrdinary judges the whole floor by that
    // one.
    FloorMonsters monsters;
};

// Made from the lists in demo/dun/monstor.
#include "monster/monster_rows.inc"

}  // namespace

// A view of kRows, not a copy. A row's position is its number, and FloorMonsters::Share::row
// counts the same way, so the rows and the floors' lists must be made together: moving a row alone
// would change who lives where.
constinit const std::span<const MONSTOR_DATA> MonstorTable = kRows;

// --- shots: lists of monsters name them by their number

// clang-format off
constinit const BT_SHOT_EFFECT MonsterShots[kMonsterShots] = {
    /*  0 */ {.name = "gas_h", .face = 1, .speed = {0.1f, 0.4f, 0.1f, 0}, .radius = {2.3f, 7, 4.3f, 0}, .flight = 220, .damage = 26, .attr = kHitPoisons, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /*  1 */ {.name = "gas_d", .speed = {0.3f, 0.9f, 0.1f, 0}, .radius = {2.3f, 7, 4.3f, 0}, .flight = 190, .damage = 26, .attr = kHitPoisons, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /*  2 */ {.name = "nebaneba", .face = 1, .speed = {0.8f, 1.4f, 0.1f, 0}, .radius = {2.6f, 5, 4.3f, 0}, .flight = 180, .damage = 5, .attr = kHitGlues, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /*  3 */ {.name = "pump_bom", .face = 1, .speed = {0.1f, 1.4f, 0, 0}, .radius = {1.3f, 2, 1.3f, 0}, .flight = 150, .damage = 60, .reaction = kStaggers, .mask = kHitsHero, .motion = {-1, 0, -1, -1}, .endAction = 100, .bombScale = 0.4f, .bombDamage = 8},
    /*  4 */ {.name = "ringo_ex", .face = 1, .speed = {0.2f, 1.5f, 0, 0}, .radius = {1.6f, 3, 4.3f, 0}, .flight = 160, .damage = 30, .attr = kHitPoisons, .reaction = kStaggers, .mask = kHitsHero, .motion = {-1, 0, 1, -1}, .bombDamage = 6},
    /*  5 */ {.name = "f_boll_3", .face = 1, .speed = {0.1f, 1.5f, 0, 0}, .radius = {1.7f, 3.8f, 15, 0}, .flight = 120, .damage = 17, .attr = 1 << kFire, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}, .bombScale = 0.5f, .bombDamage = 16, .sound = {-1, -1, 108, -1}},
    /*  6 */ {.name = "awabres", .face = 1, .speed = {0.1f, 0.8f, 0.1f, 0}, .radius = {4, 6, 6, 0}, .flight = 160, .damage = 45, .attr = kHitPoisons, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /*  7 */ {.name = "g_wave1", .face = 1, .speed = {0.1f, 1.4f, 0, 0}, .radius = {4.3f, 9, 6.3f, 0}, .flight = 90, .damage = 34, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, -1, -1, -1}, .bombScale = 1.2f},
    /*  8 */ {.name = "g_wave2", .face = 1, .speed = {2.1f, 3.4f, 1, 0}, .radius = {6.3f, 9, 8.3f, 0}, .flight = 100, .damage = 66, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}, .bombScale = 5},
    /*  9 */ {.name = "magic_noroi", .face = 1, .speed = {1.1f, 1.8f, 0, 0}, .radius = {1.9f, 2.3f, 5.3f, 0}, .flight = 160, .damage = 16, .attr = kHitCurses, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /* 10 */ {.name = "magic_bin", .face = 1, .speed = {0.8f, 1.5f, 0, 0}, .radius = {2.9f, 2.9f, 5.3f, 0}, .flight = 180, .damage = 0, .attr = kHitStrengthens, .reaction = kStaggers, .mask = kHitsHero | kHitsMonsters, .motion = {0, 1, 2, 2}, .sound = {-1, -1, 111, -1}},
    /* 11 */ {.name = "magic_isi", .face = 1, .speed = {1.1f, 1.9f, 0, 0}, .radius = {1.8f, 2, 5.3f, 0}, .flight = 160, .damage = 5, .attr = kHitStops, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}, .bombScale = 5},
    /* 12 */ {.name = "magic_s", .face = 1, .speed = {1.8f, 2.8f, 0, 0}, .radius = {4.5f, 5.2f, 5.3f, 0}, .flight = 140, .damage = 50, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, 1, 2, 2}, .bombDamage = 10},
    /* 13 */ {.name = "f_boll_2", .face = 1, .speed = {0.1f, 2.5f, 0, 0}, .radius = {0.5f, 4, 20, 0}, .flight = 180, .damage = 35, .attr = 1 << kFire, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}, .bombScale = 1.5f, .bombDamage = 20, .sound = {-1, -1, 1729, -1}},
    /* 14 */ {.name = "seedshot", .face = 1, .speed = {0.1f, 5.5f, 0.3f, 0}, .radius = {0.3f, 3.5f, 0.3f, 0}, .flight = 180, .damage = 37, .reaction = 4, .mask = kHitsHero, .motion = {-1, 0, -1, -1}},
    /* 15 */ {.name = "g_canon", .face = 1, .speed = {3.5f, 5, 0, 0}, .radius = {1.9f, 5.2f, 6.3f, 0}, .flight = 120, .damage = 42, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {1, 2, 4, -1}, .bombScale = 0.8f},
    /* 16 */ {.name = "zibaku_f2", .face = 1, .speed = {0, 0, 0, 0}, .radius = {14, 14.5f, 10.3f, 0}, .flight = 110, .damage = 59, .attr = 1 << kFire, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, -1, -1, -1}, .bombScale = 1, .bombDamage = 40},
    /* 17 */ {.name = "zibaku_r2", .face = 1, .speed = {0, 0, 0, 0}, .radius = {14, 14.5f, 14.3f, 4}, .flight = 110, .damage = 60, .attr = 1 << kIce, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, -1, -1, -1}, .bombScale = 1, .bombDamage = 40},
    /* 18 */ {.name = "zibaku_t2", .face = 1, .speed = {0, 0, 0, 0}, .radius = {14, 14.5f, 10.3f, 4}, .flight = 20, .damage = 100, .attr = 1 << kThunder, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, -1, -1, -1}, .bombScale = 1, .bombDamage = 50},
    /* 19 */ {.name = "fuki_ex", .face = 1, .speed = {4, 4.5f, 0, 0}, .radius = {7.6f, 5.5f, 5.5f, 0}, .flight = 180, .damage = 31, .attr = kHitPoisons, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /* 20 */ {.name = "i_boll", .face = 1, .speed = {0.1f, 1.7f, 0, 0}, .radius = {1.9f, 6, 9, 0}, .flight = 120, .damage = 58, .attr = 1 << kIce, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}},
    /* 21 */ {.name = "mikazuki_ex", .face = 1, .speed = {0.8f, 1.7f, 0, 0}, .radius = {1.6f, 6, 6, 0}, .flight = 120, .damage = 70, .attr = 1 << kThunder, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}},
    /* 22 */ {.name = "b_boll", .face = 1, .speed = {1.2f, 1.8f, 0, 0}, .radius = {1.6f, 8, 8, 0}, .flight = 120, .damage = 70, .attr = kHitStops, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}},
    /* 23 */ {.name = "t_boll", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 1 << kThunder, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}},
    /* 24 */ {.name = "e114a_ex", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 1 << kWind, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}},
    /* 25 */ {.name = "e115a_ex", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 1 << kHoly, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, 1, -1}},
    /* 26 */ {.name = "last_gw2", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 130, .attr = 1 << kFire, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, -1, -1}, .bombScale = 1.5f, .bombDamage = 20, .sound = {-1, -1, 1729, -1}},
    /* 27 */ {.name = "f_boll_3", .face = 1, .speed = {1.4f, 1.7f, 0, 0}, .radius = {2.6f, 7, 8, 0}, .flight = 120, .damage = 58, .attr = 1 << kFire | kHitCurses, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {-1, 0, -1, -1}, .bombScale = 1.5f, .bombDamage = 20},
    /* 28 */ {.name = "e118a_Ex", .face = 1, .speed = {4, 4.5f, 0, 0}, .radius = {7.6f, 5.5f, 5.5f, 0}, .flight = 180, .damage = 51, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /* 29 */ {.name = "nebaneba_b", .face = 1, .speed = {0.4f, 0.4f, 0.1f, 0}, .radius = {2.6f, 5, 4.3f, 0}, .flight = 180, .damage = 15, .attr = kHitGlues, .reaction = kStaggers, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /* 30 */ {.name = "engetu", .face = 1, .speed = {3.4f, 3.7f, 0, 0}, .radius = {2.6f, 13, 4.3f, 0}, .flight = 120, .damage = 150, .reaction = kStaggers, .mask = kHitsHero, .motion = {-1, 0, -1, -1}},
    /* 31 */ {.name = "dash", .face = 1, .speed = {2.6f, 2.4f, 0, 0}, .radius = {2.6f, 5, 4.3f, 0}, .flight = 240, .damage = 170, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, 1, 2, 2}},
    /* 32 */ {.name = "kamai", .type = 2, .face = 1, .speed = {0, 0, 0, 0}, .radius = {30, 0, 0, 0}, .flight = 120, .damage = 130, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, -1, -1, -1}},
    /* 33 */ {.name = "terepo", .type = 2, .face = 1, .speed = {0, 0, 0, 0}, .radius = {10, 0, 0, 0}, .flight = 120, .damage = 90, .reaction = kThrowsDown, .mask = kHitsHero, .motion = {0, -1, -1, -1}},
};
// clang-format on

// --- who lives where

static const FloorMonsters* FindFloor(int dungeon, int number) {
    // A plain search from the front, so the lists need no sorting. Both parts of the key must
    // agree, since the same floor number can occur in several dungeons.
    const auto* floor =
        std::ranges::find_if(kFloors, [&](const ListedFloor& f) { return f.dungeon == dungeon && f.number == number; });
    // The end is no list and must not be read, so it becomes null, which IsOrdinary and
    // GetFloorMonsters both test for. Any other result points into the table itself and stays
    // valid.
    return floor == std::end(kFloors) ? nullptr : &floor->monsters;
}

// Neither empty nor an elder's or a great one's.
static bool IsOrdinary(const FloorMonsters* floor) {
    // Null has to be tested first, as a floor without a list arrives here too. Only the first
    // share is looked at. Its default row of -1 would become a huge index, so a list with nobody
    // in its first share must not get here.
    return floor && MonstorTable[static_cast<size_t>(floor->share[0].row)].type == MONSTOR_DATA::kOrdinary;
}

// `floor` counts from 0. The result has a count of 0 if the arguments are out of range or no list
// is found, so callers can use it without a further test.
FloorMonsters GetFloorMonsters(int dungeon, int floor, int back) {
    static constexpr int kFurtherDown = 3;
    // Stands before everything else because the dungeon is used to look up its row below. A floor
    // that is too large is not refused here: in front it finds no list, and on the other side it
    // is cut down to the dungeon's depth.
    if (!Within(dungeon, kDungeons) || floor < 0) return {};
    const FloorMonsters* monsters = FindFloor(dungeon, floor + 1);
    if (back) {
        // The last floor is left out, hence the - 1. In a dungeon of 10 floors, floor 2 starts at
        // min(2 + 1 + 3, 9) = 6, and floor 8 at min(12, 9) = 9. From there the loop goes up past
        // floors that have no list or are not ordinary, if need be above the floor that was asked
        // for.
        int number = std::min(floor + 1 + kFurtherDown, GetDungeonRow(dungeon).floors - 1);
        while (number > 1 && !IsOrdinary(FindFloor(dungeon, number))) number--;
        // The loop stops at number 1 without testing it, so this list may still be missing or not
        // ordinary. It replaces what was found for the front, even if it is null.
        monsters = FindFloor(dungeon, number);
    }
    // Copied, so that a caller may change its list without touching the table.
    return monsters ? *monsters : FloorMonsters();
}
