// What scripts can do to a town, beyond the functions that every event has.

#pragma once

#include "core/dataset.h"

// EdSetEventScript() with all functions of the game below the dungeons, and with the town's menus and shops. For the
// programs of towns, interiors and dungeons alike.
int EdSetTownScript(ConstBytes program, ConstBytes messages, CDataAlloc2& arena);
