// What the development menu and its keys share with the modes.

#pragma once

#include <string>

// 1: development menu and keys are there. Players need them, too: to keep a game, and to pause or skip a scene.
extern int DebugMode;
extern std::string ModeNotice;  // in the development menu: why the mode chosen last wasn't entered, or what comes next

// Development has the second controller for itself. With its four upper buttons held, R3 switches the flag.
bool HoldsDevelopmentKeys();
// R3 and L3 open menus and texts: newly pressed, while the flag is on.
int DevelopmentKey(int button);
// What gives much or takes it wants L1 held, too: on a keyboard these keys lie beside others.
int PressedOnPurpose(int button);
