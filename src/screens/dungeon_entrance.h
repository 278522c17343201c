// The board at a dungeon's entrance: which floor to begin with.

#pragma once

// A floor of 0 or more: shows the board for that floor and closes by itself.
void InitDunEnterMenu(int block, int dungeon, int floor);
int DunEnterMenuLoop(int* floor);  // a frame; 1: closed, with the floor
