/*
 * Walks the hero and checks frame by frame that a new sound begins exactly when the motion passes
 * given marks. The first round listens for footsteps on stone; the second switches them off and
 * expects a sound event in their place.
 */
#include <gtest/gtest.h>

#include "sound/effects.h"
#include "sound/sound.h"
#include "support/hero.h"
#include "support/listening.h"

// A walking hero sounds on the frames whose motion passes a mark, and only there begins anything.
static void ExpectSoundsAt(Hero& hero, std::initializer_list<float> marks) {
    constexpr float kHeard = 0.004f;
    // Earlier sounds fade first, or they would hide the first step.
    ListenFrames(60);
    double before = 0;
    int sounds = 0;
    for (int frame = 0; frame < 120; frame++) {
        const float from = hero.chara.GetNowTime();
        hero.Step(0.6f);
        const float to = hero.chara.GetNowTime();
        // The mark belongs to the frame that starts on it, not to the one that ends there, so none
        // counts twice.
        const bool passes = std::ranges::any_of(marks, [=](float mark) { return from <= mark && mark < to; });
        const double loudness = ListenFrames(1).Loudness();
        // A sound dying away stays above the threshold for some frames; only a doubling counts as
        // a beginning.
        EXPECT_EQ(loudness > kHeard && loudness > 2 * before, passes) << frame << ": " << before << ", " << loudness;
        before = loudness;
        sounds += passes;
    }
    // Without this the test would pass if the walk never reached a mark.
    EXPECT_GT(sounds, 4);
}

TEST(Footsteps, AreHeardWhenTheFeetTouchTheGround) {
    Garden garden;
    static CMainChara chara;
    Hero hero(chara);
    SndInit();
    LoadSndTxt();
    ASSERT_EQ(SndSoundLoad(0), 1);
    SndSetCamera(chara.GetPosition(), {0, 0, 1, 0});
    constexpr int kStone = 2;
    chara.SetFootSoundID(kStone);
    for (int frame = 0; frame < 30; frame++) hero.Step(0.6f);
    ExpectSoundsAt(hero, {131, 140});
    chara.FootSoundEnable(0);
    chara.SetEvent(134, CCharacter::kEventSound, kSoundCursor, 0);
    ExpectSoundsAt(hero, {134});
}
