// For tests of the menus: the stage and a controller.

#pragma once

#include <string>

#include "graphics/drawing.h"
#include "menu/menu_rules.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "screens/in_game_menu.h"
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

    // A frame of the in-game menu.
    static int StepMenu() {
        const int closed = BattleMenuCursor();
        if (!closed) BattleMenuDraw();
        return !closed;
    }

    // Each of the buttons for a frame, and a frame without.
    template <typename Step>
    int Press(std::initializer_list<int> buttons, Step step) {
        int open = 1;
        for (const int button : buttons) open = Run(1, button, step) && Run(1, 0, step);
        return open;
    }

    // Buttons as they are held for a frame; `step` runs the screen and returns 0 when it has closed.
    template <typename Step>
    int Run(int frames, int buttons, Step step) {
        int open = 1;
        for (int i = 0; i < frames && open; i++) {
            LookAtLast(frames - i);
            SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
            GamePad.UpDate();
            Frame([&](sceVif1Packet*) { open = step(); });
        }
        return open;
    }
};
