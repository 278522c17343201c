// The way that a person sees in town: over stairs and bridges, round whatever was built.

#pragma once

#include <functional>
#include <vector>

#include "platform/vu0.h"

using Spot = std::function<bool(const Vector&)>;

// The shortest way from the hero to such a spot, step by step. It lies about there, and the way keeps clear of some
// places. Empty: there is none.
std::vector<Vector> FindWayInTown(const Vector& about, const Spot& isThere, const std::vector<Vector>& without = {});
