#include <gtest/gtest.h>

#include <algorithm>

#include "support/dungeon_run.h"
#include "support/picture_strip.h"

namespace {

int FindPart(int part) {
    const auto* cell = std::ranges::find(NowDngMap->cells, part, &MAPPARTS::part);
    return static_cast<int>(cell - NowDngMap->cells);
}

// To a cell's middle, round boxes that lie in the way. False: he doesn't get there.
bool WalkTo(DungeonRun& run, int cell) {
    Vector goal = CellCentre(cell % kFloorSide, cell / kFloorSide);
    if (NowDngMap->layout.cells[cell].flags & kCellObject) goal.z += 50;
    float before = 1e9f;
    for (int frame = 0; frame < 2000; frame++) {
        const float distance = run.StepTo(goal);
        if (distance < 16) return true;
        if (frame % 30 != 0) continue;
        const bool isStuck = distance > before - 5;
        before = distance;
        const Vector hero = CharaMain.GetPosition();
        const float side = frame / 30 % 2 ? 60.0f : -60.0f;
        const Vector aside = {hero.x + (goal.z - hero.z > 20 ? side : 20), 0,
                              hero.z + (goal.x - hero.x > 20 ? side : 20), 1};
        for (int i = 0; isStuck && i < 25; i++) run.StepTo(aside);
    }
    return false;
}

TEST(DungeonMode, ThreeFloorsDownAndHomeAgain) {
    DungeonRun run;
    PictureStrip pictures(640, 448, 3);
    Session.BtAllDrawFlag = 0;
    for (int floor = 0; floor < 3; floor++) {
        ASSERT_EQ(UserStatus->floor, floor);
        MAP_LOCK_DOOR& door = NowDngMap->lockDoor;
        if (door.active) NowDngMap->CellAt(door.doorX, door.doorY)->part += kRoomDoor - kLockedDoor;
        const int from = FindPart(kDownStair);
        const std::vector<int> way = DungeonRun::FindWay(NowDngMap->layout, from, FindPart(kUpStair));
        ASSERT_FALSE(way.empty());
        for (size_t i = 1; i < way.size(); i++) {
            ASSERT_TRUE(WalkTo(run, way[i]))
                << "floor " << floor << ", code " << NowDngMap->mapCode << ", cell " << way[i];
            if (i != way.size() / 2) continue;
            Session.BtAllDrawFlag = 1;
            run.Frames(kFieldsUntilStill);
            pictures.Add();
            Session.BtAllDrawFlag = 0;  // it takes long
        }
        const Vector stairs = CharaMain.GetPosition();
        for (int i = 0; i < 200 && UserStatus->floor == floor; i++) run.StepTo({stairs.x, 0, stairs.z + 60, 1});
    }
    pictures.Save("cellars");
    EXPECT_EQ(UserStatus->floor, 3);

    const Vector arrival = CharaMain.GetPosition();
    for (int i = 0; i < 300 && run.result == 0; i++) run.StepTo({arrival.x, 0, arrival.z - 80, 1});
    EXPECT_NE(run.result, 0);
    EXPECT_EQ(NextMapNo, 0);
}

}  // namespace
