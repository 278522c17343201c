/*
 * Sets the raw state of two controllers, lets GamePad take it in with UpDate, and asks what it
 * makes of it. Sticks, repeated presses, the second controller's part, menu control by stick and
 * the motors are tested in turn. GamePad is shared by the tests, so it is initialized before each
 * one. Input stays as it was set until it is set again, so holding a button needs no more than
 * further updates.
 */
#include "core/gamepad.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class GamePadTest : public testing::Test {
protected:
    void SetUp() override {
        GamePad.Init();
        for (int i = 0; i < 5; i++) GamePad.UpDate();  // the controllers answer after a few frames
    }

    // One frame with these buttons held. The sticks go back to the defaults of the input
    // structure.
    static void Frame(int port0, int port1 = 0) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(port0)});
        SetPadInput(1, {.buttons = static_cast<uint16_t>(port1)});
        GamePad.UpDate();
    }
};

TEST_F(GamePadTest, SticksHaveADeadZoneAndReachTheirEnds) {
    // From 78 to 177 a stick counts as centred. The 78 steps left on either side are spread over
    // 128, so one step is 1.6 and is cut to 1.
    struct {
        uint8_t raw;
        int value;
    } const cases[] = {{0, -128}, {77, -1}, {78, 0}, {79, 0}, {128, 0}, {177, 0}, {178, 1}, {255, 128}};
    for (const auto& c : cases) {
        SetPadInput(0, {.lx = c.raw, .ry = c.raw});
        GamePad.UpDate();
        EXPECT_EQ(GamePad.GetLX(), c.value) << int{c.raw};
        EXPECT_EQ(GamePad.GetRY(), c.value) << int{c.raw};
        EXPECT_EQ(GamePad.GetLY(), 0);
        EXPECT_FLOAT_EQ(GamePad.GetLXf(), static_cast<float>(c.value) / 128.0f);
    }
}

TEST_F(GamePadTest, HeldButtonsRepeat) {
    GamePad.SetAutoRepeat(kPadDown, 20, 5);
    GamePad.SetAutoRepeat(kPadDown, 1, 1);  // it keeps its times
    const auto pressedFrames = [](int frames) {
        std::vector<int> pressed;
        for (int frame = 1; frame <= frames; frame++) {
            Frame(kPadDown | kPadCross);
            if (GamePad.Down(kPadDown)) pressed.push_back(frame);
            EXPECT_EQ(GamePad.Down(kPadCross), frame == 1);
            // To repeat, the button is let go for one frame, at 20, 25 and 30. The frame after
            // that it counts as newly pressed, hence 21, 26 and 31.
            EXPECT_EQ(GamePad.On(kPadDown), frame < 20 || frame % 5 != 0) << frame;
        }
        return pressed;
    };
    const std::vector<int> expected{1, 21, 26, 31};
    EXPECT_EQ(pressedFrames(34), expected);
    Frame(0);
    // After a release the long wait of 20 frames begins again.
    EXPECT_EQ(pressedFrames(34), expected);

    GamePad.AutoRepeatOff();
    Frame(0);
    // Stops before frame 20, where the lambda would expect the button to be let go.
    EXPECT_EQ(pressedFrames(19), std::vector<int>{1});
}

TEST_F(GamePadTest, AnswersForBothControllers) {
    struct {
        const char* what;
        int port0, port1;
        int mask, on, down;
    } const cases[] = {
        {"any button of the mask", kPadCross, 0, kPadCross | kPadCircle, 1, 1},
        {"another button", kPadCross, 0, kPadCircle, 0, 0},
        {"up and down cancel each other", kPadUp | kPadDown | kPadLeft, 0, kPadUp | kPadDown, 0, 0},
        {"the second controller's start", 0, kPadStart, kPadStart, 1, 1},
        {"its start is no other button", 0, kPadStart, kPadCircle, 0, 0},
        {"its select is every other button", 0, kPadSelect, kPadCircle, 1, 1},
        {"its select isn't start", 0, kPadSelect, kPadStart, 0, 0},
    };
    for (const auto& c : cases) {
        // Without an empty frame a button held since the last case wouldn't count as pressed anew.
        Frame(0);
        Frame(c.port0, c.port1);
        EXPECT_EQ(GamePad.On(c.mask), c.on) << c.what;
        EXPECT_EQ(GamePad.Down(c.mask), c.down) << c.what;
        Frame(c.port0, c.port1);
        // A button of the first controller is down for one frame. What the second one gives stays
        // down as long as it is held.
        EXPECT_EQ(GamePad.Down(c.mask), c.port1 ? c.down : 0) << "a frame later: " << c.what;
        GamePad.KeyLock(1);
        EXPECT_EQ(GamePad.On(c.mask), 0) << "locked: " << c.what;
        GamePad.KeyLock(0);
    }
    GamePad.KeyLock2(1);
    Frame(0, kPadSelect | kPadStart);
    // This lock takes away the second controller, which here is the only one with buttons held.
    EXPECT_FALSE(GamePad.On(kPadStart) || GamePad.On(kPadCircle) || GamePad.On2(-1) || GamePad.AllOn());
}

TEST_F(GamePadTest, TheStickMovesThroughMenus) {
    GamePad.MenuModeOn(120);
    // Both directions are at their ends, 128 from the centre and so past the 120 given above.
    SetPadInput(0, {.lx = 0, .ly = 255});
    GamePad.UpDate();
    EXPECT_EQ(GamePad.GetPadDown(), kPadLeft | kPadDown);
    GamePad.MenuModeOff();
    GamePad.UpDate();
    // The stick hasn't moved. Leaving the mode alone makes its directions count as released.
    EXPECT_EQ(GamePad.GetPadUp(), kPadLeft | kPadDown);
}

TEST_F(GamePadTest, MotorsRunForTheirFrames) {
    const auto framesOn = [](int frames) {
        int on = 0;
        for (int i = 0; i < frames; i++) {
            GamePad.Step();
            on += GetPadMotors().small && GetPadMotors().large == 200;
        }
        return on;
    };
    // The small motor is just on or off, so 7 is as good as 1. The large one keeps its strength.
    GamePad.SetVibration(0, 7, 30);
    GamePad.SetVibration(1, 200, 30);
    EXPECT_EQ(framesOn(40), 30);
    // A run of 1201 frames is too long and isn't started at all.
    GamePad.SetVibration(0, 1, 1201);
    GamePad.SetVibration(1, 200, 1201);
    EXPECT_EQ(framesOn(40), 0);
    GamePad.SetVibration(0, 1, 30);
    GamePad.SetVibration(1, 200, 30);
    // Switching vibration off also silences what was already asked for.
    GamePad.VibrationEnable(0);
    EXPECT_EQ(framesOn(40), 0);
}

}  // namespace
