// The menus that open only below.

#include "disc/message_writer.h"
#include "menu/menu_messages.h"
#include "party/journey.h"
#include "party/things.h"
#include "screens/dungeon_entrance.h"
#include "screens/in_game_menu.h"
#include "screens/members/quick_member.h"
#include "screens/menu_scene.h"
#include "screens/name_tags.h"

// Sets up a party of three in dungeon 0 whose third member, number 2, has no life left. The tests
// rely on that one being refused and on member 0 being the one in play.
class DungeonScreens : public MenuScene {
protected:
    void SetUp() override {
        MenuScene::SetUp();
        UserStatus = party;
        party->dungeon = 0;
        party->partySize = 3;
        party->life[2] = 0;
        party->zone = -1;
        MenuPlace.monsters = 3;
    }
};

TEST_F(DungeonScreens, TheBoardAtTheEntranceAsksForAFloor) {
    TakePictures();
    party->deepestFloor[0] = 7;
    // Gives the four floors 3, 15, 27 and 39 kills, so that each shows a different number in the
    // picture.
    for (int floor = 0; floor < 4; floor++) party->kills[0][floor] = static_cast<int16_t>(12 * floor + 3);
    InitDunEnterMenu(16, 0, -1);
    int floor = -1;
    // The loop gives 0 while the board is open. floor stays at -1 until a choice is made, which is
    // how the test can tell that Circle did nothing.
    const auto step = [&floor] { return DunEnterMenuLoop(&floor) == 0; };
    Run(60, 0, step);
    SaveShown("menu_dungeon_entrance");
    Run(1, kPadCircle, step);
    EXPECT_LT(floor, 0) << "there is no way back";
    Run(1, kPadLeft, step);
    // A frame without buttons lies between two presses, so that the second is seen as a new one.
    Run(1, 0, step);
    Run(1, kPadDown, step);
    Run(1, 0, step);
    Run(1, kPadCross, step);
    Run(60, 0, step);
    EXPECT_EQ(floor, 1) << "above the last page of eight floors is the first floor, and this is one down";
}

TEST_F(DungeonScreens, AnotherMemberTakesOver) {
    TakePictures();
    int result = 0;
    const auto step = [&result] { return (result = CharaChangeLoop()) == 0; };
    StartQuickChange(read_buffer, 16, {320, 210}, 0);
    Run(30, 0, step);
    SaveShown("menu_quick_member");
    // Moving right from member 0 leads to 2 first and to 1 with the next press, so the first Cross
    // meets the one who is down.
    Run(1, kPadRight, step);
    Run(30, 0, step);
    Run(1, kPadCross, step);
    Run(60, 0, step);
    EXPECT_EQ(party->member, 0) << "who is down can't";
    // Still 0, so the refusal has left the choice open and the next presses go to the same screen.
    EXPECT_EQ(result, 0);
    Run(1, kPadRight, step);
    Run(30, 0, step);
    Run(1, kPadCross, step);
    Run(60, 0, step);
    EXPECT_EQ(party->member, 1);
    EXPECT_EQ(result, 1);
}

TEST_F(DungeonScreens, DewPowderLetsAnotherOneGo) {
    TakePictures();
    // Makes sure that there is no powder, so the first try has to leave both the result and the
    // member as they are.
    party->LostItem(Item::DewPowder);
    int result = 0;
    const auto step = [&result] { return (result = CharaChangeLoop()) == 0; };
    const auto press = [&](int button) {
        Run(1, button, step);
        Run(30, 0, step);
    };
    StartQuickChange(read_buffer, 16, {320, 210}, 1);
    Run(30, 0, step);
    SaveShown("menu_quick_member_asks");
    press(kPadCross);
    press(kPadLeft);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(party->member, 0) << "there is none";
    party->GetItem(Item::DewPowder, 0);
    press(kPadCross);
    press(kPadLeft);
    press(kPadCross);
    Run(60, 0, step);
    EXPECT_EQ(result, 1);
    EXPECT_EQ(party->member, 1);
    EXPECT_LT(party->SearchItemIndexNo(Item::DewPowder), 0) << "it is used up";
}

TEST_F(DungeonScreens, TheWayOutIsAQuestionOverItsPicture) {
    TakePictures();
    const std::vector<SourceMessage> texts = {{12, "{cross} Choose", "test", 1}, {21, "* Go on\n* Go home", "test", 1}};
    // Declared before the two windows that read from it, so it is destroyed after them.
    const ByteVector file = MakeMessageFile(texts);
    ClsMes question, help;
    for (ClsMes* window : {&question, &help}) {
        window->Preset(1);
        window->SetBuff(file);
    }
    int answer = 0;
    const auto step = [&answer] { return (answer = DngEscapeMsgLoop()) == 0; };
    DngEscapeMsgInit(&question, &help, 1);
    Run(1, kPadCross, step);  // a blow, before one can read it
    Run(60, 0, step);
    SaveShown("menu_way_out");
    // Moves to the second line, "* Go home", which is answer 2. The loop gives 0 until the picture
    // has faded out.
    Run(1, kPadDown, step);
    Run(1, 0, step);
    Run(1, kPadCross, step);
    EXPECT_EQ(answer, 0) << "it fades out first";
    Run(60, 0, step);
    EXPECT_EQ(answer, 2);
}

TEST_F(DungeonScreens, LeavingCostsAStringOrHalfTheMoney) {
    TakePictures();
    // Opens the menu, goes down to its fifth entry and answers the question there. Up is needed
    // before the last Cross, which ends the menu and so makes Run give 0.
    const auto leave = [this] {
        BattleMenuInit(kBlocks, kMenuInDungeon);
        Run(30, 0, StepMenu);
        Press({kPadDown, kPadDown, kPadDown, kPadDown, kPadCross}, StepMenu);
        Run(40, 0, StepMenu);
        SaveShown("menu_leave_dungeon");
        Press({kPadUp}, StepMenu);
        EXPECT_EQ(Run(1, kPadCross, StepMenu), 0);
        EXPECT_EQ(MenuMapJumpMode, 1);
    };
    party->LostItem(Item::BallOfString);
    // The string lies at hand and not among the other things, so this also checks that it is found
    // there. With it, the money has to stay at 101.
    PutAtHand(0, Item::BallOfString, 0);
    party->money = 101;
    leave();
    EXPECT_EQ(party->money, 101);
    EXPECT_LT(party->SearchItemIndexNo(Item::BallOfString), 0) << "it is used up, at hand, too";
    leave();
    // No string is left, so money pays: half of 101 is 50 when rounded down, and 51 remain.
    EXPECT_EQ(party->money, 51);
}
