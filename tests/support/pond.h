// The hero of the demo disc at Brellin's pond, with a rod in his hand and a worm on its hook.

#pragma once

#include "core/read_queue.h"
#include "fishing/fishing.h"
#include "graphics/frame.h"
#include "platform/clock.h"
#include "support/town_visit.h"
#include "town/town_local.h"

class Pond : public TownVisit {
public:
    Pond() : TownVisit(kMapNone) {
        Frames(12);
        TownMode.start_event_no = -1;  // no arrival
        EdDebugEventEnable = 1;
        GoThere();
    }
    static void GoThere() {
        static constexpr int kPondScene = 20;
        RunEvent(kPondScene);
        for (int i = 0; i < 300 && TownMode.GameMode != kTownFishing; i++) Frame();
        if (TownMode.GameMode != kTownFishing) Stop("he doesn't get to the pond\n");
    }

    // The hero's part of a frame alone, without a picture.
    void Step(int buttons) {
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
