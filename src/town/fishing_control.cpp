// The player at a fishing place.

#include "core/not_built.h"
#include "town/player_control_local.h"

bool IsFishing() { return false; }
void EndFishing() {}
void FishingControl(ED_MOVE_CHARA_INFO&, const Stick&) { NotBuilt("FishingControl"); }
int FishingPolys(std::span<CCPoly>) { return 0; }
void MoveFishLine(CCharacter&) {}
