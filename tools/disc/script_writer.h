// Script programs, as the game's script machine runs them (script/formats.h).

#pragma once

#include <string>

#include "disc/writer.h"
#include "script/formats.h"

// Operands are those of the machine, but where it wants an offset they count: a jump names an instruction, a call a
// function, and a string constant the place of its text in `strings`.
struct ScriptInstruction {
    ScriptFile::Code code;
    int a = 0;
    int b = 0;
};

struct ScriptFunction {
    std::string name;  // for the messages of runtime errors
    int first;         // instruction
    int slots;         // variables, arguments first
    int arguments;
};

struct ScriptEntry {
    int number;
    int function;
};

struct ScriptProgram {
    std::vector<ScriptInstruction> instructions;
    std::vector<ScriptFunction> functions;
    std::vector<ScriptEntry> entries;  // the first one is the default entry
    std::string strings;               // zero-terminated texts
    ByteVector messages;               // a message file
};

ByteVector MakeScript(const ScriptProgram& program);
