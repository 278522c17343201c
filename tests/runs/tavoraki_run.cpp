// Tavoraki's story, from the map that Brellin gives away to the one that opens the Ropewalk. What lies below is found
// at once, as developers do it; all scenes come by themselves.

#include <gtest/gtest.h>

#include "party/item_numbers.h"
#include "party/save_data.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/town_menus.h"

namespace {

enum Map { kTavoraki = 1 };
enum Scene { kArrival = 1110 };

Play TellTheStory() {
    co_await BeginNewGame();
    SaveData->SetGameFlag(1016, 1);  // Brellin has said farewell
    EdGetItem(Item::RoadMap, 1, 0);
    co_await TravelTo(kTavoraki);
    co_await Watch("arrival");
    EXPECT_TRUE(IsTold(kArrival));
}

}  // namespace

TEST(Run, Tavoraki) { PlayGame("tavoraki", TellTheStory); }
