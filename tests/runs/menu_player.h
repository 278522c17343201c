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

// By the development menu, to which Select and Start lead. Onto the run's own card.
Play SaveGame();
Play KeepGame();  // who is in the development menu already
// From there through the title, whose Continue loads what was saved last.
Play ContinueGame();
