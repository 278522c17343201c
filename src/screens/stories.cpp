#include "screens/stories.h"

#include "core/not_built.h"

void GetPrevDawnLordSndVol() { NotBuilt("GetPrevDawnLordSndVol"); }
void InitDawnLordEvent(int, std::span<const int>, Bytes) { NotBuilt("InitDawnLordEvent"); }
int DawnLordEventKey() { return NotBuilt("DawnLordEventKey", 1); }
void DawnLordEventDraw() { NotBuilt("DawnLordEventDraw"); }
