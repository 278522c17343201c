// Looks round on the floors of all dungeons: build/pictures/floor-D-F-VIEW.png, D being the dungeon from 0 and F the
// floor from 1. GAME_FLOORS="2 9 18" shows other floors than the first.

#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>

#include "monster/monster_frame.h"
#include "platform/display.h"
#include "platform/gs.h"
#include "support/dungeon_run.h"
#include "support/pictures.h"

namespace {

class Floors : public testing::TestWithParam<int> {};

// As the player has it, from behind the hero's back.
void ShowFrom(DungeonRun& run, const Vector& place, float angle, const std::string& name) {
    CharaMain.SetPosition(place);
    MainCamera.SetAngleSoon(angle);
    run.Frames(50);
    GsWatch(true);
    run.Frames(4);
    SavePicture(name, ShownPicture());
    GsWatch(false);
}

TEST_P(Floors, LookRound) {
    const char* chosen = std::getenv("GAME_FLOORS");
    std::istringstream floors(chosen ? chosen : "1");
    GsWatch(false);
    DungeonRun run(GetParam());
    for (int floor = 0; floors >> floor;) {
        if (floor > 1) run.GoTo(floor - 1);
        ASSERT_EQ(UserStatus->floor, floor - 1);
        ClearMonsters();
        const std::string name = "floor-" + std::to_string(GetParam()) + "-" + std::to_string(floor) + "-";
        const CDungeonEventData* arrival = NowEventMan->FindSwitch(kEventArrival);
        ShowFrom(run, arrival->pos, arrival->yaw, name + "arrival");
        if (NowDngMap->randomFloor != 1) {
            ShowFrom(run, {arrival->pos.x, 0, arrival->pos.z + 200, 1}, 0.5f, name + "room");
            continue;
        }
        const MAP_ROOM& room = NowDngMap->layout.rooms[0];
        ShowFrom(run, CellCentre(room.x + 1, room.y + room.h - 1), 0.5f, name + "room");
        for (int i = 0; i < kFloorCells; i++) {
            if (NowDngMap->cells[i].part != kWay) continue;
            ShowFrom(run, CellCentre(i % kFloorSide, i / kFloorSide), NowDngMap->cells[i].rot ? kPi / 2 : 0,
                     name + "way");
            break;
        }
    }
}
INSTANTIATE_TEST_SUITE_P(Run, Floors, testing::Range(0, kDungeons));

}  // namespace
