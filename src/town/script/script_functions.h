// What scripts can do to a town, beyond what every event can (event/).
//
// The functions lie by their subject in script_people.cpp, script_places.cpp and script_fishing.cpp.

#pragma once

#include "core/dataset.h"

class CEventHost;

struct TOWN_SCRIPTS {
    ConstBytes place;   // empty: it has none
    ConstBytes system;  // shared by all places
};
// The scripts of a town or a room, with its texts.
TOWN_SCRIPTS LoadTownScripts(const char* program, const char* messages);

// What towns and rooms do for events.
CEventHost* TownEventHost();
