/*
 * Defines the loader for menu files, which only calls NotBuilt with 0.
 */
#include "screens/menu_files.h"

#include "core/not_built.h"

int LoadFileMenuData(const char*, Bytes) { return NotBuilt("LoadFileMenuData", 0); }
