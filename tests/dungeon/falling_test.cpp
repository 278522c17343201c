/*
 * Takes a party of two through both falls: the second member takes over at no cost, while the fall
 * of the last one ends the run and halves the money.
 */
#include <gtest/gtest.h>

#include "support/dungeon_run.h"

TEST(Falling, TheNextOneTakesOverAndTheLastOneIsCarriedHome) {
    DungeonRun run;
    Session.BtAllDrawFlag = 0;
    CDngStatusData& party = *UserStatus;
    party.partySize = 2;
    party.maxLife[1] = party.life[1] = 60;
    party.money = 100;
    party.life[0] = 0;
    run.Frames(2);
    EXPECT_EQ(party.member, 1);
    EXPECT_EQ(party.money, 100);

    party.life[1] = 0;
    run.Frames(200);
    EXPECT_EQ(run.result, 0) << "the last words stay until a key is pressed";
    SetPadInput(0, {.buttons = kPadTriangle});
    for (int i = 0; i < 200 && run.result == 0; i++) run.Frame();
    EXPECT_NE(run.result, 0);
    // Of the 100 carried, 50 is lost and 50 stays.
    EXPECT_EQ(Journey.lost, 50);
    EXPECT_EQ(NextMapNo, 0);
    EXPECT_EQ(party.money, 50);
    EXPECT_EQ(party.life[0], party.maxLife[0]) << "at home one rests";
}
