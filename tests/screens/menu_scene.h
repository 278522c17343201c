// For tests of the menus: the stage and a controller.

#pragma once

#include <string>

#include "graphics/drawing.h"
#include "menu/menu_rules.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "screens/menu_stage.h"

class MenuScene : public Drawing {
protected:
    static constexpr const int (&kBlocks)[5] = kMenuBlocks;

    CDngStatusData* party = nullptr;

    void SetUp() override {
        Drawing::SetUp();
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        SetUpMenuStage();
        party = PackForAJourney();
    }

    // Buttons as they are held for a frame; `step` runs the screen and returns 0 when it has closed.
    template <typename Step>
    int Run(int frames, int buttons, Step step) {
        int open = 1;
        for (int i = 0; i < frames && open; i++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
            GamePad.UpDate();
            Frame([&](sceVif1Packet*) { open = step(); });
        }
        return open;
    }
};
