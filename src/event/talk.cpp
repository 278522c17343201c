#include "event/talk.h"

#include "core/not_built.h"

int EdTalkModeInit(CNPCharacter*, int) { return NotBuilt("EdTalkModeInit", 0); }
int EdTalkMode(CCharacter*, CCameraFollow*, int, int*) { return NotBuilt("EdTalkMode", kTalkOver + 0); }
CNPCharacter* EdNowTalkChara() { return nullptr; }
int EdNowTalkCharaInfoID() { return -1; }
