// The menu as a player opens it: over Brellin.

#include <gtest/gtest.h>

#include "screens/in_game_menu.h"
#include "support/pictures.h"
#include "support/town_visit.h"

TEST(CampMenuInTown, OpensOverTheTownAndClosesAgain) {
    TownVisit town;
    TownWorld.MainChara.SetPosition(TownVisit::kMeadow);
    town.Frames(120);  // until the picture is there
    SavePicture("camp_town", ShownPicture());
    town.Frame({.buttons = kPadTriangle});
    int frames = 1;
    for (; frames < 100 && !(InGameMenu.loaded && InGameMenu.state == kMenuIcons); frames++) town.Frame();
    EXPECT_LE(frames, 24) << "from the button to the menu with its pictures";
    town.Frames(20);
    SavePicture("camp_menu", ShownPicture());
    town.Press(kPadCross);
    town.Frames(60);
    EXPECT_EQ(InGameMenu.state, kCommandItems);
    SavePicture("camp_items", ShownPicture());
    town.Press(kPadCircle);
    town.Frames(50);
    town.Press(kPadCircle);
    town.Frames(60);
    EXPECT_FALSE(InGameMenu.loaded);
    SavePicture("camp_town_again", ShownPicture());
}
