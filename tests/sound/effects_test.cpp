/*
 * Plays effects, voices and ambient loops from a made-up sound disc and measures loudness, pitch
 * and balance of what is heard. Each test makes its own disc and, but for the one about voice and
 * special packs, loads sound set 0 first. Commands and listening alternate, because the driver
 * only moves on while Listen() or ListenFrames() lets time pass. Measurements therefore take a
 * part from within the recording, after the change has settled, and loudness is mostly compared
 * with an earlier measurement.
 */
#include "sound/effects.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "sound/ambient.h"
#include "sound/driver.h"
#include "sound/effect_tables.h"
#include "sound/sound.h"
#include "sound/voices.h"
#include "support/listening.h"

TEST(Effects, SoundWhereTheyHappen) {
    const SoundDisc disc;
    ASSERT_EQ(SndSoundLoad(0), 1);
    SndSetCamera({0, 0, 0, 1}, {0, 0, -1, 0});  // +X is right
    // The listener is at the origin, near is 20 and far 240. A sound 130 away has gone (130 - 20)
    // / 220 = 0.5 of the way; one closer than 20 counts as 0, one beyond 240 as 1.
    const struct {
        Vector pos;
        double distance;  // as a share of the way from near to far
        int side;
    } cases[] = {
        {{0, 0, -20, 1}, 0, 0},   {{0, 0, -130, 1}, 0.5, 0},  {{0, 0, 130, 1}, 0.5, 0}, {{-130, 0, 0, 1}, 0.5, -1},
        {{130, 0, 0, 1}, 0.5, 1}, {{0, 0, -239, 1}, 0.99, 0}, {{0, 300, 0, 1}, 1, 0},   {{0, 0, 0, 1}, 0, 0},
    };
    // The first case lies exactly at the near distance, so its loudness becomes the measure for
    // all the others.
    double nearest = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.pos.x + c.pos.z);
        SndSePlay(0, c.pos, 20, 240);
        const Sound sound = ListenFrames(6).Part(0.05, 0.1);
        // One channel put on both sides gives the loudness of that channel alone.
        const double left = Sound{sound.left, sound.left}.Loudness(),
                     right = Sound{sound.right, sound.right}.Loudness();
        const double both = std::hypot(left, right);
        if (nearest == 0) nearest = both;
        // A sound fully to one side is 0.91 / 0.7 = 1.3 times as loud in all as one in front. At
        // half the distance that makes 0.65 of the nearest.
        const double sideways = c.side == 0 ? 1 : (0.7 + 0.3 * 0.7) / 0.7;
        EXPECT_NEAR(both / nearest, (1 - c.distance) * sideways, 0.02);
        if (c.side < 0) {
            EXPECT_GT(left, 2 * right);
        }
        if (c.side > 0) {
            EXPECT_GT(right, 2 * left);
        }
        // The sound has to die away before the next case, or it would be measured along with it.
        SndSeStop(0, 0);
        ListenFrames(12);
    }
}

TEST(Effects, AnswerToTheirTagAlone) {
    const SoundDisc disc;
    SndSoundLoad(0);
    SndSePlay(0, 100, 1);
    SndSePlay(1, 100, 2);
    EXPECT_EQ(Listen(0.05).Loudness(), 0);  // until the frame ends
    ListenFrames(6);
    // Number and tag must both match. Sound 1 plays with tag 2 and sound 0 with tag 1, so these
    // two calls stop nothing.
    SndSeStop(1, 1);
    SndSeStop(0, 2);
    const double both = ListenFrames(12).Part(0.1, 0.2).Loudness();
    SndSeStop(0, 1);
    const Sound one = ListenFrames(24).Part(0.2, 0.4);
    EXPECT_NEAR(one.Pitch(), 660, 1);
    // Two equally loud tones of different pitch add by their power, so one alone has 1 / sqrt(2),
    // about 0.71, of the loudness of both.
    EXPECT_NEAR(one.Loudness(), both / std::sqrt(2), both / 50);
    SndSetSeVol(1, 50, 2);
    EXPECT_NEAR(ListenFrames(12).Part(0.1, 0.2).Loudness(), one.Loudness() / 2, one.Loudness() / 50);
    SndStopAllSe();
    ListenFrames(30);
    EXPECT_EQ(ListenFrames(1).Loudness(), 0);
}

// As the town plays its rivers and fires: silent at first, then as loud as they are near.
TEST(Effects, ComeBackFromSilence) {
    const SoundDisc disc;
    SndSoundLoad(0);
    // At volume 0 the sound still has to hold its voice: the loop below only changes the volume
    // and never plays it again.
    SndSePlay(0, 0, 0);
    for (int i = 0; i < 3; i++) {
        EXPECT_LT(ListenFrames(60).Part(0.2, 1).Loudness(), 0.0001);
        SndSetSeVolf(0, 1, 0);
        EXPECT_GT(ListenFrames(12).Part(0.1, 0.2).Loudness(), 0.05);
        SndSetSeVolf(0, 0, 0);
    }
}

TEST(Effects, NumbersMeanWhatTheirRangeIsChosenFor) {
    const SoundDisc disc;
    SndSoundLoad(0);
    EXPECT_EQ(SndGetVolf(0, 0.5f), 63);
    EXPECT_EQ(SndGetVolf(108, 1), 64);  // a door: the set's tables are chosen, the driver doesn't list it
    // Numbers below, between and beyond the ranges in use. They have volume 0, and playing them,
    // with a volume or with -1 for the default, is silent.
    for (const int id : {-1, 30, 199, 450, 2800, 100000}) {
        EXPECT_EQ(SndGetVolf(id, 1), 0) << id;
        SndSePlay(id, 127, 0);
        SndSePlay(id, -1, 0);
    }
    EXPECT_EQ(ListenFrames(6).Loudness(), 0);
    SndInitialize();
    // The choice of tables goes with SndInitialize(), so the door that had a volume above has none
    // now.
    EXPECT_EQ(SndGetVolf(108, 1), 0);
    const auto isSilent = [](const SND_SE_INFO& info) { return info.program < 0; };
    EXPECT_EQ(std::ranges::count_if(BasicEffects(1), isSilent), 162);
}

TEST(Effects, StopByThemselvesAfterTheirTime) {
    const SoundDisc disc;
    SndSoundLoad(0);
    EXPECT_EQ(SndSeSeqPlayStop(0, 30, 1), 1);
    EXPECT_GT(ListenFrames(30).Part(0.4, 0.5).Loudness(), 0.05);
    EXPECT_EQ(SndSeSeqPlayStop(0, 30, 1), 1);  // goes on for as long again
    // 29 frames after the second call it still sounds, although the first call's 30 frames are
    // long over: the time is counted anew.
    EXPECT_GT(ListenFrames(29).Part(0.4, 0.48).Loudness(), 0.05);
    ListenFrames(20);
    EXPECT_EQ(ListenFrames(6).Loudness(), 0);
    // Tags 0 to 31 each get a place; tag 32 is turned down with 0.
    for (int tag = 0; tag < 32; tag++) EXPECT_EQ(SndSeSeqPlayStop(0, 30, tag), 1);
    EXPECT_EQ(SndSeSeqPlayStop(0, 30, 32), 0);
}

TEST(Effects, EchoWhereTheSoundSetSaysSo) {
    const std::map<std::string, std::string> hall{{"sound/set/snd0.snd/snd0.cfg", "REVERBE 5, 100\nTABLE 0, 0\n"}};
    const SoundDisc disc(hall);
    SndSoundLoad(0);
    const auto clickAndEcho = [] {
        SndSePlay(2, 127, 0);
        const Sound sound = ListenFrames(30);
        // The echo as a share of the click, so that the click's own loudness doesn't matter.
        return sound.Part(0.25, 0.4).Loudness() / sound.Part(0, 0.1).Loudness();
    };
    EXPECT_GT(clickAndEcho(), 0.02);
    CSnd.SetReverb(1, 0, 100);
    // Gives the old echo time to fade before the next click is measured.
    ListenFrames(120);
    EXPECT_LT(clickAndEcho(), 0.0001);
}

TEST(Effects, VoicesAndSpecialSoundsComeWithTheirPacks) {
    const SoundDisc disc(
        {{"sound/voice/voice2.snd/voi20s.bank", "program 25 hero\nsound 3 hey length=1 loop=0.5\ntone 440\n"},
         {"sound/special/sp47.snd/sp470q.bank", "program 124 scene\nsound 9 horn length=1 loop=0.5\ntone 660\n"}});
    const auto hear = [] { return ListenFrames(12).Part(0.1, 0.2); };
    // Neither pack is loaded yet, so both calls must stay silent.
    SndSePlay(403, 100, 0);
    SndSPSePlay(9, 100);
    EXPECT_EQ(hear().Loudness(), 0);
    ASSERT_EQ(SndVoiceLoad(2), 1);
    ASSERT_EQ(SndSPSeLoad(47), 1);
    SndSePlay(403, 100, 0);
    EXPECT_NEAR(hear().Pitch(), 440, 1);
    SndSeStop(403, 0);
    ListenFrames(12);

    SndSPSePlay(9, -1);  // without a line in the driver's table: 64
    const Sound horn = hear();
    EXPECT_NEAR(horn.Pitch(), 660, 1);
    SndSetSPSeVolf(9, 0.5f);
    EXPECT_NEAR(hear().Loudness(), horn.Loudness() / 2, horn.Loudness() / 50);
    SndSetSPSePanf(9, -1);
    const Sound left = hear();
    // The right channel alone, which must be nearly empty once the sound is panned to the left.
    const double rest = Sound{left.right, left.right}.Loudness();
    EXPECT_GT(left.Loudness(), 100 * rest);
    CSnd.SetStereoMode(0);
    const Sound mono = hear();
    // The pan is still fully left, yet in mono both sides get the same samples.
    EXPECT_EQ(mono.left, mono.right);
    CSnd.SetStereoMode(1);
    SndSPSeStop(9);
    ListenFrames(12);
    EXPECT_EQ(hear().Loudness(), 0);
}

TEST(Ambient, OneLoopAtATime) {
    const SoundDisc disc;
    SndSoundLoad(0);
    SndAmbientPlay(0);
    const double quiet = Listen(0.2).Part(0.05, 0.2).Loudness();
    SndAmbientPlay(1);
    // Twice as loud, within 0.05 of the first loop's loudness. If loop 0 went on beneath it, the
    // powers would add up to about sqrt(1 + 4) = 2.24 times.
    EXPECT_NEAR(Listen(0.2).Part(0.05, 0.2).Loudness(), 2 * quiet, quiet / 20);
    SndAmbientSetVolf(0.5f);
    EXPECT_NEAR(Listen(0.2).Part(0.05, 0.2).Loudness(), quiet, quiet / 20);
    SndAmbientStop();
    SndAmbientPlay(10);
    // Lets the stopped loop fade, so that the next stretch shows only whether loop 10 sounds.
    Listen(0.1);
    EXPECT_EQ(Listen(0.1).Loudness(), 0);
    EXPECT_EQ(SndGetAmbientDefaultVol(), 64);
}
