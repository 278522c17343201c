/*
 * RequestCheck only passes its own name on to NotBuilt.
 */
#include "core/not_built.h"
#include "town/edit_ground.h"

void CEditGround::RequestCheck() { NotBuilt("RequestCheck"); }
