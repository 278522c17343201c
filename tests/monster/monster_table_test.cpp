/*
 * Goes through the monster tables and checks that they agree with themselves, with the files on
 * the disc and with a few rows written out here. The floor lists lead by row number into
 * MonstorTable, and its rows lead on into MonsterShots, so a wrong number in one table shows up in
 * the next. The file test needs the unpacked disc in the build directory; the others use the
 * tables alone.
 */
#include "monster/monster_table.h"

#include <gtest/gtest.h>

#include <set>

#include "battle/dungeon_services.h"
#include "battle/shot_effect.h"
#include "build_paths.h"
#include "core/archive.h"
#include "platform/disc.h"

namespace {

TEST(MonsterTable, EveryFloorOfEveryDungeonHasItsOwn) {
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) {
        for (int floor = 0; floor < GetDungeonRow(dungeon).floors; floor++) {
            for (const int back : {0, 1}) {
                const FloorMonsters monsters = GetFloorMonsters(dungeon, floor, back);
                int percent = 0;
                std::set<int> shots;
                for (const auto& [row, share, number] : monsters.share) {
                    // A negative row is an empty place in the list and adds nothing to the sum,
                    // which has to come to exactly 100 unless the floor has no monsters.
                    if (row < 0) continue;
                    percent += share;
                    const MONSTOR_DATA& kind = MonstorTable[static_cast<size_t>(row)];
                    EXPECT_GT(kind.life, 0) << "row " << row;
                    shots.insert({kind.shot, kind.shot2});
                }
                EXPECT_EQ(percent, monsters.count == 0 ? 0 : 100) << "dungeon " << dungeon << ", floor " << floor;
                // Kinds without a shot have put -1 into the set. What is left are the different
                // shots of the floor, each counted once however many kinds throw it: {4, -1} and
                // {4, 6} make two. They must all fit into one effect pack.
                shots.erase(-1);
                EXPECT_LE(shots.size(), size_t{CSHOT_EFFECT_PACK::kEffects});
            }
        }
    }
}

TEST(MonsterTable, EveryRowHasItsFiles) {
    // The disc has to be open before InitCDFile, and both come before the first SearchFile.
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    InitCDFile();
    const auto isThere = [](const std::string& name) { return SearchFile(name.c_str()) != nullptr; };
    for (const MONSTOR_DATA& row : MonstorTable) {
        const std::string folder = "dun/monstor/";
        EXPECT_TRUE(isThere(folder + row.model + ".chr")) << row.model;
        EXPECT_TRUE(isThere(folder + row.script + ".stb")) << row.script;
        // An empty name means that nothing is hung on the model there, so no file is looked for.
        for (const auto& hung : row.subModel) EXPECT_TRUE(!hung[0] || isThere(folder + hung + ".chr")) << hung;
        for (const int shot : {row.shot, row.shot2}) {
            if (shot < 0) continue;
            const std::string name = MonsterShots[static_cast<size_t>(shot)].name;
            EXPECT_TRUE(isThere("dun/effect/" + name + ".chr")) << row.model << " throws " << name;
        }
    }
}

// These rows are the measure of all others.
TEST(MonsterTable, KeepsTheRowsThatAreFixed) {
    // Model and script are separate columns because they can differ, as in rows 76 and 141.
    static constexpr struct {
        int row;
        const char *model, *script;
        int life, race, defence, exp, gold, goldRate, type, nameNo, steal, drop;
    } kFixed[] = {
        {0, "e01a", "e01a", 75, kCloth, 3, 5, 7, 50, 0, 1, 177, 150},
        {9, "e12a", "e12a", 120, kHide, 2, 3, 7, 30, 0, 12, 188, 197},
        {29, "e34a", "e34a", 90, kBoxes, 3, 4, 20, 80, 4, 34, 175, 181},
        {76, "korinoya", "c13_korinoya", 100, kGlass, 5, 17, 0, 0, 2, 84, -1, -1},
        {79, "c14a", "c14a", 700, kHide, 12, 20, 0, 0, 2, 114, -1, -1},
        {141, "e109a", "e147a", 5000, kBoxes, 20, 10, 26, 80, 3, 309, 177, 235},
        {166, "c22a", "c22a", 50000, kMetal, 8, 5, 0, 0, 2, 221, -1, -1},
    };
    for (const auto& fixed : kFixed) {
        const MONSTOR_DATA& row = MonstorTable[static_cast<size_t>(fixed.row)];
        EXPECT_STREQ(row.model, fixed.model);
        EXPECT_STREQ(row.script, fixed.script);
        // The braces widen the narrower fields to int, so that both arrays have one type and
        // compare as a whole. The two must list the fields in the same order.
        const std::array is = {row.life,     int{row.race}, int{row.defence}, int{row.absExp},    row.gold,
                               row.goldRate, int{row.type}, int{row.nameNo},  int{row.stealItem}, int{row.dropItem}};
        const std::array should = {fixed.life,     fixed.race, fixed.defence, fixed.exp,   fixed.gold,
                                   fixed.goldRate, fixed.type, fixed.nameNo,  fixed.steal, fixed.drop};
        EXPECT_EQ(is, should) << "row " << fixed.row;
    }
}

}  // namespace
