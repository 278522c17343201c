#include "script/message_window.h"

#include "core/not_built.h"

ClsMes CommonMenuMes2;

void ClsMes::SetBuff_system(ConstBytes) { NotBuilt("ClsMes::SetBuff_system"); }

void InitSystemMes() { NotBuilt("InitSystemMes"); }
