// Tavoraki's story, from the map that Brellin gives away to the one that opens the Ropewalk. What lies below is found
// at once, as developers do it; all scenes come by themselves.

#include <gtest/gtest.h>

#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/vu0.h"
#include "runs/chapters.h"
#include "runs/dungeon_player.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/town_menus.h"
#include "town/town_world.h"

namespace {

enum Map { kTavoraki = 1, kVovazi = 2, kRopewalk = 14 };
enum Scene { kArrival = 1110, kTurn = 1111, kTeskNamed = 1112, kFarewell = 1116 };
enum Story { kRiverRuns = 20, kTeskFound = 961 };

// Ripples lie clear of the mist, but not the sea.
bool SeaLiesInMist() {
    for (const CMapParts& object : TownWorld.pEditGround->mapObject) {
        CFrame* const sea = object.water_frame ? object.water_frame->SearchFrame("cube1") : nullptr;
        if (sea) return sea->attr.fog != 0;
    }
    return false;
}

}  // namespace

Play TellOfTavoraki() {
    co_await TravelTo(kTavoraki);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));
    EXPECT_TRUE(SeaLiesInMist());
    co_await BuildTheTown();
    // Who builds on sees that the river is whole.
    for (int i = 0; i < 2; i++) {
        co_await Press(kPadSelect);
        co_await Wait(60);
    }
    co_await Until([] { return !WalksInTown(); }, "the river");
    co_await Watch("turn");
    EXPECT_TRUE(IsTold(kTurn));
    EXPECT_TRUE(IsTold(kRiverRuns));

    co_await WalkTo(300, 1700);
    co_await MeetBelow({.x = 190, .z = 1700, .dungeon = kTavoraki, .floor = 8}, kTeskFound, "below");
    EXPECT_EQ(SaveData->GetDngStatus()->partySize, kTesk + 1);
    for (const float z : {400.0f, 210.0f}) co_await WalkOnFloor(Vector{236, 0, z, 1});  // round the bench
    co_await GoHome();
    co_await Watch("tesk");
    EXPECT_TRUE(IsTold(kTeskNamed));

    co_await BeatGreatOne(kTavoraki, {300, 0, 1700, 1}, {190, 0, 1700, 1});
    co_await PassTimeUntil(kFarewell, "farewell");
    co_await TravelTo(kRopewalk);
    co_await Watch("ropewalk");
    EXPECT_GT(SaveData->VisitMap(kVovazi, 0), 0) << "the road ends here";
}

// Ruda has come along, and Brellin has given the map.
static Play PlayChapter() {
    co_await BeginNewGame();
    SaveData->GetDngStatus()->partySize = kTesk;
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TellOfTavoraki();
}

TEST(Run, Tavoraki) { PlayGame("tavoraki", PlayChapter); }
