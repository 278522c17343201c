// Extension functions: how scripts act on the game.
//
// What there is, with its number and what it takes, stands in demo/event.functions and demo/monster.functions, which
// scripts include. To build one of them, write it in its subject's .cpp; the tables of the game find it there:
//
//     #include "script/event_functions.h"  // made from event.functions: a name that isn't there doesn't compile
//
//     // 64 GET_CHARA_POS(&float x, &float y, &float z)
//     int EventFunctions::_GET_CHARA_POS(const CScriptArgs& args) {
//         if (!player) return 0;
//         args.Return(0, player->GetPosition());
//         return 1;
//     }
//
// Above it stands its line of the list; `./test` sees to it. What it changes below itself, it changes at once. What the
// place is to do, or to show, it notes in one of the records that event/event_info.h names.
//
// It returns 1 when it did its work and 0 when it refused (a bad number, a missing object), which is reported with name
// and arguments; the script goes on either way. What "-> int" and "-> float" announce is the argument behind all
// others: args.Return(args.Count() - 1, value), or a fixed place when nothing can be left out.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "core/numbers.h"
#include "platform/vu0.h"

// One value of a script. Strings lie in the script's program and end with a zero; references name another value of the
// same script. Both are kept as bus addresses.
enum RS_TYPE : int32_t { RS_INT, RS_FLOAT, RS_STRING, RS_REFERENCE };
struct alignas(8) RS_STACKDATA {
    int32_t type;
    uint32_t value;  // the bits of the number, or the address
};

// Reading one value. A float read as an integer is cut off toward zero; an integer read as a float is converted.
int GetStackInt(const RS_STACKDATA* arg);
float GetStackFloat(const RS_STACKDATA* arg);
const char* GetStackString(const RS_STACKDATA* arg);  // null: not a string

// The variable that an argument refers to, null for any other argument. It is there as long as the script runs.
RS_STACKDATA* GetStackVariable(const RS_STACKDATA* arg);
// Writes a result into a variable, which may be null.
void SetVariable(RS_STACKDATA* variable, int result);
void SetVariable(RS_STACKDATA* variable, float result);
// The same into the one that the argument refers to. Any other argument gets none.
void SetStack(const RS_STACKDATA* arg, int result);
void SetStack(const RS_STACKDATA* arg, float result);

// The arguments of one call, counted from 0. Whatever the script left out can be asked for, too.
class CScriptArgs {
public:
    constexpr explicit CScriptArgs(std::span<const RS_STACKDATA> values) : values(values) {}

    int Count() const { return static_cast<int>(values.size()); }
    bool Has(int i) const { return Within(i, Count()); }
    bool IsText(int i) const { return Has(i) && At(i)->type == RS_STRING; }

    // The fallback stands for an argument that isn't there or is something else.
    int Int(int i, int fallback = 0) const { return IsNumber(i) ? GetStackInt(At(i)) : fallback; }
    float Float(int i, float fallback = 0) const { return IsNumber(i) ? GetStackFloat(At(i)) : fallback; }
    const char* Text(int i, const char* fallback = nullptr) const {
        return IsText(i) ? GetStackString(At(i)) : fallback;
    }
    // x, y and z are three arguments.
    Vector Xyz(int first, float w = 1) const { return {Float(first), Float(first + 1), Float(first + 2), w}; }

    // Results. Nothing happens when the script passes no variable there.
    void Return(int i, int value) const { SetVariable(Variable(i), value); }
    void Return(int i, float value) const { SetVariable(Variable(i), value); }
    void Return(int first, const Vector& xyz) const {
        for (int axis = 0; axis < 3; axis++) Return(first + axis, xyz[axis]);
    }
    // For results that come later: keep it and call SetVariable(). Null: the script passes no variable.
    RS_STACKDATA* Variable(int i) const { return Has(i) ? GetStackVariable(At(i)) : nullptr; }

private:
    const RS_STACKDATA* At(int i) const { return &values[static_cast<size_t>(i)]; }
    bool IsNumber(int i) const { return Has(i) && (At(i)->type == RS_INT || At(i)->type == RS_FLOAT); }

    std::span<const RS_STACKDATA> values;
};

using EXT_FUNC = int (*)(const CScriptArgs& args);

struct EXT_FUNC_INFO {
    EXT_FUNC function;  // null: isn't built yet
    int id;
    const char* declaration;  // "NAME(what it takes)", for messages

    int NameLength() const { return static_cast<int>(std::string_view(declaration).find('(')); }
};

// The game's own functions, indexed by their numbers: for CRunScript::ext_func().
std::span<const EXT_FUNC_INFO> EventExtFuncs();  // of towns and dungeons
inline constexpr int kFirstOfDungeons = 1010;    // from here on they need a floor
std::span<const EXT_FUNC_INFO> MonsterExtFuncs();

// Enters functions into a table that is indexed by their numbers. Two with one number stop the program; a number
// that the table doesn't have is reported and left out.
void AddExtFuncs(std::span<EXT_FUNC_INFO> table, std::span<const EXT_FUNC_INFO> functions);
