// Whether a body gets from the stair to all that lies on a floor, past walls, posts and boxes: in all dungeons, above
// and below their floors of rest. GAME_WAYS=200 walks more floors of each look. Nobody fights: who sleeps bars no way,
// and whoever is awake can be struck.

#include <gtest/gtest.h>

#include <algorithm>

#include "actors/poly_query.h"
#include "battle/monster_record.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "platform/gs.h"
#include "runs/player.h"
#include "runs/way_finder.h"
#include "support/dungeon_run.h"

namespace {

class Ways : public testing::TestWithParam<int> {};

// What a key or a member opens.
void OpenDoors() {
    for (MAPPARTS& cell : NowDngMap->cells) {
        if (Within(cell.part - kLockedDoor, 4)) cell.part += kRoomDoor - kLockedDoor;
        if (!IsSealed(cell.part)) continue;
        constexpr int kSealedDoors = kBlind + 1;
        const bool isDoor = cell.part >= kSealedDoors && cell.part < kGap;
        cell.part = isDoor ? kRoomDoor + (cell.part - kSealedDoors) % 4 : kWay;
    }
}

// No box opens toward a wall right before it.
void LookBeforeLocks() {
    constexpr float kRoom = 40, kEyes = 16;
    static CCPoly polys[4000];
    for (const MAP_ITEM_BOX& box : NowDngMap->boxes) {
        if (!box.active) continue;
        Vector from = box.pos, to = box.Before(kRoom), wall;
        from.y = to.y = kEyes;
        const int count = NowDngMap->setCollisionData(polys, from, kRoom, 1);
        EXPECT_LT(CheckHit(wall, std::span(polys).first(static_cast<size_t>(count)), from, to, 1, 0), 0)
            << "a box at " << box.pos.x << " " << box.pos.z << ", code " << NowDngMap->mapCode;
    }
}

void WalkFloor() {
    constexpr float kNear = 20, kStep = 4;
    const auto expectWay = [](const Vector& to, float near, const char* what) {
        const std::vector<Vector> way = FindPath(to, near, kShortStep);
        const bool leadsOverBoxes = std::ranges::any_of(way, [](const Vector& at) { return at.y > kStep; });
        EXPECT_TRUE(!way.empty() && !leadsOverBoxes) << what << " at " << to.x << " " << to.z << ", floor "
                                                     << UserStatus->floor + 1 << " code " << NowDngMap->mapCode;
    };
    CharaMain.SetPosition(NowEventMan->FindSwitch(kEventArrival)->pos);
    expectWay(NowEventMan->FindSwitch(kEventOnward)->pos, 4, "the next stair");
    for (const MAP_EVENT& find : NowDngMap->events) {
        if (find.kind != MAP_EVENT::kFree) expectWay(find.pos, kNear, "a find");
    }
    for (int i = 0; i < kMonsters; i++) {
        if (MainMonstorUnit.slot[i].state == MONSTOR_STATUS::kFree) continue;
        expectWay(MainMonstorUnit.slotModel[i][0].GetPosition(), kNear, "a monster");
    }
}

TEST_P(Ways, LeadToAllThatLiesThere) {
    GsWatch(false);
    const int deals = Asked("GAME_WAYS", 4);
    DungeonRun run(GetParam());
    mode = kModeDungeon;
    UserStatus->partySize = kMembers;
    std::ranges::fill(UserStatus->limitZone[GetParam()], -1);
    const DungeonRow& dungeon = GetDungeonRow(GetParam());
    for (int i = 0; i < dungeon.looks.count; i++) {
        int floor = dungeon.looks.item[i].floor;
        while (dungeon.FindFixed(floor - 1)) floor++;
        if (floor > 1) run.GoTo(floor - 1);
        for (int deal = 0; deal < deals; deal++) {
            BtCleatRandomMap();
            BtArrengeMonstor();
            OpenDoors();
            WalkFloor();
            LookBeforeLocks();
        }
    }
}
INSTANTIATE_TEST_SUITE_P(Run, Ways, testing::Range(0, kDungeons));

}  // namespace
