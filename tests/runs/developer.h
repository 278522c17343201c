// What developers do at once, by their own keys and their own menu: for runs that jump to a place, or want a town as it
// will be one day. A run that includes this plays, but not as a player must.

#pragma once

#include <string>

#include "runs/player.h"

Play PressForDevelopment(int buttons);  // on the second controller

// By the development menu, to any town or small place: everything stands there as planned, the arrival has just begun.
// Triangle enters it with the story.
Play BeginInBuiltTown(int map = 0, int button = kPadCircle);
// All that lies below the town, and a town of it.
Play BuildTheTown();
// The clock runs fast until the hour turns.
Play PassHour();
// The same until a scene has come, which waits for its time of day.
Play PassTimeUntil(int flag, std::string name);
// To any floor, from 1: from wherever he is.
Play BeginOnFloor(int dungeon, int floor);
