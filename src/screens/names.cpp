/*
 * Passes the name of its one function on to NotBuilt.
 */
#include "screens/names.h"

#include "core/not_built.h"

void GlobalNameInit() { NotBuilt("GlobalNameInit"); }
