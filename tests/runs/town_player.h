// What a player does in town. All of it walks, so it needs a town in which the hero can.

#pragma once

#include "runs/player.h"

// From switching on the console to Brellin's gate: title, book, name and arrival. Town and bag are those of a new game.
Play BeginNewGame();
// By the development menu, to any town or small place: everything stands there as planned, the arrival has just begun.
// Triangle enters it with the story.
Play BeginInBuiltTown(int map = 0, int button = kPadCircle);

bool WalksInTown();

// The stick toward a place, as somebody holds it who sees the town through its camera.
PadInput TowardInTown(float x, float z);
// Whatever somebody says or shows is seen to its end. Scenes that want more than Cross are not.
Play SeeScene();
// Around what stands in the way, if it isn't too much, and through scenes. Inside houses, too.
Play WalkTo(float x, float z, float near = 12);

// To a door of the map's event points, such as "i01h00", and through it.
Play EnterHouse(const char* door);
Play LeaveHouse();
// To somebody, at an hour in which they are outside, until the talk has begun.
Play TalkTo(const char* villager);
// Lets the time pass: a DayPeriod.
Play StayUntil(int period);

// --- Building: Select begins and ends it.

// The building cursor, to the cell of a place.
Play PointAt(float x, float z);
// From the board of pieces, which opens with Triangle there: chooses the plate of a kind that can be set down, and sets
// it down at the place after so many quarter turns. The town says whether it stands.
Play SetDown(int kind, float x, float z, int turns = 0);
