// The fishing line: a rope of points with a float and a hook, in air and in water.

#pragma once

#include "fishing/fishing.h"

class CFrameVu1;

// What the line hangs in.
struct FISHING_WATER {
    float level = 0, ground = 0;
    CBoxVu0 area{};
    std::span<const CCPoly> walls;
    bool clear = true;  // what is under water can be seen
};

struct FISHING_TACKLE {
    CFrameVu1 *float_ = nullptr, *hook = nullptr, *bait = nullptr;
    int block = -1, baitBlock = -1;  // texture blocks
};

extern FISHING_WATER FishingWater;
extern FISHING_TACKLE FishingTackle;

void GetHookPos(Vector& out);
