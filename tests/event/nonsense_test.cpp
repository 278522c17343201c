// Whatever a script passes, the game goes on.

#include <gtest/gtest.h>

#include <bit>

#include "dungeon/event_script.h"
#include "graphics/memory_layout.h"
#include "party/save_data.h"
#include "platform/address.h"
#include "script/ext_func.h"
#include "sound/sound.h"
#include "support/event_place.h"
#include "support/town_visit.h"
#include "town/town_local.h"

namespace {

// The table has gaps without a declaration, and these may lack a function. Whatever is declared
// must have one.
TEST(ScriptNonsense, EveryFunctionOfTownsIsThere) {
    for (const EXT_FUNC_INFO& info : EventExtFuncs().first(kFirstOfDungeons)) {
        EXPECT_TRUE(!info.declaration || info.function) << info.declaration;
    }
}

// Strings and references are passed as addresses of 32 bits, so what they point to is static and
// lies on a unit's boundary.
static void CallEverything() {
    alignas(kUnitSize) static char text[16] = "nobody";
    alignas(kUnitSize) static RS_STACKDATA variable;
    static const RS_STACKDATA kValues[] = {
        {RS_INT, 0},
        {RS_INT, static_cast<uint32_t>(-1)},
        {RS_INT, 1000000},
        {RS_INT, static_cast<uint32_t>(-1000000)},
        {RS_FLOAT, std::bit_cast<uint32_t>(1e9f)},
        {RS_STRING, BusAddress(text)},
        {RS_REFERENCE, BusAddress(&variable)},
    };
    // Most of these calls are refused with a message; the output is caught and dropped.
    testing::internal::CaptureStdout();
    for (const EXT_FUNC_INFO& info : EventExtFuncs().first(kFirstOfDungeons)) {
        if (!info.function) continue;
        info.function(CScriptArgs({}));
        for (const RS_STACKDATA& value : kValues) {
            RS_STACKDATA args[14];
            // One call without arguments, then seven values in five lengths: 36 calls for each
            // function. The span ends at count, so arguments that weren't filled are never passed.
            for (const size_t count : {1u, 2u, 4u, 7u, 14u}) {
                std::fill_n(args, count, value);
                info.function(CScriptArgs(std::span(args, count)));
            }
        }
    }
    testing::internal::GetCapturedStdout();
}

// The event waits throughout, so the calls meet a running script, and it must still run for two
// frames afterwards. There is nothing to compare: the test passes if it gets to its end.
TEST(ScriptNonsense, DoesNothing) {
    SaveData->Initialize();
    EventPlace place;
    place.Load("entry 1 { wait 1000 }");
    place.Run(1, 2);
    CallEverything();
    place.Run(1, 2);
}

// The town's memory has a new owner by then.
TEST(ScriptNonsense, ReachesNoTownFromTheDungeonBelow) {
    // The visit lives to the end of the test, but the calls below hand its memory on as on the way
    // into a dungeon. Functions that still reached for the town would find other data there.
    const TownVisit brellin;
    EventPlace place;
    place.Load("entry 1 { wait 1000 }");
    place.Run(1, 2);
    SetTownEvents();
    SetMenuDataBuffer();
    SndSetReadBuffer(read_buffer);
    BtSystemScriptEventInfoInit();
    CallEverything();
}

}  // namespace
