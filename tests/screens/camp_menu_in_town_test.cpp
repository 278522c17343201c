// The menu as a player opens it: over Brellin.

#include <gtest/gtest.h>

#include "screens/in_game_menu.h"
#include "support/pictures.h"
#include "support/town_visit.h"

TEST(CampMenuInTown, OpensOverTheTownAndClosesAgain) {
    TownVisit town;
    TakePictures();
    TownWorld.MainChara.SetPosition(TownVisit::kMeadow);
    town.Frames(120);  // until the picture is there
    SaveShown("camp_town");
    town.Frame({.buttons = kPadTriangle});
    int frames = 1;
    for (; frames < 100 && !(InGameMenu.loaded && InGameMenu.state == kMenuIcons); frames++) town.Frame();
    EXPECT_LE(frames, 24) << "from the button to the menu with its pictures";
    town.Frames(20);
    SaveShown("camp_menu");
    town.Press(kPadCross);
    town.Frames(60);
    EXPECT_EQ(InGameMenu.state, kCommandItems);
    SaveShown("camp_items");
    town.Press(kPadCircle);
    town.Frames(50);
    town.Press(kPadCircle);
    town.Frames(60);
    EXPECT_FALSE(InGameMenu.loaded);
    SaveShown("camp_town_again");
}
