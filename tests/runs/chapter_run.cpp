// The first chapter as a player meets it.

#include <gtest/gtest.h>

#include "game/mode_machine_local.h"
#include "runs/dungeon_player.h"
#include "runs/town_player.h"

// The hole by the well.
static Play GoDown() {
    co_await WalkTo(700, -60);
    for (int i = 0; mode != kModeDungeon; i++) {
        if (i == 2400) GiveUp("the hole doesn't lead down");
        PadInput input = WalksInTown() ? TowardInTown(700, -150) : PadInput{};
        if (i % 24 < 4) input.buttons = kPadCross;
        co_await NextFrame{input};
    }
}

static Play PlayChapter() {
    co_await BeginNewGame();
    Show("arrival");
    co_await GoDown();
    co_await ChooseFloor();
    Show("cellars");
    for (int floor = 0; floor < 3; floor++) {
        co_await CollectAll();
        Show("collected" + std::to_string(floor));
        co_await GoDeeper();
        Show("deeper" + std::to_string(floor));
    }
}

TEST(Run, Chapter) { PlayGame("chapter", PlayChapter); }
