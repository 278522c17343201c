/*
 * Answers for the member screen with functions that only call NotBuilt, passing 1 for
 * BattleMenuCharaKey and 0 for MemberIsChanging.
 */
#include "screens/member_screen.h"

#include "core/not_built.h"

void InitMenuChara(Bytes) { NotBuilt("InitMenuChara"); }
int BattleMenuCharaKey() { return NotBuilt("BattleMenuCharaKey", 1); }
void DrawCharaSelect() { NotBuilt("DrawCharaSelect"); }
int MemberIsChanging() { return NotBuilt("MemberIsChanging", 0); }
void DngComStatus(int, int, int, int) { NotBuilt("DngComStatus"); }
