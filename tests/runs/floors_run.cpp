// Looks round on the floors of all dungeons: build/pictures/floor-D-F-VIEW.png, D being the dungeon from 0 and F the
// floor from 1. GAME_FLOORS="2 9 18" shows other floors than the first.

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "battle/monster_record.h"
#include "monster/monster_frame.h"
#include "platform/display.h"
#include "platform/gs.h"
#include "runs/player.h"
#include "support/dungeon_run.h"
#include "support/pictures.h"

namespace {

class Floors : public testing::TestWithParam<int> {};

// As the player has it, from behind the hero's back.
void ShowFrom(DungeonRun& run, const Vector& place, float angle, const std::string& name) {
    CharaMain.SetPosition(place);
    CharaMain.SetRotation(0, angle + kPi, 0);
    MainCamera.SetAngleSoon(angle);
    run.Frames(50);
    // Only these four frames are watched. LookRound switches watching off before the run begins,
    // so the fifty above go by without it.
    GsWatch(true);
    run.Frames(4);
    SavePicture(name, ShownPicture());
    GsWatch(false);
}

// Where such a part fits: in place of a door, a way or a piece of a room.
int PlaceFor(int part) {
    const bool isWay = part < kRoomWall || part == kBlind || part == kGap || part == kFrozenDoor;
    const bool isDoor = Within(part - kRoomDoor, 4) || Within(part - kLockedDoor, 4) || part == kStart ||
                        (part >= kHeroDoors && part < kGap);
    // The way is asked for before the door, so a part that passes both tests goes in place of a
    // way. Whatever is neither of them, nor a niche, replaces room floor.
    const int like = isWay ? kWay : isDoor ? kRoomDoor : part == kNiche ? kRoomWall : kRoomFloor;
    const auto* cell = std::ranges::find(NowDngMap->cells, like, &MAPPARTS::part);
    // The first such cell counts; -1 makes LookRound leave the part out on a floor that has none.
    return cell == std::end(NowDngMap->cells) ? -1 : static_cast<int>(cell - NowDngMap->cells);
}

void ShowBack(DungeonRun& run, const std::string& name) {
    UserStatus->GetItem(ThisDungeon().mirror, 0);
    CharaMain.SetPosition(NowEventMan->FindSwitch(kEventMirror)->pos);
    run.Frames(4);
    SetPadInput(0, {.buttons = kPadCross});
    run.Frames(2);
    SetPadInput(0, {});
    run.Frames(100);
    // A failure here leaves only this function, and LookRound goes on with the next floor.
    ASSERT_TRUE(Session.BtUraDongeon);
    ClearMonsters();
    const MAP_ROOM& room = NowDngMap->layout.rooms[0];
    ShowFrom(run, CellCentre(room.x + 1, room.y + 1), 0.6f, name + "back");
}

TEST_P(Floors, LookRound) {
    GsWatch(false);
    DungeonRun run(GetParam());
    for (const int floor : AskedList("GAME_FLOORS", "1")) {
        // Floors are asked for from 1 but counted from 0, so 9 goes to 8. Floor 1 is not gone to:
        // if it is named after another floor, the check below fails and ends the test of this
        // dungeon.
        if (floor > 1) run.GoTo(floor - 1);
        ASSERT_EQ(UserStatus->floor, floor - 1);
        // On other floors the monsters stay, since the guard's picture needs the one in slot 0.
        if (NowDngMap->randomFloor == 1) ClearMonsters();
        const std::string name = "floor-" + std::to_string(GetParam()) + "-" + std::to_string(floor) + "-";
        const CDungeonEventData* arrival = NowEventMan->FindSwitch(kEventArrival);
        ShowFrom(run, arrival->pos, arrival->yaw, name + "arrival");
        if (NowDngMap->randomFloor != 1) {
            Vector place = {arrival->pos.x + 50, 0, arrival->pos.z + 170, 1};
            ShowFrom(run, place, kPi, name + "room");
            if (MainMonstorUnit.GetMonstorNum() == 0) continue;
            place = MainMonstorUnit.slotModel[0][0].GetPosition();
            ShowFrom(run, {place.x, 0, place.z - 100, 1}, kPi, name + "guard");
            continue;
        }
        const MAP_ROOM& room = NowDngMap->layout.rooms[0];
        const Vector middle = CellCentre(room.x + 1, room.y + 1);
        ShowFrom(run, {middle.x, 0, middle.z, 1}, 0.6f, name + "room");
        for (const int part : AskedList("GAME_PARTS", "0")) {
            const int cell = PlaceFor(part);
            if (cell < 0) continue;
            MAPPARTS& there = NowDngMap->cells[cell];
            // Only the rotation stays; the cell's other fields take their defaults. The old cell
            // is kept whole and put back after the picture, so that PlaceFor searches an unchanged
            // floor for the next part.
            const MAPPARTS before = std::exchange(there, {.part = part, .rot = there.rot});
            // Cells lie row by row: index kFloorSide + 2 is column 2 of row 1.
            Vector place = CellCentre(cell % kFloorSide, cell / kFloorSide);
            if (there.rot == 0) place.z += 40;
            ShowFrom(run, place, 0, name + "part" + std::to_string(part));
            there = before;
        }
        // Comes after the other pictures of the floor, since it uses the mirror and doesn't lead
        // back.
        if (Asked("GAME_BACK")) ShowBack(run, name);
    }
}
INSTANTIATE_TEST_SUITE_P(Run, Floors, testing::Range(0, kDungeons));

}  // namespace
