/*
 * Each call only hands its name to NotBuilt(), so nothing is drawn or chosen; ItemMenuMainKey()
 * adds a 1.
 */
#include "screens/item_screen.h"

#include "core/not_built.h"

void InitItemMode(int) { NotBuilt("InitItemMode"); }
void InitItemTrushStart() { NotBuilt("InitItemTrushStart"); }
int ItemMenuMainKey() { return NotBuilt("ItemMenuMainKey", 1); }
void ItemMenuModeDraw() { NotBuilt("ItemMenuModeDraw"); }
void CharaStatusMsgDraw(int, int, int, int, int) { NotBuilt("CharaStatusMsgDraw"); }
