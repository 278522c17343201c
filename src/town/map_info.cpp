/*
 * Passes its loading call to NotBuilt() and lists no map commands.
 */
#include "town/map_info.h"

#include "core/not_built.h"

int LoadEditMapData(EDIT_MAP_INFO*, const char*, int) { return NotBuilt("LoadEditMapData", 1); }

std::span<const TAG_PARAM> MapInfoCommands() { return {}; }
