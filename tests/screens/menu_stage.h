// What menus need to open in a town: their files, a party with things in its bag, and a stilled picture behind. After
// MGInit and TexManager.Initialize.

#pragma once

#include "core/archive.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/framebuffer.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_files.h"
#include "party/item_tables.h"
#include "party/names.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "script/message_window.h"
#include "script/system_notices.h"

inline constexpr const int (&kMenuBlocks)[5] = TownBlock::kMenus;

// Starts save_data afresh and returns a pointer into it, so a further call also wipes the party
// that an earlier pointer shows.
inline CDngStatusData* PackForAJourney() {
    SaveData = &save_data;
    save_data = {};
    save_data.Initialize();
    GlobalNameInit();
    CDngStatusData* party = SaveData->GetDngStatus();
    party->partySize = 2;
    party->maxLife[1] = party->life[1] = 62;
    party->maxWater[1] = party->water[1] = 80;
    for (const int item :
         {Item::Pruner, Item::HopKnife, Item::TackBellows, Item::Bread, Item::Bread, Item::HillCheese, Item::WellWater,
          Item::Pebble, Item::JarOfEmbers, Item::BallOfString, Item::MendingWax, Item::QuinceBalm, Item::RoadMap,
          Item::Ember, Item::LeadWeight, Item::Woodworm, Item::SecondHour}) {
        party->GetItem(item, 2);
    }
    party->equipped[0] = party->equipped[1] = 0;
    party->money = 1284;
    // No dungeon: the party is in a town.
    party->dungeon = -1;
    return party;
}

// The archive and the read queue are set up before the loads that follow. These share read_buffer,
// one after the other.
inline void SetUpMenuStage() {
    InitCDFile();
    InitReadBG();
    GamePad.Init();
    LoadSystemMessage();
    LoadStayFrame(read_buffer);
    LoadMessageTextures(read_buffer);
    // As much as a town has.
    alignas(64) static std::byte memory[238304 * kUnitSize];
    // The storage is static because EdMenuBuffer goes on using it after this function has
    // returned.
    EdMenuBuffer.SetStorage(memory);
    MGSetRenderInfo(800, 10, 65535);
    MGSetFogParm(100, 60000, 0, 0, 0, 255, 255);

    // Something like hills in the evening.
    const LOADTEXTURE_INFO2 still{"#frame_image#640#448#4", 19};
    // The texture has to exist before the loop, which looks it up by name and block to copy the
    // picture into it.
    TexManager.LoadTextureBlock(-1, std::span(&still, 1));
    for (int i = 0; i < 3; i++) {
        MGBeginFrame();
        // Fourteen bands of 256 sixteenths, 16 lines each, fill 224 lines. The level climbs from 0
        // to 156, so red falls from 220 to 64 and green from 170 to 14, while blue rises from 90
        // to 142; none leaves the range of a byte.
        for (int band = 0; band < 14; band++) {
            const auto level = static_cast<uint8_t>(band * 12);
            MGFillBox({0, band * 256, kFieldWidth * 16, 256}, static_cast<uint8_t>(220 - level),
                      static_cast<uint8_t>(170 - level), static_cast<uint8_t>(90 + level / 3), 128);
        }
        MGMoveFrameBuffImage(&TexManager.GetTexture("frame_image", 19)->tex0, 0, 0, 0);
        MGEndFrame();
    }
}
