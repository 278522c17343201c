#include "screens/manual.h"

#include "core/not_built.h"

int GetGameFlagForManualMenu() { return NotBuilt("GetGameFlagForManualMenu", 0); }
void InitMenuManual(std::span<const int>, Bytes) { NotBuilt("InitMenuManual"); }
int MenuManualKey() { return NotBuilt("MenuManualKey", 1); }
void MenuManualDraw() { NotBuilt("MenuManualDraw"); }
int GetNowManualMenuMode() { return NotBuilt("GetNowManualMenuMode", 1); }
void ExitManualMenu() { NotBuilt("ExitManualMenu"); }
