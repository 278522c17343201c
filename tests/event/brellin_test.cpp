// Brellin's scenes as a player goes through them. Pictures of each lie in build/pictures.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "build_paths.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "event/event_info.h"
#include "event/event_mode.h"
#include "game/mode_machine_local.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/disc.h"
#include "platform/gs.h"
#include "support/pictures.h"
#include "town/ground/edit_ground.h"
#include "town/people/villagers.h"
#include "town/town_debug.h"
#include "town/town_local.h"

namespace {

// The name becomes part of the test's name and of the picture's file name, so it has to be unique
// and made of letters, digits or underscores. pictureFrame counts frames from the scene's start.
struct Scene {
    const char* name;
    int event;
    int pictureFrame;
};

// GoogleTest finds this by the argument's type; without it, a failing test would show the scene as
// raw bytes.
void PrintTo(const Scene& scene, std::ostream* out) { *out << scene.name; }

// The town at noon, all built, before anything happens.
class Brellin : public testing::TestWithParam<Scene> {
protected:
    // Events are off while the town is entered, so that the arrival scene can't begin by itself.
    // They are switched on again once the player walks, and the event that is still noted is
    // struck out; otherwise it would start in the middle of a test.
    void SetUp() override {
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        StartGame();
        EdDebugEventEnable = 0;
        ArriveAt(0, kMapTitle);
        EditInit();
        TownWorld.pEditGround->Load(ConstBytes());
        Run(30);
        ASSERT_EQ(TownMode.GameMode, kTownWalking);
        EdDebugEventEnable = 1;
        TownMode.start_event_no = -1;  // the arrival
    }

    // The pad is read first, since the town's loop acts on what it finds there. With drawing off,
    // the message window and the fade would stand still and a scene that waits for them would
    // never end, so they are moved on here by hand.
    static void Frame() {
        GamePad.UpDate();
        MGBeginFrame();
        EditLoop();
        if (TownMode.EdDrawOffFlag) {  // what goes on only while it is drawn
            TownWorld.EditEventMes1.DrawMesWin();
            EdFadeInOut();
        }
        MGEndFrame();
    }
    // The buttons are down in the first frame and up in the rest, which makes one press however
    // long the run is. LookAtLast gets the frames that are left, counting down to 1.
    static void Run(int frames, int buttons = 0) {
        for (int i = 0; i < frames; i++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(i == 0 ? buttons : 0)});
            LookAtLast(frames - i);
            Frame();
        }
    }
};

// Whoever only presses Cross gets to the end, and can walk then. No script calls what the game refuses.
TEST_P(Brellin, SceneEndsWithThePlayerFree) {
    // The script reports a refused call on the standard output, which is why it is caught and
    // searched below.
    testing::internal::CaptureStdout();
    RunEvent(GetParam().event);
    // RunEvent takes effect in the next frame, so one has to pass before the mode is checked.
    Run(1);
    ASSERT_EQ(TownMode.GameMode, kTownEvent);
    constexpr int kLongest = 2000;
    int frames = 0;
    while (TownMode.GameMode == kTownEvent && frames < kLongest) {
        // For a picture at frame 80, left runs from 4 to 1 in frames 76 to 79. Those are drawn,
        // and the picture is saved when the count reaches 80.
        const int left = GetParam().pictureFrame - frames;
        const bool isPicture = left > 0 && left <= 4;  // a picture takes both fields
        GsWatch(isPicture);
        TownMode.EdDrawOffFlag = !isPicture;  // the town takes its time
        // One frame in twenty has Cross down, so each is a new press. None falls into the frames
        // of the picture, where it could change what is shown.
        SetPadInput(0, {.buttons = static_cast<uint16_t>(frames % 20 == 0 && !isPicture ? kPadCross : 0)});
        Frame();
        if (++frames == GetParam().pictureFrame) SavePicture("brellin_" + std::string(GetParam().name), ShownPicture());
    }
    TownMode.EdDrawOffFlag = 0;
    const std::string output = testing::internal::GetCapturedStdout();
    // A scene that gets stuck runs into the limit and fails here instead of hanging the test.
    EXPECT_LT(frames, kLongest);
    EXPECT_EQ(output.find("illegal function call"), std::string::npos) << output;
    Run(60);
    EXPECT_EQ(TownMode.GameMode, kTownWalking);
    EXPECT_EQ(TownWorld.NowCamera, &TownWorld.MainCamera);
    const Vector before = TownWorld.MainChara.GetPosition();
    // Being in walking mode isn't enough: the stick is pushed all the way for 20 frames, and the
    // player must really get more than 2 units further.
    SetPadInput(0, {.ly = 255});
    for (int i = 0; i < 20; i++) Frame();
    EXPECT_GT(DistVector(before, TownWorld.MainChara.GetPosition()), 2);
}

using BrellinSkipped = Brellin;

// Start and Cross skip a scene, and whoever is in a hurry presses both again at once. What it gives and decides is the
// same, and the player can walk.
TEST_F(BrellinSkipped, ScenesLeaveTheSameBehind) {
    CDngStatusData& party = *SaveData->GetDngStatus();
    // Counts slots of the pack, so three of an item means three slots with its number.
    const auto held = [&](int item) { return std::ranges::count(party.pack.number, item); };
    // Read before the scenes, since the one with Harl adds 5 to whatever there was.
    const int capacity = party.pack.capacity;
    const struct {
        const char* name;
        int event;
        std::function<bool()> isDone;
    } kScenes[] = {
        {"arrival", 10, [&] { return held(253) == 1; }},
        {"hole", 11, [&] { return held(175) == 3; }},
        {"Harl", 12, [&] { return party.pack.capacity == capacity + 5; }},
        {"Ruda", 13, [&] { return party.partySize == 2 && party.weapon[1][0].number == 300; }},
        {"farewell", 16, [&] { return SaveData->GetGameIntFlag(2) == 1; }},
        {"feast", 202, [&] { return SaveData->GetGameIntFlag(0) == 20 && held(136) == 1; }},
        {"lantern", 207, [&] { return SaveData->GetGameFlag(1207) == 1; }},
    };
    DebugMode = 1;
    // The scenes run one after the other on the same save data and in the order of the story. The
    // checks inside don't leave the loop when they fail, so DebugMode is always put back after it;
    // an ASSERT here would leave it on for later tests.
    for (const auto& scene : kScenes) {
        RunEvent(scene.event);
        int frames = 0;
        // The mode isn't that of an event right after RunEvent, so the first two frames run
        // whatever it is.
        for (; frames < 1500 && (frames < 2 || TownMode.GameMode == kTownEvent); frames++) {
            TownMode.EdDrawOffFlag = 1;
            // In each round of 50 frames Start is down at 30, Cross at 40, Start at 41 and Cross
            // at 45. A scene that can't be skipped yet at frame 30 gets its next chance at 80.
            const int step = frames % 50;
            const int button = step == 30 || step == 41 ? kPadStart : step == 40 || step == 45 ? kPadCross : 0;
            SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
            Frame();
        }
        TownMode.EdDrawOffFlag = 0;
        Run(60);
        EXPECT_TRUE(scene.isDone()) << scene.name;
        EXPECT_EQ(TownMode.GameMode, kTownWalking) << scene.name;
        // A scene may hide the player, and skipping must not leave it so.
        EXPECT_TRUE(EventCast.main_switches.draw) << scene.name;
    }
    DebugMode = 0;
}

// What loads while it is dark would be missing afterwards, or the picture itself.
TEST_F(BrellinSkipped, NothingIsSkippedInTheDark) {
    constexpr int kRuda = 13;
    // Lets the frames pass, presses Start for one frame and tells whether the event is paused
    // then. The button is released on the pad before returning, so that the next try is a new
    // press.
    const auto pausesAfter = [](int frames) {
        for (; frames > 0; frames--) Frame();
        SetPadInput(0, {.buttons = kPadStart});
        Frame();
        SetPadInput(0, {});
        return EdCheckEventPause();
    };
    RunEvent(kRuda);
    TownMode.EdDrawOffFlag = 1;
    // Goes on to the very frame in which the screen is fully dark. The fade moves although nothing
    // is drawn, because Frame steps it itself.
    for (int frames = 0; !EdFadeOutCheck(); frames++) {
        ASSERT_LT(frames, 100);
        Frame();
    }
    // Both tries are made in the same run of the scene: refused while it is dark, granted 60
    // frames later when the picture is back.
    EXPECT_FALSE(pausesAfter(0));
    EXPECT_TRUE(pausesAfter(60));
    TownMode.EdDrawOffFlag = 0;
}

using BrellinPeople = Brellin;

// The second name for the fixture is needed because GoogleTest doesn't let TEST_P and TEST_F share
// a suite. Tests under such a name have no parameter and must not call GetParam.
TEST_F(BrellinPeople, AreSpokenTo) {
    TakePictures();
    for (EDITPARTS_INFO& house : EditPartsInfo.parts) {
        for (EDITPARTS_INFO::Element& element : house.elem) element.done = 1;
        house.enabled = 1;
        house.flags |= 1;  // its feast is over
    }
    // The houses have to be finished before this. Then the old villagers go, new ones are chosen
    // for the hour, set up, and given their places on the ground, in this order.
    TownWorld.EdVillagerBuffer.Clear();
    EdSelectVillager(TownMode.NowTime, *TownWorld.EditMapInfo);
    EdInitVilager();
    EdInitVilagerPosition(*TownWorld.pEditGround);
    Run(5);
    const auto villager = std::ranges::find_if(EdVillager, [](const CNPCharacter& v) { return v.appears && v.model; });
    ASSERT_NE(villager, std::end(EdVillager));
    const Vector& at = villager->GetPosition();
    const float heading = villager->GetRotation().y;
    // Twelve units in front of the villager's face: a heading of 0 gives z + 12, a quarter turn
    // gives x + 12.
    TownWorld.MainChara.SetPosition(at.x + 12 * std::sin(heading), at.y, at.z + 12 * std::cos(heading));
    Run(2);
    Run(2, kPadCross);
    ASSERT_EQ(TownMode.GameMode, kTownTalk);
    Run(40);
    SaveShown("brellin_talk_list");
    // This press chooses from the list, the next one shows the whole answer, and the one after the
    // picture closes it.
    Run(30, kPadCross);
    Run(6, kPadCross);  // the rest at once
    SaveShown("brellin_talk_answer");
    Run(6, kPadCross);
    EXPECT_EQ(TownMode.GameMode, kTownWalking);
}

// The last argument names the tests after their scenes instead of numbering them.
INSTANTIATE_TEST_SUITE_P(Scenes, Brellin,
                         testing::Values(Scene{"arrival", 10, 520}, Scene{"hole", 11, 80}, Scene{"mill", 200, 500},
                                         Scene{"farewell", 16, 330}),
                         [](const auto& info) { return info.param.name; });

}  // namespace
