// The town as a mode of the program.

#pragma once

void EditInit();
// 0: it goes on. 3: into the dungeon. Else the town has ended; with the development keys, for the development menu.
int EditLoop();
