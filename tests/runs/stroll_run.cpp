// A first day in Brellin: from the title through the book, across the town, into a house and out again, and the same
// place at night. Developers' keys build the town and turn the hours.

#include <gtest/gtest.h>

#include "party/day_time.h"
#include "runs/developer.h"
#include "runs/town_player.h"
#include "sound/music.h"
#include "town/ground/edit_ground.h"
#include "town/town_mode.h"
#include "town/town_world.h"

static Play TakeAStroll() {
    co_await BeginNewGame();
    Show("arrival");
    static int silentFrames;
    silentFrames = 0;
    WatchFrames([] { silentFrames += SndBgmCheck() != kBgmPlaying; });

    // Whoever develops the game has the whole town at once.
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await PressForDevelopment(kPadL1 | kPadTriangle);
    co_await Wait(60);
    Show("building");
    co_await Press(kPadSelect);
    co_await PressUntil(kPadCross, WalksInTown, "the way back from building");
    co_await Wait(60);

    co_await WalkTo(50, 540);
    Show("meadow");
    co_await WalkTo(50, 350);
    co_await WalkTo(450, 350);
    Show("street");
    co_await WalkTo(1050, 350);
    Show("garden");
    co_await EnterHouse("i01h00");
    co_await Wait(60);
    Show("inside");
    co_await LeaveHouse();
    Show("outside");
    if (silentFrames > 0) GiveUp("the town's tune broke off on the way");

    while (EdGetTime(TownMode.NowTime) != kPeriodNight) {
        co_await PressForDevelopment(kPadUp);
        co_await PressUntil(kPadCross, WalksInTown, "the next hour");
    }
    co_await Wait(90);
    Show("night");
}

TEST(Run, Stroll) { PlayGame("stroll", TakeAStroll); }

// Somebody has brought the Long Mast its ladder.
static Play ClimbTheMast() {
    co_await BeginInBuiltTown();
    co_await PressUntil(kPadStart | kPadCross, WalksInTown, "the end of the arrival");
    co_await Wait(60);
    const Vector mast = TownWorld.pEditGround->GetPartsObject(9)->GetPosition();
    co_await WalkTo(50, 350);
    co_await WalkTo(mast.x, mast.z + 110);
    co_await WalkTo(mast.x, mast.z + 48, 3);
    Show("ladder");
    co_await Press(kPadCross);
    co_await Wait(60);
    Show("climbing");
    co_await PressUntil(0, WalksInTown, "the lookout");
    if (TownWorld.MainChara.GetPosition().y < 60) GiveUp("he isn't up there");
    co_await Hold({.rx = 255}, 90);
    Show("lookout");

    for (int i = 0; i < 20; i++) co_await NextFrame{TowardInTown(mast.x, mast.z + 200)};
    co_await Press(kPadCross);
    co_await Wait(60);
    co_await PressUntil(0, WalksInTown, "the ground");
    if (TownWorld.MainChara.GetPosition().y > 5) GiveUp("he isn't down again");
}

TEST(Run, Lookout) { PlayGame("lookout", ClimbTheMast); }
