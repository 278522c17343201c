// Brellin's scenes as a player goes through them. Pictures of each lie in build/pictures.

#include <gtest/gtest.h>

#include "build_paths.h"
#include "core/gamepad.h"
#include "event/event_info.h"
#include "game/mode_machine_local.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "platform/disc.h"
#include "support/pictures.h"
#include "town/edit_ground.h"
#include "town/town_debug.h"
#include "town/town_local.h"

namespace {

struct Scene {
    const char* name;
    int event;
    int pictureFrame;
};

void PrintTo(const Scene& scene, std::ostream* out) { *out << scene.name; }

class Brellin : public testing::TestWithParam<Scene> {};

// Whoever only presses Cross gets to the end, and can walk then. No script calls what the game refuses.
TEST_P(Brellin, SceneEndsWithThePlayerFree) {
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    StartGame();
    EdDebugEventEnable = 0;
    ArriveAt(0, kMapTitle);
    EditInit();
    TownWorld.pEditGround->Load(ConstBytes());
    const auto frame = [] {
        GamePad.UpDate();
        MGBeginFrame();
        EditLoop();
        if (TownMode.EdDrawOffFlag) {  // what goes on only while it is drawn
            TownWorld.EditEventMes1.DrawMesWin();
            EdFadeInOut();
        }
        MGEndFrame();
    };
    for (int i = 0; i < 30; i++) frame();
    ASSERT_EQ(TownMode.GameMode, kTownWalking);

    testing::internal::CaptureStdout();
    EdDebugEventEnable = 1;
    TownMode.start_event_no = -1;  // the arrival
    RunEvent(GetParam().event, TownWorld.NowCamera);
    frame();
    ASSERT_EQ(TownMode.GameMode, kTownEvent);
    constexpr int kLongest = 2000;
    int frames = 0;
    while (TownMode.GameMode == kTownEvent && frames < kLongest) {
        const bool isPicture = frames / 4 == GetParam().pictureFrame / 4;  // a picture takes both fields
        TownMode.EdDrawOffFlag = !isPicture;                               // the town takes its time
        SetPadInput(0, {.buttons = static_cast<uint16_t>(frames % 20 == 0 && !isPicture ? kPadCross : 0)});
        frame();
        if (++frames == GetParam().pictureFrame) SavePicture("brellin_" + std::string(GetParam().name), ShownPicture());
    }
    TownMode.EdDrawOffFlag = 0;
    const std::string output = testing::internal::GetCapturedStdout();
    EXPECT_LT(frames, kLongest);
    EXPECT_EQ(output.find("illegal function call"), std::string::npos) << output;
    for (int i = 0; i < 60; i++) frame();
    EXPECT_EQ(TownMode.GameMode, kTownWalking);
    EXPECT_EQ(TownWorld.NowCamera, &TownWorld.MainCamera);
    const Vector before = TownWorld.MainChara.GetPosition();
    SetPadInput(0, {.ly = 255});
    for (int i = 0; i < 20; i++) frame();
    EXPECT_GT(DistVector(before, TownWorld.MainChara.GetPosition()), 2);
}

INSTANTIATE_TEST_SUITE_P(Scenes, Brellin,
                         testing::Values(Scene{"arrival", 10, 520}, Scene{"hole", 11, 80}, Scene{"mill", 200, 500},
                                         Scene{"farewell", 16, 330}),
                         [](const auto& info) { return info.param.name; });

}  // namespace
