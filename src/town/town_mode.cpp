#include "town/town_mode.h"

#include "core/not_built.h"

void EditInit() { NotBuilt("EditInit"); }
int EditLoop() { return NotBuilt("EditLoop", 1); }
