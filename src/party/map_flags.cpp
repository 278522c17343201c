/*
 * Passes flags above 0 to the save data under the current map's number.
 */
#include "party/map_flags.h"

#include "party/journey.h"
#include "party/save_data.h"

int EdGetMapFlag(int flag) { return flag > 0 ? SaveData->GetMapFlag(MapNo, flag) : 0; }

void EdSetMapFlag(int flag, int value) {
    if (flag > 0) SaveData->SetMapFlag(MapNo, flag, value);
}
