// What scripts can do to a town, beyond the functions that every event has.

#pragma once

#include "core/dataset.h"

// EdSetEventScript() with the town's menus and shops. For the programs of towns, interiors and dungeons alike.
int EdSetTownScript(ConstBytes program, ConstBytes messages, CDataAlloc2& arena);
