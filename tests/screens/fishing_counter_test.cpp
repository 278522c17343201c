/*
 * Plays the counter where fishing points are exchanged and the list of the largest fish, each
 * through its own loop function, which the helpers take as an argument. What was bought is checked
 * in the shared party and SaveData.
 */
#include "screens/shops/fishing_counter.h"

#include "party/rare_fish.h"
#include "screens/menu_scene.h"

class FishingCounterScreen : public MenuScene {
protected:
    // Turns the loop's answer round: it gives 0 while open, but Run wants a step that is true for
    // as long as it should go on.
    int Step(int (*loop)()) { return !loop(); }
    void Press(int (*loop)(), std::initializer_list<int> buttons) {
        for (const int button : buttons) {
            Run(1, button, [&] { return Step(loop); });
            Run(1, 0, [&] { return Step(loop); });
        }
    }
    int Wait(int (*loop)(), int frames) {
        return Run(frames, 0, [&] { return Step(loop); });
    }
};

TEST_F(FishingCounterScreen, PointsBecomeThings) {
    TakePictures();
    // The tea and the knife together cost 2505 points, so 2 are left at the end.
    SaveData->SetFishingPoint(2507);
    CatchRareFish();
    InitFishingExchange(kMenuBlocks);
    Wait(FishingExchangeLoop, 60);
    SaveShown("fishing_counter");
    Press(FishingExchangeLoop, {kPadCross, kPadUp, kPadCross});
    EXPECT_GE(party->SearchItemIndexNo(Item::SorrelTea), 0);
    EXPECT_EQ(GetFishVostelTirevunNum(), 1);

    // The knife is the last of all.
    for (int i = 0; i < 7; i++) Press(FishingExchangeLoop, {kPadRight});
    Press(FishingExchangeLoop, {kPadCross, kPadUp});
    Wait(FishingExchangeLoop, 20);
    SaveShown("fishing_counter_asks");
    Press(FishingExchangeLoop, {kPadCross});
    EXPECT_EQ(AlreadyGetVostelWeapon(), kWeaponTaken);
    // The knife takes the rare fish as well as points, while the tea above left its count at 1.
    EXPECT_EQ(GetFishVostelTirevunNum(), 0);
    bool hasKnife = false;
    // Looks through all belts, since the test doesn't settle whose belt the knife goes to.
    for (const auto& belt : party->weapon) {
        for (const WEAPON_HAVE& weapon : belt) hasKnife |= weapon.number == Item::ScalingKnife;
    }
    EXPECT_TRUE(hasKnife);
    Press(FishingExchangeLoop, {kPadCross, kPadCircle});  // nothing is left to pay with
    Press(FishingExchangeLoop, {kPadCircle});
    EXPECT_EQ(Wait(FishingExchangeLoop, 40), 0);
    EXPECT_EQ(SaveData->fishingPoint, 2);
}

TEST_F(FishingCounterScreen, LargeFishAreRemembered) {
    TakePictures();
    // Gives the twelve kinds sizes from 90 to 167 in steps of 7, so no two entries look alike.
    for (int kind = 0; kind < 12; kind++) SaveData->SetFishingRank(kind, static_cast<float>(90 + 7 * kind));
    InitFishRecordView(kMenuBlocks);
    Wait(FishRecordViewLoop, 60);
    Press(FishRecordViewLoop, {kPadDown, kPadDown});
    Wait(FishRecordViewLoop, 20);
    SaveShown("fish_records");
    Press(FishRecordViewLoop, {kPadCircle});
    EXPECT_EQ(Wait(FishRecordViewLoop, 40), 0);
}
