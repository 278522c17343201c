/*
 * Both functions hand their name to NotBuilt(), the loop also 1.
 */
#include "screens/town_menu.h"

#include "core/not_built.h"

void EditMenuInit(std::span<const int>, int) { NotBuilt("EditMenuInit"); }
int EditMenuLoop() { return NotBuilt("EditMenuLoop", 1); }
