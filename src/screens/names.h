// The names of the party's members.

#pragma once

// Gives all six their names in the current language.
void GlobalNameInit();
