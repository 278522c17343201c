// Leaving the place where the player is: up from a dungeon, out of a house, or to another town on the map.
//
// The answer is MenuMapJumpMode (party/town_menu.h). The host changes the place.

#pragma once

#include "menu/menu_rules.h"
#include "platform/reader.h"

void InitMenuMove(MoveKind kind, int block, Bytes buffer);
int MenuMoveKey();  // 1: closed with an answer
void DrawMenuMove();
int MapUnderCursor();  // where the hand points

// The destination, 0 to 15, to which a map belongs, and how often it was reached.
int MapNoTransFunc(int map);
int GetVisitInfo(int destination, int kind);
// How much of the world the map shows, by the farthest place that was reached: 0 to 5. -1: nobody has been anywhere.
int IsLoadMapNo();
