#include "save/save_menu.h"

#include "core/development.h"
#include "core/not_built.h"

int InitMenuSave(int, int, Bytes) { return NotBuilt("InitMenuSave", 0); }
int MenuSaveKey() { return NotBuilt("MenuSaveKey", kSaveMenuLeft); }
void DrawMenuSave() { NotBuilt("DrawMenuSave"); }
