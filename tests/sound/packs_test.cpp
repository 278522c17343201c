/*
 * Feeds the loader damaged and whole sound packs, directly and through the background queue. The
 * parts of a good pack are taken from the disc once, then packs are put together from them with
 * one part missing, broken or wrongly named. Background loads are started with a call that returns
 * 1 and finished by calling SndSyncBG() until it returns 0.
 */
#include <gtest/gtest.h>

#include "core/dataset.h"
#include "core/pack.h"
#include "core/read_queue.h"
#include "disc/pack_writer.h"
#include "platform/clock.h"
#include "sound/driver.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/pack_loader.h"
#include "sound/sound.h"
#include "support/listening.h"

// What a damaged pack lacks stays silent, with one message, and the next pack plays.
TEST(SoundPacks, GoOnAfterDamage) {
    const SoundDisc disc;
    SndBgmLoad(0);
    // These are views into the shared read buffer, so the parts are copied below before anything
    // else is loaded.
    const ConstBytes header = GetPackFile(snd_read_buf, "bgm00a.hd"), waves = GetPackFile(snd_read_buf, "bgm00a.bd"),
                     tune = GetPackFile(snd_read_buf, "bgm00a.sq");
    const auto bytes = [](ConstBytes data) { return ByteVector(data.begin(), data.end()); };
    const ByteVector hd = bytes(header), bd = bytes(waves), sq = bytes(tune), junk = TextBytes("MThd RIFF"), none;
    const std::string list = "bgm00a.hd\nbgm00a.sq\n";
    const struct {
        std::string list;
        ByteVector hd, bd, sq;
        const char* message;
    } cases[] = {
        {"", hd, bd, sq, ""},
        {list, none, bd, sq, "HD LOAD Err!!!!!!!!!!!!!!!!!!!!!\n"},
        {list, hd, none, sq, "BD LOAD Err!!!!!!!!!!!!!!!!!!!!!\n"},
        {list, hd, bd, none, "bgm00a.sq isn't in the pack\n"},
        {list, junk, bd, sq, "Damaged sound bank"},
        {list, hd, junk, sq, "Damaged sound bank"},
        {list, bytes(header.first(header.size() / 2)), bd, sq, "Damaged sound bank"},
        {list, hd, bd, junk, "Damaged or empty sequence"},
        {list, hd, bd, bytes(tune.first(30)), "Damaged or empty sequence"},
        {"bgm00a.hd\nnewsqa.sq\n", hd, bd, sq, "SQ_TBL NOT FOUND NEME=newsqa.sq"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.message);
        ByteVector pack = MakePack({{"x.txt", TextBytes(c.list)},
                                    {"bgm00a.hd", c.hd},
                                    {"bgm00a.bd", c.bd},
                                    {"bgm00a.sq", c.sq},
                                    {"newsqa.sq", c.sq}});
        testing::internal::CaptureStdout();
        CSnd.LoadSoundFileFromPack("x.txt", pack);
        CSnd.SQ_Play(kMusicPort, 0);
        Listen(0.1);
        const std::string output = testing::internal::GetCapturedStdout();
        EXPECT_NE(output.find(c.message), output.npos) << output;
        if (!c.list.empty()) {
            EXPECT_EQ(Listen(0.1).Loudness(), 0);
        }
        // A whole pack after every damaged one shows that no failure leaves the driver stuck.
        ByteVector good =
            MakePack({{"x.txt", TextBytes(list)}, {"bgm00a.hd", hd}, {"bgm00a.bd", bd}, {"bgm00a.sq", sq}});
        CSnd.LoadSoundFileFromPack("x.txt", good);
        CSnd.SQ_Play(kMusicPort, 0);
        EXPECT_GT(Listen(0.1).Loudness(), 0.05);
    }
    // Ten sequences of a letter, and not one more.
    std::string many = "bgm00a.hd\n";
    // Eleven are listed; numbers 0 to 9 are kept and number 10 isn't there.
    for (int i = 0; i < 11; i++) many += "bgm00a.sq\n";
    ByteVector pack = MakePack({{"x.txt", TextBytes(many)}, {"bgm00a.hd", hd}, {"bgm00a.bd", bd}, {"bgm00a.sq", sq}});
    CSnd.LoadSoundFileFromPack("x.txt", pack);
    EXPECT_TRUE(CSnd.GetSequenceInfo(kMusicPort, 9));
    EXPECT_FALSE(CSnd.GetSequenceInfo(kMusicPort, 10));
    EXPECT_FALSE(CSnd.GetSequenceInfo(kMusicPort, -1));
}

TEST(SoundPacks, ArriveInTheBackground) {
    const SoundDisc disc;
    StartReadBG();
    // Starts at -1 to show that a refused load sets the size to 0 as well.
    int size = -1;
    EXPECT_EQ(SndBgmLoadBG(7, read_buffer, &size), 0);
    EXPECT_EQ(size, 0);
    EXPECT_EQ(SndSyncBG(), 0);
    ASSERT_EQ(SndBgmLoadBG(0, read_buffer, &size), 1);
    EXPECT_GT(size, 0);
    while (SndSyncBG()) WaitVBlank();
    // The tune's number is checked only after the loop, since arriving in the buffer isn't enough:
    // SndSyncBG() also has to hand the pack over.
    EXPECT_EQ(SndGetBgmNo(), 0);
    EXPECT_EQ(SndBgmLoadBG(0, read_buffer, &size), 0);

    // Somebody empties the queue: what lies in the buffer isn't the sound set.
    ASSERT_EQ(SndSoundLoadBG(0, read_buffer, &size), 1);
    // Drops the request that was just queued. SndSyncBG() must then give up rather than wait, and
    // no set may count as loaded.
    StartReadBG();
    EXPECT_EQ(SndSyncBG(), 0);
    EXPECT_EQ(SndGetNowSetNo(), -1);
}
