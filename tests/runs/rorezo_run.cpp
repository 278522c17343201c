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
#include "town/town_menus.h"
#include "town/town_mode.h"

namespace {

enum Map { kRorezo = 4, kBridge = 37, kRoadsEnd = 40 };
enum Scene { kArrival = 1410, kVarnholtNamed = 1412, kFarewell = 1416, kWishesMet = 1531 };
enum Story { kVarnholtFound = 991, kGreatOneBeaten = 904 };
enum Member { kVarnholt = 5 };

Play TellTheStory() {
    co_await BeginNewGame();
    SaveData->GetDngStatus()->partySize = kVarnholt;
    // Quessa has shown the way.
    for (const int map : {2, 3, 14, 42, 23, static_cast<int>(kRorezo)}) SaveData->VisitMap(map, 1);
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TravelTo(kRorezo);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));

    constexpr int kRestFloor = 7;
    co_await WalkTo(540, 380);
    co_await MeetBelow({540, 240, kRorezo, kRestFloor}, kVarnholtFound, "below");
    EXPECT_EQ(SaveData->GetDngStatus()->partySize, kVarnholt + 1);
    co_await GoHome();
    co_await PressUntil(
        kPadCross, [] { return IsTold(kVarnholtNamed); }, "a word with Varnholt");
    co_await Watch("varnholt");

    co_await BuildTheTown();
    co_await Until([] { return IsTold(kWishesMet); }, "the bridge");
    co_await Watch("bridge");

    SaveData->SetGameFlag(kGreatOneBeaten, 1);
    co_await WalkTo(0, 216);
    for (int i = 0; MapNo != kBridge; i++) {
        if (i == 600) GiveUp("the bridge leads nowhere");
        co_await NextFrame{WalksInTown() ? TowardInTown(-76, 216) : PadInput{}};
    }
    co_await Until([] { return TownMode.GameMode != kTownSetUp; }, "the bridge");
    co_await Watch("farewell");
    EXPECT_TRUE(IsTold(kFarewell));
    EXPECT_TRUE(SaveData->VisitMap(kRoadsEnd, 0));
    for (int i = 0; MapNo != kRoadsEnd; i++) {
        if (i == 1200) GiveUp("the window stays shut");
        PadInput input = WalksInTown() ? TowardInTown(-1470, 216) : PadInput{};
        if (i % 60 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
}

}  // namespace

TEST(Run, Rorezo) { PlayGame("rorezo-story", TellTheStory); }
