// What a player does on the floors of a dungeon.

#pragma once

#include "runs/player.h"

struct Vector;

// The hero is on a floor and obeys: no scene, menu or talk is on.
bool WalksOnFloor();

// How somebody plays.
struct Habits {
    bool eats = true;       // and drinks, when he has to
    bool stepsBack = true;  // from whoever is too near to strike well
    int rhythm = 10;        // frames from one blow to the next
};
extern Habits PlayerHabits;

// By the hole at Brellin's well, to the floor that the board offers.
Play GoBelow();
// The same from the board on.
Play ChooseFloor();
// By the shortest way through rooms and corridors. Who comes near on the way is fought. Ends elsewhere if
// somebody falls or there is no way.
Play WalkOnFloor(const Vector& goal, float near = 16);
// Through a scene in which something is held up, or the way home of those who fell. Who only comes too near to the
// stair stays below.
Play SeeItThrough();
// Everything that is awake and near, until nothing is.
Play Fight();
// One of them alone, whoever else is about, until it falls or he does.
Play FightOne(int slot);
// At the floor's pump, if he is thirsty and there is one.
Play Drink();
// Neither well nor watered enough to go on.
bool IsWeary();
// Boxes and balls of the floor, always the nearest: so many, or all until he is weary.
Play Collect(int count);
Play CollectAll();
// Down the next stair; a monster has its key. Who doesn't find the way is still on the same floor.
Play GoDeeper();
// Up the stair by which the party came, back to the town.
Play GoHome();
