// The way that a person sees: around walls, screens, boxes and whatever else stands on a floor.

#pragma once

#include <cstddef>
#include <vector>

#include "platform/vu0.h"

// Between two places that are looked at. Doors are 36 wide; boxes may leave only gaps, and those take four times as
// long.
constexpr float kWideStep = 20, kShortStep = 10;

// From the hero to where he is as near to a place as that: the corners of the way, the place itself last. Empty: there
// is none, or a closed door stands in it.
std::vector<Vector> FindPath(const Vector& to, float near, float step = kWideStep);

// Another number on each floor, and as soon as a door has opened there.
size_t NumberOfWays();
