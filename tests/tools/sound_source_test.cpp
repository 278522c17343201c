/*
 * Writes small bank and score texts, hands them to the converters and checks what comes of them.
 * Broken texts must fail with a message that names the line and the mistake. Sound ones are packed
 * into a disc together with a computed recording, then loaded and played, and the pitch that comes
 * out is measured.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "disc/bank_source.h"
#include "disc/score_writer.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "support/listening.h"
#include "support/source_file.h"

static std::string TextOf(const ByteVector& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

TEST(SoundSource, NamesTheLineOfAMistake) {
    const std::string program = "program 0 tests\nsound 1 first\n";
    const struct {
        const char* file;
        std::string text;
        const char* message;
    } cases[] = {
        {"wrong.score", "part 0\nc4:1 d e\n| f", "3: the bar isn't full or overflows"},
        {"wrong.score", "part 0 # strings\nh4", "2: h4 isn't a note"},
        {"wrong.score", "c4", "1: c4 stands before the first part"},
        {"wrong.score", "part 0\n( c4 ( d4 )2 )2", "2: repeats don't stand in one another"},
        {"wrong.score", "part 0\n( c4\nd4", "2: this \"(\" isn't closed before its part ends"},
        {"wrong.score", "part 0\nc4:-1", "2: c4:-1 must last longer than 0 and up to 1000 beats"},
        {"wrong.score", "tempo fast", "1: fast isn't a number"},
        {"wrong.score", "part 128", "1: 128 isn't one of 0 to 127"},
        {"wrong.bank", "sound 0 early", "1: a program comes before its sounds"},
        {"wrong.bank", program + "tone 440 loudness=1", "3: loudness=1 isn't known here"},
        {"wrong.bank", program + "tone", "3: something is missing at the end of the line"},
        {"wrong.bank", program + "wav none.wav", "3: there is no file none.wav"},
        {"wrong.bank", program + "sound 2 second length=-1", "3: a sound is up to 60 seconds long"},
        {"wrong.bank", "# nothing\n", "has nothing in it"},
    };
    for (const auto& c : cases) {
        const std::filesystem::path source = WriteSource(c.file, c.text);
        // The two converters are picked by extension. Both calls are cast to void because the
        // branches of ?: need a common type, and only the failure matters here.
        const std::string mistake =
            MistakeIn([&] { source.extension() == ".bank" ? void(ConvertBank(source)) : void(ConvertScore(source)); });
        // The message needs only to contain the expected words, so whatever else it says is free
        // to change.
        EXPECT_NE(mistake.find(c.message), mistake.npos) << mistake;
    }
}

// A second of 440 Hz, in stereo.
static std::string MakeWav() {
    constexpr uint32_t kRate = 44100;
    Writer wav;
    wav.PutBytes(TextBytes("RIFF"));
    // The RIFF size leaves out the first 8 bytes: 4 for WAVE, 8 + 16 for the fmt chunk and 8 for
    // the data header make 36, then come the samples at 4 bytes a frame.
    wav.Put(36 + kRate * 4);
    wav.PutBytes(TextBytes("WAVEfmt "));
    wav.Put(uint32_t{16});
    wav.Put(uint16_t{1});
    wav.Put(uint16_t{2});
    wav.Put(kRate);
    wav.Put(kRate * 4);
    wav.Put(uint16_t{4});
    wav.Put(uint16_t{16});
    wav.PutBytes(TextBytes("data"));
    wav.Put(kRate * 4);
    for (uint32_t i = 0; i < kRate * 2; i++) {
        // Samples alternate between left and right, so i / 2 is the frame: samples 0 and 1 both
        // take frame 0, and both channels carry the same wave.
        wav.Put(static_cast<int16_t>(10000 * std::sin(2 * M_PI * 440 * (i / 2) / kRate)));
    }
    return TextOf(wav.Take());
}

TEST(SoundSource, TakesWhatMusicProgramsWrite) {
    const std::filesystem::path bank =
        WriteSource("tone.bank", "program 0 tone\ninstrument 57 81 12 tone loop=0.2\ntone 1\n");
    const std::filesystem::path score = WriteSource("tune.score", "part 0\ne5:4\n");
    const std::string folder = "sound/bgm/bgm0.snd/";
    const SoundDisc disc({{folder + "bgm00a.bank", ""},
                          {folder + "bgm00a.sf2", TextOf(MakeBankFont(bank))},
                          {folder + "bgm00a.score", ""},
                          {folder + "bgm00a.mid", TextOf(ConvertScore(score))},
                          {"sound/set/snd0.snd/a4.wav", MakeWav()},
                          {"sound/set/snd0.snd/snd00m.bank", "program 122 recorded\nsound 0 tone\nwav a4.wav\n"}});
    SndBgmLoad(0);
    SndBgmPlay(0);
    // An equal-tempered e5 is 659.26 Hz when a4 is 440.
    EXPECT_NEAR(Listen(0.5).Part(0.1, 0.5).Pitch(), 659.3, 1);
    // The music must end first, or it would sound along with the recording that is measured next.
    SndBgmStop();
    SndSoundLoad(0);
    SndSePlay(0, -1, 0);
    EXPECT_NEAR(ListenFrames(40).Part(0.1, 0.6).Pitch(), 440, 0.5);
}
