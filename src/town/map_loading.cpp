/*
 * Hands three loading calls to NotBuilt() by name, without reading any argument.
 */
#include "town/map_loading.h"

#include "core/not_built.h"

int LoadTexture() { return NotBuilt("LoadTexture", 0); }
void LoadGroundData() { NotBuilt("LoadGroundData"); }
void EdLoadMainChara(const char*, const char*, CDataAlloc2*) { NotBuilt("EdLoadMainChara"); }
