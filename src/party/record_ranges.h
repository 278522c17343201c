// Records from outside.

#pragma once

#include "party/save_data.h"

// Brings everything in a record that chooses an entry of a table, or is reckoned with, back into its range. A record
// that the game has written stays as it is. Numbers of items need no check: unknown ones are nothing wherever they are
// used.
void LimitRecord(CSaveData& data);
