// Where the party is, and where its journey goes next.
//
// Whoever wants to go somewhere tells MapJump(). Nothing happens until the running mode ends; then the map decides
// which mode comes next.

#pragma once

#include "core/map_numbers.h"

extern int MapNo;          // where we are
extern int NextMapNo;      // where somebody wants to go; negative: nowhere
extern int OldMapNo;       // where we came from
extern int StartEventNo;   // what happens on arrival; negative: nothing. The town sets it back
extern int GameClearFlag;  // 1: the game has been finished once

// How a town is entered, as the title and the development menu choose it.
extern int main_select_menu_no;  // for the next mode: a dungeon's number, or for towns 0 a new and 1 a saved game
extern int main_select_padrup;   // 1: chosen with Triangle in the development menu. The town then loads its state

inline bool InDungeon() { return MapNo >= kMapDungeon && MapNo < kMapDungeonEnd; }

// Asks for a change of place, which happens when the running mode ends. The event may be -1.
void MapJump(int map, int event);

// Whether play time goes on. It counts vertical blanks, in whatever mode.
void PlayTimeCountFlag(int on);
// Counts one blank.
void CountPlayTime();
