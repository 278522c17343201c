// What lies on the floors of the dungeons: things in boxes, and pieces of towns.
//
// Only the choice: where they lie is the floor's business. Floors count from 0 here, unless said otherwise. Numbers
// that no dungeon has give -1 or 0.

#pragma once

#include "party/party_status.h"

// For a box: with `small` an item or an attachment, else a weapon. -1: it stays empty. `back`: 1 on the other side of
// the floors.
int PresetSmallItemNo_Get(int dungeon, int floor, int back, int small);
// What the coat wants and what it gives for it, for the party's floor; -1 where it has nothing in mind.
void GetPieroItem(int dungeon, int back, int* wanted, int* given);

// 1: a piece may lie there by chance. From 1.
int chkAtraFloor(int dungeon, int floor);
// Deals the dungeon's pieces out to its floors, in the party's record: once, when it is entered first.
void BtAtraListMake(int dungeon);
// The pieces of one floor, as indexes into the party's piece table: their number, then -1 behind them.
int BtAtraFloorCyoice(int dungeon, int floor, int (&list)[CDngStatusData::kPieceSlots]);
