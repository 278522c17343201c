/*
 * Drives the in-game menu with a simulated pad and reads InGameMenu.state to see where the presses
 * have led. The menu tests open it with BattleMenuInit and go on through Wait and Press, which run
 * StepMenu; the last one runs the item choice with a step of its own. Screens take several frames
 * to open and close, hence the waits before a state is checked.
 */
#include "screens/in_game_menu.h"

#include "party/journey.h"
#include "party/record_ranges.h"
#include "screens/items/item_choice.h"
#include "screens/items/personal_board.h"
#include "screens/menu_scene.h"

class InGameMenuScreens : public MenuScene {
protected:
    int Wait(int frames) { return Run(frames, 0, StepMenu); }
    int Press(int button) { return MenuScene::Press({button}, StepMenu); }
    void Look(const std::string& name) {
        Wait(kFieldsUntilStill);
        SaveShown("menu_" + name);
    }
};

TEST_F(InGameMenuScreens, OpensLeadsToItsScreensAndCloses) {
    TakePictures();
    BattleMenuInit(kBlocks, kMenuInTown);
    int frames = 0;
    while (InGameMenu.state != kMenuIcons && frames < 200) frames += Wait(1);
    EXPECT_LE(frames, 24) << "from the button to the icons";
    Look("icons");

    Press(kPadCross);
    Wait(40);
    ASSERT_EQ(InGameMenu.state, kCommandItems);
    Look("items");
    Press(kPadR1);
    Look("items_tools");
    Press(kPadR1);
    Look("items_fittings");
    Press(kPadCircle);
    Wait(40);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);

    Press(kPadDown);
    Press(kPadDown);
    Press(kPadCross);
    Wait(40);
    ASSERT_EQ(InGameMenu.state, kCommandMembers);
    Look("members");
    const int life = party->maxLife[0];
    Run(10, kPadR1, StepMenu);
    EXPECT_EQ(party->maxLife[0], life) << "the player's own buttons give nothing away";
    Press(kPadCircle);
    Wait(40);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);

    Press(kPadCircle);
    EXPECT_EQ(Wait(40), 0);
}

// Unknown numbers of somebody else's card are no things: nobody could throw them away.
TEST_F(InGameMenuScreens, WhatIsUnknownBeyondTheBagLocksNothing) {
    constexpr int kUnknown = 500;
    // The three unknown numbers lie just behind what is usable: the next attachment, the last
    // place of the first belt and the first of the pack beyond its capacity. If they counted as
    // too much, the menu would open in kMenuThrowAway.
    party->attach[PersonalRetMax(PERSONAL_BOARD::kAttachments)].number = kUnknown;
    std::end(party->weapon[0])[-1].number = kUnknown;
    party->pack.number[party->pack.capacity] = kUnknown;
    LimitRecord(*SaveData);
    BattleMenuInit(kBlocks, kMenuInTown);
    Wait(40);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);
}

TEST_F(InGameMenuScreens, TheMapLeadsToAnotherTown) {
    TakePictures();
    party->worldMap = 1;
    for (const int map : {0, 2, 3, 14}) SaveData->VisitMap(map, 1);
    for (const int dungeon : {0, 1, 2}) SaveData->QuestDungeon(dungeon, 1);
    MapNo = 0;
    BattleMenuInit(kBlocks, kMenuInTown);
    Wait(30);
    // From the first icon, items need no step down, members two and the map four.
    for (int i = 0; i < 4; i++) Press(kPadDown);
    Press(kPadCross);
    Wait(70);
    ASSERT_EQ(InGameMenu.state, kCommandMove);
    Look("map");
    Press(kPadRight);
    Look("map_right");
    Press(kPadCross);
    Wait(30);
    Look("map_question");
    // Circle withdraws the question, so one cross asks it again and another agrees, which closes
    // the menu.
    Press(kPadCircle);
    Wait(30);
    Press(kPadCross);
    Wait(30);
    EXPECT_EQ(Press(kPadCross), 0);
    EXPECT_EQ(MenuMapJumpMode, 200) << "the nearest place to the right";
}

TEST_F(InGameMenuScreens, SomebodyAsksForSomething) {
    TakePictures();
    const int accepted[] = {Item::HillCheese, -1};
    int chosen = 0;
    // EventItemSelectLoop returns 0 while the choice goes on, but Run takes 0 for closed, so the
    // result is turned round.
    const auto step = [&chosen] { return !EventItemSelectLoop(&chosen); };
    InitEventItemSelect(16, accepted, &party->pack, 180, 110, 1, 0);
    Run(40, 0, step);
    SaveShown("menu_item_choice");
    Run(1, kPadRight, step);
    Run(1, 0, step);
    Run(1, kPadRight, step);
    EXPECT_EQ(Run(1, kPadCross, step), 0);
    EXPECT_EQ(chosen, Item::HillCheese);
    // PackForAJourney gave a single cheese; a negative index shows that choosing it took it out of
    // the bag.
    EXPECT_LT(party->SearchItemIndexNo(Item::HillCheese), 0);
}
