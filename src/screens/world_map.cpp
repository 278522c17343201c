/*
 * Each function here only passes its name to NotBuilt; those with a result also pass 0 and return
 * its answer.
 */
#include "screens/world_map.h"

#include "core/not_built.h"

void InitMenuMove(int, int, Bytes) { NotBuilt("InitMenuMove"); }
int MenuMoveKey() { return NotBuilt("MenuMoveKey", 0); }
void DrawMenuMove() { NotBuilt("DrawMenuMove"); }
int MapNoTransFunc(int) { return NotBuilt("MapNoTransFunc", 0); }
int GetVisitInfo(int, int) { return NotBuilt("GetVisitInfo", 0); }
