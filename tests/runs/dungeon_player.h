// What a player does on the floors of a dungeon.

#pragma once

#include "runs/player.h"

struct Vector;

// The hero is on a floor and obeys: no scene, menu or talk is on.
bool WalksOnFloor();

// From the board at the entrance to the first floor.
Play ChooseFloor();
// By the shortest way through rooms and corridors. Who comes near on the way is fought. False: somebody fell, or there
// is no way.
Play WalkOnFloor(const Vector& goal, float near = 16);
// Everything that is awake and near, until nothing is.
Play Fight();
// At the floor's pump, if he is thirsty and there is one.
Play Drink();
// Neither well nor watered enough to go on.
bool IsWeary();
// Balls and boxes of the floor, one after the other, until he is weary.
Play CollectAll();
// Down the next stair; a monster has its key.
Play GoDeeper();
// Up the stair by which the party came, back to the town.
Play GoHome();
