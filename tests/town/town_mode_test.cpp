/*
 * Plays the town mode of the demo disc frame by frame with made-up controller input and checks
 * what comes of it. SetUp opens the disc, starts a game and enters the first town; after that,
 * Frame is the single step on which Run and Press are built. The state lies in globals such as
 * TownMode, TownWorld, Building and SaveData, which the tests read and also change directly. Many
 * actions take time, so the runs of frames between two presses are part of the tests.
 */
#include "town/town_mode.h"

#include <gtest/gtest.h>

#include <cmath>

#include "build_paths.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "game/mode_machine_local.h"
#include "graphics/memory_layout.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "support/pictures.h"
#include "town/ground/edit_ground.h"
#include "town/map/event_points.h"
#include "town/map/map_info.h"
#include "town/town_debug.h"
#include "town/town_local.h"

namespace {

constexpr int kTree = 13;
constexpr Vector kMeadow{650, 0, 650, 1};

// The town of the demo disc as its mode runs it. No story: events would take the controller.
class TownModeTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        StartGame();
        EdDebugEventEnable = 0;
        Enter(kMapOpening);
    }

    static void Enter(int from) {
        ArriveAt(0, from);
        // Counts the display's fields, not calls, so the loading inside EditInit is what gets
        // measured.
        const int64_t start = VBlankCount();
        EditInit();
        EXPECT_LE(VBlankCount() - start, 30) << "fields until the town fades in";
        // Placed after EditInit, which brings the hero in by the way he came. The 12 frames then
        // let him settle.
        TownWorld.MainChara.SetPosition(kMeadow);
        Run(12);
    }

    // The input has to be set before GamePad.UpDate, or the frame would see the buttons of the one
    // before. A result other than 0 means that the mode wants to end.
    static int Frame(int buttons = 0) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
        MGBeginFrame();
        const int result = EditLoop();
        MGEndFrame();
        return result;
    }
    static void Run(int frames, int buttons = 0) {
        for (; frames > 0; frames--) {
            LookAtLast(frames);
            Frame(buttons);
        }
    }
    // Down for one frame and up for the next, so that a second Press of the same button counts as
    // a new one.
    static void Press(int buttons) {
        Frame(buttons);
        Frame();
    }

    // As the building menu leaves it.
    static void Choose(int kind) {
        EditMenuStatus = {.cursor = EDIT_MENU_STATUS::kPlace, .parts = kind};
        Building.NowSelectParts = kind;
    }
    static EDITPARTS_INFO& Kind(int kind) { return *EditPartsInfo.GetPartsInfo(kind); }
    // Makes a kind available with so many pieces. How many of them stand in the town is counted
    // separately, in placed.
    static void Find(int kind, int count) {
        Kind(kind).enabled = 1;
        Kind(kind).count = count;
    }
    // Null when nothing stands under the cursor.
    static CMapParts* Here() { return TownWorld.pEditGround->GetParts(Building.cursor); }
};

TEST_F(TownModeTest, PartsArePlacedTurnedCarriedAndTakenBack) {
    Find(kTree, 2);
    Press(kPadSelect);
    ASSERT_EQ(TownMode.GameMode, kTownBuilding);
    const Vector first = Building.cursor;
    Choose(kTree);
    Run(20, kPadR2);  // one quarter turn, however long it is held
    Press(kPadCross);
    ASSERT_NE(Here(), nullptr);
    EXPECT_EQ(Here()->GetRotY(), -1);
    EXPECT_EQ(Kind(kTree).placed, 1);
    // Two were found and one is placed, so the kind stays chosen.
    EXPECT_EQ(Building.NowSelectParts, kTree) << "there is one more";
    Press(kPadSelect);
    EXPECT_EQ(TownMode.GameMode, kTownBuilding) << "the tree is still falling into its place";

    Run(60);
    Press(kPadCross);
    EXPECT_EQ(Kind(kTree).placed, 1) << "the place is taken";
    // To a neighbouring cell, since the first is occupied.
    Press(kPadRight);
    EXPECT_NE(Building.cursor.x, first.x);
    Press(kPadCross);
    EXPECT_EQ(Kind(kTree).placed, 2);
    // With none left to place, the cursor changes to picking up and no kind is chosen.
    EXPECT_EQ(EditMenuStatus.cursor, EDIT_MENU_STATUS::kPickUp) << "that was the last one";
    EXPECT_EQ(Building.NowSelectParts, -1);

    Run(60);
    Press(kPadCross);  // picks it up again
    EXPECT_EQ(EditMenuStatus.cursor, EDIT_MENU_STATUS::kCarry);
    EXPECT_EQ(Building.NowSelectParts, kTree);
    // The tree keeps the quarter turn it was placed with.
    EXPECT_EQ(Building.NowSelectAngle, -1);
    // What is carried doesn't count as placed: 2 goes back to 1, and to 2 again once it is put
    // down.
    EXPECT_EQ(Kind(kTree).placed, 1);
    Press(kPadDown);
    Press(kPadCross);
    EXPECT_EQ(Kind(kTree).placed, 2);
    Run(60);
    // Square puts it away without carrying it: the cell is empty and one less is placed.
    Press(kPadSquare);
    EXPECT_EQ(Here(), nullptr);
    EXPECT_EQ(Kind(kTree).placed, 1);
    Press(kPadSelect);
    EXPECT_EQ(TownMode.GameMode, kTownWalking);
}

// Select and Start lead to where a game is kept. Whoever presses them in a hurry loses nothing, and nothing else begins
// on the way.
TEST_F(TownModeTest, WhoeverLeavesToKeepTheGameLeavesAtOnce) {
    constexpr int kBoth = kPadSelect | kPadStart;
    Find(kTree, 1);
    Press(kPadSelect);
    Choose(kTree);
    Press(kPadCross);
    Run(60);
    Press(kPadCross);
    ASSERT_EQ(EditMenuStatus.cursor, EDIT_MENU_STATUS::kCarry);
    // Start goes down one frame before both are held, as fingers rarely meet in the same frame.
    // The presses after that must open neither a pause nor a menu.
    Frame(kPadStart);
    Press(kBoth);
    Press(kPadStart);
    Press(kPadTriangle);
    EXPECT_EQ(TownMode.GameMode, kTownBuilding) << "a menu would open in the dark";
    int frames = 0;
    while (frames < 200 && Frame() == 0) frames++;
    // Below 200 the loop ended because Frame returned something other than 0, so the mode really
    // was left.
    EXPECT_LT(frames, 200);
    // The tree was in the hero's hands when he left; the record has it standing in the town again.
    EXPECT_EQ(SaveData->GetEditPartsInfo(0, kTree)->placed, 1);
}

// A bag that holds too much opens by itself.
TEST_F(TownModeTest, NobodyLeavesWhileAMenuOpens) {
    Party().bagFull = 1;
    // Both buttons are held in each frame, including those in which the menu is about to open.
    for (int i = 0; i < 60 && TownMode.GameMode != kTownMenu; i++) Frame(kPadSelect | kPadStart);
    ASSERT_EQ(TownMode.GameMode, kTownMenu);
    // Still 0, so leaving hasn't begun behind the menu.
    EXPECT_EQ(TownMode.end_counter, 0);
}

// A yard is lifted by its stairs, and the house in its middle stays.
TEST_F(TownModeTest, AYardIsLiftedFromUnderAHouse) {
    enum { kPottery = 2, kYard = 8 };
    // The first town is closed before another is entered, as both use the same world.
    EditExit();
    ArriveAt(1, kMapOpening);
    EditInit();
    for (const int kind : {kPottery, kYard}) Find(kind, 1);
    CEditGround& ground = *TownWorld.pEditGround;
    // Cell (5, 2) is the middle that yard and house share. Cell (4, 3), diagonally beside it,
    // belongs to the yard alone, so picking up there has just one meaning.
    const Vector middle = ground.area[1]->GetPos(5, 0, 2), stairs = ground.area[1]->GetPos(4, 0, 3);
    // The yard first, since the house stands on it.
    for (const int kind : {kYard, kPottery}) ASSERT_GE(ground.SetMapParts(kind, middle, 0), 0);
    StartBuilding(stairs);
    TownMode.GameMode = kTownBuilding;
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kPickUp;
    Frame();
    Press(kPadCross);
    EXPECT_EQ(Building.NowSelectParts, kYard);
    EXPECT_EQ(Kind(kPottery).placed, 1);
}

TEST_F(TownModeTest, WhatIsStillCarriedGoesBackWhereItStood) {
    // Building is ended once with Select and once with Triangle, each time with the tree in hand.
    for (const int ending : {kPadSelect, kPadTriangle}) {
        Find(kTree, 1);
        Press(kPadSelect);
        Choose(kTree);
        Run(20, kPadR2);
        Press(kPadCross);
        Run(60);  // it falls into its place
        const Vector place = Here()->GetPosition();
        // Remembered because the cursor moves on below, while the tree is expected here.
        const Vector cursor = Building.cursor;
        Press(kPadCross);
        Run(20, kPadR2);
        Press(kPadRight);
        Press(ending);
        const CMapParts* const tree = TownWorld.pEditGround->GetParts(cursor);
        ASSERT_NE(tree, nullptr);
        EXPECT_EQ(tree->GetPosition(), place);
        // The second turn, made while carrying, is undone along with the move.
        EXPECT_EQ(tree->GetRotY(), -1);
        EXPECT_EQ(Kind(kTree).placed, 1);
        // The next round places its tree on empty ground again.
        TownWorld.pEditGround->Clear();
    }
}

TEST_F(TownModeTest, TheCursorGoesFromCellToCellHoweverTheCameraIsTurned) {
    Press(kPadSelect);
    Run(12);
    for (const float angle : {0.0f, 0.6f, 1.0f, 2.5f, -2.2f}) {
        TownWorld.EditCamera.SetAngleSoon(angle);
        // The camera turns gradually and needs these frames to reach the angle.
        Run(60);
        for (const int button : {kPadRight, kPadDown, kPadLeft, kPadUp}) {
            const Vector before = Building.cursor;
            Press(button);
            const float x = std::abs(Building.cursor.x - before.x), z = std::abs(Building.cursor.z - before.z);
            // Exactly one axis may change. Standing still and going diagonally both fail.
            EXPECT_TRUE((x > 0) != (z > 0)) << "button " << button << " at " << angle << ": " << x << ", " << z;
        }
    }
}

TEST_F(TownModeTest, WhoComesDownStandsBesideWhatIsThere) {
    EditExit();
    SetMenuDataBuffer();
    Enter(kMapNone);  // everything is built
    CEditGround& ground = *TownWorld.pEditGround;
    // Three columns with twelve spots each, z from 50 to 1150, so that many of the buildings are
    // tried.
    for (const int x : {250, 950, 1250}) {
        for (int z = 50; z < 1200; z += 100) {
            const Vector at{static_cast<float>(x), 0, static_cast<float>(z), 1};
            Vector place;
            ASSERT_TRUE(CheckEditToWalk(at, place));
            const CMapParts* const under = ground.GetParts(place);
            // Free ground or a road will do; any other part under his feet means that he stands in
            // something.
            EXPECT_TRUE(!under || under->ground_type == kGroundRoad) << x << ", " << z;
            EXPECT_NEAR(place.y, 1, 1) << x << ", " << z;
            EXPECT_LT(std::hypot(place.x - at.x, place.z - at.z), 320) << x << ", " << z;
        }
    }
}

// Somebody has built a house where the road comes in. On open ground nobody moves him.
TEST_F(TownModeTest, WhoArrivesGetsAway) {
    static constexpr int kWatchHouse = 4;
    constexpr Vector kGate{60, 0, 550, 1};
    CCharacter& hero = TownWorld.MainChara;
    hero.SetPosition(kGate);
    // Before anything is built the call must change nothing, which shows that it doesn't move him
    // needlessly.
    EXPECT_FALSE(StandOnOpenGround());
    EXPECT_EQ(hero.GetPosition(), kGate);

    Find(kWatchHouse, 1);
    ASSERT_GE(TownWorld.pEditGround->SetMapParts(kWatchHouse, {50, 0, 550, 1}, 0), 0);
    TownWorld.pEditGround->MakePartsBox();
    EXPECT_TRUE(StandOnOpenGround());
    const Vector at = hero.GetPosition();
    EXPECT_EQ(TownWorld.pEditGround->GetParts(at), nullptr);
    EXPECT_LT(DistVector(at, kGate), 100);
    // The place it found must pass its own test, or he would be shifted again and again.
    EXPECT_FALSE(StandOnOpenGround()) << "he is moved once";
}

TEST_F(TownModeTest, WhoComesDownLooksAtWhatHeBuilt) {
    Find(kTree, 1);
    // Turned away on purpose, so that looking at the tree can't be his old direction.
    TownWorld.MainChara.SetRotation(0, 1, 0);
    Press(kPadSelect);
    Run(12);
    Press(kPadRight);
    Choose(kTree);
    Press(kPadCross);
    Run(60);
    Press(kPadSelect);
    ASSERT_EQ(TownMode.GameMode, kTownWalking);
    Run(60);
    const CCharacter& hero = TownWorld.MainChara;
    const Vector &at = hero.GetPosition(), &tree = Here()->GetPosition();
    // With x before z the angle counts from the z axis, as the hero's rotation does: 0 looks along
    // +z.
    const float heading = std::atan2(tree.x - at.x, tree.z - at.z);
    // The difference is brought into one turn first; 3.1 and -3.1 are nearly the same direction.
    EXPECT_NEAR(AngleLimit(hero.GetRotation().y - heading), 0, 0.01f);
    const CCameraFollow& camera = TownWorld.MainCamera;
    // What lies in front of the camera is nearer to the point it looks at than to its eye.
    EXPECT_LT(DistVector(camera.ref, tree), DistVector(camera.pos, tree)) << "the tree is behind the camera";
}

TEST_F(TownModeTest, APlaceThatIsRefusedSaysWhy) {
    constexpr int kPond = 12, kBrook = 15, kBridge = 16;
    for (const int kind : {kTree, kPond, kBrook, kBridge}) Find(kind, 3);
    // The tree and the brook are there to be in the way: the first case hits the tree, the third
    // puts a pond beside the brook. The bridge is tried where no brook runs.
    ASSERT_GE(TownWorld.pEditGround->SetMapParts(kTree, kMeadow, 0), 0);
    ASSERT_GE(TownWorld.pEditGround->SetMapParts(kBrook, {650, 0, 350, 1}, 0), 0);
    Press(kPadSelect);
    const struct {
        int kind;
        Vector at;
        PlaceObstacle obstacle;
    } cases[] = {
        {kTree, kMeadow, kOtherPart},
        {kPond, {50, 0, 50, 1}, kBeyondEdge},
        {kPond, {650, 0, 250, 1}, kWatersMeet},
        {kBridge, {350, 0, 350, 1}, kNoRiverThere},
    };
    for (const auto& test : cases) {
        Choose(test.kind);
        Building.cursor = test.at;
        Press(kPadCross);
        EXPECT_EQ(Building.refusal.obstacle, test.obstacle);
        EXPECT_GT(Building.refusalFrames, 0);
        // The messages are numbered by obstacle from 140 on, so a new obstacle needs a text at its
        // number too.
        EXPECT_EQ(TownWorld.EditSystemMes.openMessage, 140 + test.obstacle);
        EXPECT_TRUE(bool(TownWorld.EditSystemMes.GetTextLineDataTop(140 + test.obstacle)));
    }
}

TEST_F(TownModeTest, ATownIsFoundAsItWasLeft) {
    Find(kTree, 2);
    ASSERT_GE(TownWorld.pEditGround->SetMapParts(kTree, kMeadow, 2), 0);
    TownMode.NowTime = 6.25f;
    EditExit();
    // After this the town can only come back from the record that EditExit wrote.
    SetMenuDataBuffer();  // another mode comes and uses the memory
    Enter(kMapDungeon);
    const CMapParts* const tree = TownWorld.pEditGround->GetParts(kMeadow);
    ASSERT_NE(tree, nullptr);
    EXPECT_EQ(tree->catalogue_kind, kTree);
    EXPECT_EQ(tree->GetRotY(), 2);
    EXPECT_EQ(Kind(kTree).placed, 1);
    EXPECT_EQ(Kind(kTree).count, 2);
    // Not exactly equal, as the clock has run for the frames since Enter.
    EXPECT_NEAR(TownMode.NowTime, 6.25f, 0.02f);
}

TEST_F(TownModeTest, APauseHoldsTheClockAndGoesBackToWhatItInterrupted) {
    for (const int state : {kTownWalking, kTownBuilding}) {
        Press(kPadStart);
        EXPECT_TRUE(TownMode.GameMode == kTownPause || TownMode.GameMode == kTownBuildingPause);
        const float time = TownMode.NowTime;
        Run(30);
        EXPECT_EQ(TownMode.NowTime, time);
        EXPECT_EQ(TownWorld.EditSystemMes.openMessage, 102) << "it says how to go on";
        Press(kPadStart);
        EXPECT_EQ(TownMode.GameMode, state);
        // Select goes from walking to building, which is the state the second round expects.
        Press(kPadSelect);
    }
}

TEST_F(TownModeTest, ANewPartOfTheDayAsksForItsEvent) {
    // Just below a change of period at 2.5. The mode's time, its last recorded time and the saved
    // one are set alike, so that no jump between them is seen.
    TownMode.NowTime = TownMode.recordTime = 2.499f;
    SaveData->SetNowTime(2.499f);
    Run(4);
    // The request may still be waiting or may already have become event 132, depending on the
    // frame.
    EXPECT_TRUE(TownMode.change_time_event || TownMode.start_event_no == 132);
    const float time = TownMode.NowTime;
    EXPECT_EQ(EdGetTime(time), kPeriodEvening);

    TownMode.change_time_event = 0;
    TownMode.start_event_no = -1;
    EdSetClock(25);
    EXPECT_EQ(TownMode.NowTime, time) << "there is no such hour";
    EdSetClock(23);
    Run(3);
    EXPECT_EQ(EdGetTime(TownMode.NowTime), kPeriodNight);
    EXPECT_FALSE(TownMode.change_time_event) << "a script tells the rest itself";

    // The saved time is changed behind the mode's back, and the mode has to take it over instead
    // of writing its own on top.
    SaveData->SetNowTime(1);  // as SSET_TIME does
    Run(2);
    EXPECT_NEAR(TownMode.NowTime, 1, 0.01f);
    // No frame runs between this and EditSave, which must therefore notice the added 8 itself: 1
    // becomes 9.
    SaveData->AddNowTime(8);
    EditSave();
    EXPECT_NEAR(SaveData->GetNowTime(), 9, 0.01f);
    EXPECT_NEAR(TownMode.NowTime, 9, 0.01f);
    EXPECT_FALSE(TownMode.change_time_event);

    // With time stopped the town shows 0, but the saved 4 must survive, or visiting such a place
    // would change the hour elsewhere.
    TownWorld.EditMapInfo->time_stop = 1;
    SaveData->SetNowTime(4);
    Run(2);
    EditSave();
    EXPECT_EQ(TownMode.NowTime, 0);
    EXPECT_EQ(SaveData->GetNowTime(), 4);
}

TEST_F(TownModeTest, KeysPressedByMistakeChangeNothing) {
    Run(60);
    const Vector hero = TownWorld.MainChara.GetPosition();
    const float aim = TownWorld.MainCamera.ref.y;
    TownMode.EdDrawOffFlag = 1;  // drawing takes long
    for (const int button : {kPadUp, kPadDown, kPadLeft, kPadRight, kPadCircle, kPadSquare, kPadL3, kPadR3}) {
        // Held for 20 frames, so that an effect which adds up slowly shows as well.
        for (int i = 0; i < 20; i++) {
            Frame(button);
            EXPECT_EQ(TownWorld.MainChara.GetPosition().y, hero.y) << button;
        }
        EXPECT_NEAR(TownWorld.MainCamera.ref.y, aim, 0.5f) << button;
        EXPECT_FALSE(EdDebugMenuIsOpen() || EdDIsOn()) << button;
    }
    Press(kPadSelect);
    Run(20);
    Press(kPadTriangle);
    Run(20);
    ASSERT_EQ(TownMode.GameMode, kTownBuildingMenu);
    Press(kPadStart);
    // Start in the building menu must not hand out kinds that haven't been found.
    EXPECT_EQ(Kind(5).enabled, 0);
}

TEST_F(TownModeTest, NothingIsBuiltWhereThereIsNoGroundForIt) {
    CEditArea* const meadow = TownWorld.pEditGround->area[0];
    // Without the area Select does nothing. The second round puts it back, which shows that the
    // first was refused for the lack of ground.
    for (CEditArea* const area : {static_cast<CEditArea*>(nullptr), meadow}) {
        TownWorld.pEditGround->area[0] = area;
        Press(kPadSelect);
        EXPECT_EQ(TownMode.GameMode, area ? kTownBuilding : kTownWalking);
    }
}

// The record knows what stands here only when one leaves.
TEST_F(TownModeTest, NothingIsBuiltWhereAllWasCarriedAway) {
    static constexpr int kRorezo = 4;
    ArriveAt(kRorezo, kMapNone);
    EditInit();
    Run(12);
    SaveData->GetGrdData(kRorezo)->requestEvent = 1;
    for (const int stands : {0, 1}) {
        // Everything else is the same in both rounds, so it is the enabled flags that decide
        // whether building can begin.
        for (EDITPARTS_INFO& kind : EditPartsInfo.parts) kind.enabled = stands;
        Press(kPadSelect);
        EXPECT_EQ(TownMode.GameMode, stands ? kTownBuilding : kTownWalking);
    }
}

TEST_F(TownModeTest, TimeInMenusAndPausesIsNotPlayTime) {
    // Play time is counted from the display's interrupt, so the test has to install the callback
    // that does it.
    MGInitVSyncCallBack([](int) {
        CountPlayTime();
        return 0;
    });
    const auto counts = [] {
        // Lets a menu or pause finish opening or closing, since the frames on the way could count
        // either way.
        Run(60);
        const int before = SaveData->GetPlayTime();
        Run(4);
        return SaveData->GetPlayTime() > before;
    };
    EXPECT_TRUE(counts());
    Press(kPadTriangle);
    EXPECT_FALSE(counts()) << "the menu";
    Press(kPadCircle);
    EXPECT_TRUE(counts());
    Press(kPadStart);
    EXPECT_FALSE(counts()) << "a pause";
    Press(kPadStart);
    EXPECT_TRUE(counts());
}

TEST_F(TownModeTest, WindowsChangeOnceInTheEveningAndOnceInTheMorning) {
    for (int house = 0; house < 7; house++) {
        const CFrame* const window = TownWorld.ObjParts[house].frames[0]->SearchFrame("lit");
        ASSERT_NE(window, nullptr);
        std::vector<int> changes;  // clock hours
        int before = -1;
        for (int frame = 0; frame < 24 * 60; frame++) {
            // The whole-number division holds each of the 24 half steps, 0 to 11.5, for 60 frames.
            // Frame 150 has time 1.
            TownMode.NowTime = static_cast<float>(frame / 60) / 2;
            MainEditMode();
            // The first frame has nothing to compare with, so the state at the start isn't taken
            // for a change.
            if (before >= 0 && window->attr.drawState != before) changes.push_back(ToInt(EdGetClock()));
            before = window->attr.drawState;
        }
        // The day's count starts in daylight, which is why 18 comes before 7. A window that
        // flickered would add more entries.
        EXPECT_EQ(changes, (std::vector<int>{18, 7})) << "house " << house;
    }
}

TEST_F(TownModeTest, TheWayToTheDungeonEndsTheMode) {
    GotoDungeon();
    EXPECT_EQ(Frame(), 1);
    EXPECT_EQ(NextMapNo, kMapDungeon);
}

// For people: build/pictures/door_*.png.
TEST_F(TownModeTest, HousesAreEnteredAndLeftByTheirDoorsOnceTheyAreWhole) {
    TakePictures();
    CMainChara& hero = TownWorld.MainChara;
    EdFadeInit();
    constexpr int kShop = 1, kBakery = 2;
    for (const int house : {kShop, kBakery}) {
        const std::string name = "i01h0" + std::to_string(house);
        SCOPED_TRACE(name);
        Find(house, 1);
        int kind, angle;
        // Removes the house of the round before. What it reports about that part isn't needed.
        TownWorld.pEditGround->DeleteMapParts(&kind, &angle, kMeadow);
        ASSERT_GE(TownWorld.pEditGround->SetMapParts(house, kMeadow, 1), 0);
        EditPartsObjectOnOff();
        ED_EVENT_PARAM door;
        // The event is found by the room's name and gives the place and direction from which the
        // door opens.
        ASSERT_TRUE(EdSearchEvent(&door, name.c_str(), 0, TownMode.NowTime));
        hero.SetPosition(door.pos);
        hero.SetRotation(door.rot);
        TownMode.start_event_no = -1;  // no arrival
        EdDebugEventEnable = 1;
        // The unfinished bakery is tried first: Cross shows message 150 and he stays outside. It
        // opens after its elements are done and its completion is recorded.
        if (house == kBakery) {
            Press(kPadCross);
            EXPECT_EQ(TownMode.GameMode, kTownWalking);
            EXPECT_EQ(TownWorld.EditSystemMes.openMessage, 150);
            Run(80);
            SaveShown("door_locked");
            for (EDITPARTS_INFO::Element& element : Kind(house).elem) element.done = 1;
            EditPartsInfo.SetCompEvent(house, 1);
        }
        Press(kPadCross);
        ASSERT_EQ(TownMode.GameMode, kTownDoor);
        // Enough frames for the door, the change of rooms and the fade.
        Run(160);
        ASSERT_EQ(TownMode.GameMode, kTownInterior);
        SaveShown("door_inside_" + name);
        EXPECT_EQ(hero.wind, nullptr) << "it blows outside";
        // Turned towards the door on the inside, so that Cross leads out again.
        hero.SetRotation(0, -kPi / 2, 0);
        Press(kPadCross);
        Run(160);
        EXPECT_EQ(TownMode.GameMode, kTownWalking);
        EXPECT_NE(hero.wind, nullptr);
        SaveShown("door_again_" + name);
        EXPECT_LT(DistVector(hero.GetPosition(), door.pos), 30);
        // Off again, so that no event takes over while the next house is set up.
        EdDebugEventEnable = 0;
    }
    const float drift = TownWorld.TexAnimeData[0].scrollX;
    // Visiting rooms must not leave the outdoor textures standing still; two frames are enough for
    // the scroll to move.
    Run(2);
    EXPECT_NE(TownWorld.TexAnimeData[0].scrollX, drift) << "the brook still flows";
}

}  // namespace
