// The hero of the demo disc at Brellin's pond, with a rod in his hand and a worm on its hook.

#pragma once

#include "build_paths.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "fishing/fishing.h"
#include "game/mode_machine_local.h"
#include "graphics/frame.h"
#include "party/journey.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "platform/stop.h"
#include "town/town_debug.h"
#include "town/town_local.h"

class Pond {
public:
    Pond() {
        static constexpr int kPondScene = 20;
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        StartGame();
        EdDebugEventEnable = 0;
        ArriveAt(0, kMapNone);
        EditInit();
        Frames(12);
        TownMode.start_event_no = -1;  // no arrival
        EdDebugEventEnable = 1;
        RunEvent(kPondScene, &TownWorld.MainCamera);
        for (int i = 0; i < 300 && TownMode.GameMode != kTownFishing; i++) Frame();
        if (TownMode.GameMode != kTownFishing) Stop("he doesn't get to the pond\n");
    }

    void Frame(int buttons = 0) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
        MGBeginFrame();
        EditLoop();
        MGEndFrame();
    }
    void Frames(int count) {
        while (count-- > 0) Frame();
    }

    // The hero's part of a frame alone, without a picture.
    void Step(int buttons = 0) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
        WalkMode();
        ReadBG();
        WaitVBlank();
    }
    void PutOnHook(int item) { FishingLoadEsa(item, &bait, 40); }

private:
    CFrameVu1 bait;
};
