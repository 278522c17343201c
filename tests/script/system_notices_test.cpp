/*
 * Shows the game's short notices, such as an item found or a member fallen, and checks what they
 * say, how long they stay and what replaces them. Each test starts with the disc open and the
 * system messages loaded from it. The notice functions fill the shared SystemMessage window and
 * the counters beside it, and a step in each frame then counts down or waits for a button. Since
 * that state is global, a notice stays until its time is up or another takes its place.
 */
#include "script/system_notices.h"

#include <gtest/gtest.h>

#include "build_paths.h"
#include "core/archive.h"
#include "core/dataset.h"
#include "core/gamepad.h"
#include "graphics/memory_layout.h"
#include "graphics/texture.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "script/formats.h"

namespace {

class SystemNotices : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        DevInit();
        MGInit();
        InitCDFile();
        SetMenuDataBuffer();
        TexManager.Initialize();
        GamePad.Init();
        LoadSystemMessage();
        // Some frames without buttons, so that the tests begin with the pad at rest.
        for (int i = 0; i < 10; i++) Run();
    }

    // One frame of the game. The buttons are set before the pad is read, and the pad is read
    // before the step that may look at it.
    static void Run(int buttons = 0) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        WaitVBlank();
        GamePad.UpDate();
        MGBeginFrame();
        SystemMesStep();
        SystemMesDraw();
    }
};

// Names are system messages at a fixed distance: item 60 has its name in 160, member 3 in 53,
// technique 3 in 503. Member 9 doesn't exist and falls back to a name that does. The state is read
// before any frame has run, so the frame count is still the full one.
TEST_F(SystemNotices, EachTellsWhatHappened) {
    constexpr int kNone = -1;
    const struct {
        const char* what;
        void (*show)();
        int message, name, value, frames, waits;
    } cases[] = {
        {"an item", [] { ItemGetMes(60, 1, 60, 0); }, 10, 160, 1, 60, 0},
        {"an attachment", [] { ItemGetMes(100, 3, 60, 0); }, 20, 200, 3, 60, 0},
        {"without a count", [] { ItemGetMes(145, -1, 60, 1); }, 30, 245, 0, 60, 1},
        {"a technique", [] { TecGetMes(3, 50); }, 50, 503, kNone, 50, 1},
        {"more room", [] { MaxUpMes(50, 40); }, 51, kNone, 50, 40, 1},
        {"a fallen member", [] { DeadMes(3, 60); }, 60, 53, kNone, 60, 1},
        {"a member who isn't there", [] { DeadMes(9, 60); }, 60, 50, kNone, 60, 1},
        {"all have fallen", [] { AllDeadMes(60); }, 61, kNone, kNone, 60, 1},
        {"no piece for this member", [] { NotGetAtraMes(9, 60); }, 70, 51, kNone, 60, 0},
        {"a full bag", [] { DontGetItemMes(1); }, 72, kNone, kNone, 40, 1},
        {"no room for attachments", [] { DontGetItemMes(2); }, 81, kNone, kNone, 40, 1},
    };
    for (const auto& c : cases) {
        c.show();
        EXPECT_EQ(SystemMesNo, c.message) << c.what;
        EXPECT_EQ(SystemMessage.systemSlot[0], c.name) << c.what;
        EXPECT_EQ(SystemMessage.valueSlot[0], c.value) << c.what;
        EXPECT_EQ(SystemMesCount, c.frames) << c.what;
        EXPECT_EQ(SystemMesInputKey, c.waits) << c.what;
        EXPECT_GT(SystemMessage.glyphCount, 1) << c.what << ": the disc has a text";
    }
}

TEST_F(SystemNotices, TheyLastAsLongAsTold) {
    SetSystemMes(72, 5, 8, 0);
    // Four frames leave the notice up, and the fifth takes it away.
    for (int i = 0; i < 4; i++) {
        Run();
        EXPECT_EQ(SystemMesNo, 72) << i;
    }
    Run();
    EXPECT_EQ(SystemMesNo, -1);

    SetSystemMes(72, 5, 8, 1);
    // With the last argument 1, time alone doesn't end it: fifty frames are far more than the five
    // it asked for.
    for (int i = 0; i < 50; i++) Run();
    EXPECT_EQ(SystemMesCheck(), 1);
    Run(kPadCross);
    // The frame of the press still counts as showing; the notice is gone one frame later.
    EXPECT_EQ(SystemMesCheck(), 1);
    Run();
    EXPECT_EQ(SystemMesCheck(), 0);

    SetSystemMes(72, -1, 5, 0);
    for (int i = 0; i < 300; i++) Run();
    EXPECT_EQ(SystemMesNo, 72) << "until it is cleared";
}

// The numbers that the window shows.
std::string Digits() {
    std::string text;
    for (int i = 0; i < SystemMessage.glyphCount; i++) {
        const int code = SystemMessage.glyph[i].code;
        if (code >= MessageFile::kDigit0 && code < MessageFile::kDigit0 + 10) {
            text += static_cast<char>('0' + code - MessageFile::kDigit0);
        }
        if (code == MessageFile::kPlus) text += '+';
    }
    return text;
}

TEST_F(SystemNotices, ANewOneTakesTheOldOnesPlace) {
    ItemGetMes(100, 3, 60, 0);
    EXPECT_EQ(Digits(), "+3");
    ItemGetMes(100, 5, 60, 0);
    EXPECT_EQ(Digits(), "+5");
    MaxUpMes(50, 60);
    // The plus sign belongs to the item notice and must not carry over to this one. A zero below
    // must be written as well, not left blank.
    EXPECT_EQ(Digits(), "50");
    MaxUpMes(0, 60);
    EXPECT_EQ(Digits(), "0");
}

}  // namespace
