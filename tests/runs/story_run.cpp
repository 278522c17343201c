// Brellin's story from the arrival to the farewell. What lies below is found at once, as developers do it; all scenes
// come by themselves: at the gate, at the hole, at houses that are whole, and when the hour turns.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string_view>

#include "core/gamepad.h"
#include "game/mode_machine_local.h"
#include "party/day_time.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "runs/chapters.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/people/villagers.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

enum Scene { kHole = 1011, kHarl = 1012, kRudaHome = 1013, kMinna = 1014, kTobitHome = 1115, kFarewell = 1016 };
enum Story { kLanternLit = 1207, kWishesMet = 1131 };

// Minna doesn't talk when her house is whole: she fetches her father.
Play AskForTheMiller() {
    constexpr int kUntilHeComes = 100;
    for (int tries = 0; tries < 20; tries++) {
        const auto minna = std::ranges::find_if(
            EdVillager, [](const CNPCharacter& each) { return each.appears && std::string_view(each.name) == "p47a"; });
        if (minna == std::end(EdVillager)) GiveUp("Minna isn't outside");
        const Vector at = minna->GetPosition();
        const float heading = minna->GetRotation().y;
        co_await WalkTo(at.x + 12 * std::sin(heading), at.z + 12 * std::cos(heading), 6);
        for (int step = 0; step < 4; step++) co_await NextFrame{TowardInTown(at.x, at.z)};
        co_await Press(kPadCross);
        co_await Wait(kUntilHeComes);
        if (!WalksInTown()) {
            co_await Watch("mill");
            co_return;
        }
    }
    GiveUp("the miller doesn't come");
}

Play LightTheLantern() {
    LookAway(false);
    co_await PressUntil(kPadCross, CorvinClimbs, "Corvin on his ladder");
    co_await ClimbInOneBreath("lantern-rungs");
    co_await Wait(100);
    Show("lantern-burns");
}

}  // namespace

Play TellOfBrellin() {
    enum Kind { kLodging, kShop, kBakery, kBoatHut, kWatchHouse, kCountingHouse, kWorkshop, kLantern };
    Show("arrival");
    co_await WalkTo(700, -60);
    for (int i = 0; !IsTold(kHole) && i < 600; i++) co_await NextFrame{TowardInTown(700, -150)};
    co_await Watch("hole");
    co_await WalkTo(700, 30);
    co_await BuildTheTown();
    co_await PassTimeUntil(kHarl, "harl");
    co_await PassTimeUntil(kRudaHome, "ruda");
    SaveData->GetDngStatus()->deepestFloor[0] = 3;
    co_await PassTimeUntil(kMinna, "minna");
    co_await PassTimeUntil(kTobitHome, "tobit");
    // The miller's children tell that the mill is whole.
    while (!WalksInTown() || EdGetTime(TownMode.NowTime) != kPeriodEvening) {
        if (!WalksInTown()) co_await Watch("evening");
        co_await NextFrame{{}, {.buttons = kPadRight}};
    }
    co_await Wait(120);
    co_await Watch("evening");
    co_await AskForTheMiller();
    EXPECT_TRUE(EditPartsInfo.GetCompEvent(kLodging));
    // Each by a way that passes no other.
    co_await WalkTo(950, 450);
    co_await Celebrate(kShop, "shop");
    co_await WalkTo(1140, 450);
    co_await WalkTo(1140, 950);
    co_await Celebrate(kBakery, "bakery");
    co_await WalkTo(1050, 950);
    co_await Celebrate(kCountingHouse, "countinghouse");
    co_await WalkTo(650, 940);
    co_await WalkTo(450, 940);
    co_await Celebrate(kWatchHouse, "watchhouse");
    co_await Celebrate(kWorkshop, "workshop");
    co_await WalkTo(450, 950);
    co_await WalkTo(450, 550);
    co_await Celebrate(kBoatHut, "boathut");
    // Odda's wish waits for an empty book; who builds on sees that it has come true.
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await PressForDevelopment(kPadL1 | kPadTriangle);
    co_await Wait(60);
    co_await Press(kPadSelect);
    co_await Until([] { return !WalksInTown(); }, "the people's thanks");
    co_await Watch("wishes");
    EXPECT_TRUE(IsTold(kWishesMet));

    co_await StepUpTo(kLantern, "lantern");
    co_await LightTheLantern();
    co_await Watch("lantern");
    EXPECT_TRUE(IsTold(kLanternLit));
    co_await BeatGreatOne(0, {700, 0, -40, 1}, {700, 0, -150, 1});
    co_await PassTimeUntil(kFarewell, "farewell");
    LookAway(false);
    co_await Wait(120);
    Show("end");
}

// By itself.
static Play PlayChapter() {
    co_await BeginNewGame();
    co_await TellOfBrellin();
}

TEST(Run, Story) { PlayGame("story", PlayChapter); }
