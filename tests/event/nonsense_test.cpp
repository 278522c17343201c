// Whatever a script passes, the game goes on.

#include <gtest/gtest.h>

#include <bit>

#include "event/event_mode.h"
#include "party/save_data.h"
#include "platform/address.h"
#include "script/ext_func.h"
#include "support/event_place.h"

namespace {

constexpr int kFirstOfDungeons = 1010;

TEST(ScriptNonsense, EveryFunctionOfTownsIsThere) {
    for (const EXT_FUNC_INFO& info : EventExtFuncs().first(kFirstOfDungeons)) {
        EXPECT_TRUE(!info.declaration || info.function) << info.declaration;
    }
}

TEST(ScriptNonsense, DoesNothing) {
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
    SaveData->Initialize();
    EventPlace place;
    place.Load("entry 1 { wait 1000 }");
    place.Run(1, 2);
    testing::internal::CaptureStdout();
    for (const EXT_FUNC_INFO& info : EventExtFuncs().first(kFirstOfDungeons)) {
        if (!info.function) continue;
        info.function(CScriptArgs({}));
        for (const RS_STACKDATA& value : kValues) {
            RS_STACKDATA args[14];
            for (const size_t count : {1u, 2u, 4u, 7u, 14u}) {
                std::fill_n(args, count, value);
                info.function(CScriptArgs(std::span(args, count)));
            }
        }
    }
    testing::internal::GetCapturedStdout();
    place.Run(1, 2);
}

}  // namespace
