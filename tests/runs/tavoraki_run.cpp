// Tavoraki's story, from the map that Brellin gives away to the one that opens the Ropewalk. What lies below is found
// at once, as developers do it; all scenes come by themselves.

#include <gtest/gtest.h>

#include "party/item_numbers.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/town_menus.h"

namespace {

enum Map { kTavoraki = 1, kRopewalk = 14 };
enum Scene { kArrival = 1110, kTurn = 1111, kTeskNamed = 1112, kFarewell = 1116 };
enum Story { kRiverRuns = 20, kGreatOneBeaten = 901 };

Play TellTheStory() {
    co_await BeginNewGame();
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TravelTo(kTavoraki);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));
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

    SaveData->dngStatus.partySize = 3;
    co_await PassTimeUntil(kTeskNamed, "tesk");
    SaveData->SetGameFlag(kGreatOneBeaten, 1);
    co_await PassTimeUntil(kFarewell, "farewell");
}

}  // namespace

TEST(Run, Tavoraki) { PlayGame("tavoraki", TellTheStory); }
