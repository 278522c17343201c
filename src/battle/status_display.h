// The status display at the top of the dungeon's screen: life, weapon, water, the items at hand, the floor.

#pragma once

#include "graphics/mglib.h"

void BtStatusAlarmInit();
// Once a frame: what is nearly empty pulses.
void BtStatusAlarmAnime();

enum StatusBar { kLifeBar = 0, kWeaponBar = 1 };
// The two colours of a bar.
spRGBA BtGetStatusPal(int bar, float max, float now);
spRGBA BtGetStatusPal2(int bar, float max, float now);
// At least two digits, in a row of colour; how many.
int ValuePrint(int x, int y, int value, int row, uint8_t alpha);

// y is 32 when it stands in its place. `cursor`: the selected item at hand, 1 to 3.
void topStatusInfo(int y, int cursor, int floor);
void BtStatusErrDraw(int y);
