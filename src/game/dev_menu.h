// The development menu, from which every part of the game can be started, and the memory check that stands in its
// place at the start of a finished game.

#pragma once

void MenuInit();
// 1: something was chosen, and `mode` says what.
int MenuLoop();

void MemCheckInit();
int MemCheckLoop();
