// The menu as a player opens it: over Brellin.

#include <gtest/gtest.h>

#include "screens/in_game_menu.h"
#include "support/pictures.h"
#include "support/town_visit.h"

// Of the picture shown last, from 0 to 255.
static double Brightness() {
    double sum = 0;
    for (const uint32_t pixel : ShownPicture()) sum += pixel >> 8 & 0xFF;
    return sum / static_cast<double>(ShownPicture().size());
}

// A menu that closes lets the town become brighter, and never darker again: no frame shows what was never drawn.
static void CloseByBrightness(int button) {
    constexpr int kFrames = 50, kTolerance = 3;
    double before = Brightness();
    for (int frame = 0; frame < kFrames; frame++) {
        TownVisit::Frame({.buttons = static_cast<uint16_t>(frame == 0 ? button : 0)});
        EXPECT_GT(Brightness(), before - kTolerance) << frame;
        before = Brightness();
    }
}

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
    CloseByBrightness(kPadCircle);
    EXPECT_FALSE(InGameMenu.loaded);
    SaveShown("camp_town_again");
}

TEST(BuildingMenu, ClosesWithoutABlackPicture) {
    TownVisit town;
    TakePictures();
    TownWorld.MainChara.SetPosition(TownVisit::kMeadow);
    town.Frames(120);
    town.Press(kPadSelect);
    town.Frames(60);
    for (const int button : {kPadCircle, kPadCross}) {  // back, and to what stands there
        town.Press(kPadTriangle);
        town.Frames(60);
        ASSERT_EQ(TownMode.GameMode, kTownBuildingMenu);
        town.Press(kPadDown);
        town.Frames(10);
        CloseByBrightness(button);
        EXPECT_EQ(TownMode.GameMode, kTownBuilding);
    }
}
