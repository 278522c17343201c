// A fishing place: six fish, a line with float and hook, and the bait.
//
// Scripts make the place. While the hero fishes, the town's player control (town/hero/fishing_control.cpp) asks every
// frame what the fish do, says where the line is held, and steps both.

#pragma once

#include <span>

#include "graphics/collision_types.h"
#include "platform/reader.h"

class CDataAlloc2;
class CFrameVu1;

// --- Fish, 0 to 5

enum FishStatus { kFishElsewhere = -1, kFishNibbles = 7, kFishBites = 8, kFishFights = 11 };
FishStatus FishingFishStatus(int* fish);  // whose it is, when one bites or fights
void FishingInitFishStatus();             // all swim about again
int FishingFishKind(int fish);            // -1: none
int FishingFishCount();                   // who hasn't been caught yet
const char* GetFishFileName(int kind);    // of its own model; null: none

void FishingBattleFish(int fish);      // the one that bites fights
const Vector* FishingGetBattleFish();  // where it is; null: none fights
// It hangs on the hook, with its own model from that pack.
void FishingBattleToAngleFish(Bytes pack, CDataAlloc2& arena);
void FishingAngleFish(int fish);                      // -1: none hangs there
int FishingGetAngleFishSize(int* size, int* points);  // its kind, and tenths of its size; -1: none
void FishingDeleteAngleFish();

// For development, while L1 of the second controller is held: they like every bait at any distance, and one of each
// kind comes to a place that is made then.
bool FishCatchThemselves();

void FishingStepFish();
void FishingDrawFish();

// --- Bait

int FishingGetEsaItemNo();  // -1: none
void FishingDeleteEsa();
// An item becomes the bait, with its model; the one before goes back into the bag.
void FishingLoadEsa(int item, CFrameVu1* model, int textureBlock);
// Where that model can lie as long as it hangs on the hook. Empty: the one before is gone.
CDataAlloc2& FishingEsaBuffer();

// --- The line

// Where float and hook are drawn to in this frame, and how much of the way; a negative part: nowhere.
void FishLineSetUki(const Vector& target, float part);
void FishLineSetHook(const Vector& target, float part);
void FishPullHook(float up);
void FishLineInit(const Vector& rodTip);
void FishLineStep(const Vector& rodTip);
void FishLineGetUki(Vector& out);
void FishLineGetHook(Vector& out);
int FishingCheckUkiHook();    // 1: float or hook is out of the place, or of the water
void FishLineDraw(int pass);  // 0 below the water, 1 above it

// --- The place

// As a script makes it: everything as new; the line's models and the walls' memory; the fish of place 0 to 4, who swim
// in a box; where float and hook can be; how high water and ground lie; the walls.
void FishingInit();
void FishingLoad(CDataAlloc2& arena, int textureBlock);
void FishingLoadFish(int place, CDataAlloc2& arena, int textureBlock);
void FishingInitFish(const CBoxVu0& box);
void FishingSetRect(const CBoxVu0& box);
void FishingSetWaterLevel(float water, float ground);
void FishingSetCPoly(std::span<const CCPoly> walls);
// The bait that is left goes back into the bag.
void FishingExit();

float FishingGetWaterLevel();
int FishingPickUpPoly(std::span<CCPoly> out);  // the walls round it
