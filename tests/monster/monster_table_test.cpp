#include "monster/monster_table.h"

#include <gtest/gtest.h>

#include <set>

#include "battle/dungeon_services.h"
#include "battle/shot_effect.h"

namespace {

TEST(MonsterTable, EveryFloorOfEveryDungeonHasItsOwn) {
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) {
        for (int floor = 0; floor < maxFloorTbl[dungeon]; floor++) {
            for (const int back : {0, 1}) {
                const FloorMonsters monsters = GetFloorMonsters(dungeon, floor, back);
                int percent = 0;
                std::set<int> shots;
                for (const auto& [row, share] : monsters.share) {
                    if (row < 0) continue;
                    percent += share;
                    const MONSTOR_DATA& kind = MonstorTable[static_cast<size_t>(row)];
                    EXPECT_GT(kind.life, 0) << "row " << row;
                    shots.insert({kind.shot, kind.shot2});
                }
                EXPECT_EQ(percent, monsters.count == 0 ? 0 : 100) << "dungeon " << dungeon << ", floor " << floor;
                shots.erase(-1);
                EXPECT_LE(shots.size(), size_t{CSHOT_EFFECT_PACK::kEffects});
            }
        }
    }
}

}  // namespace
