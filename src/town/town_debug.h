// Switches for development in a town.

#pragma once

extern int EdDebugCameraFlag;    // 1: the camera's height is the player's
extern int EdDebugMoveFlag;      // 1: Square runs, Circle jumps; 2: through walls, too
extern int EdDebugParamDrawOff;  // 1: neither clock nor signs nor prompts are drawn
extern int EdDebugCharaDrawOff;  // 1: nobody is
extern int EdDebugEventEnable;   // 0: no event starts
