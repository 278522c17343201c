#include "town/town_world.h"

#include "core/not_built.h"

TOWN_WORLD TownWorld;

Bytes EdLoadFile(const char*) { return NotBuilt("EdLoadFile", Bytes{}); }
