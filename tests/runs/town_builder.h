// What a player does who builds a town as its people wish it.

#pragma once

#include <vector>

#include "platform/vu0.h"
#include "runs/player.h"

// Select begins and ends it. Whatever follows is seen.
Play BeginBuilding();
Play EndBuilding();

struct Plot {
    int kind, turns;
    Vector at;
};
// Where everybody's wish comes true, as the town's own layout has it: what shapes the ground first, last what stands in
// rivers.
std::vector<Plot> PlanOfTown();
// Whatever he has that can stand by now, on one terrace after the other, as dice choose.
Play BuildByPlan(std::vector<Plot> plan);
