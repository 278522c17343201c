// The three items at hand in the dungeon: their icons on the status display and their models for throwing.

#pragma once

#include "party/held_item.h"
#include "platform/reader.h"

int DngActiveItemTextureCopy();  // -1: there is no party
int DngActiveWeaponTextureCopy();
int DngActItemModelReadStart(Bytes buffer);  // 1: there is no party
int DngActItemModelBuild(int wait);          // 1: built, 0: still reading

// What a weapon is fitted with, in its holes.
void DrawWepAttach(int x, int y, const WEAPON_HAVE* weapon, int alpha);
