// A first day in Brellin: from the title through the book, across the town, into a house and out again, and the same
// place at night.

#include <gtest/gtest.h>

#include "party/day_time.h"
#include "runs/town_player.h"
#include "town/town_mode.h"

static Play TakeAStroll() {
    co_await BeginNewGame();
    Show("arrival");

    // Whoever develops the game has the whole town at once.
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await PressForDevelopment(kPadTriangle);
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

    while (EdGetTime(TownMode.NowTime) != kPeriodNight) {
        co_await PressForDevelopment(kPadUp);
        co_await PressUntil(kPadCross, WalksInTown, "the next hour");
    }
    co_await Wait(90);
    Show("night");
}

TEST(Run, Stroll) { PlayGame("stroll", TakeAStroll); }
