#include "screens/in_game_menu.h"

#include "screens/menu_scene.h"

class InGameMenuScreens : public MenuScene {
protected:
    static int Step() {
        const int open = BattleMenuCursor();
        if (open) BattleMenuDraw();
        return open;
    }
    int Wait(int frames) { return Run(frames, 0, Step); }
    int Press(int button) {
        const int open = Run(1, button, Step);
        return open ? Run(1, 0, Step) : 0;
    }
    void Look(const std::string& name) {
        Wait(kFieldsUntilStill);
        SaveShown("menu_" + name);
    }
};

TEST_F(InGameMenuScreens, OpensLeadsToItsScreensAndCloses) {
    BattleMenuInit(kBlocks, kMenuInTown);
    int frames = 0;
    while (InGameMenu.state != kMenuIcons && frames < 200) frames += Wait(1);
    EXPECT_LE(frames, 24) << "from the button to the icons";
    Look("icons");

    Press(kPadCross);
    Wait(40);
    ASSERT_EQ(InGameMenu.state, kCommandItems);
    Look("items");
    Press(kPadR1);
    Look("items_tools");
    Press(kPadR1);
    Look("items_fittings");
    Press(kPadCircle);
    Wait(40);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);

    Press(kPadDown);
    Press(kPadDown);
    Press(kPadCross);
    Wait(40);
    ASSERT_EQ(InGameMenu.state, kCommandMembers);
    Look("members");
    Press(kPadCircle);
    Wait(40);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);

    Press(kPadCircle);
    EXPECT_EQ(Wait(40), 0);
}
