// Making a town, for its mode and for tests.

#pragma once

// The memory and the objects of the town that MapNo names, and its map description. The loaders come next
// (map_loading.h).
void MakeTown();
// For development: the town as its layout file has it, with all pieces there are or as far as they have been found.
void BuildWholeTown();
void BuildLayoutOfTown();
