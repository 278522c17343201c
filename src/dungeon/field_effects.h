// What the floor does to the hero: healing water and heal zones, splashes, rings on the water, and the tune that
// changes when monsters are near.

#pragma once

#include "platform/vu0.h"

void WaterSplash_Init();  // a dungeon starts
// Once a frame, with the hero's movement.
void HealingWater();
// 1: the hero stands there.
int CheckHealingWater();
int CheckHealZone();
void StepWaterLing();
void DrawWaterLing();

// The music follows the nearest monster; returns how far it is.
float SetBattleStyle(int dungeon, int keepBgm);

// 1 while a splash plays: the loop's character does it, at that place, and clears the flag at its end.
extern int Water_Splash_actFlag;
extern Vector Water_Splash_pos;
