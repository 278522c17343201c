#include "town/town_mode.h"

#include "core/development.h"
#include "core/not_built.h"

void EditInit() {
    ModeNotice = "Towns can't be played yet";
    NotBuilt("EditInit");
}
int EditLoop() { return NotBuilt("EditLoop", 1); }
