// What one sees in the picture drawn last: its depth tells whether something is nearer there.

#pragma once

#include <vector>

#include "platform/vu0.h"

struct Ball {
    Vector middle;
    float radius;
};

// The share of a body that one sees: of the middle of each of its balls, and of what lies around that.
float SeenShare(const std::vector<Ball>& body);
std::vector<Ball> BodyOfHero();
