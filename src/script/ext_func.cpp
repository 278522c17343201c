/*
 * Converts between script values, which are a type and 32 bare bits, and C++ numbers, strings and
 * variables, and builds the tables that find an extension function by its number. Results reach a
 * variable through GetStackVariable and SetValue, which drops them if there is none.
 */
#include "script/ext_func.h"

#include <array>
#include <bit>
#include <cstdio>

#include "core/numbers.h"
#include "platform/address.h"
#include "platform/stop.h"
#include "script/event_functions.h"
#include "script/monster_functions.h"

int GetStackInt(const RS_STACKDATA* arg) {
    // The bits of a float are reinterpreted before the conversion: 0x40200000 is 2.5 and gives 2.
    // Any other type returns its bits as they are, so CScriptArgs checks for a number first.
    return arg->type == RS_FLOAT ? ToInt(std::bit_cast<float>(arg->value)) : static_cast<int>(arg->value);
}

float GetStackFloat(const RS_STACKDATA* arg) {
    return arg->type == RS_INT ? static_cast<float>(static_cast<int>(arg->value)) : std::bit_cast<float>(arg->value);
}

const char* GetStackString(const RS_STACKDATA* arg) {
    return arg->type == RS_STRING ? static_cast<const char*>(BusPointer(arg->value)) : nullptr;
}

RS_STACKDATA* GetStackVariable(const RS_STACKDATA* arg) {
    return arg->type == RS_REFERENCE ? static_cast<RS_STACKDATA*>(BusPointer(arg->value)) : nullptr;
}

// Scripts rely on a number's variable keeping its type: they read results as what the variable was declared to be. A
// string or a reference can't keep it, its address would lead anywhere.
static void SetValue(RS_STACKDATA* variable, RS_TYPE type, uint32_t value) {
    if (!variable) return;
    // Only the type is kept, the bits aren't converted to it: an integer 1 written to an RS_FLOAT
    // variable stores 0x00000001, not 1.0.
    if (variable->type != RS_INT && variable->type != RS_FLOAT) variable->type = type;
    variable->value = value;
}

void SetVariable(RS_STACKDATA* variable, int result) { SetValue(variable, RS_INT, static_cast<uint32_t>(result)); }

void SetVariable(RS_STACKDATA* variable, float result) {
    SetValue(variable, RS_FLOAT, std::bit_cast<uint32_t>(result));
}

void SetStack(const RS_STACKDATA* arg, int result) { SetVariable(GetStackVariable(arg), result); }

void SetStack(const RS_STACKDATA* arg, float result) { SetVariable(GetStackVariable(arg), result); }

void AddExtFuncs(std::span<EXT_FUNC_INFO> table, std::span<const EXT_FUNC_INFO> functions) {
    for (const EXT_FUNC_INFO& info : functions) {
        if (!Within(info.id, static_cast<int>(table.size()))) {
            std::printf("ext func over!!");
            continue;
        }
        EXT_FUNC_INFO& entry = table[static_cast<size_t>(info.id)];
        // The declaration marks a place as taken, since the function may be null in an entry that
        // isn't built yet.
        if (entry.declaration)
            Stop("same ext_func_no!!!\n%d %s and %s\n", info.id, entry.declaration, info.declaration);
        entry = info;
    }
}

template <size_t numbers>
static std::span<const EXT_FUNC_INFO> MakeTable(std::span<const EXT_FUNC_INFO> functions) {
    // Filled once, on the first call for each size; later calls ignore `functions`. The two lists
    // therefore need different sizes, or the second would get the table of the first.
    static std::array<EXT_FUNC_INFO, numbers> table = [functions] {
        // Zeroed, so numbers that nobody enters keep a null function and a null declaration, which
        // AddExtFuncs takes as free.
        std::array<EXT_FUNC_INFO, numbers> made{};
        AddExtFuncs(made, functions);
        return made;
    }();
    return table;
}

std::span<const EXT_FUNC_INFO> EventExtFuncs() { return MakeTable<1500>(EventFunctions::kAll); }
std::span<const EXT_FUNC_INFO> MonsterExtFuncs() { return MakeTable<256>(MonsterFunctions::kAll); }
