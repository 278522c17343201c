#include "screens/name_entry.h"

#include "core/not_built.h"

void InitNameRegist(int, int, Bytes) { NotBuilt("InitNameRegist"); }
int NameEnterKey() { return NotBuilt("NameEnterKey", 1); }
void NameEnterDraw() { NotBuilt("NameEnterDraw"); }
