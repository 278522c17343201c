// Short scenes: something comes out of a box, a piece of a town is found, a key is held up.
//
// While one runs, monsters and effects stand still and life and water don't change; the camera looks at the hero. It
// waits for Cross or Circle at its end. The thing itself is the party's from then on.

#pragma once

#include "battle/floor.h"

// The box or ball that the hero stands at. A box whose thing there is no room for closes again.
void BtGetTreasurebox_Init(MAP_EVENT& event);
void BtAtraGetShort_Init(MAP_EVENT& event);
void BtGetGateKey_Init(int item);

// Once a frame. 1: a scene runs.
int StepPickupScene();
// What is held up.
void DrawPickupScene();
void EndPickupScene();
