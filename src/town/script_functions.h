// What scripts can do to a town, beyond what every event can (event/).
//
// The functions lie by their subject in script_menus.cpp, script_people.cpp, script_places.cpp and
// script_fishing.cpp.

#pragma once

#include "core/dataset.h"

class CCameraFollow;

// EdSetEventScript() with the town's menus, shops and people. For the programs of towns, interiors and dungeons alike.
int EdSetTownScript(ConstBytes program, ConstBytes messages, CDataAlloc2& arena);

// A frame of moving camera and characters by hand (scene_editor.cpp).
void EditScene(CCameraFollow* camera);
