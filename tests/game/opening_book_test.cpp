/*
 * Plays the opening book and the language choice as a player would, with the pad, disc and clock
 * under the tests' control. Press feeds one pad state, then the screen's own step function runs,
 * and its result tells whether the screen is over: 0 while it goes on.
 */
#include "game/opening_book.h"

#include "build_paths.h"
#include "core/archive.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "core/read_queue.h"
#include "game/language_selection.h"
#include "graphics/drawing.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "script/message_window.h"

class StoryScreens : public Drawing {
protected:
    void SetUp() override {
        TakePictures();
        Drawing::SetUp();
        // A fatal failure here makes gtest skip the test body, so the book isn't tried without its
        // disc.
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        InitCDFile();
        StartReadBG();
        GamePad.Init();
    }

    static void Press(int buttons) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
    }
};

TEST_F(StoryScreens, TheBookTurnsItsPagesAndEnds) {
    LoadMessageTextures(read_buffer);
    InitOpeningBook({}, 0, 1);
    Frame([](sceVif1Packet*) {
        EXPECT_EQ(OpeningBookKey(), 0);
        OpeningBookDraw();
    });
    EXPECT_EQ(At(320, 100), 0u) << "black until the pack is there";

    // Reading, turning the page, and the name entry after the last one.
    const auto wait = [](int frames) {
        int result = 0;
        // Stops at the first result other than 0, so a 0 from here means the book was still open
        // for the whole wait.
        for (int i = 0; i < frames && result == 0; i++) {
            WaitVBlank();
            Press(0);
            result = OpeningBookKey();
        }
        return result;
    };
    for (int page = 0; page < 12; page++) {
        // The first page gets up to 400 fields because its pack has yet to be read.
        ASSERT_EQ(wait(page ? 130 : 400), 0);
        EXPECT_EQ(CommonMenuMes2.openMessage, 100 + page);
        for (int i = 0; i < kFieldsUntilStill; i++) Frame([](sceVif1Packet*) { OpeningBookDraw(); });
        EXPECT_EQ(CommonMenuMes2.State(), kMesShown);
        EXPECT_GT(CommonMenuMes2.text.x, 40) << "the text fits into the picture";
        SaveShown("opening_book_" + std::to_string(page));
        Press(kPadCross);
        EXPECT_EQ(OpeningBookKey(), 0);
    }
    EXPECT_EQ(wait(200), 0) << "the hero's name is asked for";
    for (const int button : {kPadStart, kPadCross}) {
        Press(button);
        EXPECT_EQ(OpeningBookKey(), 0);
        wait(2);
    }
    EXPECT_NE(wait(100), 0);
}

TEST_F(StoryScreens, TheChosenLanguageIsSet) {
    const auto run = [&](int frames, int buttons) {
        int result = 0;
        for (int i = 0; i < frames && result == 0; i++) {
            Press(buttons);
            Frame([&](sceVif1Packet*) { result = LangsetLoop(); });
        }
        return result;
    };
    LangsetInit();
    run(40, 0);
    // Up is held for four frames, yet the choice is expected to move by a single line.
    run(4, kPadUp);
    SaveShown("language_selection");
    run(1, 0);
    // The press itself still gives 0; the 1 comes within the next 40 frames.
    EXPECT_EQ(run(1, kPadCross), 0);
    EXPECT_EQ(run(40, 0), 1);
    EXPECT_EQ(LanguageCode, kSpanish) << "up from the first line is the last one";
}
