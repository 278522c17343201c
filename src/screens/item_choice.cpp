/*
 * Both calls only hand their names to NotBuilt(); the loop adds 1.
 */
#include "screens/item_choice.h"

#include "core/not_built.h"

void InitEventItemSelect(int, std::span<const int>, ITEM_PACK*, int, int, int, int) { NotBuilt("InitEventItemSelect"); }
int EventItemSelectLoop(int*) { return NotBuilt("EventItemSelectLoop", 1); }
