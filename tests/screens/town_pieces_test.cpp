/*
 * Works the board on which a town's pieces are filled with the things they take, by pressing
 * buttons and looking at the state behind the screen. The board works on EditPartsInfo and
 * TownPieces, while the list of things to place lies in the save. SetUp prepares both before the
 * board is opened. Step then passes keys to the board until it gives a result, and goes on drawing
 * after that.
 */
#include "screens/towns/town_pieces_board.h"

#include <algorithm>

#include "core/development.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/town_menu.h"
#include "screens/menu_scene.h"
#include "screens/towns/town_pieces_local.h"

// Brellin's lodging takes a barrel, a chimney and a shed, and the miller with them.
class TownPiecesBoard : public MenuScene {
protected:
    static constexpr int kBarrel = 18, kChimney = 19, kShed = 20, kRusk = 40;

    void SetUp() override {
        MenuScene::SetUp();
        MapNo = NowEditMap = 0;
        EditPartsInfo.Load(0, SaveData, 1);
        EditPartsInfo.parts[0].enabled = EditPartsInfo.parts[3].enabled = 1;
        // In the list -1 is an empty place. The three things go in as 40, 19, 18, out of order, so
        // that sorting has something to do.
        std::fill_n(SaveData->GetElemData(0), CSaveData::kChips, int16_t{-1});
        for (const int chip : {kRusk, kChimney, kBarrel})
            SaveData->GetElemData(0)[places++] = static_cast<int16_t>(chip);
        InitMenuAtora1(TOWN_PIECES::kBuilding, 0, kBlocks, EdMenuBuffer.Rest());
        SetMenuAtoraMessages({});
        InitMenuAtoraSelect(0);
        Run(60, 0, Step);
    }
    // The result is static because Step has no fixture to write to. It outlives a test, so one
    // that closes the board or chooses a piece must set it back to kPiecesOpen, or the next would
    // have no keys.
    static int Step() {
        if (result == kPiecesOpen) result = MenuAtoraSelectKey();
        DrawMenuAtoraSelect();
        return 1;
    }
    // Each button gets a frame of its own and one without, so that a row of equal buttons counts
    // as separate presses.
    void Press(std::initializer_list<int> buttons) {
        for (const int button : buttons) {
            Run(1, button, Step);
            Run(1, 0, Step);
        }
    }
    int places = 0;
    static inline int result = kPiecesOpen;
};

TEST_F(TownPiecesBoard, TakesWhatBelongsIntoAPiece) {
    TakePictures();
    EDITPARTS_INFO& lodging = EditPartsInfo.parts[0];
    ASSERT_EQ(lodging.elem[0].id, kBarrel);
    Press({kPadSquare});  // on the plates it does nothing
    Press({kPadRight, kPadRight, kPadRight, kPadRight});
    ASSERT_EQ(TownPieces.screen, TOWN_PIECES::kList);
    Press({kPadUp, kPadSquare});
    EXPECT_EQ(TownPieces.list.pieces[0], kBarrel) << "things first";
    Press({kPadCross, kPadLeft, kPadLeft, kPadLeft});
    ASSERT_EQ(TownPieces.screen, TOWN_PIECES::kPlates);
    EXPECT_TRUE(TownPieces.Holds());
    SaveShown("pieces_board");

    // The cursor may come in at any hole, so it is led left to a known one. One step right from
    // there is a hole that refuses the barrel, and one step back is the barrel's own.
    const int hole = TownPieces.hole;
    while (TownPieces.hole > 1) Press({kPadLeft});
    Press({kPadRight, kPadCross});
    EXPECT_TRUE(TownPieces.Holds()) << "a barrel is no chimney; came from hole " << hole;
    Press({kPadLeft, kPadCross});
    EXPECT_FALSE(TownPieces.Holds());
    EXPECT_EQ(lodging.elem[0].done, 1);

    Press({kPadCross});
    EXPECT_TRUE(TownPieces.Holds()) << "out again";
    Press({kPadCircle});
    EXPECT_EQ(lodging.elem[0].done, 1) << "and back to where it came from";

    Press({kPadCircle});
    EXPECT_EQ(result, kPiecesCloses);
    // Looked at once the board has closed. The hole is filled in the save, and the head of the
    // list, where sorting had put the barrel, is empty, so it isn't in both places.
    EXPECT_EQ(SaveData->GetEditPartsInfo(0, 0)->done[0], 1);
    EXPECT_EQ(SaveData->GetElemData(0)[0], -1);
    result = kPiecesOpen;
}

TEST_F(TownPiecesBoard, WhatLiesAtThePlaceOfAnExchangeStaysThere) {
    const int16_t* list = SaveData->GetElemData(0);
    Press({kPadRight, kPadRight, kPadRight, kPadRight, kPadUp, kPadSquare});
    ASSERT_EQ(TownPieces.screen, TOWN_PIECES::kList);
    Press({kPadCross, kPadRight, kPadCross, kPadCircle});  // takes one, exchanges it for the next, and thinks again
    Press({kPadRight, kPadRight, kPadRight, kPadCross});
    EXPECT_FALSE(TownPieces.Holds());
    // Exactly one of each: 0 would mean that the exchange lost it, 2 that it was doubled.
    for (const int chip : {kRusk, kChimney, kBarrel}) EXPECT_EQ(std::count(list, list + CSaveData::kChips, chip), 1);
}

// The miller comes out only then; the child and the cat are there before.
TEST_F(TownPiecesBoard, AHouseIsDueWhenOneHasTalkedToThoseWhoLiveThere) {
    constexpr int kChild = 0, kCat = 14;
    EDITPARTS_INFO& lodging = EditPartsInfo.parts[0];
    // The lodging is made complete by hand, so that only the talks are still wanting. They are
    // then added one at a time, to show that one alone isn't enough.
    lodging.placed = lodging.count;
    for (EDITPARTS_INFO::Element& hole : lodging.elem) hole.done = 1;
    EXPECT_FALSE(AtoraCompOrEvent(&lodging));
    SaveData->GetGrdNPCData(0, kChild)->talk = 1;
    EXPECT_FALSE(AtoraCompOrEvent(&lodging)) << "the cat waits";
    SaveData->GetGrdNPCData(0, kCat)->talk = 1;
    EXPECT_TRUE(AtoraCompOrEvent(&lodging));
}

// For makers: the second controller's Circle.
TEST_F(TownPiecesBoard, AllThatAPieceTakesCanBeHad) {
    const auto sheds = [] { return std::ranges::count(std::span(TownPieces.list.pieces, CSaveData::kChips), kShed); };
    ASSERT_EQ(sheds(), 0);
    // The second pad's Circle is tried with DebugMode on. SetUp gives no shed, so the one found
    // afterwards comes from this.
    DebugMode = 1;
    SetPadInput(1, {.buttons = kPadCircle});
    Run(1, 0, Step);
    EXPECT_EQ(sheds(), 1);
}

TEST_F(TownPiecesBoard, APieceIsChosenToBeSetDown) {
    // Pieces 0 and 3 were enabled in SetUp, so one step down leads to 3 and not to 1.
    Press({kPadDown, kPadCross});
    EXPECT_EQ(result, kPiecesChosen);
    EXPECT_EQ(EditMenuStatus.cursor, EDIT_MENU_STATUS::kPlace);
    EXPECT_EQ(EditMenuStatus.parts, 3);
    result = kPiecesOpen;
}

// At the last town's board, pages of a story become whole.
TEST_F(TownPiecesBoard, AWholePieceTellsItsStory) {
    TakePictures();
    constexpr int kGateAtDusk = 2, kRoadsEnd = kTowns - 1;
    CEditPartsInfo parts;
    parts.Load(kRoadsEnd, SaveData, 1);
    parts.parts[kGateAtDusk].enabled = 1;
    // Holes with a negative id take nothing and stay undone; all others are filled. The piece must
    // be saved before the board is opened again, since this copy is the test's own.
    for (EDITPARTS_INFO::Element& hole : parts.parts[kGateAtDusk].elem) hole.done = hole.id >= 0;
    parts.Save(kRoadsEnd, SaveData);
    InitMenuAtora1(TOWN_PIECES::kDungeon, kRoadsEnd, kBlocks, EdMenuBuffer.Rest());
    InitMenuAtoraSelect(kRoadsEnd);
    Run(60, 0, Step);
    SaveShown("pieces_of_the_road");
    Press({kPadCross});
    Run(300, 0, Step);
    EXPECT_TRUE(GetMenuAtraEventFlag());
    SaveShown("pieces_story");
    Press({kPadCircle});
    Run(200, 0, Step);
    EXPECT_FALSE(GetMenuAtraEventFlag());
    // Breaking off the story leads back to the running board and doesn't close it, and the flag of
    // tale 2 is set all the same.
    EXPECT_EQ(TownPieces.phase, TOWN_PIECES::kRuns);
    EXPECT_EQ(SaveData->GetGameFlag(232), 1);
    SaveShown("pieces_after_story");
}
