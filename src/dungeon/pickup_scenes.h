// Short scenes: something comes out of a box, a piece of a town is found, a key is held up, a thread leads out.
//
// While one runs, monsters and effects stand still and life and water don't change. Its files arrive in the background,
// in the read buffer, which is the scene's until it ends. All but the last wait for Cross or Circle; what was found is
// the party's from then on.

#pragma once

#include "battle/battle_models.h"
#include "battle/floor.h"

// From where the opening of boxes is seen: frames "cam" and "int". They come with each floor.
extern CMotionModel itemOpenBig;
extern CMotionModel itemOpenSmall;

// A visit begins: none runs.
void InitPickupScenes();

// The box or ball that the hero stands at. A box whose thing there is no room for closes again.
void BtGetTreasurebox_Init(MAP_EVENT& event);
void BtAtraGetShort_Init(MAP_EVENT& event);
// What the party has been given already.
void BtGetGateKey_Init(int item);
// An attachment that lay on the floor: it is the party's at once.
void BtGetAttach_Init(int item);
// Out of the dungeon. The scene ends with a black screen, and stays there.
void BtEscape_Init();

// Once a frame.
enum PickupScene { kNoScene, kSceneRuns, kEscaped };
PickupScene StepPickupScene();
// What is held up, and its light.
void DrawPickupScene();
// Over everything: the end of a scene is black for a moment.
void DrawPickupFade();
