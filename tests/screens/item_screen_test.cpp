/*
 * Checks the item screen's rules: things are neither lost nor doubled, stacks end at nine, and
 * what is too much must be thrown away before leaving. Most steps call ItemMenuMainKey directly
 * through Step, which is quick enough for thousands of presses; where effects or the surrounding
 * menu matter, Run and StepMenu play whole frames. Tests often set ItemScreen.place and the
 * board's cursor themselves instead of walking there by pad.
 */
#include <algorithm>
#include <map>
#include <random>

#include "menu/menu_icons.h"
#include "screens/in_game_menu.h"
#include "screens/items/item_screen.h"
#include "screens/items/item_screen_local.h"
#include "screens/menu_scene.h"
#include "screens/things.h"
#include "screens/weapons/weapon_scenes.h"

class ItemScreenKeys : public MenuScene {
protected:
    // Only the screen's rules: nothing is drawn, no time passes.
    void Step(int buttons) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
        ItemMenuMainKey();
    }
    void Press(int button) {
        Step(button);
        Step(0);
    }
    // Nothing may get lost or doubled, as long as nothing is used or thrown away.
    void PressWhatever();
    // Goes to the items by setting the command and calling InitItemMode, without the icons. The
    // ten real frames come first because Step lets no time pass for loading; the bare steps after
    // them bring the phase to kRunning.
    void Open() {
        BattleMenuInit(kBlocks, kMenuInTown);
        Run(40, 0, StepMenu);
        InGameMenu.command = kCommandItems;
        InitItemMode(0);
        Run(10, 0, [] {
            ItemMenuMainKey();
            return 1;
        });  // the member's model arrives
        for (int i = 0; i < 40; i++) Step(0);
        ASSERT_EQ(ItemScreen.phase, ITEM_SCREEN::kRunning);
    }
};

void ItemScreenKeys::PressWhatever() {
    const Things before = CountThings();
    // The fixed seed makes a failure come back at the same press.
    std::mt19937 random(7);
    constexpr int kButtons[] = {kPadUp,     kPadDown,     kPadLeft, kPadRight, kPadCross, kPadCross, kPadCircle,
                                kPadSquare, kPadTriangle, kPadL1,   kPadR1,    kPadRight, kPadLeft,  0};
    for (int i = 0; i < 30000; i++) {
        int button = kButtons[random() % std::size(kButtons)];
        // A cross in these places would use something up or throw it away and change the count, so
        // it is replaced by no button.
        const bool uses =
            ItemScreen.place == ITEM_SCREEN::kMember || ItemScreen.place == ITEM_SCREEN::kWeapon ||
            ItemScreen.board.zone == PERSONAL_BOARD::kBin ||
            (ItemScreen.board.page == PERSONAL_BOARD::kWeapons && IsItemNumber(ItemScreen.board.hand.number));
        if (uses && button == kPadCross) button = 0;
        // Circle may close the screen unless an attachment, or something numbered above those, is
        // held.
        const bool closes = button == kPadCircle && ItemScreen.board.hand.number < kFirstAttachment;
        if (closes) button = 0;
        Press(button);
        // While an icon is still moving, the count is left to a later press.
        if (IconAutoGet.IsMoveIcon()) continue;
        ASSERT_EQ(CountThings(), before) << "after " << i << " presses, the last was " << button;
    }
}

TEST_F(ItemScreenKeys, NothingIsLostOrDoubledWhateverIsPressed) {
    Open();
    PressWhatever();
}

TEST_F(ItemScreenKeys, NorWhileTooMuchIsHeld) {
    party->pack.capacity = 15;
    for (int i = 0; i < 8; i++) party->GetItem(Item::Bread, 0);
    for (int i = 0; i < 40; i++) party->GetItem(Item::LeadWeight, 1 + i % 3);
    for (int i = 0; i < 9; i++) party->GetItem(Item::HopKnife + i, 0);
    Open();
    ASSERT_TRUE(ItemScreen.mustThrowAway);
    PressWhatever();
}

TEST_F(ItemScreenKeys, ThingsStackAtHandUpToNine) {
    // With the one from PackForAJourney there are eleven pebbles: nine fill the first place at
    // hand and two go into the second.
    for (int i = 0; i < 10; i++) party->GetItem(Item::Pebble, 0);
    Open();
    EXPECT_EQ(ItemScreen.place, ITEM_SCREEN::kAtHand) << "where a new game begins";
    ItemScreen.place = ITEM_SCREEN::kBoard;
    ItemScreen.board.cursor = 0;
    while (party->pack.number[ItemScreen.board.cursor] != Item::Pebble) ItemScreen.board.cursor++;
    for (int i = 0; i < 12; i++) {
        // Each triangle takes a pebble out of the bag, so the cursor has to look for the next one;
        // the steps after it give the icon time to arrive.
        const auto* pebble = std::find(party->pack.number, party->pack.number + party->pack.capacity, Item::Pebble);
        ItemScreen.board.cursor = static_cast<int>(pebble - party->pack.number);
        Press(kPadTriangle);
        for (int frame = 0; frame < 30; frame++) Step(0);
    }
    EXPECT_EQ(party->pack.active[0], Item::Pebble);
    EXPECT_EQ(party->pack.activeCount[0], 9);
    EXPECT_EQ(party->pack.activeCount[1], 2) << "the rest lies beside it";
}

TEST_F(ItemScreenKeys, WhatIsTooMuchHasToGoFirst) {
    TakePictures();
    party->pack.capacity = 10;
    for (int i = 0; i < 6; i++) party->GetItem(Item::Bread, 0);
    BattleMenuInit(kBlocks, kMenuInTown);
    EXPECT_EQ(InGameMenu.state, kMenuThrowAway);
    const auto step = StepMenu;
    Run(60, 0, step);
    SaveShown("menu_too_much");
    ASSERT_TRUE(ItemScreen.mustThrowAway);
    Press(kPadCircle);
    EXPECT_EQ(ItemScreen.phase, ITEM_SCREEN::kRunning) << "it can't be left";

    // Each of them into the bin.
    for (int i = 0; i < ITEM_PACK::kBeyond; i++) {
        // One round per place beyond the bag: the first cross picks the thing up, the second drops
        // it into the bin.
        ItemScreen.place = ITEM_SCREEN::kBeyond;
        ItemScreen.index = i;
        Press(kPadCross);
        ItemScreen.place = ITEM_SCREEN::kBoard;
        ItemScreen.board.zone = PERSONAL_BOARD::kBin;
        Press(kPadCross);
    }
    // The screen needs one more step to clear mustThrowAway; only then does circle lead out.
    Step(0);
    EXPECT_FALSE(ItemScreen.mustThrowAway);
    Press(kPadCircle);
    EXPECT_EQ(ItemScreen.phase, ITEM_SCREEN::kLeaving);
}

TEST_F(ItemScreenKeys, AToolIsMendedWhileOneGoesOn) {
    WEAPON_HAVE& knife = party->weapon[0][0];
    knife.durability = 1;
    BattleMenuInit(kBlocks, kMenuInTown);
    const auto step = StepMenu;
    // Unlike the fixture's Press, this goes through StepMenu, so that the mending effect runs on
    // between the buttons.
    const auto press = [&](int button, int frames) {
        Run(1, button, step);
        Run(frames, 0, step);
    };
    Run(40, 0, step);
    press(kPadCross, 60);
    PERSONAL_BOARD& board = ItemScreen.board;
    ItemScreen.place = ITEM_SCREEN::kBoard;
    board.cursor = static_cast<int>(std::ranges::find(party->pack.number, Item::MendingWax) - party->pack.number);
    press(kPadCross, 1);
    ItemScreen.place = ITEM_SCREEN::kWeapon;
    press(kPadCross, 4);
    EXPECT_GT(knife.durability, 1);
    EXPECT_TRUE(MenuWepLevelUp.IsPlaying());
    // The effect is still playing here, and the cursor must move all the same.
    press(kPadUp, 4);
    EXPECT_EQ(ItemScreen.place, ITEM_SCREEN::kAtHand);
    Run(120, 0, step);
    EXPECT_FALSE(MenuWepLevelUp.IsPlaying());
    press(kPadCircle, 60);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);
}
