/*
 * Gives items, weapons, attachments, life, water and dungeon pieces to a freshly initialized
 * status and checks what it then holds. GetItem answers with the slot it filled, or with -1 once
 * the spare slots beyond the capacity are used up too, and bagFull keeps note that a capacity was
 * passed. Changes of life and water are requested first and then carried out by Step, which also
 * makes the party thirsty.
 */
#include "party/party_status.h"

#include <gtest/gtest.h>

#include "party/tidy_up.h"

class Party : public testing::Test {
protected:
    Party() { party.Initialize(); }

    CUserStatus party{};
};

TEST_F(Party, ReceivesBeyondItsBag) {
    EXPECT_EQ(party.weapon[0][0].mainElement, 3);
    EXPECT_EQ(party.CheckDefaultWeapon(0), 1);

    // 48 items in the bag, and two at hand that count too.
    for (int i = 0; i < 48; i++) EXPECT_EQ(party.GetItem(150, 0), i);
    // Two at hand bring the 48 in the bag to 50, so the check reports 1, while bagFull stays 0
    // because nothing has gone past the limit yet.
    party.pack.active[1] = 160;
    party.pack.activeCount[1] = 2;
    EXPECT_EQ(party.CheckItemGet(150), 1);
    EXPECT_EQ(party.bagFull, 0);
    for (int i = 0; i < 4; i++) EXPECT_EQ(party.GetItem(151, 0), i < 3 ? 50 + i : -1);
    EXPECT_EQ(party.bagFull, 1);
    // The overflow goes to slots 50 to 52 and not to the first empty one, so 48 stays empty.
    EXPECT_EQ(party.pack.number[48], -1);
    EXPECT_EQ(party.pack.number[52], 151);
    EXPECT_EQ(party.pack.number[53], -1);  // there was no room for the fourth

    EXPECT_EQ(party.SearchItemIndexNo(160), 1);
    EXPECT_EQ(party.LostItem(150), 0);
    EXPECT_EQ(party.SearchItemIndexNo(150), 1);
    EXPECT_EQ(party.GetItem(238, 0), 0);
    EXPECT_EQ(party.worldMap, 1);
}

TEST_F(Party, ReceivesWeaponsAndAttachmentsBeyondTheirSlots) {
    for (int slot = 1; slot < 11; slot++) {
        EXPECT_EQ(party.bagFull, 0) << "ten have room";
        EXPECT_EQ(party.GetItem(257, 0), slot);
    }
    EXPECT_EQ(party.GetItem(257, 0), -1);
    EXPECT_EQ(party.GetItem(299, 0), 0);  // another member's
    EXPECT_EQ(party.CheckWeaponUser(376), 5);
    EXPECT_EQ(party.CheckWeaponUser(377), -1);

    party.bagFull = 0;
    // Attachments have 40 slots and 3 spare ones, and answer 2 and 3 where bag items answer 1 and
    // 1.
    for (int slot = 0; slot < 43; slot++) {
        EXPECT_EQ(party.CheckItemGet(81), slot < 40 ? 0 : 2);
        EXPECT_EQ(party.GetItem(81, 1), slot);
    }
    EXPECT_EQ(party.bagFull, 3);
    EXPECT_EQ(party.GetItem(81, 1), -1);
    EXPECT_EQ(party.GetItem(150, 0), 0) << "the bag has room";
}

TEST_F(Party, ToolsBehindAGapMoveUp) {
    for (const int tool : {259, 260, 277}) party.GetItem(tool, 0);
    // The equipped index must follow 260 from slot 2 down to slot 1, or the hand would suddenly
    // hold 277.
    party.equipped[0] = 2;
    party.weapon[0][1].number = -1;  // it broke
    CloseGapsBetweenTools(party);
    EXPECT_EQ(party.weapon[0][1].number, 260);
    EXPECT_EQ(party.weapon[0][2].number, 277);
    EXPECT_EQ(party.weapon[0][3].number, -1);
    EXPECT_EQ(party.EquippedWeapon(0)->number, 260);
}

TEST_F(Party, LifeAndWaterChangeAtOnceOrOverFrames) {
    party.Init();
    // Keeps thirst from lowering the water, so that the exact comparisons below hold.
    party.waterHold = 1;
    party.SetNextLife(0, 5, 0);
    EXPECT_EQ(party.life[0], 5);
    party.AddNowLife(0, -1, 10);  // less than one a frame is one
    EXPECT_EQ(party.life[0], 5);
    party.Step(0);
    EXPECT_EQ(party.life[0], 4);
    // The last argument is the percentage of the change made in one Step, after the change is cut
    // to what fits: from 4 to the limit of 70 is 66, and half of that leads to 37.
    party.AddNowLife(0, 1000, 50);
    party.Step(0);
    EXPECT_EQ(party.life[0], 37);
    party.AddNowLife(0, -1000, 10);  // first ends the change before
    EXPECT_EQ(party.life[0], 70);
    EXPECT_EQ(party.CheckLife(), 0);
    for (int i = 0; i < 10; i++) party.Step(0);
    EXPECT_EQ(party.life[0], 0);
    EXPECT_EQ(party.lifeStep[0], 0);

    party.AddDrink(0, -20, 0);
    party.AddDrink(0, 50, 50);
    party.Step(0);
    EXPECT_EQ(party.water[0], 20);
    party.Step(0);
    EXPECT_EQ(party.water[0], 30);
}

TEST_F(Party, ThirstCostsALifeEveryTwoSeconds) {
    party.Init();
    party.dungeon = 5;
    party.Step(0);
    EXPECT_NEAR(party.water[0], 30 - 0.006f, 1e-5f);
    party.Step(1);
    EXPECT_NEAR(party.water[0], 30 - 0.006f, 1e-5f);
    party.water[0] = 0;
    // Without water 120 steps cost one life, so 360 steps take 3 from 70.
    for (int i = 0; i < 360; i++) party.Step(0);
    EXPECT_EQ(party.life[0], 67);
}

TEST_F(Party, TakesPiecesFromTheirFloor) {
    party.piece[2][7] = {12, -1, 1};
    EXPECT_EQ(party.SetGetAtra(2, 4, CUserStatus::kPieceToChoose), 0);
    EXPECT_EQ(party.SetGetAtra(2, 4, 3), 1);
    party.GetAtraData(2, 4, 7);  // chosen when the floor was built
    EXPECT_EQ(party.GetAtraNum(2, 4), 1);
    EXPECT_EQ(party.GetMaxAtraNum(2, 4), 2);
    EXPECT_EQ(party.piece[2][7].number, -1);
    // The slot is empty by now, so taking it again must not count a second piece.
    party.GetAtraData(2, 4, 7);
    EXPECT_EQ(party.GetAtraNum(2, 4), 1);
    EXPECT_EQ(party.GetMaxAtraNum(6, 4), 0);
}
