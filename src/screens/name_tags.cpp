#include "screens/name_tags.h"

#include "core/not_built.h"

void MonsterNameInit(ClsMes*, ConstBytes) { NotBuilt("MonsterNameInit"); }
void MonsterNameMake(int) { NotBuilt("MonsterNameMake"); }
void MonsterNamePosSet(int, int) { NotBuilt("MonsterNamePosSet"); }
void SetMonsterNameDrawFlag(int) { NotBuilt("SetMonsterNameDrawFlag"); }
int GetMonsterNameDrawFlag() { return NotBuilt("GetMonsterNameDrawFlag", 0); }
void MonsterNameDraw() { NotBuilt("MonsterNameDraw"); }
void DngEscapeMsgInit(ClsMes*, ClsMes*, int) { NotBuilt("DngEscapeMsgInit"); }
int DngEscapeMsgLoop() { return NotBuilt("DngEscapeMsgLoop", 1); }
