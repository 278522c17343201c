#include "save/save_menu.h"

#include "core/mode_machine.h"
#include "core/not_built.h"

int InitMenuSave(int, int, Bytes) {
    ModeNotice = "Saved games can't be used yet";
    return NotBuilt("InitMenuSave", 0);
}
int MenuSaveKey() { return NotBuilt("MenuSaveKey", kSaveMenuLeft); }
void DrawMenuSave() { NotBuilt("DrawMenuSave"); }
