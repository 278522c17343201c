// A running event, frame by frame.

#pragma once

#include "event/event_info.h"

struct RS_STACKDATA;

// Menus that a script can open. It waits until they are closed.
enum EVENT_MENU {
    kEventMenuNone = 0,
    kEventMenuUseItem = 5,
    kEventMenuName = 6,
    kEventMenuWorldMap = 7,
    kEventMenuFishingPoints = 8,
    kEventMenuBait = 9,
    kEventMenuFishRecords = 10,
};

// What the game does for events beyond what they can reach: menus, shops and people lie above them. The base class has
// none of it; the town fills it in (town/script/script_functions.h).
class CEventHost {
public:
    // 0: not now.
    virtual int InitMenu(EVENT_MENU) { return 0; }
    // Once a frame until it isn't 0: the menu can run.
    virtual int InitModeFinish() { return 1; }
    // One frame of the menu. Not 0: it is closed.
    virtual int MenuMode() { return 1; }
    virtual void ExitMenu() {}
    // What was chosen in it; negative: nothing.
    virtual int GetUseItem() { return -1; }

    virtual void SetShopNo(int) {}
    // The world's own movement: clouds, water, clocks.
    virtual void Pause(int) {}
    // The people of the place, as the hour has them, in place of those who are there. 0: nobody knows them.
    virtual int LoadPeople() { return 0; }
    // The player as he is, after a scene that has given him another model.
    virtual void LoadPlayer() {}
};

// One frame. 0: it goes on. Else it is over, and this is its return code (EVENT_RETURN). Without a camera the event
// leaves the picture as it is.
int EdEventMode(CCameraFollow* camera);
// 1: it was paused, with Start.
int EdCheckEventPause();

// For scripts: the menu opens when the script waits next. It goes on when the menu is closed, and finds the answer in
// the variable, if there is one.
void OpenEventMenu(EVENT_MENU menu, RS_STACKDATA* answer = nullptr);
