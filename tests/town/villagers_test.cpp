/*
 * Checks who is out in the town at a given hour and where they are put. EdSelectVillager fills the
 * global EdVillagerInfo from the map's timetable and from the requests of scripts, and
 * EdInitVilagerPosition then gives those entries their places. Because this state is global, every
 * test starts over with EdInitVillagerControl.
 */
#include "town/people/villagers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <memory>

#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "support/town_ground.h"

namespace {

// At this time the selection reads time_table[0][0], the row that SetUp fills.
constexpr float kNoon = 1;

// A map with 16 people, of whom 0 to 7 are out at noon.
class TownPeople : public testing::Test {
protected:
    void SetUp() override {
        // Nobody is -1, as 0 is a villager's number. A table left at zero would name villager 0
        // everywhere.
        for (auto& week : map->time_table) {
            for (auto& row : week) std::ranges::fill(row, -1);
        }
        for (int no = 0; no < kMapVillagers; no++) {
            // The name must not be empty: Out takes an entry without one for a free place.
            std::snprintf(map->villager[no].name, sizeof map->villager[no].name, "p%02d", no);
            map->villager[no].index = no;
            if (no < 8) map->time_table[0][0][no] = no;
        }
        EdInitVillagerControl();
    }

    // Runs the selection anew and returns the numbers in the order of their places, which the
    // tests rely on. Some call it only to refresh EdVillagerInfo.
    std::vector<int> Out(float time = kNoon) const {
        EdSelectVillager(time, *map);
        std::vector<int> numbers;
        for (const VILLAGER_INFO& info : EdVillagerInfo) {
            if (info.name[0]) numbers.push_back(info.index);
        }
        return numbers;
    }

    std::unique_ptr<EDIT_MAP_INFO> map = std::make_unique<EDIT_MAP_INFO>();
};

using Numbers = std::vector<int>;

}  // namespace

TEST_F(TownPeople, AreOutByTheHourAndByWhatScriptsAskFor) {
    EXPECT_EQ(Out(), (Numbers{0, 1, 2, 3, 4, 5})) << "six at a time";
    EXPECT_EQ(Out(4), Numbers()) << "nobody in the evening";

    EdVillagerAppearOn(12, 2);
    EdVillagerAppearOff(0, 1);
    EdVillagerAppearIn(1, 1);
    // Whoever is asked for comes first, then the row goes on without 0 and 1 until six are out, so
    // 6 moves up.
    EXPECT_EQ(Out(), (Numbers{12, 2, 3, 4, 5, 6}));
    EdVillagerAppearOff(12, 1);
    EXPECT_EQ(Out().front(), 12) << "a request gives way to none of a lower priority";
    EdVillagerAppearOff(12, 2);
    EXPECT_EQ(Out(), (Numbers{2, 3, 4, 5, 6, 7}));
    // Numbers run from 0 to 15, so both requests must leave the selection as it was, whatever
    // their priority.
    EdVillagerAppearOn(16, 9);
    EdVillagerAppearOn(-1, 9);

    map->time_table[0][0][0] = -1;
    EXPECT_EQ(Out(), Numbers()) << "a row ends at its first nobody";
}

TEST_F(TownPeople, MayWalkWhenAScriptWantsIt) {
    EdVillagerAppearMove(3, 1, 1);
    Out();
    EXPECT_EQ(EdVillagerInfo[3].move, 0) << "only those whom it brings";
    // The request to walk was made before this one and is still kept. Now that a script brings
    // villager 3, he takes the first place and the request counts.
    EdVillagerAppearOn(3, 1);
    Out();
    EXPECT_EQ(EdVillagerInfo[0].index, 3);
    EXPECT_EQ(EdVillagerInfo[0].move, 1);
}

TEST_F(TownPeople, ComeByLotWhereTheMapSaysSo) {
    for (int i = 0; i < 5; i++) map->people_list[i] = 10 + i;
    EdCreateVillagerTable(*map);
    // The lot decides the order, so the numbers are sorted before they are compared. At noon the
    // five also replace the 0 to 7 from SetUp.
    for (const float time : {1.0f, 4.0f, 7.0f, 10.0f}) {
        Numbers out = Out(time);
        std::ranges::sort(out);
        EXPECT_EQ(out, (Numbers{10, 11, 12, 13, 14}));
    }
}

// Half of them stand by their houses, the others walk, and nobody is seen whose house isn't there.
TEST(PeopleOfBrellin, HaveTheirPlaces) {
    TownGround town;
    BuildWholeTown();
    CEditGround& ground = town.Ground();
    for (CNPCharacter& villager : EdVillager) villager.Initialize();
    EdInitVillagerControl();
    EdSelectVillager(kNoon, *TownWorld.EditMapInfo);
    GameSrand(7);
    EdInitVilagerPosition(ground);
    const int lot = GameRand();
    int standing = 0, walking = 0;
    for (int i = 0; i < kVillagersOut; i++) {
        const VILLAGER_INFO& info = EdVillagerInfo[i];
        SCOPED_TRACE(info.name);
        EXPECT_TRUE(info.placed);
        EXPECT_GE(ground.GetAreaCode(info.pos), 0);
        (info.move ? walking : standing)++;
        // Compares each walker with the walkers before him, so every pair is checked once. Those
        // who stand by their houses may be closer together.
        for (int other = 0; info.move && other < i; other++) {
            const VILLAGER_INFO& near = EdVillagerInfo[other];
            EXPECT_TRUE(!near.move || DistVector(info.pos, near.pos) > 200);
        }
    }
    EXPECT_EQ(standing, 3);
    EXPECT_EQ(walking, 3);

    const Vector where{700, 0, 600, 1};
    // With the same seed the next number must be the same again, although the people are now kept
    // away from a point.
    GameSrand(7);
    EdInitVilagerPosition(ground, &where);
    EXPECT_EQ(GameRand(), lot) << "the game's later lots don't depend on these";
    for (const VILLAGER_INFO& info : EdVillagerInfo) {
        EXPECT_TRUE(!info.placed || !info.move || DistVector(info.pos, where) > 200) << info.name;
    }
}
