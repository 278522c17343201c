/*
 * Passes a town's script on to the event script's setup and returns its result.
 */
#include "town/script_functions.h"

#include "event/event_info.h"

int EdSetTownScript(ConstBytes program, ConstBytes messages, CDataAlloc2& arena) {
    return EdSetEventScript(program, messages, arena);
}
