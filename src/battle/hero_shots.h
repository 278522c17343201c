// What the heroes' weapons and thrown jars let fly.

#pragma once

#include "actors/dungeon_hero.h"

// By member and element, 0 to 5. Never null; without a name there is nothing to shoot.
BT_SHOT_EFFECT* GetHeroShot(int member, int element);
// Of jar 0 to 4.
const BT_SHOT_EFFECT& GetJarShot(int jar);
