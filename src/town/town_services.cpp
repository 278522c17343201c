#include "town/town_services.h"

#include "core/not_built.h"
#include "sound/effects.h"

void EdMapJump(char*) { NotBuilt("EdMapJump"); }
void EdPartsObjectOnOff(CMapParts&, const EDITPARTS_INFO&, int) { NotBuilt("EdPartsObjectOnOff"); }
float GetMaxHeightCursor(const Vector&) { return NotBuilt("GetMaxHeightCursor", 0.0f); }
void LimitEditCursorPos(Vector&, const Vector&) { NotBuilt("LimitEditCursorPos"); }

void EdSePlay(int id, int volume) {
    if (id >= 0 && id <= 14) SndSePlay(id, volume, 0);
}
