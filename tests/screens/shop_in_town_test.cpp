// Ilse's shop in Brellin, from the street to her counter.

#include <gtest/gtest.h>

#include "graphics/vecmath.h"
#include "party/save_data.h"
#include "screens/shops/shop_local.h"
#include "support/pictures.h"
#include "support/town_visit.h"
#include "town/interior/interior_local.h"
#include "town/town_local.h"

// Walks the whole way by pad alone, from the street into the house and to the counter, apart from
// one step set by hand.
TEST(ShopInTown, IlseSellsWhatSheRemembers) {
    TownVisit town;
    TakePictures();
    town.Frames(12);
    town.GoToShop();
    town.Press(kPadCross);
    town.Frames(200);
    ASSERT_EQ(TownMode.GameMode, kTownInterior);

    // Up to the counter.
    CMainChara& hero = TownWorld.MainChara;
    // He is set down before the counter directly. In the stick values, 0 is full up, so he faces
    // it when Cross is pressed.
    hero.SetPosition(24, 0, 10);
    town.Frames(20, {.ly = 0});
    town.Press(kPadCross);
    town.Frames(90);
    SaveShown("shop_talk");
    town.Press(kPadCross);
    town.Frames(300);
    EXPECT_EQ(ShopMenu.state, kShopGreets);
    EXPECT_EQ(ShopMenu.number, 13);
    town.Frames(60);
    SaveShown("shop_in_town");

    for (int i = 0; i < 5; i++) town.Press(kPadCircle);
    town.Frames(80);
    EXPECT_EQ(TownMode.GameMode, kTownInterior);
    town.Frames(30, {.lx = 255});
    // He was put at x = 24. A stick at 255 is full right, so the shop must have given the pad back
    // to the town.
    EXPECT_GT(hero.GetPosition().x, 30) << "he walks again";
    SaveShown("shop_left");
}
