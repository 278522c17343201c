// The menu of the building mode: pieces, wishes, options, notes.
//
// The answer is EditMenuStatus (party/town_menu.h).

#pragma once

#include <span>

// Four texture blocks. `direct`: opens the board of pieces at once.
void EditMenuInit(std::span<const int> blocks, int direct);
int EditMenuLoop();  // one frame, drawing included. Not 0: closed
