// Development aids of towns and houses: switches, and a menu of them. They are there while DebugMode is set.

#pragma once

#include "event/debug_texts.h"

extern int EdDebugCameraFlag;    // 1: the camera's height is free
extern int EdDebugMoveFlag;      // 1: the hero goes through walls
extern int EdDebugCharaDrawOff;  // 1: nobody is drawn
extern int EdDebugEventEnable;   // 0: no event starts

extern int EdDebugRunEventNo;  // the event chosen in this frame; -1: none
void EdDebugMenu();

// A frame of the development keys of the second controller: L3 shows the texts, R3 opens the menu, which holds the
// first one until it is left. True: the menu has this frame.
bool EdDebugKeys(bool mayOpen);
int EdDebugMenuIsOpen();
