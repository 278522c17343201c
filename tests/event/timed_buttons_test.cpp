/*
 * Plays a motion with two timed presses on it and checks the verdict for different ways of
 * pressing. Play sets up the motion and its keys, feeds the pad frame by frame and returns the
 * first result that EBLoop gives. The cases share one fixture, which is why Play starts again from
 * EBInit.
 */
#include "event/timed_buttons.h"

#include <gtest/gtest.h>

#include "core/gamepad.h"
#include "core/pack.h"
#include "core/read_queue.h"
#include "support/hero.h"

namespace {

// The buttons are down in this one frame and up in the next, unless another entry follows.
struct Press {
    int frame;
    int buttons;
};

class TimedButtons : public testing::Test {
protected:
    void SetUp() override {
        GamePad.Init();
        const Bytes pictures = GetPackFile(ReadPack("gedit/system/buttons.pak"), "ebat.img");
        // The texture list points into this copy, so it has to be filled before the list is made.
        std::byte* const copy = VisualData.Alloc(static_cast<int>(pictures.size() / kUnitSize) + 1);
        std::ranges::copy(pictures, copy);
        const LOADTEXTURE_INFO2 list({copy, pictures.size()}, 45);
        TexManager.LoadTextureBlockEX(45, {&list, 1});
    }

    // Cross at frame 100, Circle and Up together at 200. The motion takes 600 frames.
    int Play(std::span<const Press> presses) {
        // The motion takes 600 frames and the loop allows 1000, so 0 comes back when no verdict
        // was ever given.
        EBInit(1);
        EBFinishSound(0, 0);
        EBSetMotion(&hero.chara, std::array{7});
        // A frame moves the motion by 0.16, so the key lies at 16.01; the 0.01 puts it just past
        // the step of frame 100.
        EBSetKey(100 * 0.16f + 0.01f, kPadCross, 0);
        EBSetKey(200 * 0.16f + 0.01f, kPadCircle | kPadUp, 5);
        for (int frame = 0; frame < 1000; frame++) {
            int buttons = 0;
            for (const Press& press : presses) {
                if (press.frame == frame) buttons = press.buttons;
            }
            SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
            GamePad.UpDate();
            if (const int result = EBLoop()) return result;
        }
        return 0;
    }

    Garden garden;
    CMainChara chara;
    Hero hero{chara};
};

}  // namespace

// Frame 102 is in the bright part and 100 just on the edge, which makes it passed and not perfect.
// A pair may come in two presses, here at 201 and 204, but a third button spoils it.
TEST_F(TimedButtons, WantTheRightOnesInTheZone) {
    const struct {
        const char* name;
        std::vector<Press> presses;
        int result;
    } cases[] = {
        {"all in the bright part", {{102, kPadCross}, {203, kPadCircle | kPadUp}}, kButtonsPerfect},
        {"one on its first edge", {{100, kPadCross}, {203, kPadCircle | kPadUp}}, kButtonsPassed},
        {"a pair one after the other", {{102, kPadCross}, {201, kPadUp}, {204, kPadCircle}}, kButtonsPerfect},
        {"a third one with the pair", {{102, kPadCross}, {203, kPadCircle | kPadUp | kPadSquare}}, kButtonsMissed},
        {"too early", {{90, kPadCross}}, kButtonsMissed},
        {"one let through", {{102, kPadCross}}, kButtonsMissed},
        {"none", {}, kButtonsMissed},
        {"more once all were pressed",
         {{102, kPadCross}, {203, kPadCircle | kPadUp}, {300, kPadSquare}},
         kButtonsPerfect},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        EXPECT_EQ(Play(test.presses), test.result);
    }
    EXPECT_EQ(EBLoop(), kButtonsPassed) << "nothing runs";
}
