// What happens on floors by their script.

#include <gtest/gtest.h>

#include <algorithm>

#include "battle/shot_effect.h"
#include "dungeon/event_script.h"
#include "dungeon/member_change.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "support/dungeon_run.h"
#include "support/picture_strip.h"

namespace {

class FloorScripts : public testing::Test {
protected:
    // A floor is drawn only for pictures: it takes long.
    FloorScripts() { Session.BtAllDrawFlag = 0; }

    void Press(int button) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
        run.Frames(2);
        SetPadInput(0, {});
        run.Frames(10);
    }
    // Drawing is on for just four frames, enough for a fresh picture, and off again afterwards.
    void Take(PictureStrip& pictures) {
        Session.BtAllDrawFlag = 1;
        run.Frames(4);
        pictures.Add();
        Session.BtAllDrawFlag = 0;
    }

    DungeonRun run;
};

TEST_F(FloorScripts, TheCoatSwapsOnTheFloorOfRest) {
    PictureStrip pictures(640, 448, 3);
    run.GoTo(7);
    const FLOOR_NPC& coat = NowDngMap->npcs[0];
    ASSERT_NE(coat.chara.model, nullptr);
    // The event names the thing it wants only later, in item_list, so all three are put in the
    // pack beforehand.
    for (const int wanted : {Item::SpareRivet, Item::HotCider, Item::QuinceBalm}) {
        UserStatus->GetItem(wanted, 0);
    }
    // Counts the filled places; a negative number marks an empty one.
    const auto held = [] {
        const ITEM_PACK& pack = UserStatus->pack;
        return std::ranges::count_if(pack.number, [](int item) { return item >= 0; });
    };
    CharaMain.SetPosition(coat.offset.x - 40, 0, coat.offset.z + 40);
    run.Frames(100);
    Take(pictures);
    // About 19 units from the coat, against some 57 before. The event must have started from here.
    CharaMain.SetPosition(coat.offset.x - 10, 0, coat.offset.z + 16);
    run.Frames(60);
    ASSERT_EQ(Session.BtEventMode, 1);
    Take(pictures);
    const auto before = held();
    // Presses through the talk until the chooser opens. Sixty presses of 12 frames each are the
    // limit, so a talk that never ends fails the check below instead of hanging.
    for (int i = 0; i < 60 && Session.BtGameModeFlag != DungeonSession::kItemChooser; i++) Press(kPadCross);
    ASSERT_EQ(Session.BtGameModeFlag, DungeonSession::kItemChooser);
    run.Frames(40);
    pictures.Add();
    pictures.Save("coat");
    // Read only now, when the chooser is open and the event has set its list.
    const int wanted = BtEventInfo.item_list[0];
    for (int i = 0; i < 10 && UserStatus->pack.number[i] != wanted; i++) Press(kPadRight);
    for (int i = 0; i < 20 && Session.BtEventMode; i++) Press(kPadCross);
    EXPECT_EQ(Session.BtEventMode, 0);
    EXPECT_LT(UserStatus->SearchItemIndexNo(wanted), 0);
    // The wanted thing is gone, but the pack may have lost no more than that one place.
    EXPECT_GE(held(), before - 1);
}

// A corner of the wash-house is barred until a shot breaks what stands there.
TEST_F(FloorScripts, ShotsBringDownThePileInTheWashHouse) {
    PictureStrip pictures(640, 448, 3);
    run.GoTo(3);
    ClearMonsters();
    CharaMain.SetPosition(880, 0, 240);
    MainCamera.SetAngleSoon(-kPi / 4);
    run.Frames(60);
    Take(pictures);
    EXPECT_EQ(NowDngMap->boxes[0].active, 1);
    // Walks towards x = 966 until StepTo returns 6 or less, at most 120 steps, then lets go of the
    // stick so that the hero does not walk on in later frames. Before the shot he must stop short
    // of 940; afterwards he must get past 955.
    const auto walk = [this] {
        for (int i = 0; i < 120 && run.StepTo({966, 0, 160, 1}) > 6; i++) {
        }
        SetPadInput(0, {});
        return CharaMain.GetPosition();
    };
    EXPECT_LT(walk().x, 940);

    // Back to the first starting point, so that both walks differ only in what stands in the way.
    CharaMain.SetPosition(880, 0, 240);
    run.Frames(60);
    Vector touched;
    // Stands in for a shot: the collision check is called directly, with no weapon fired.
    EXPECT_EQ(checkCollision(touched, {925, 10, 195, 1}, {20, 0, -20, 0}, 2, 1), kTouchesFloor);
    run.Frames(14);
    Take(pictures);
    run.Frames(60);
    Take(pictures);
    pictures.Save("wash_house");
    EXPECT_GT(walk().x, 955);
}

// A script can put somebody in front, and ask for another event: the one before is back by then.
TEST_F(FloorScripts, OneEventFollowsAnother) {
    constexpr int kTrap = 4;
    TakePictures();
    Session.BtAllDrawFlag = 1;
    UserStatus->partySize = 2;
    for (int i = 0; i < 2; i++) {
        // The number is set before the request, which the following frames take up.
        BtEventInfo.script_no = kTrap;
        BtEventInfo.request = kRequestEvent;
        run.Frames(4);
        EXPECT_EQ(Session.BtEventMode, 1);
        EXPECT_EQ(UserStatus->member, 0);
        // Puts member 1 in front during the event. The second round then expects member 0 again,
        // which shows that the change was undone before the next event began.
        selectChrUnit(1, 0);
        run.Frames(2);
    }
}

// Monsters take the memory in which the event's people were.
TEST_F(FloorScripts, AnEventWithPeopleLeadsToTheOtherSide) {
    constexpr int kWhoRests = 951;
    SaveData->SetGameFlag(kWhoRests, 0);
    run.GoTo(7);
    // Waits for the event's people to be loaded; without a model in NPCUnit the change of side
    // would test nothing.
    for (int i = 0; i < 200 && !NPCUnit[0].model; i++) run.Frame();
    ASSERT_TRUE(NPCUnit[0].model);
    BtEventInfo.request = kRequestOtherSide;
    run.Frames(200);
    EXPECT_EQ(Session.BtUraDongeon, 1);
}

TEST_F(FloorScripts, TheStairHomeAsksFirst) {
    PictureStrip pictures(640, 448, 2);
    const Vector stair = NowEventMan->FindSwitch(kEventHome)->pos;
    CharaMain.SetPosition(stair);
    run.Frames(80);
    ASSERT_EQ(Session.BtGameModeFlag, DungeonSession::kWayOut);
    pictures.Add();
    pictures.Save("way_home");
    // Down leaves the first answer, so this visit refuses and the run goes on with result 0. The
    // second visit presses only the cross, takes the first answer and ends the run.
    Press(kPadDown);
    Press(kPadCross);
    run.Frames(80);
    EXPECT_EQ(Session.BtGameModeFlag, DungeonSession::kPlay);
    EXPECT_EQ(run.result, 0);

    CharaMain.SetPosition(stair);
    run.Frames(60);
    Press(kPadCross);
    for (int i = 0; i < 200 && run.result == 0; i++) run.Frame();
    EXPECT_NE(run.result, 0);
}

}  // namespace
