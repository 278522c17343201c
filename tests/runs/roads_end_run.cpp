// The end of the road, and the Murkwell under the Garden: what journey_run.cpp doesn't see there. The development menu
// leads to these places, and whoever stands there falls by himself.

#include <gtest/gtest.h>

#include "battle/dungeon_services.h"
#include "battle/monster_record.h"
#include "core/map_numbers.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "runs/board_player.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"

namespace {

constexpr int kRoadsEnd = 40;
enum Flag {
    kSheSatDown = 1009,
    kBrellinSeen = SceneFlag(0, 10),
    kRoadsEndSeen = SceneFlag(kRoadsEnd, 10),
    kTheEnd = SceneFlag(kRoadsEnd, 16)
};
constexpr int kLastStreet = 5, kMurkwell = 6;

// A scene below with its pictures. Who is asked something takes the first answer, or the second.
Play See(std::string name, Condition over = WalksOnFloor, bool takesSecond = false) {
    constexpr int kRead = 40;
    for (int frame = 1; !over(); frame++) {
        if (frame == 18000) GiveUp("the scene doesn't end: " + name);
        GlanceAt(frame, name);
        const int button = frame % kRead < 4 ? kPadCross : takesSecond && frame % kRead == kRead / 2 ? kPadDown : 0;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(button)}};
    }
    LookAway(true);
    co_await Wait(20);
    co_await Look(name + "-over");
}

// From the development menu to the board of a dungeon, all of whose floors are known.
Play GoToTheBoard(int dungeon = kLastStreet) {
    constexpr int kDungeonLine = 4;
    LookAway(true);
    co_await Wait(60);
    co_await Press(kPadDown, kDungeonLine);
    co_await Press(kPadCircle);
    co_await Wait(30);
    co_await Press(kPadRight, dungeon);
    SaveData->GetDngStatus()->deepestFloor[dungeon] = static_cast<int8_t>(GetDungeonRow(dungeon).floors - 1);
    co_await Press(kPadCircle);
    co_await Wait(120);
}

Play EnterFloor(int floor) {
    constexpr int kPage = 5, kPages = 20;
    co_await Press(kPadLeft, kPages);
    co_await Press(kPadUp, kPage);
    co_await Press(kPadRight, (floor - 1) / kPage);
    co_await Press(kPadDown, (floor - 1) % kPage);
    co_await Press(kPadCross);
    co_await Until([] { return mode == kModeDungeon && Session.BtEventMode; }, "a scene", 600);
}

// Whoever stands there falls, and what is told then begins.
Play Win(int event) {
    ClearMonsters();
    MainMonstorUnit.eventRequest = event;
    co_await Until([] { return Session.BtEventMode != 0; }, "what follows", 120);
}

Play EnterRoadsEnd() {
    LookAway(true);
    co_await BeginInBuiltTown(kRoadsEnd, kPadTriangle);
    co_await Wait(60);
}

Play LeaveForTheMenu() {
    co_await Press(kPadSelect | kPadStart);
    co_await Until([] { return mode == kModeDevMenu; }, "the development menu");
    co_await Wait(60);
    co_await Press(kPadUp, 9);
    co_await Press(kPadDown, 2);
    co_await Press(kPadTriangle);
    co_await Until([] { return mode == kModeTown; }, "the place again", 600);
    co_await Wait(60);
}

// The place itself: who is there, and what they say; its lamps, when stories have been told.
Play LookRoundAtRoadsEnd() {
    co_await EnterRoadsEnd();
    co_await Watch("arrival");
    for (const auto& [x, z] : {std::pair{-300.0f, 0.0f}, {0, 0}, {130, 10}, {200, 150}, {250, 168}}) {
        co_await WalkTo(x, z);
        co_await Look("road" + std::to_string(static_cast<int>(x)));
    }
    for (const char* name : {"tamme", "iver", "p38a"}) {
        co_await TalkTo(name);
        co_await Wait(90);
        co_await Look(name);
        co_await PressUntil(kPadCircle, WalksInTown, "the end of a talk");
    }
    co_await TalkTo("p38a");
    co_await Wait(90);
    co_await Press(kPadCross);
    co_await Wait(240);
    co_await Look("shop");
    co_await PressUntil(kPadCircle, WalksInTown, "the way out of the shop");
    co_await EnterHouse("i30h00");
    co_await Wait(60);
    co_await Look("lighthouse");
    co_await LeaveHouse();
    co_await Look("outside");
    SaveData->SetGameFlag(kFirstStory + 4, 1);
    co_await LeaveForTheMenu();
    co_await Watch("lamp");
    for (int i = 0; i < kStories; i++) SaveData->SetGameFlag(kFirstStory + i, 1);
    co_await LeaveForTheMenu();
    co_await Watch("lamps");
    co_await Look("lit");

    // Whoever doesn't want to see the end comes home all the same.
    SaveData->SetGameFlag(kSheSatDown, 1);
    SaveData->SetGameFlag(kBrellinSeen, 1);
    co_await LeaveForTheMenu();
    for (int i = 0; MapNo == kRoadsEnd; i++) {
        if (i == 60) GiveUp("the end can't be skipped");
        co_await Wait(30);
        co_await Press(kPadStart);
        co_await Press(kPadCross);
    }
    EXPECT_TRUE(IsTold(kTheEnd));
}

// Half-way down and at the bottom. Whoever likes forgets the way there, and begins at the first floor again.
Play SoundTheMurkwell(int floor) {
    const bool isBottom = floor == GetDungeonRow(kMurkwell).floors;
    co_await GoToTheBoard(kMurkwell);
    co_await Look("board");
    co_await EnterFloor(floor);
    co_await See("meets");
    EXPECT_EQ(UserStatus->floor, floor - 1);
    co_await Win(7);
    co_await See("has-won", WalksOnFloor, isBottom);
    EXPECT_EQ(SaveData->GetDngStatus()->deepestFloor[kMurkwell] > 0, !isBottom);
}
class Murkwell : public testing::TestWithParam<int> {};
TEST_P(Murkwell, HasABottom) {
    PlayGame("murkwell" + std::to_string(GetParam()), [] { return SoundTheMurkwell(GetParam()); });
}
INSTANTIATE_TEST_SUITE_P(Run, Murkwell, testing::Values(50, 100));

class LanternRooms : public testing::TestWithParam<int> {};
TEST_P(LanternRooms, RememberWhoGuardedTheirTown) {
    const int floor = GetParam();
    PlayGame("lantern" + std::to_string(floor), [floor]() -> Play {
        co_await GoToTheBoard();
        co_await EnterFloor(floor);
        co_await See("memory");
        co_await WalkOnFloor({480, 0, 400, 1});
        co_await Look("room");
    });
}
INSTANTIATE_TEST_SUITE_P(Run, LanternRooms, testing::Values(19, 22));

// Not all of her pages have been read.
Play FindTheLastDoorShut() {
    co_await GoToTheBoard();
    co_await EnterFloor(GetDungeonRow(kLastStreet).floors);
    co_await See("toll-house");
    co_await Win(7);
    co_await See("not-yet");
}
TEST(Run, LastDoor) { PlayGame("last-door", FindTheLastDoorShut); }

TEST(Run, RoadsEndPlace) { PlayGame("place", LookRoundAtRoadsEnd); }

}  // namespace
