/*
 * Plays the scenes of a tool that grows and of a drink, and checks by the sound they make that
 * each can be heard.
 */
#include "screens/weapons/weapon_scenes.h"

#include "screens/in_game_menu.h"
#include "screens/menu_scene.h"
#include "sound/effects.h"
#include "sound/sound.h"
#include "support/listening.h"

class WeaponScenes : public MenuScene {
protected:
    void SetUp() override {
        MenuScene::SetUp();
        SndInit();
        LoadSndTxt();
        ASSERT_EQ(SndSoundLoad(0), 1);
        BattleMenuInit(kBlocks, kMenuInTown);
        Run(40, 0, StepMenu);
    }
    // How loud the scene's loudest tenth of a second is.
    double Play() {
        // Six frames are a tenth of a second at 60 a second. At most 40 such parts are played, 240
        // frames or four seconds, fewer if the scene is over before.
        double loudest = 0;
        for (int i = 0; i < 40 && !MenuWepLevelUp.IsOver(); i++) {
            Run(6, 0, [] {
                ReadBG();
                MenuWepLevelUp.Step();
                MenuWepLevelUp.Draw();
                return 1;
            });
            loudest = std::max(loudest, ListenFrames(6).Loudness());
        }
        return loudest;
    }
};

TEST_F(WeaponScenes, AreHeard) {
    // Compared with the loudest part and not with the average, so quiet stretches in a scene don't
    // matter.
    static constexpr double kHeard = 0.004;
    const auto listen = [this](const char* what, auto start) {
        ListenFrames(120);  // the one before fades
        start();
        EXPECT_GT(Play(), kHeard) << what;
        // Play may stop before the scene is over, so it is cleared away before the next one
        // starts.
        MenuWepLevelUp.Initialize();
    };
    const int block = InGameMenu.block.extra;
    const Bytes buffer = InGameMenu.buffer;
    listen("a better tool", [=] { MenuWepLevelUp.SetBuildUp(Item::ThornHook, buffer, block); });
    listen("the best one", [=] { MenuWepLevelUp.SetBuildUp(Item::LastMowing, buffer, block); });
    listen("a drink", [=] { MenuWepLevelUp.CureEffect(0, 0, buffer, block, kSceneDrank); });
}
