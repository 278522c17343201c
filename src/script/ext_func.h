// Extension functions: how scripts act on the game.
//
// A script calls the game by number, with any number of arguments. An extension function returns 1 when it did its work
// and 0 when it refused (a bad number, a missing object); the script goes on either way. Results go into variables that
// the script passes by reference.

#pragma once

#include <cstdint>
#include <span>

// One value of a script. Strings lie in the script's program and end with a zero; references name another value of the
// same script. Both are kept as bus addresses.
enum RS_TYPE : int32_t { RS_INT, RS_FLOAT, RS_STRING, RS_REFERENCE };
struct alignas(8) RS_STACKDATA {
    int32_t type;
    uint32_t value;  // the bits of the number, or the address
};

// Reading arguments. A float read as an integer is cut off toward zero; an integer read as a float is converted.
int GetStackInt(const RS_STACKDATA* arg);
float GetStackFloat(const RS_STACKDATA* arg);
const char* GetStackString(const RS_STACKDATA* arg);  // null: not a string

// Writes a result: into the variable that the argument refers to. Any other argument gets none.
void SetStack(const RS_STACKDATA* arg, int result);
void SetStack(const RS_STACKDATA* arg, float result);

// For results that come later: the variable that the argument refers to, null for any other argument. It is there as
// long as the script runs.
RS_STACKDATA* GetStackVariable(const RS_STACKDATA* arg);
void SetVariable(RS_STACKDATA* variable, int result);
void SetVariable(RS_STACKDATA* variable, float result);

using EXT_FUNC = int (*)(RS_STACKDATA* args, int argc);

struct EXT_FUNC_INFO {
    EXT_FUNC function;
    int id;
};

// Enters functions into a table that is indexed by their numbers. Two with one number stop the program; a number
// that the table doesn't have is reported and left out.
void AddExtFuncs(std::span<EXT_FUNC> table, std::span<const EXT_FUNC_INFO> functions);
