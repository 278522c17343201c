/*
 * Loads and plays the demo tune and checks by ear, through pitch and loudness of recorded
 * stretches, that it repeats, pauses, fades and stops as asked. The tune lasts one second, so the
 * time listened since its start tells which note must be sounding. Listening is also what moves
 * the driver on, and fades count in its frames.
 */
#include "sound/music.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "sound/sound.h"
#include "support/listening.h"

// A second of the tune: A4 for half of it, A5 for a quarter, then silence.
static void ExpectTune(const Sound& sound) {
    // The stretches keep away from the note changes at 0.5 and 0.75, where two pitches would mix.
    EXPECT_NEAR(sound.Part(0.1, 0.4).Pitch(), 440, 0.5);
    EXPECT_NEAR(sound.Part(0.55, 0.7).Pitch(), 880, 1);
    EXPECT_GT(sound.Part(0.55, 0.7).Loudness(), 0.05);
    EXPECT_LT(sound.Part(0.85, 0.95).Loudness(), 0.0001);
}

TEST(Music, PlaysInTuneAndInTimeAndOverAgain) {
    const SoundDisc disc;
    ASSERT_EQ(SndBgmLoad(0), 1);
    // The tune is already loaded, so nothing is loaded again and the answer is 0.
    EXPECT_EQ(SndBgmLoad(0), 0);
    SndBgmPlay(0);
    EXPECT_EQ(SndGetBgmVol(), 100);
    ExpectTune(Listen(1));
    // After 99 rounds even a drift of a millisecond a round would have moved the notes by a tenth
    // of a second, out of the stretches checked.
    Listen(98);
    ExpectTune(Listen(1));
}

// Another tune that is loaded ends the one that plays, in the middle of a wave.
TEST(Music, MakesWayWithoutAClick) {
    const SoundDisc disc;
    SndBgmLoad(0);
    SndBgmPlay(0);
    Sound sound = Listen(0.2);
    const auto steepestStep = [&](double from, double to) {
        const std::vector<float> wave = sound.Part(from, to).left;
        float steepest = 0;
        // A click is a jump between neighbouring samples, larger than the wave itself makes.
        for (size_t i = 1; i < wave.size(); i++) steepest = std::max(steepest, std::abs(wave[i] - wave[i - 1]));
        return steepest;
    };
    const float usual = steepestStep(0.1, 0.2);
    SndInitialize();
    SndBgmLoad(0);
    sound.Append(Listen(0.1));
    // The stretch spans the cut at 0.2 seconds.
    EXPECT_LT(steepestStep(0.19, 0.3), 1.2f * usual);
    EXPECT_EQ(sound.Part(0.21, 0.3).Loudness(), 0);
}

TEST(Music, GoesOnWhereItPaused) {
    const SoundDisc disc;
    SndBgmLoad(0);
    SndBgmPlay(0);
    const double loudness = Listen(0.2).Loudness();
    SndBgmPause();
    Listen(0.01);
    EXPECT_EQ(Listen(1).Loudness(), 0);
    SndBgmRePlay();
    const Sound rest = Listen(0.3);
    // 0.2 of the first note's 0.5 seconds were heard before the pause, so 0.3 are left, and A5
    // follows.
    EXPECT_NEAR(rest.Part(0.05, 0.25).Pitch(), 440, 0.5);
    EXPECT_NEAR(rest.Part(0.05, 0.25).Loudness(), loudness, loudness / 20);
    EXPECT_NEAR(Listen(0.2).Part(0.05, 0.15).Pitch(), 880, 1);
    SndBgmPause();
    SndBgmPlay(0);  // a paused tune starts anew
    ExpectTune(Listen(1));
}

TEST(Music, FadesReachTheirTargetOnTheirFrame) {
    const SoundDisc disc;
    SndBgmLoad(0);
    SndBgmPlay(0);
    // Each case starts from the volume the one before reached. From 100 to 50 in 25 frames is 2 a
    // frame, so one frame before the end it is 52.
    const struct {
        void (*start)();
        int frames;
        int volumeBefore;  // on the frame before the last
        int target;
    } cases[] = {
        {[] { SndBgmFadeOut(25, 50); }, 25, 52, 50},
        {[] { SndBgmFadeIn(25, -1, -1); }, 25, 98, 100},  // to the tune's own volume
        {[] { SndBgmFadeOut(20, 0); }, 20, 5, 0},
        {[] { SndBgmFadeIn(50, 100, 0); }, 50, 98, 100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.target);
        c.start();
        ListenFrames(c.frames - 1);
        EXPECT_EQ(SndGetBgmVol(), c.volumeBefore);
        ListenFrames(1);
        EXPECT_EQ(SndGetBgmVol(), c.target);
        // A tune faded to 0 still counts as playing.
        EXPECT_EQ(SndBgmCheck(), kBgmPlaying);
    }
    // The ear hears what the numbers say.
    SndBgmStop();
    SndBgmPlay(0);
    const double full = Listen(0.2).Part(0.05, 0.2).Loudness();
    SndSetBgmVol(25);
    EXPECT_NEAR(Listen(0.2).Part(0.05, 0.2).Loudness(), full / 4, full / 100);
    // Volumes out of range are ignored, and 25 stays.
    SndSetBgmVol(128);
    SndSetBgmVol(-1);
    EXPECT_EQ(SndGetBgmVol(), 25);
}
