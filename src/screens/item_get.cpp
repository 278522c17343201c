/*
 * Each call only hands its name to NotBuilt(), the key function with -1.
 */
#include "screens/item_get.h"

#include "core/not_built.h"

void InitDebugItemGet() { NotBuilt("InitDebugItemGet"); }
int DebugItemGetKey() { return NotBuilt("DebugItemGetKey", -1); }
void DebugItemGetDraw() { NotBuilt("DebugItemGetDraw"); }
