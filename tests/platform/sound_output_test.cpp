/*
 * Checks the samples that reach SDL or a WAV file, and what happens when there is no device. Each
 * test takes a SoundDisc with one long note, calls StartSound, then loads and plays the music, and
 * ends with EndSound. What was written is read only after EndSound. Where SDL's driver matters, it
 * is chosen through environment variables, which have to be set before StartSound.
 */
#include "platform/sound_output.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>

#include "core/archive.h"
#include "core/dataset.h"
#include "platform/clock.h"
#include "platform/reader.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"
#include "support/listening.h"

static const std::map<std::string, std::string> kLongNote{{"sound/bgm/bgm0.snd/bgm00a.score", "part 0\na4:400\n"}};

// SDL writes into a file what a sound card would get, as fast as one would take it.
TEST(SoundOutput, GoesOnWhileTheGameLoads) {
    const SoundDisc disc(kLongNote);
    const std::filesystem::path folder = MakeTemporaryFolder();
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (folder / "live.raw").c_str(), 1);
    StartSound(true, "");
    SndBgmLoad(0);
    SndBgmPlay(0);
    // Nothing but loading: no vertical blank is let pass.
    const auto start = std::chrono::steady_clock::now();
    while (std::chrono::steady_clock::now() - start < std::chrono::milliseconds(600)) {
        SndSoundLoad(0);
        SndInitialize();
        LoadFile("sound/set/snd0.snd", read_buffer);
    }
    EndSound();

    const ByteVector live = ReadSource(folder / "live.raw");
    std::filesystem::remove_all(folder);
    constexpr size_t kFrameSize = 2 * sizeof(float);
    constexpr size_t kWave = 109;  // frames
    size_t loudParts = 0, quietParts = 0;
    // Each part is about one whole wave long, so a quiet part means a gap and not just a zero
    // crossing. Silence before the first loud part isn't counted, as the note needs some time to
    // begin.
    for (size_t frame = 0; (frame + kWave) * kFrameSize <= live.size(); frame += kWave) {
        float loudest = 0;
        for (size_t i = frame; i < frame + kWave; i++) loudest = std::max(loudest, Reader(live).F32(i * kFrameSize));
        (loudest > 0.05f ? loudParts : quietParts) += loudParts > 0 || loudest > 0.05f;
    }
    EXPECT_GT(loudParts, 100u);
    EXPECT_EQ(quietParts, 0u);
}

TEST(SoundOutput, WritesAFieldABlank) {
    const SoundDisc disc(kLongNote);
    const std::filesystem::path folder = MakeTemporaryFolder();
    StartSound(false, (folder / "out.wav").string());
    SndBgmLoad(0);
    SndBgmPlay(0);
    for (int i = 0; i < 100; i++) WaitVBlank();
    EndSound();
    const ByteVector contents = ReadSource(folder / "out.wav");
    std::filesystem::remove_all(folder);
    const Reader wav(contents);
    // A hundred blanks give 80080 frames, 800.8 for each blank. A frame has two 16-bit samples, so
    // 320320 bytes follow the header of 44.
    EXPECT_EQ(wav.U32(40), 80080u * 4);
    ASSERT_EQ(contents.size(), 44 + 80080u * 4);
    double sum = 0;
    for (size_t i = 0; i < 80080; i++) sum += std::pow(wav.S16(44 + 4 * i) / 32768.0, 2);
    EXPECT_GT(std::sqrt(sum / 80080), 0.05);
    // StartSound ends the process here, so it runs in a child process whose exit code and message
    // are checked.
    EXPECT_EXIT(StartSound(false, "/none/out.wav"), testing::ExitedWithCode(1), "/none/out.wav can't be written");
}

TEST(SoundOutput, IsOnlyMissedWithoutADevice) {
    const SoundDisc disc(kLongNote);
    setenv("SDL_AUDIODRIVER", "none at all", 1);
    testing::internal::CaptureStdout();
    StartSound(true, "");
    EXPECT_NE(testing::internal::GetCapturedStdout().find("No sound: "), std::string::npos);
    SndBgmLoad(0);
    SndBgmPlay(0);
    WaitVBlank();
    EXPECT_EQ(SndBgmCheck(), kBgmPlaying);
    EndSound();
}
