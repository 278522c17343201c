// The weapons: looked at, taken in hand, fitted, mended, built up.

#pragma once

#include "party/held_item.h"

// As screen of the in-game menu.
void InitWeaponSelect(int member);
void WeaponMenuSelect();
void WeaponMenuDraw();

// The page with the list of what a weapon can become: scenes are drawn by the screen itself.
int WeaponScreenShowsBuildUp();

// Whether a tool is to rise by a level: the message says how many of its holes are filled.
void AskForLevel(int message, const WEAPON_HAVE& tool);
