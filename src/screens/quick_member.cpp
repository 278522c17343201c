/*
 * Both functions only pass their name to NotBuilt, CharaChangeLoop with a 1 besides.
 */
#include "screens/quick_member.h"

#include "core/not_built.h"

void StartQuickChange(Bytes, int, const int (&)[2], int) { NotBuilt("StartQuickChange"); }
int CharaChangeLoop() { return NotBuilt("CharaChangeLoop", 1); }
