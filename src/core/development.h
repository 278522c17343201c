// What the development menu and its keys share with the modes.

#pragma once

#include <string>

extern int DebugMode;           // 1: development menu and keys are there
extern std::string ModeNotice;  // why the mode chosen last wasn't entered; shown in the development menu
