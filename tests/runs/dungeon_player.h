// What a player does on the floors of a dungeon.

#pragma once

#include <string>
#include <vector>

#include "runs/fighter.h"
#include "runs/player.h"

struct Vector;

// The hero is on a floor and obeys: no scene, menu or talk is on.
bool WalksOnFloor();

float DistanceTo(const Vector& goal);
// The stick toward a place, as the camera shows it.
PadInput Toward(const Vector& goal, int buttons = 0);

// A few steps to the left (-1) or the right (1) of the straight way.
Play StepAside(const Vector& goal, int side, int frames);

// In town, from where he sees it, to the board of floors.
Play GoDownHole(float x, float z);
// By the hole at Brellin's well, to the floor that the board offers.
Play GoBelow();
// The same from the board on.
Play ChooseFloor();
// On the board, to any floor, from 0.
Play PointAtFloor(int floor);
// By the shortest way through rooms and corridors. Who comes near on the way is fought. Ends elsewhere if
// somebody falls or there is no way.
Play WalkOnFloor(const Vector& goal, float near = 16);
// What he didn't get to, and where he stood: for who reads along and empties it.
extern std::vector<std::string> Hurdles;
// Somebody has fallen, and the wheel of members waits.
bool AsksWhoFollows();
// Through a scene in which something is held up, or the way home of those who fell. Who only comes too near to the
// stair stays below.
Play SeeItThrough();
// At the floor's pump, if he is thirsty and there is one.
Play Drink();
// What a fallen one left lies there a moment later; behind a screen the way leads through its door.
Play PickUpAt(const Vector& place);
// Whoever is struck in that moment tries again. It stays closed if the party has left meanwhile.
Play OpenMenuBelow(bool& isOpen);
Play OpenMenuBelow();  // where nobody strikes
// Who has lost half of his life eats, and who is thirsty drinks, while there is something.
Play Refresh();
// Neither well nor watered enough to go on, and nobody else can.
bool IsWeary();
// Boxes and balls of the floor, always the nearest: so many, or all until he is weary.
Play Collect(int count);
Play CollectAll();
// Down the next stair; a monster has its key. Who doesn't find the way is still on the same floor.
Play GoDeeper();
// Up the stair by which the party came, back to the town.
Play GoHome();
// The same from anywhere, by "up" in the menu.
Play FollowThreadHome();
