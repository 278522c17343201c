#include "event/event_mode.h"

#include "core/not_built.h"

static constinit CEventHost noHost;
constinit CEventHost* EdEventHost = &noHost;

int EdEventMode(CCameraFollow*) { return NotBuilt("EdEventMode", 1); }
int EdCheckEventPause() { return 0; }
