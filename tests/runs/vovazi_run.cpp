// Vovazi's story, from the road there to the farewell that opens Quessa. What lies below is found at once, as
// developers do it, and the great one falls by itself; all scenes come as they do in play.

#include <gtest/gtest.h>

#include "game/mode_machine_local.h"
#include "party/item_numbers.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "runs/chapters.h"
#include "runs/dungeon_player.h"
#include "runs/menu_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/town_menus.h"
#include "town/town_mode.h"

namespace {

enum Map { kVovazi = 2, kQuessa = 3 };
enum Scene {
    kArrival = 1210,
    kTurn = 1211,
    kOsaneNamed = 1212,
    kFreshFlower = 1213,
    kTwoPennies = 1214,
    kFarewell = 1216,
    kWishesMet = 1331,
};
enum Story { kOsaneFound = 971, kHookWakes = 48 };

// The way down leads to the floor of rest, where somebody waits.
Play FetchOsane() {
    constexpr int kRestFloor = 8;
    co_await WalkTo(1000, 560);
    co_await MeetBelow({.x = 1000, .z = 350, .dungeon = kVovazi, .floor = kRestFloor}, kOsaneFound, "below");
    EXPECT_EQ(SaveData->GetDngStatus()->partySize, kOsane + 1);
    co_await GoHome();
}

}  // namespace

Play TellOfVovazi() {
    enum Kind { kIceCellar, kInn, kSunHouse = 5, kStoreHouse = 7, kClockHouse = 8 };
    co_await TravelTo(kVovazi);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));

    co_await FetchOsane();
    co_await PressUntil(
        kPadCross, [] { return IsTold(kOsaneNamed); }, "a word with Osane");
    co_await Watch("osane");

    co_await BuildTheTown();
    co_await Watch("wishes");
    EXPECT_TRUE(IsTold(kWishesMet));
    // Along the first hill, then up the second and the third.
    co_await Celebrate(kStoreHouse, "storehouse");
    co_await WalkTo(1000, 560);
    co_await Celebrate(kInn, "inn");
    co_await EnterHouse("i03h01");
    co_await Watch("turn");
    EXPECT_TRUE(IsTold(kTurn));
    EXPECT_TRUE(IsTold(kHookWakes));
    co_await LeaveHouse();

    co_await WalkTo(1480, 420);
    // A frost flower that ice kept fresh, and two coins that elders had.
    co_await WalkTo(1480, 640);
    co_await WalkTo(1700, 706);
    co_await WalkTo(1650, 900);
    co_await WalkTo(1506, 1250);
    co_await Celebrate(kSunHouse, "sunhouse");
    EdGetItem(Item::FrostFlower, 1, 0);
    co_await PassTimeUntil(kFreshFlower, "flower");
    co_await Celebrate(kClockHouse, "clockhouse");
    for (const int penny : {Item::SunPenny, Item::MoonPenny}) EdGetItem(penny, 1, 0);
    co_await PassTimeUntil(kTwoPennies, "pennies");

    co_await BeatGreatOne(kVovazi, {1000, 0, 560, 1}, {1000, 0, 350, 1});
    co_await PassTimeUntil(kFarewell, "farewell");
    EXPECT_TRUE(SaveData->VisitMap(kQuessa, 0));
}

// Ropewalk has shown the way.
static Play PlayChapter() {
    co_await BeginNewGame();
    SaveData->GetDngStatus()->partySize = kOsane;
    SaveData->VisitMap(kVovazi, 1);
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TellOfVovazi();
}

TEST(Run, Vovazi) { PlayGame("vovazi-story", PlayChapter); }
