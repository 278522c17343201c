#include "screens/active_items.h"

#include "core/not_built.h"

int DngActiveItemTextureCopy() { return NotBuilt("DngActiveItemTextureCopy", 0); }
int DngActiveWeaponTextureCopy() { return NotBuilt("DngActiveWeaponTextureCopy", 0); }
int DngActItemModelReadStart(Bytes) { return NotBuilt("DngActItemModelReadStart", 0); }
int DngActItemModelBuild(int) { return NotBuilt("DngActItemModelBuild", 1); }
void DrawWepAttach(int, int, const WEAPON_HAVE*, int) { NotBuilt("DrawWepAttach"); }
