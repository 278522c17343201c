// Ilse's shop in Brellin, from the street to her counter.

#include <gtest/gtest.h>

#include "build_paths.h"
#include "core/gamepad.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/disc.h"
#include "screens/shop_local.h"
#include "support/pictures.h"
#include "town/edit_ground.h"
#include "town/event_points.h"
#include "town/interior_local.h"
#include "town/town_debug.h"
#include "town/town_local.h"

namespace {

void Frames(int frames, const PadInput& input = {}) {
    while (frames-- > 0) {
        SetPadInput(0, input);
        GamePad.UpDate();
        MGBeginFrame();
        EditLoop();
        MGEndFrame();
    }
}

void Press(uint16_t buttons) {
    Frames(1, {.buttons = buttons});
    Frames(1);
}

TEST(ShopInTown, IlseSellsWhatSheRemembers) {
    static constexpr int kShop = 1;
    static constexpr Vector kMeadow{650, 0, 650, 1};
    ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
    StartGame();
    EdDebugEventEnable = 0;
    ArriveAt(0, kMapOpening);
    EditInit();
    Frames(12);
    EditPartsInfo.GetPartsInfo(kShop)->enabled = 1;
    EditPartsInfo.GetPartsInfo(kShop)->count = 1;
    ASSERT_GE(TownWorld.pEditGround->SetMapParts(kShop, kMeadow, 1), 0);
    EditPartsObjectOnOff();
    ED_EVENT_PARAM door;
    ASSERT_TRUE(EdSearchEvent(&door, "i01h01", 0, TownMode.NowTime));
    CMainChara& hero = TownWorld.MainChara;
    hero.SetPosition(door.pos);
    hero.SetRotation(door.rot);
    TownMode.start_event_no = -1;  // no arrival
    EdDebugEventEnable = 1;
    Press(kPadCross);
    Frames(200);
    ASSERT_EQ(TownMode.GameMode, kTownInterior);

    // Up to the counter.
    hero.SetPosition(24, 0, 10);
    Frames(20, {.ly = 0});
    Press(kPadCross);
    Frames(90);
    SavePicture("shop_talk", ShownPicture());
    Press(kPadCross);
    Frames(300);
    EXPECT_EQ(ShopMenu.state, kShopGreets);
    EXPECT_EQ(ShopMenu.number, 13);
    Frames(60);
    SavePicture("shop_in_town", ShownPicture());

    for (int i = 0; i < 5; i++) Press(kPadCircle);
    Frames(80);
    EXPECT_EQ(TownMode.GameMode, kTownInterior);
    Frames(30, {.lx = 255});
    EXPECT_GT(hero.GetPosition().x, 30) << "he walks again";
    SavePicture("shop_left", ShownPicture());
}

}  // namespace
