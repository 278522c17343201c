// The controllers, read once a frame.
//
// UpDate() takes a snapshot of both ports; all questions within a frame are answered from it. Buttons are masks of
// PadButton (platform/pad.h): a question about several is answered 1 if any of them fits. The first controller is the
// player's. The second one belongs to development: its Start counts as the first one's, and while its Select is held
// every other button of the first counts as pressed, until KeyLock2 silences it.

#pragma once

#include <cstdint>

#include "platform/pad.h"

inline constexpr int kPadDirections = kPadUp | kPadRight | kPadDown | kPadLeft;

struct PAD_STATUS {
    int buttons = 0;                     // held in this frame
    int ly = 0, lx = 0, ry = 0, rx = 0;  // sticks as read: 0 to 255, 128 in the middle
    int phase = 0;                       // how far the controller is set up (gamepad.cpp)
    int term = 0;                        // its kind by the last read: 4 digital, 7 analog, 0 no answer
    int prevTerm = 0;                    // by the last good read
    unsigned char actDirect[6] = {};     // motors: the small one 0 or 1, the large one 0 to 255
    int vibTimer[2] = {};                // frames left for each motor
};

class CGamePad {
public:
    // Opens both ports. Takes a few vertical blanks.
    void Init();
    void UpDate();
    // Once a frame: runs the motors.
    void Step();

    // All 0 while the controller is locked.
    int GetPadOn() const;    // held
    int GetPadDown() const;  // newly pressed
    int GetPadUp() const;    // released
    int On(int mask) const;
    int Down(int mask) const;
    int On2(int mask) const;
    int Down2(int mask) const;

    // Sticks: -128 to 128, right and down are positive, 0 around the middle. They aren't locked.
    int GetLX() const { return AxisCalibration(pad[0].lx); }
    int GetLY() const { return AxisCalibration(pad[0].ly); }
    int GetRX() const { return AxisCalibration(pad[0].rx); }
    int GetRY() const { return AxisCalibration(pad[0].ry); }
    int GetLX2() const { return AxisCalibration(pad[1].lx); }
    int GetLY2() const { return AxisCalibration(pad[1].ly); }
    int GetRX2() const { return AxisCalibration(pad[1].rx); }
    int GetRY2() const { return AxisCalibration(pad[1].ry); }
    // The same, -1 to 1.
    float GetLXf() const { return static_cast<float>(GetLX()) / 128.0f; }
    float GetLYf() const { return static_cast<float>(GetLY()) / 128.0f; }
    float GetRXf() const { return static_cast<float>(GetRX()) / 128.0f; }
    float GetRYf() const { return static_cast<float>(GetRY()) / 128.0f; }
    float GetLXf2() const { return static_cast<float>(GetLX2()) / 128.0f; }
    float GetLYf2() const { return static_cast<float>(GetLY2()) / 128.0f; }

    // Not 0 while anything at all is held or moved, on either controller.
    int AllOn() const;

    void KeyLock(int on) { lock = on; }
    void KeyLock2(int on) { lock2 = on; }

    // The first controller's left stick gives direction buttons too, beyond the threshold (of 128).
    void MenuModeOn(int threshold);
    void MenuModeOff() { menuThreshold = 0; }

    // Buttons of the mask count as pressed again while they are held: after `delay` frames, then every `interval`.
    // A button that repeats already keeps its times.
    void SetAutoRepeat(int mask, int delay, int interval);
    void CancelAutoRepeat(int mask);
    void AutoRepeatOff() { CancelAutoRepeat(-1); }

    // Motor 0 is on or off, motor 1 has a strength of 0 to 255. At most 1,200 frames; ignored while switched off.
    void SetVibration(int motor, int value, int frames);
    void VibrationEnable(int on) { vibrationOn = on; }
    void StopVibration();

    static constexpr int AxisCalibration(int raw) {
        constexpr int kDeadZone = 49;
        constexpr int kRange = 127 - kDeadZone;
        const int value = raw - 128;
        if (value > kDeadZone) return (value - kDeadZone) * 128 / kRange;
        if (value < -kDeadZone) return (value + kDeadZone + 1) * 128 / kRange;
        return 0;
    }

private:
    struct AutoRepeat {
        bool enabled = false;
        bool repeating = false;  // the first delay has passed
        int count = 0;           // frames held
        int delay = 0;
        int interval = 0;
    };

    int Pressed(int port) const { return pad[port].buttons & ~old[port].buttons; }
    void AddStickDirections();
    void RepeatButtons();

    PAD_STATUS pad[2];
    PAD_STATUS old[2];      // as they were a frame ago
    AutoRepeat repeat[16];  // by button bit, first controller
    int menuThreshold = 0;
    int lock = 0;
    int lock2 = 0;
    int vibrationOn = 1;
};
extern CGamePad GamePad;
