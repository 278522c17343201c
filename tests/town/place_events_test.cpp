// What events do with the place where the hero is, and what they leave behind there.

#include "town/place_events.h"

#include <gtest/gtest.h>

#include "core/archive.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "party/save_data.h"
#include "support/event_place.h"
#include "support/test_disc.h"
#include "support/town_visit.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"

namespace {

constexpr char kTownScript[] = "gedit/e01/event.stb";

// Reads from the disc that is open at the moment of the call. As an argument of a TestDisc it is
// evaluated before that disc takes over, so it still sees the real files. The bytes are copied
// because read_buffer is used again by the next call.
NamedFile FromDisc(const std::string& path) {
    int size = 0;
    LoadFile(path.c_str(), read_buffer, &size);
    return {path, {read_buffer.begin(), read_buffer.begin() + size}};
}

// Brellin with another script.
class PlaceEvents : public testing::Test {
protected:
    // The town member is already constructed here, so its world can be changed. Events are
    // switched on, the one for arriving is cancelled, and two frames let the new position take
    // effect.
    PlaceEvents() {
        EdDebugEventEnable = 1;
        TownMode.start_event_no = -1;  // no arrival
        TownWorld.MainChara.SetPosition(TownVisit::kMeadow);
        TownVisit::Frames(2);
    }

    // Starts an event and runs frames until the mode has left it. After 60 more frames it gives up
    // without failing, so a script that hangs shows in the checks that follow.
    static void RunThrough(int event) {
        RunEvent(event);
        TownVisit::Frame();
        for (int i = 0; i < 60 && TownMode.GameMode == kTownEvent; i++) TownVisit::Frame();
    }

    TownVisit brellin;
};

TEST_F(PlaceEvents, FarHousesAreSeenAgainAfterwards) {
    // Entry 20 ends in the frame it starts, entry 21 lasts several. Both leave the limit at 100,
    // and a negative radius afterwards means that the limit is gone.
    const TestDisc disc({{kTownScript, CompileEvent(R"(
        entry 20 { SET_CLIP_POINT(0, 0, 0, 100) }
        entry 21 { wait 1 SET_CLIP_POINT(0, 0, 0, 100) wait 2 })")}});
    for (const int event : {20, 21}) {
        RunThrough(event);
        EXPECT_LT(TownWorld.pEditGround->clipRadius, 0) << event;
    }
}

// What lies in memory that a script empties is gone for whoever hangs on it, moves it or draws it.
TEST_F(PlaceEvents, WhatAScriptHasEmptiedIsntUsed) {
    // Each string is the body of one entry. The waits before the emptying let frames pass in which
    // the loaded things are in use.
    static constexpr const char* kScripts[] = {
        "LOAD_ITEM_FILE(140) wait until !LOAD_SYNC() LOAD_ITEM(0) wait 2 CLEAR_EVENT_BUFF()",
        "ladder() LOAD_CHARA(-1, \"ladder.cfg\") wait 2 CLEAR_EVENT_BUFF()",
        "ladder() ACTIVE_FILE_BUFFER(0, 1) LOAD_CHARA(7, \"ladder.cfg\") wait 2 CLEAR_EVENT_EXBUFF()",
        "ladder() LOAD_CHARA(7, \"ladder.cfg\") SYNC_CHARA_CHARA(7, \"\", -1) wait 2 DELETE_CHARA(7) "
        "CLEAR_EVENT_BUFF()",
        "ladder() LOAD_CHARA(7, \"ladder.cfg\") HOBJ_CHARA(0, 7, \"\") OBJ_ANIME(0, 0, 0, 0, 1, 1, 1) wait 2"
        " CLEAR_EVENT_BUFF() OBJ_DRAW(1, 0)",
        // The second part lies behind the first, which grows.
        "ladder() ACTIVE_FILE_BUFFER(0, 1) LOAD_CHARA(7, \"ladder.cfg\") ACTIVE_FILE_BUFFER(0, 0)"
        " LOAD_ITEM_FILE(140) wait until !LOAD_SYNC() LOAD_ITEM(0)",
        "ladder() LOAD_CHARA(7, \"ladder.cfg\") SYNC_CHARA_CHARA(7, \"\", -1) SYNC_CHARA_CHARA(-1, \"\", 7)",
    };
    // The function that the bodies call as ladder(). It has to wait for its file, as loading goes
    // on in the background.
    std::string source = "function ladder() { LOAD_CHR_FILE(\"/gedit/e01/scenes.pak\") wait until !LOAD_SYNC() }\n";
    int event = 20;
    // The seven bodies become entries 20 to 26. The wait at the end gives the world two more
    // frames to move and draw whatever it still holds.
    for (const char* script : kScripts) source += "entry " + std::to_string(event++) + " { " + script + " wait 2 }\n";
    // The new disc hides the real one, so each file the scripts load is carried over.
    const TestDisc disc({{kTownScript, CompileEvent(source)},
                         FromDisc("gedit/e01/scenes.pak"),
                         FromDisc("chara/c01d.chr"),
                         FromDisc(GetItemModelPath(140) + ".img"),
                         FromDisc(GetItemModelPath(140) + ".mds")});
    while (event > 20) RunThrough(--event);
    // One body loads the ladder in place of character -1, the hero. A model with a right hand
    // shows that his own has come back.
    EXPECT_TRUE(TownWorld.MainChara.model->SearchFrame("hand_r")) << "the hero is himself again";
}

// A silent one, where the ground would be heard.
TEST_F(PlaceEvents, AScriptCanGiveStepsASoundOfTheirOwn) {
    // Both entries make the hero walk for 99 frames; they differ in the calls that set his foot
    // sound and floor beforehand.
    const TestDisc disc({{kTownScript, CompileEvent(R"(
        entry 20 { wait 1 SET_NPC_MOTION(-1, 1) wait 99 }
        entry 21 { wait 1 SET_NPC_FOOT_SOUND(2, -1) SET_NPC_FLOOR_ID(-1, -1) SET_NPC_MOTION(-1, 1) wait 99 })")}});
    for (const int event : {20, 21}) {
        RunEvent(event);
        TownVisit::Frames(10);
        int heard = 0;
        // Counts frames with footWait above zero until the event is over. Only whether there were
        // any matters.
        for (; TownMode.GameMode == kTownEvent; TownVisit::Frame()) heard += TownWorld.MainChara.footWait > 0;
        EXPECT_EQ(heard > 0, event == 20);
    }
}

// Animated textures need free steps.
TEST_F(PlaceEvents, WhoeverASceneBringsCanBlink) {
    const TestDisc disc({{kTownScript, CompileEvent("entry 20 { INITIALIZE() } entry 21 { FINISH() }")}});
    // A minimal step, a copy of 8 by 8, that is accepted only if a free place is left.
    CTexAnimeData step;
    step.kind = CTexAnimeData::kCopy;
    step.w = step.h = step.source.width = step.source.height = step.destination.width = step.destination.height = 8;
    for (const int event : {20, 21}) {
        RunThrough(event);
        // Asked after INITIALIZE as well as after FINISH, since either could leave the person
        // without free steps.
        EXPECT_TRUE(EdVillager[7].texAnime.EnterTexAnime(step)) << event;
    }
}

TEST_F(PlaceEvents, NobodyRunsOnTheSpotMeanwhile) {
    const TestDisc disc({{kTownScript, CompileEvent("entry 20 { wait 30 }")}});
    // The stick pushed fully ahead; the other inputs keep their defaults.
    const PadInput ahead{.ly = 0};
    TownVisit::Frames(10, ahead);
    // He has to be running already, or standing still during the event would prove nothing.
    ASSERT_NE(TownWorld.MainChara.motionNo, 0);
    RunEvent(20);
    // The stick is still held. Four frames lie well within the event's 30, so it is the event that
    // stops him.
    TownVisit::Frames(4, ahead);
    EXPECT_EQ(TownMode.GameMode, kTownEvent);
    EXPECT_EQ(TownWorld.MainChara.motionNo, 0);
}

TEST_F(PlaceEvents, TheTurnOfTheHourWaitsForPauses) {
    // Entry 132 is what the change of the hour starts.
    const TestDisc disc({{kTownScript, CompileEvent("entry 132 { wait 5 }")}});
    TownVisit::Frames(4);
    TownMode.change_time_event = 1;
    TownVisit::Frames(2);
    EXPECT_EQ(TownMode.GameMode, kTownEvent);
    // Long enough for the event's five frames to end, so that Start finds the hero walking.
    TownVisit::Frames(10);

    TownVisit::Press(kPadStart);
    TownMode.change_time_event = 1;
    TownVisit::Frames(5);
    EXPECT_EQ(TownMode.GameMode, kTownPause);
}

TEST_F(PlaceEvents, AFloorAsksForItsEventWithEachStepAndNotInPauses) {
    // Flag 9 counts how often the entry has run.
    const TestDisc disc({{kTownScript, CompileEvent("entry 20 { SSET_GAME_INT_FLAG(9, SGET_GAME_INT_FLAG(9) + 1) }")}});
    TownVisit::Frames(12);
    MoveCheckInfo& ground = TownWorld.MainChara.ground;
    // The ground under him is given an event by hand, and the pause is set directly, without the
    // button.
    ground.onGround = 1;
    ground.footPoly.event = 20;
    TownMode.GameMode = kTownPause;
    TownVisit::Frames(5);
    // Asking in each of the five paused frames would have counted further than 1.
    EXPECT_EQ(SaveData->GetGameIntFlag(9), 1);
}

TEST_F(PlaceEvents, ARoomThatIsntThereIsRefused) {
    const TestDisc disc({{kTownScript, CompileEvent(R"(
        entry 20 { FADE_OUT(2) wait until CHECK_FADE() GOTO_INTERIOR(0, "nowhere") })")}});
    // The script darkens the screen before it asks for the room, so the refusal has to bring the
    // picture back as well.
    RunThrough(20);
    EXPECT_EQ(TownMode.GameMode, kTownWalking);
    Vector cover;
    EdGetFadeColor(cover);
    EXPECT_EQ(cover.w, 0) << "he sees where he is";
}

// The shop isn't built. A script leads into it all the same, and the room's own out again.
TEST_F(PlaceEvents, WhoLeavesAHouseWithoutADoorStandsWhereHeEntered) {
    const std::string room = "gedit/e01/in/i01h01/";
    const TestDisc disc(
        {{kTownScript, CompileEvent(R"(entry 20 { GOTO_INTERIOR(0, "i01h01") })")},
         {room + "event.stb", CompileEvent("entry 128 { SET_CHARA_POS(0, 0, 0) wait 2 GOTO_OUTSIDE(-1) }")},
         FromDisc(room + "i01h01.scn"),
         FromDisc(room + "i01h01.cfg"),
         FromDisc(room + "i01h01.img")});
    RunThrough(20);
    ASSERT_EQ(TownMode.GameMode, kTownDoor);
    // The way in takes a number of frames that isn't fixed; 200 is just a limit against waiting
    // for ever.
    for (int i = 0; i < 200 && TownMode.GameMode == kTownDoor; i++) TownVisit::Frame();
    ASSERT_EQ(TownMode.GameMode, kTownInterior);
    TownVisit::Frames(6);
    EXPECT_EQ(TownMode.GameMode, kTownWalking);
    // The position inside must not be carried outside: he is back within 5 of where the town's
    // script found him.
    EXPECT_LT(DistVector(TownWorld.MainChara.GetPosition(), TownVisit::kMeadow), 5);
}

TEST_F(PlaceEvents, ScriptsAreReadOnceForWhatEndsAtOnceInEveryFrame) {
    // Runs the entry for one frame and returns how often it has run in total.
    const auto count = [] {
        RunEvent(20);
        TownVisit::Frame();
        return SaveData->GetGameIntFlag(9);
    };
    const TestDisc disc({{kTownScript, CompileEvent("entry 20 { SSET_GAME_INT_FLAG(9, SGET_GAME_INT_FLAG(9) + 1) }")}});
    EXPECT_EQ(count(), 1);
    // This disc has no script at all, so a count of 2 can only come from the one still kept in
    // memory.
    const TestDisc empty(std::vector<NamedFile>{{"nothing", {}}});
    EXPECT_EQ(count(), 2);
    // No event is started in this frame, and the kept script is dropped. The next call then finds
    // nothing to run, and the count stays.
    TownVisit::Frame();
    EXPECT_EQ(count(), 2) << "a frame without an event ends that";
}

// An area may have nothing to say just now, and is asked in every frame.
TEST_F(PlaceEvents, WhatEndsAtOnceKeepsNothingElseAway) {
    const TestDisc disc({{kTownScript, CompileEvent("entry 20 { } entry 132 { wait 5 }")}});
    ED_EVENT_POINT& area = TownWorld.EditMapInfo->event[200];
    // The area lies around the spot where the hero stands, so he is inside it from the first
    // frame. Its event, entry 20, is empty and ends at once.
    area = {.use = 1, .kind = ED_EVENT_POINT::kArea, .id = 77, .pos = TownVisit::kMeadow, .size = {15, 15, 15, 0}};
    area.param[0] = 20;
    TownVisit::Frames(12);
    TownMode.change_time_event = 1;
    TownVisit::Frames(3);
    EXPECT_EQ(TownMode.GameMode, kTownEvent) << "the hour turns";
    // Lets the five frames of entry 132 pass. The area goes on asking, and Start must still get
    // through.
    TownVisit::Frames(20);
    TownVisit::Press(kPadStart);
    EXPECT_EQ(TownMode.GameMode, kTownPause);
}

}  // namespace
