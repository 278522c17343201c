/*
 * Builds many floors and checks the rules they keep: a layout is whole and repeatable, and what
 * lies on it can be reached from the stair. Other tests place boxes and rings by hand on an
 * emptied map. The FloorTest cases share one static map, which SetUp makes the current one and
 * resets together with the save data. Build makes the layout first and then fills it, so the
 * contents always belong to the layout just made.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "battle/dungeon_services.h"
#include "dungeon/dungeon_map.h"
#include "dungeon/free_areas.h"
#include "graphics/vecmath.h"
#include "party/dungeon_finds.h"
#include "party/save_data.h"

namespace {

// Gives the index of the first cell with this part, or -1 if no cell has it.
int FindPart(const CDungeonMap& map, int part) {
    const auto* cell = std::ranges::find(map.cells, part, &MAPPARTS::part);
    return cell == std::end(map.cells) ? -1 : static_cast<int>(cell - map.cells);
}

// Two floors count as the same if owner, rotation and flags agree in every cell; nothing else in
// the layout is compared.
bool SameFloor(const FloorLayout& a, const FloorLayout& b) {
    return std::ranges::equal(a.cells, b.cells, [](const BUILD_MAP_INFO& x, const BUILD_MAP_INFO& y) {
        return x.owner == y.owner && x.rot == y.rot && x.flags == y.flags;
    });
}

TEST(FloorGenerator, EveryCodeGivesAWholeFloorAndTheSameEachTime) {
    int replaced = 0;
    for (int code = 0; code < kMapCodes; code++) {
        // Asks for 5, 6 or 7 rooms in turn: code 7 gives 5 + 1 = 6.
        const int rooms = 5 + code % 3;
        CRandom random(0), again(0);
        const FloorLayout layout = GenerateFloorOfCode(code, rooms, random);
        ASSERT_TRUE(IsWholeFloor(layout, true)) << "code " << code;
        if (code % 16 != 0) continue;
        ASSERT_TRUE(SameFloor(layout, GenerateFloorOfCode(code, rooms, again))) << "code " << code;
        // Equal states mean that both calls also left their generators at the same point, so
        // whatever is drawn next agrees too.
        ASSERT_EQ(random.state, again.state);
        CRandom own(static_cast<uint32_t>(code));
        // Counts the codes whose floor differs from the one a generator seeded with the code
        // itself makes. Only every 16th code gets this far, and fewer than one in twenty of those
        // may differ.
        replaced += !SameFloor(layout, GenerateFloor(own, rooms, true));
    }
    EXPECT_LT(replaced, kMapCodes / 16 / 20);  // most codes give their own floor
}

class FloorTest : public testing::Test {
protected:
    void SetUp() override {
        SaveData->Initialize();
        UserStatus = SaveData->GetDngStatus();
        UserStatus->Init();
        SetNowDungeonMap(map);
        map.initalize();
    }

    // The free areas are set before the layout is built. Passing 0 as random builds the other
    // side, as a test below does.
    void Build(int dungeon, int floor, int random = 1) {
        Session.selectMapNo = dungeon;
        UserStatus->floor = static_cast<int8_t>(floor);
        map.freeAreas = GetFreeAreas(GetDungeonRow(dungeon));
        map.randomFloor = 1;
        map.buildRandomMap(6, random);
        map.buildEventData(floor, 1, random);
    }

    static constinit CDungeonMap map;
};
constinit CDungeonMap FloorTest::map;

TEST_F(FloorTest, WhatLiesThereCanBeReached) {
    int lockedDoors = 0, boxes = 0, pieces = 0, rings = 0;
    UserStatus->partySize = kMembers;
    for (int dungeon = 0; dungeon < kDungeons; dungeon++) {
        BtAtraListMake(dungeon);
        for (int i = 0; i < 150; i++) {
            // Goes round the floors of the dungeon: with 20 floors, the first ten are built eight
            // times and the others seven.
            Build(dungeon, i % GetDungeonRow(dungeon).floors);
            const int stair = FindPart(map, kDownStair);
            const FloorReach reached = ReachableCells(map.layout, stair);
            const auto isReached = [&](const Vector& pos) {
                // Cells are stored row by row, so z counts whole rows of kFloorSide.
                return reached[static_cast<size_t>(FloorCell(pos.x) + kFloorSide * FloorCell(pos.z))];
            };
            const auto check = [&](const Vector& pos, const char* what) {
                // A failure here leaves only the lambda, so the loops go on to the next thing.
                ASSERT_TRUE(isReached(pos)) << what << " in dungeon " << dungeon << ", code " << map.mapCode;
            };
            for (const MAP_ITEM_BOX& box : map.boxes) {
                // The comma keeps the count under the same condition as the check.
                if (box.active) check(box.pos, "box"), boxes++;
            }
            for (const MAP_ATRA_BALL& ball : map.atraBalls) {
                if (ball.active) check(ball.pos, "piece"), pieces++;
            }
            for (const MAP_TRAP_CIRCLE& ring : map.traps) {
                if (ring.state) check(ring.pos, "ring"), rings++;
            }

            if (!map.lockDoor.active) continue;
            lockedDoors++;
            const int door = map.lockDoor.doorX + kFloorSide * map.lockDoor.doorY;
            const int key = ToInt(map.lockDoor.keyX) + kFloorSide * ToInt(map.lockDoor.keyY);
            // The door's cell is passed as closed, so the key must be reachable from the stair
            // without going through it.
            ASSERT_TRUE(ReachableCells(map.layout, stair, {&door, 1})[static_cast<size_t>(key)])
                << "the key is behind its door: dungeon " << dungeon << ", code " << map.mapCode;
            // The first box holds the item that goes with the dungeon: 217 in dungeon 1.
            ASSERT_EQ(map.boxes[0].itemNo, 216 + dungeon);
        }
    }
    // The checks above would also pass on empty floors; these lower bounds make sure that enough
    // things were met.
    EXPECT_GT(lockedDoors, 300);
    EXPECT_GT(boxes, 4000);
    EXPECT_GT(pieces, 500);
    EXPECT_GT(rings, 300);
}

TEST_F(FloorTest, OtherSideHasNeitherStairsNorLockedDoors) {
    for (int i = 0; i < 100; i++) {
        Build(0, 3, 0);
        ASSERT_GE(FindPart(map, kStart), 0);
        ASSERT_EQ(FindPart(map, kDownStair), -1);
        ASSERT_FALSE(map.lockDoor.active);
        ASSERT_EQ(map.atraCount, 0);
    }
}

TEST_F(FloorTest, WhoHasFallenWalksNoFloorAlone) {
    UserStatus->dungeon = 1;
    UserStatus->floor = 13;
    UserStatus->partySize = 2;
    // Member 1 is named for this floor only while alive; with no life left the answer is -1, as if
    // nobody had to walk alone.
    EXPECT_EQ(UserStatus->WhoWalksAlone(), 1);
    UserStatus->life[1] = 0;
    EXPECT_EQ(UserStatus->WhoWalksAlone(), -1);
}

TEST_F(FloorTest, RoomsAreSeenWhole) {
    Build(0, 0);
    map.FlushCheckMask();
    EXPECT_EQ(std::ranges::count(map.cellSeen, 1), 1);  // the stair
    const MAP_ROOM& room = map.layout.rooms[2];
    const Vector inside = CellCentre(room.x + 1, room.y + 1);
    // One look from a single cell uncovers the whole room: a room of 3 by 4 brings the count to 1
    // + 12 = 13. The sum holds only if the stair lies outside this room.
    map.checkMask(inside.x, inside.z);
    EXPECT_EQ(std::ranges::count(map.cellSeen, 1), 1 + room.w * room.h);
}

TEST_F(FloorTest, BoxesTakeTheNextFreePlace) {
    map.ClearContents();
    for (int i = 0; i < CFloor::kBoxes; i++) {
        EXPECT_EQ(map.SetTreasureBox({static_cast<float>(100 * i), 0, 0, 1}, 150, MAP_ITEM_BOX::kSmall), i);
    }
    // With every place taken, a further box is refused with -1.
    EXPECT_EQ(map.SetTreasureBox({}, 150, MAP_ITEM_BOX::kSmall), -1);
    // The box at x = 200 was the third, so its index is 2. It is found from 8 units away but not
    // from 17.
    EXPECT_EQ(map.GetActiveIvent({200, 0, 8, 1}), 2);
    EXPECT_EQ(map.GetActiveIvent({200, 0, 17, 1}), -1);
}

TEST_F(FloorTest, RingsSpringOnceAndGo) {
    map.ClearContents();
    map.SetupTrapCircle({10, 0, 10, 1});
    EXPECT_FALSE(map.DistTrapCircle({10, 0, 16, 1}));
    // Five units away is close enough, six is not. The ring has sprung by the next call, so even
    // its centre gives false.
    EXPECT_TRUE(map.DistTrapCircle({10, 0, 15, 1}));
    EXPECT_FALSE(map.DistTrapCircle({10, 0, 10, 1}));
    for (int i = 0; i < 46; i++) map.StepTrapCircle();
    EXPECT_EQ(map.traps[0].state, MAP_TRAP_CIRCLE::kOff);
}

}  // namespace
