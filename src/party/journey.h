// Where the party is, and where its journey goes next.
//
// Whoever wants to go somewhere tells MapJump(). Nothing happens until the running mode ends; then the map decides
// which mode comes next.

#pragma once

#include "core/map_numbers.h"

struct JOURNEY {
    int map = kMapNone;      // where we are
    int oldMap = kMapNone;   // where we came from
    int nextMap = kMapNone;  // where somebody wants to go; negative: nowhere
    int event = -1;          // what happens on arrival; negative: nothing. The town sets it back
    int lost = -1;           // money that stayed below when the party was carried home, until the town has said so
    int dungeon = 0;         // the number of the dungeon we are in, or were in last
};
extern JOURNEY Journey;

// The same by their own names.
inline constinit int& MapNo = Journey.map;
inline constinit int& OldMapNo = Journey.oldMap;
inline constinit int& NextMapNo = Journey.nextMap;
inline constinit int& StartEventNo = Journey.event;
inline constinit int& main_select_menu_no = Journey.dungeon;

extern int GameClearFlag;       // 1: the game has been finished once
extern int main_select_padrup;  // 1: chosen with Triangle in the development menu. The town then loads its state

// Towns are "e01" to "e09", the places around them "s01" and so on. Their files lie in "gedit/" and that name.
struct TownName {
    char text[8];
};
TownName NameOfTown(int map);
// Whether the disc has those files.
bool IsTownOnDisc(int map);

inline bool InDungeon() { return MapNo >= kMapDungeon && MapNo < kMapDungeonEnd; }

// Asks for a change of place, which happens when the running mode ends. The event may be -1.
void MapJump(int map, int event);

// For the mode machine and its menus: the party is there now, and nobody wants to go elsewhere.
void ArriveAt(int map, int from);

// Whether play time goes on. It counts vertical blanks, in whatever mode.
void PlayTimeCountFlag(int on);
// Counts one blank.
void CountPlayTime();
