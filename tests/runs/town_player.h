// What a player does in town. All of it walks, so it needs a town in which the hero can.

#pragma once

#include "runs/player.h"
#include "runs/town_ways.h"

// What he presses while something is shown, from one beat to the next. Whoever stands at the way down by chance stays.
int ButtonInScene(int beat);
bool IsAskedWhetherDown();

// From switching on the console to Brellin's gate: title, book, name and arrival. Town and bag are those of a new game.
Play BeginNewGame();

bool WalksInTown();

// The stick toward a place, as somebody holds it who sees the town through its camera.
PadInput TowardInTown(float x, float z);
// Whatever somebody says or shows is seen to its end. Scenes that want more than Cross are not.
Play SeeScene();
// Around what stands in the way, if it isn't too much, and through scenes. Inside houses, too.
Play WalkTo(float x, float z, float near = 12);

// The shortest way to a spot like that, which lies about there: over stairs and bridges, round houses.
Play GoWhere(Vector about, Spot isThere);
Play GoTo(Vector at, float near = 30);

// To a door of the map's event points, such as "i01h00", and through it.
Play EnterHouse(const char* door);
Play LeaveHouse();
// To somebody, at an hour in which they are outside, until the talk has begun.
Play TalkTo(const char* villager);
// Until people change places, or something happens, which he hasn't seen then.
Play WaitForHour();
// Lets the time pass: a DayPeriod.
Play StayUntil(int period);

// --- Building: Select begins and ends it.

// The building cursor, to the cell of a place.
Play PointAt(float x, float z);
// From the board of pieces, which opens with Triangle there: chooses the plate of a kind that can be set down, and sets
// it down at the place after so many quarter turns. The town says whether it stands.
Play SetDown(int kind, float x, float z, int turns = 0);
