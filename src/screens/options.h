// The options.

#pragma once

#include "platform/reader.h"

enum OptionHost { kOptionsOfTitle = 0, kOptionsOfMenu = 1 };
int InitMenuOption(OptionHost host, int block, Bytes buffer);  // 0: it can't open
int MenuOptionKey();                                           // 1: closed
void DrawMenuOption();
int OptionMenuFadeOutStart();  // 1: it is closing
void ExitMenuOption();
