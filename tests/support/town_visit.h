// A town as its mode runs it, on the demo disc, and the player's controller. No story begins: it would take the
// controller.

#pragma once

#include "build_paths.h"
#include "core/gamepad.h"
#include "game/mode_machine_local.h"
#include "graphics/framebuffer.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "platform/disc.h"
#include "platform/pad.h"
#include "platform/stop.h"
#include "support/eyes.h"
#include "town/ground/edit_ground.h"
#include "town/map/event_points.h"
#include "town/town_debug.h"
#include "town/town_mode.h"
#include "town/town_world.h"

class TownVisit {
public:
    static constexpr Vector kMeadow{650, 0, 650, 1};  // where nothing stands

    // Coming from the opening, nothing is built yet; from nowhere, as in the development menu, everything.
    explicit TownVisit(int from = kMapOpening, int town = 0) {
        if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
        StartGame();
        EdDebugEventEnable = 0;
        ArriveAt(town, from);
        EditInit();
    }

    // What the mode answers; 0: it goes on.
    static int Frame(const PadInput& input = {}) {
        SetPadInput(0, input);
        GamePad.UpDate();
        MGBeginFrame();
        const int result = EditLoop();
        MGEndFrame();
        return result;
    }
    static void Frames(int frames, const PadInput& input = {}) {
        for (; frames > 0; frames--) {
            LookAtLast(frames);
            Frame(input);
        }
    }
    static void Press(int buttons) {
        Frame({.buttons = static_cast<uint16_t>(buttons)});
        Frame();
    }

    // The shop stands on the meadow, and the hero before its door, which Cross opens.
    static void GoToShop() {
        static constexpr int kShop = 1;
        EDITPARTS_INFO& shop = *EditPartsInfo.GetPartsInfo(kShop);
        shop.enabled = shop.count = 1;
        ED_EVENT_PARAM door;
        const bool stands = TownWorld.pEditGround->SetMapParts(kShop, kMeadow, 1) >= 0;
        EditPartsObjectOnOff();
        if (!stands || !EdSearchEvent(&door, "i01h01", 0, TownMode.NowTime)) Stop("no shop\n");
        TownWorld.MainChara.SetPosition(door.pos);
        TownWorld.MainChara.SetRotation(door.rot);
        TownMode.start_event_no = -1;  // no arrival
        EdDebugEventEnable = 1;
    }
};
