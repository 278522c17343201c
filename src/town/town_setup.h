// Making a town, for its mode and for tests.

#pragma once

// The memory and the objects of the town that MapNo names, and its map description. The loaders come next
// (map_loading.h).
void MakeTown();
// For development: everything is found, and the town's own layout stands.
void BuildWholeTown();
