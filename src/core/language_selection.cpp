/*
 * Passes both entry points of the mode on to NotBuilt().
 */
#include "core/language_selection.h"

#include "core/not_built.h"

void LangsetInit() { NotBuilt("LangsetInit"); }
int LangsetLoop() { return NotBuilt("LangsetLoop", 1); }
