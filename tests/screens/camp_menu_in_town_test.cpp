// The menu as a player opens it: over Brellin.

#include <gtest/gtest.h>

#include "core/gamepad.h"
#include "game/mode_machine_local.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "platform/disc.h"
#include "platform/pad.h"
#include "screens/in_game_menu.h"
#include "support/pictures.h"
#include "town/town_debug.h"
#include "town/town_mode.h"
#include "town/town_world.h"

class CampMenuInTown : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        StartGame();
        EdDebugEventEnable = 0;  // no story: it would take the controller
        ArriveAt(0, kMapOpening);
        EditInit();
        TownWorld.MainChara.SetPosition(Vector{650, 0, 650, 1});
        Run(120);  // until the picture is there
    }
    static void Run(int frames, int buttons = 0) {
        while (frames-- > 0) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
            GamePad.UpDate();
            MGBeginFrame();
            EditLoop();
            MGEndFrame();
        }
    }
    static void Press(int button) {
        Run(1, button);
        Run(1);
    }
};

TEST_F(CampMenuInTown, OpensOverTheTownAndClosesAgain) {
    SavePicture("camp_town", ShownPicture());
    Run(1, kPadTriangle);
    int frames = 1;
    for (; frames < 100 && !(InGameMenu.loaded && InGameMenu.state == kMenuIcons); frames++) Run(1);
    EXPECT_LE(frames, 24) << "from the button to the menu with its pictures";
    Run(20);
    SavePicture("camp_menu", ShownPicture());
    Press(kPadCross);
    Run(60);
    EXPECT_EQ(InGameMenu.state, kCommandItems);
    SavePicture("camp_items", ShownPicture());
    Press(kPadCircle);
    Run(50);
    Press(kPadCircle);
    Run(60);
    EXPECT_FALSE(InGameMenu.loaded);
    SavePicture("camp_town_again", ShownPicture());
}
