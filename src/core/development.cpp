/*
 * Reads the second controller for development keys. While all four upper buttons are held,
 * DevelopmentKey() answers 0, which leaves that combination free for switching the flag.
 */
#include "core/development.h"

#include "core/gamepad.h"

int DebugMode = 1;
std::string ModeNotice;

bool HoldsDevelopmentKeys() {
    return GamePad.On2(kPadL1) && GamePad.On2(kPadL2) && GamePad.On2(kPadR1) && GamePad.On2(kPadR2);
}

int DevelopmentKey(int button) { return DebugMode && !HoldsDevelopmentKeys() && GamePad.Down2(button); }
int PressedOnPurpose(int button) { return GamePad.On2(kPadL1) && GamePad.Down2(button); }
