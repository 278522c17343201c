// The save screen as a mode of its own, around the save menu.

#pragma once

void InitSave();
// Not 0: the player has left it.
int LoopSave();
