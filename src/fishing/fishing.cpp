#include "fishing/fishing.h"

#include "core/not_built.h"

FishStatus FishingFishStatus(int*) { return NotBuilt("FishingFishStatus", kFishElsewhere); }
void FishingInitFishStatus() { NotBuilt("FishingInitFishStatus"); }
int FishingFishKind(int) { return NotBuilt("FishingFishKind", -1); }
const char* GetFishFileName(int) { return NotBuilt<const char*>("GetFishFileName", nullptr); }
int GetFishMsgNo(int) { return NotBuilt("GetFishMsgNo", -1); }
void FishingBattleFish(int) { NotBuilt("FishingBattleFish"); }
const Vector* FishingGetBattleFish() { return NotBuilt<const Vector*>("FishingGetBattleFish", nullptr); }
void FishingBattleToAngleFish(Bytes, CDataAlloc2&) { NotBuilt("FishingBattleToAngleFish"); }
void FishingAngleFish(int) { NotBuilt("FishingAngleFish"); }
int FishingGetAngleFishSize(int*, int*) { return NotBuilt("FishingGetAngleFishSize", -1); }
void FishingDeleteAngleFish() { NotBuilt("FishingDeleteAngleFish"); }
void FishingStepFish() { NotBuilt("FishingStepFish"); }
void FishingDrawFish() { NotBuilt("FishingDrawFish"); }

int FishingGetEsaItemNo() { return NotBuilt("FishingGetEsaItemNo", -1); }
void FishingDeleteEsa() { NotBuilt("FishingDeleteEsa"); }

void FishLineSetUki(const Vector&, float) { NotBuilt("FishLineSetUki"); }
void FishLineSetHook(const Vector&, float) { NotBuilt("FishLineSetHook"); }
void FishPullHook(float) { NotBuilt("FishPullHook"); }
void FishLineStep(const Vector&) { NotBuilt("FishLineStep"); }
void FishLineGetUki(Vector&) { NotBuilt("FishLineGetUki"); }
void FishLineGetHook(Vector&) { NotBuilt("FishLineGetHook"); }
int FishingCheckUkiHook() { return NotBuilt("FishingCheckUkiHook", 0); }
void FishLineDraw(int) { NotBuilt("FishLineDraw"); }

float FishingGetWaterLevel() { return NotBuilt("FishingGetWaterLevel", 0.0f); }
int FishingPickUpPoly(std::span<CCPoly>) { return NotBuilt("FishingPickUpPoly", 0); }

void FishingInit() { NotBuilt("FishingInit"); }
void FishingLoad(CDataAlloc2&, int) { NotBuilt("FishingLoad"); }
void FishingLoadFish(int, CDataAlloc2&, int) { NotBuilt("FishingLoadFish"); }
void FishingInitFish(const CBoxVu0&) { NotBuilt("FishingInitFish"); }
void FishingSetRect(const CBoxVu0&) { NotBuilt("FishingSetRect"); }
void FishingSetWaterLevel(float, float) { NotBuilt("FishingSetWaterLevel"); }
void FishingSetCPoly(std::span<const CCPoly>) { NotBuilt("FishingSetCPoly"); }
void FishingExit() { NotBuilt("FishingExit"); }
void FishingLoadEsa(int, CFrameVu1*, int) { NotBuilt("FishingLoadEsa"); }
void FishLineInit(const Vector&) { NotBuilt("FishLineInit"); }
