// What the heroes' weapons and thrown jars let fly.

#pragma once

#include "actors/dungeon_hero.h"

// By member and element, 0 to 5. Never null; without a name there is nothing to shoot.
BT_SHOT_EFFECT* GetHeroShot(int member, int element);
// What bursts out of the five jars, into MasekiEffect. A dungeon starts.
void LoadJarShots();
