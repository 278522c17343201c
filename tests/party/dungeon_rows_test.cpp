/*
 * Checks that each town or entrance leads down to its own dungeon, and that a fresh save draws
 * zones only where the dungeon's row allows them.
 */
#include "party/dungeon_rows.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "party/save_data.h"

// One goes down again where one has come home; so does who stands near an entrance.
TEST(DungeonRows, TheWayHomeLeadsBack) {
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) EXPECT_EQ(DungeonBelow(GetDungeonRow(dungeon).home), dungeon);
    EXPECT_EQ(DungeonBelow(38), 5);
    EXPECT_EQ(DungeonBelow(14), 0);
}

TEST(DungeonRows, NobodyThirstsOrForgetsWhereOneRestsOrMeetsAGreatOne) {
    for (int game = 0; game < 100; game++) {
        SaveData->Initialize();
        for (int dungeon = 0; dungeon < kDungeons; dungeon++) {
            const DungeonRow& row = GetDungeonRow(dungeon);
            const auto& zones = SaveData->dngStatus.limitZone[dungeon];
            EXPECT_EQ(std::ranges::any_of(zones, [](int zone) { return zone >= 0; }), row.zoneDraws > 0);
            for (const DungeonRow::Fixed& fixed : row.fixed) {
                // Zones are kept for the first kZoneFloors floors only, so deeper fixed floors
                // have no entry to read.
                if (fixed.kind == DungeonRow::Fixed::kOrdinary || fixed.floor > CDngStatusData::kZoneFloors) continue;
                // Fixed floors count from 1 and zones from 0, so floor 8 is zones[7]; -1 means no
                // zone.
                EXPECT_EQ(zones[fixed.floor - 1], -1) << fixed.text;
            }
        }
    }
}
