// Rorezo's story, from the road there to the farewell that opens Road's End. What lies below is found at once, as
// developers do it, and the great one falls by itself; all scenes come as they do in play.

#include <gtest/gtest.h>

#include "game/mode_machine_local.h"
#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

enum Map { kRorezo = 4, kBridge = 37, kRoadsEnd = 40 };
enum Scene { kArrival = 1410, kVarnholtNamed = 1412, kFarewell = 1416, kWishesMet = 1531 };
enum Story { kVarnholtFound = 991, kGreatOneBeaten = 904 };
enum Member { kVarnholt = 5 };

constexpr int kHall = 7;  // a kind of part
constexpr float kFootX = -76, kWindowX = -1470;

// Along the bridge, or to where it begins, until another place does.
Play GoOnTo(int map, float x) {
    constexpr float kMiddle = 216, kNear = 50;
    co_await WalkTo(x + (x < TownWorld.MainChara.GetPosition().x ? kNear : -kNear), kMiddle);
    for (int i = 0; MapNo != map; i++) {
        if (i == 900) GiveUp("the bridge leads nowhere");
        PadInput input = WalksInTown() ? TowardInTown(x, kMiddle) : PadInput{};
        if (i % 60 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "a place");
    co_await Wait(60);
}

Play Look(std::string name) {
    LookAway(false);
    co_await Wait(20);
    Show(name);
    LookAway(true);
}

Play TellTheStory() {
    co_await BeginNewGame();
    SaveData->GetDngStatus()->partySize = kVarnholt;
    // Quessa has shown the way.
    for (const int map : {2, 3, 14, 42, 23, static_cast<int>(kRorezo)}) SaveData->VisitMap(map, 1);
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TravelTo(kRorezo);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));

    co_await EnterHouse("i05h00");
    co_await Look("drawer");
    co_await LeaveHouse();

    constexpr int kRestFloor = 7;
    co_await WalkTo(540, 380);
    co_await MeetBelow({.x = 540, .z = 240, .dungeon = kRorezo, .floor = kRestFloor}, kVarnholtFound, "below");
    EXPECT_EQ(SaveData->GetDngStatus()->partySize, kVarnholt + 1);
    co_await GoHome();
    co_await PressUntil(
        kPadCross, [] { return IsTold(kVarnholtNamed); }, "a word with Varnholt");
    co_await Watch("varnholt");

    co_await BuildTheTown();
    co_await Until([] { return IsTold(kWishesMet); }, "the bridge");
    co_await Watch("bridge");

    SaveData->SetGameFlag(kGreatOneBeaten, 1);
    co_await GoOnTo(kBridge, kFootX);
    co_await Watch("farewell");
    EXPECT_TRUE(IsTold(kFarewell));
    EXPECT_TRUE(SaveData->VisitMap(kRoadsEnd, 0));

    co_await GoOnTo(kRorezo, 20);
    EXPECT_TRUE(TownWorld.pEditGround->GetPartsObject(kHall) == nullptr) << "the table is to be empty";
    co_await Look("table");
    co_await GoOnTo(kBridge, kFootX);
    co_await GoOnTo(kRoadsEnd, kWindowX);
}

}  // namespace

TEST(Run, Rorezo) { PlayGame("rorezo-story", TellTheStory); }
