// Menus that a scene opens, wherever it plays: a choice of things or baits, a name, the map, the angler's counter.
//
// A script says which (event/event_mode.h). The place opens it over a stilled picture of itself.

#pragma once

#include <span>

#include "event/event_mode.h"

void OpenSceneMenu(EVENT_MENU menu, std::span<const int> blocks);
int RunSceneMenu();   // one frame, with its picture. 1: it is closed
int SceneMenuItem();  // what was chosen in it, as scripts number things; -1: nothing
