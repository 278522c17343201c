#include "screens/dungeon_entrance.h"

#include "core/not_built.h"

void InitDunEnterMenu(int, int, int) { NotBuilt("InitDunEnterMenu"); }
int DunEnterMenuLoop() { return NotBuilt("DunEnterMenuLoop", 0); }
