/*
 * Answers for choosing a weapon; GetNowSelectWeapon gives NotBuilt a null pointer, so its result
 * needs a check before use.
 */
#include "screens/weapon_screen.h"

#include "core/not_built.h"

void InitWeaponSelect(int, int) { NotBuilt("InitWeaponSelect"); }
int WeaponMenuSelect() { return NotBuilt("WeaponMenuSelect", 1); }
void WeaponMenuDraw() { NotBuilt("WeaponMenuDraw"); }
WEAPON_HAVE* GetNowSelectWeapon() { return NotBuilt("GetNowSelectWeapon", static_cast<WEAPON_HAVE*>(nullptr)); }
int WeaponScreenShowsBuildUp() { return NotBuilt("WeaponScreenShowsBuildUp", 0); }
