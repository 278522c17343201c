/*
 * Defines the one EdEventInfo record, through which the camera functions and the balloon code
 * reach the event's camera, and the balloon code also the main character.
 */
#include "event/event_info.h"

#include "core/not_built.h"

constinit ED_EVENT_INFO EdEventInfo;

int EdSetEventScript(ConstBytes, ConstBytes, CDataAlloc2&) { return NotBuilt("EdSetEventScript", 0); }
int EdEventInit(int, CDataAlloc2&, ConstBytes) { return NotBuilt("EdEventInit", 0); }
void EdEventAllClear() { NotBuilt("EdEventAllClear"); }
void EdInitEventParam() { NotBuilt("EdInitEventParam"); }
void EdEventNPCStep() { NotBuilt("EdEventNPCStep"); }
void EdEventSpriteDraw() {}
void EdEventBackSpriteDraw() {}
int EdSearchNearNPC(const CCharacter&, std::span<CNPCharacter>) { return NotBuilt("EdSearchNearNPC", -1); }
