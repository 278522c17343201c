// What a player does on the board of pieces: things that were found go into the houses that miss them.

#pragma once

#include "runs/player.h"

// All that he has found goes where it belongs, as far as houses take it: while building in town.
Play FillHouses();
// The same by the menu on a floor. Pages at the road's end then tell their stories, once each: from this flag on.
Play FillBelow();
constexpr int kFirstStory = 230, kStories = 12;
