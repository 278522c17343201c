#include "monster/monster_frame.h"

#include "core/not_built.h"

void InitMonsters() { NotBuilt("InitMonsters"); }
void ClearMonsters() { NotBuilt("ClearMonsters"); }
void LoadMonsters() { NotBuilt("LoadMonsters"); }
void ArrangeMonsters() { NotBuilt("ArrangeMonsters"); }
void StepMonsters() { NotBuilt("StepMonsters"); }
void DrawMonsters() { NotBuilt("DrawMonsters"); }
void DrawMonsterMarks() { NotBuilt("DrawMonsterMarks"); }
float NearestMonster() { return NotBuilt("NearestMonster", 10000.0f); }
bool IsGateKeyMissing() { return NotBuilt("IsGateKeyMissing", false); }
