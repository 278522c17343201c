#include "party/dungeon_finds.h"

#include "core/not_built.h"

int PresetSmallItemNo_Get(int, int, int, int) { return NotBuilt("PresetSmallItemNo_Get", -1); }
void GetPieroItem(int, int, int* wanted, int* given) {
    NotBuilt("GetPieroItem");
    *wanted = *given = -1;
}
int chkAtraFloor(int, int) { return NotBuilt("chkAtraFloor", 0); }
void BtAtraListMake(int) { NotBuilt("BtAtraListMake"); }
int BtAtraFloorCyoice(int, int, int (&)[CDngStatusData::kPieceSlots]) { return NotBuilt("BtAtraFloorCyoice", 0); }
