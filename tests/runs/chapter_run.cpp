// The first chapter as a player meets it.

#include <gtest/gtest.h>

#include "runs/town_player.h"

static Play PlayChapter() {
    co_await BeginNewGame();
    Show("arrival");
}

TEST(Run, Chapter) { PlayGame("chapter", PlayChapter); }
