#include "screens/options.h"

#include "core/not_built.h"

int InitMenuOption(int, int, Bytes) { return NotBuilt("InitMenuOption", 0); }
int MenuOptionKey() { return NotBuilt("MenuOptionKey", 1); }
void DrawMenuOption() { NotBuilt("DrawMenuOption"); }
int OptionMenuFadeOutStart() { return NotBuilt("OptionMenuFadeOutStart", 1); }
void ExitMenuOption() { NotBuilt("ExitMenuOption"); }
