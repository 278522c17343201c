// The player chooses one of the things that somebody asks for, or a bait.

#pragma once

#include <span>

#include "party/held_item.h"

// `accepted` ends with its array or at a negative number. `vanish`: what was chosen is taken from the bag. `fishing`:
// baits.
void InitEventItemSelect(int block, std::span<const int> accepted, ITEM_PACK* pack, int x, int y, int vanish,
                         int fishing);
// 1: closed. `chosen` gets the item, or -1.
int EventItemSelectLoop(int* chosen);
