// For tests of the menus: a party with things in its bag, a stilled picture behind, and a controller.

#pragma once

#include <string>

#include "core/archive.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/drawing.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "menu/menu_files.h"
#include "menu/menu_rules.h"
#include "party/item_tables.h"
#include "party/names.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "script/message_window.h"
#include "script/system_notices.h"

class MenuScene : public Drawing {
protected:
    static constexpr int kBlocks[] = {16, 17, 18, 25, 32};

    CDngStatusData* party = nullptr;

    void SetUp() override {
        Drawing::SetUp();
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        InitCDFile();
        InitReadBG();
        GamePad.Init();
        LoadSystemMessage();
        const int size = LoadFileMenuData("stayframe.img", read_buffer);
        TexManager.EnterFixTextureZ(read_buffer.first(static_cast<size_t>(size)));
        LoadMessageTextures(read_buffer);
        EdMenuBuffer.SetStorage(read_buffer);

        SaveData = &save_data;
        save_data = {};
        save_data.Initialize();
        GlobalNameInit();
        save_data.menuCursor.InitPos();
        party = SaveData->GetDngStatus();
        party->partySize = 2;
        party->maxLife[1] = party->life[1] = 62;
        party->maxWater[1] = party->water[1] = 80;
        for (const int item :
             {Item::Pruner, Item::HopKnife, Item::TackBellows, Item::Bread, Item::Bread, Item::HillCheese,
              Item::WellWater, Item::Pebble, Item::JarOfEmbers, Item::BallOfString, Item::MendingWax, Item::QuinceBalm,
              Item::RoadMap, Item::Ember, Item::LeadWeight, Item::Woodworm, Item::SecondHour}) {
            party->GetItem(item, 2);
        }
        party->equipped[0] = party->equipped[1] = 0;
        party->money = 1284;
        party->dungeon = -1;

        MGSetRenderInfo(800, 10, 65535);
        MGSetFogParm(100, 60000, 0, 0, 0, 255, 255);

        // What lies behind the menu: something like hills in the evening.
        const LOADTEXTURE_INFO2 still{"#frame_image#640#448#4", 19};
        TexManager.LoadTextureBlock(-1, std::span(&still, 1));
        for (int i = 0; i < 3; i++) {
            Frame([](sceVif1Packet*) {
                for (int band = 0; band < 14; band++) {
                    const auto level = static_cast<uint8_t>(band * 12);
                    MGFillBox({0, band * 256, kFieldWidth * 16, 256}, static_cast<uint8_t>(220 - level),
                              static_cast<uint8_t>(170 - level), static_cast<uint8_t>(90 + level / 3), 128);
                }
                MGMoveFrameBuffImage(&TexManager.GetTexture("frame_image", 19)->tex0, 0, 0, 0);
            });
        }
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
