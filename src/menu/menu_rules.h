// Rules that several menus share. Those of items and weapons are the party's (party/possessions.h, item_tables.h).

#pragma once

// What the menus ask of the place where they open: town and dungeon keep it up to date.
struct MENU_PLACE {
    int inHouse = 0;   // 1: the player is inside a house
    int monsters = 0;  // left on the dungeon's floor
};
extern MENU_PLACE MenuPlace;

// What the command "move" does.
enum MoveKind {
    kMoveLeavesFloor = 0,
    kMoveWorldMap = 1,
    kMoveLeavesHouse = 2,
    kMoveAsked = 5,      // a town's script opened the map
    kMoveTownOnly = 10,  // no map yet, but a dungeon to go to
    kMoveNowhere = 11,
};
// Asked with the place where the menu opened (MenuHost), or with kMoveAsked.
MoveKind NowGetGameFlagForBtlMenu(int n);

// Whether the dungeon can be left: 0 no, 1 with an item, 2 because no monster is left.
int EscapeDungeonMode();
void SetEscapeDngFlag(int flag);
int GetEscapeDngFlag();

// 1: the player left a house by the menu.
void SetInteriorOutFlag(int flag);
int GetInteriorOutFlag();

// The message that explains the floor's restriction; -1: there is none.
int GetLimmitMsg();
// 1: all picture stories have been found.
int DawnLordCheckComplete();

// The town whose pieces the board shows first on a map, and the last tab of the board that can be seen (3 to 8).
int GetNowMapTransAtraMap(int map);
int GetAtoraMaxVillage();
