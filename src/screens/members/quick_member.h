// Changing the member in the middle of a floor: the others stand around the hero.

#pragma once

#include "platform/reader.h"

void StartQuickChange(Bytes buffer, int block, const int (&centre)[2], int itemMode);
// 0: open. 1: closed, with a change that is loaded or without one. 2: the second answer to the question about an item.
int CharaChangeLoop();
