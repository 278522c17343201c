// What a player does in the menu that opens with Triangle.

#pragma once

#include "runs/player.h"

// Buttons by their names, one after the other: "down cross".
Play Keys(std::string names);

Play OpenCampMenu();
Play CloseCampMenu();
// One of the menu's icons, from the top.
Play OpenScreen(int slot);
Play CloseScreen();

// Mending Wax for the tool in the first hero's hand.
Play MendTool();

// --- In the bag, which is the first screen

// The hand, to a place of the page that shows.
Play PointAtPlace(int place);
// Into the bin goes what he needs least: what is cheap, and of what he has most. What his hand carries takes its place.
Play ThrowOneAway();
// More was received than there is room for: the menu shows the bag, and doesn't close before something has gone.
bool HoldsTooMuch();
// Then, until there is room. Leads to the icons.
Play ThrowAwayTooMuch();

// By the development menu, to which Select and Start lead. Onto the run's own card.
Play SaveGame();
Play KeepGame();  // who is in the development menu already
// From there through the title, whose Continue loads what was saved last.
Play ContinueGame();
