/*
 * Reads a flag of the current map from the save; numbers below 1 give 0.
 */
#include "town/map_flags.h"

#include "core/mode_machine.h"
#include "core/save_data.h"

int EdGetMapFlag(int flag) { return flag > 0 ? SaveData->GetMapFlag(MapNo, flag) : 0; }
