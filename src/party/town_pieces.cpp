#include "party/town_pieces.h"

#include "core/not_built.h"

int GetAtraMsgNo(int, int) { return NotBuilt("GetAtraMsgNo", 999); }
