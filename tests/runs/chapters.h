// The story's chapters, each told from where the one before it ends. What lies below is found at once, as developers do
// it; all scenes come by themselves. journey_run.cpp plays them as one game, and each chapter's run plays its own.

#pragma once

#include "runs/player.h"

Play TellOfBrellin();   // from its gate to the map
Play TellOfTavoraki();  // the others begin with the way there
Play TellOfVovazi();
Play TellOfQuessa();
Play TellOfRorezo();       // and over its bridge
Play TellOfRoadsEnd();     // down its street: all pages, the last fights, and the evening in Brellin
Play ReturnAfterTheEnd();  // the game is saved, loaded, and goes on to the Garden
