/*
 * Works the weapon screen by buttons, from the menu's icons on, and checks the party's weapons and
 * attachments after each change. WepMenu holds the page, the cursor and the hand, while the
 * weapons themselves lie in the party's slots. Pictures are taken in between.
 */
#include "screens/weapons/weapon_screen.h"

#include <algorithm>

#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/menu_scene.h"
#include "screens/weapons/weapon_screen_local.h"

class WeaponScreen : public MenuScene {
protected:
    void Press(std::initializer_list<int> buttons) { MenuScene::Press(buttons, StepMenu); }
    // Goes in through the menu as a player would. The waits let each screen finish opening, and
    // the phase is checked so that no keys are sent to a screen that isn't ready.
    void Open() {
        BattleMenuInit(kBlocks, kMenuInTown);
        Run(40, 0, StepMenu);
        Press({kPadDown, kPadCross});
        Run(50, 0, StepMenu);
        ASSERT_EQ(WepMenu.phase, WEP_MENU::kRuns);
    }
    void Look(const char* name) {
        Run(30, 0, StepMenu);
        SaveShown(name);
    }
    WEAPON_HAVE& Weapon(int slot) { return party->weapon[0][slot]; }
};

TEST_F(WeaponScreen, ChangesWhatIsInHand) {
    TakePictures();
    Open();
    Look("weapons");
    Press({kPadRight, kPadRight, kPadCross});
    Look("weapons_commands");
    Press({kPadCross});
    EXPECT_EQ(party->equipped[0], 2);
    Press({kPadDown});
    EXPECT_EQ(WepMenu.index, WEP_MENU::kFit) << "keys don't wait until it has swung";
    Press({kPadUp});
    Run(30, 0, StepMenu);
    // Let go of the other one; the first one stays.
    Press({kPadRight, kPadCross, kPadUp, kPadCross});
    EXPECT_EQ(party->equipped[0], 0) << "the starting weapon takes its place";
    // A number below kFirstWeapon means that the slot is empty.
    EXPECT_LT(Weapon(2).number, kFirstWeapon);
    Press({kPadLeft, kPadCross, kPadRight, kPadCross});
    Look("weapons_stays");
    Press({kPadCross, kPadCircle, kPadR1});
    Look("weapons_ruda");
    Press({kPadCircle});
    Run(40, 0, StepMenu);
    EXPECT_EQ(InGameMenu.state, kMenuIcons);
}

TEST_F(WeaponScreen, FitsWeapons) {
    TakePictures();
    Open();
    Press({kPadCross, kPadDown, kPadCross, kPadCross});  // the first attachment
    // The number is kept because the hand is empty once the thing is fitted, and it is what must
    // turn up in the weapon.
    const int held = WepMenu.board.hand.number;
    ASSERT_GE(held, kFirstAttachment);
    Look("weapons_fitting");
    Press({kPadLeft, kPadCross});
    EXPECT_EQ(Weapon(0).attach[1].number, held);
    EXPECT_LT(WepMenu.board.hand.number, kFirstAttachment);
    Press({kPadDown, kPadR1});
    Look("weapons_elements");
    Press({kPadR1});
    Look("weapons_against");
    // Taken out again, and given up: it goes back to its hole.
    Press({kPadUp, kPadRight, kPadCross, kPadCircle});
    EXPECT_EQ(Weapon(0).attach[1].number, held);
}

TEST_F(WeaponScreen, WeaponsGrowAndBreakAndBecomeOthers) {
    TakePictures();
    // This refers to the slot and not to a certain tool, so it stays good when the knife becomes
    // another weapon or breaks.
    WEAPON_HAVE& knife = Weapon(2);
    ASSERT_EQ(knife.number, Item::HopKnife);
    knife.level = 4;
    knife.experience = 9999;
    Open();
    // The picture is taken 70 frames in, while the scene plays. It has 110 more to end before
    // Cross leaves it, and the screen must then run again.
    const auto finishScene = [this](const std::string& name) {
        Run(70, 0, StepMenu);
        SaveShown("weapons_scene_" + name);
        Run(110, 0, StepMenu);
        Press({kPadCross});
        EXPECT_EQ(WepMenu.phase, WEP_MENU::kRuns);
    };
    Press({kPadRight, kPadRight, kPadCross, kPadDown, kPadDown, kPadDown, kPadDown, kPadCross});
    Look("weapons_level");
    Press({kPadUp, kPadCross});
    finishScene("level");
    EXPECT_EQ(knife.level, 5);

    // Set directly, so that each row of keys starts from the list, whatever the scene left open.
    WepMenu.page = WEP_MENU::kList;
    Press({kPadCross, kPadUp, kPadCross});
    Look("weapons_targets");
    Press({kPadCross});
    Look("weapons_needs");
    // The first look shows what the knife still lacks. Now all its values are raised, and the page
    // is left and entered again to work out the needs anew.
    knife.value[kPower] = knife.value[kMagic] = knife.value[kToughness] = knife.value[kSpeed] = 99;
    std::ranges::fill(knife.element, int8_t{50});
    std::ranges::fill(knife.monster, int8_t{50});
    Press({kPadCircle, kPadCross});
    Look("weapons_becomes");
    Press({kPadUp, kPadCross});
    finishScene("becomes");
    EXPECT_EQ(knife.number, Item::ThornHook);

    knife.level = 5;
    WepMenu.page = WEP_MENU::kList;
    Press({kPadCross, kPadUp, kPadUp, kPadCross, kPadUp, kPadCross});
    finishScene("breaks");
    // The broken weapon leaves its slot empty, and a Keepsake lies among the attachments in its
    // stead.
    EXPECT_TRUE(std::ranges::any_of(party->attach, [](const ATTACH_LIST& a) { return a.number == Item::Keepsake; }));
    EXPECT_LT(knife.number, kFirstWeapon);
}
