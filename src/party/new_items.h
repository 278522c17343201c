// Records of what the party receives, made from the game's tables.

#pragma once

#include "party/held_item.h"

// A new weapon. Nothing happens for a number that is none.
void WepDataListToHaveCopy(int item, WEAPON_HAVE* weapon);
void AttachDataListToHaveCopy(int item, ATTACH_LIST* attachment);
// The value that a new item starts with: how much of it there is, or how long it lasts.
int ItemDataToHaveCopy(int item);
// An attachment as it is found: those that raise one of the four values do so by their level, 1 to 3.
ATTACH_LIST NewAttachment(int item, int level);
