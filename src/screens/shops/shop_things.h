// What shops want to know of things that change hands.

#pragma once

#include "party/things.h"

// With what it is fitted with. `sell`: what the party gets.
int PriceOf(const THING& thing, int sell);
// Whether the party can hold one more of that kind, besides as many as `expected`.
bool HasRoomOnBoard(int item, int expected = 0);
