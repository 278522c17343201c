// What the floor does to the hero: healing water and heal zones, splashes, rings on the water, and the tune that
// changes when monsters are near.

#pragma once

#include "platform/reader.h"

void LoadWaterSplash(Bytes pack);  // the character that plays when somebody drops into water
void WaterSplash_Init();           // a dungeon starts
// Once a frame, with the hero's movement.
void HealingWater();
// 1: the hero stands there.
int CheckHealingWater();
int CheckHealZone();
void StepWaterLing();
void DrawWaterLing();

// The music follows the nearest monster; returns how far it is.
float SetBattleStyle(int dungeon, int keepBgm);
