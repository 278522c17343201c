// What a town and its menus tell each other.
//
// The building menu chooses what the building cursor does next; the town's other menus can choose another place to go
// to. The town reads the answer when the menu has closed.

#pragma once

#include "core/dataset.h"

struct EDIT_MENU_STATUS {
    enum Cursor {
        kFree = -1,    // nothing chosen
        kPlace = 0,    // places parts of the chosen kind
        kCarry = 1,    // holds a part that was picked up
        kPickUp = 3,   // picks parts up and removes them
        kComplete = 5  // a part is complete: its event comes, and the menu is left
    };
    Cursor cursor = kFree;
    int parts = -1;      // the chosen kind
    int completed = -1;  // with kComplete: the kind whose event comes
};
extern EDIT_MENU_STATUS EditMenuStatus;

extern int NowEditMap;  // the town that the player builds at
// The map chosen in a menu; -1: none. In the dungeon only whether the party leaves it: 1 or 0.
extern int MenuMapJumpMode;
extern CDataAlloc2 EdMenuBuffer;  // for the menus' files, while one is open in a town
