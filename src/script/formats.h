// Files of the script machine and the message windows, as bytes. The disc builder writes from the same description.
//
// All numbers are little-endian.

#pragma once

#include <cstddef>
#include <cstdint>

// Script programs (".stb"): a header, and anywhere behind it entries, function records, code and strings, and texts.
// Offsets count from the program's start or, where it says so, from the start of its code.
namespace ScriptFile {
inline constexpr size_t kDefaultEntry = 4;  // function record
inline constexpr size_t kCode = 8;
inline constexpr size_t kEntries = 12;
inline constexpr size_t kEntryCount = 16;
inline constexpr size_t kMessages = 20;  // a message file: the program's own texts
inline constexpr size_t kHeaderSize = 24;

// Entries: the functions that the game starts, by number.
inline constexpr size_t kEntryNumber = 0;
inline constexpr size_t kEntryFunction = 4;  // function record
inline constexpr size_t kEntrySize = 8;

// Function records.
inline constexpr size_t kFunctionCode = 0;   // first instruction, from the start of the code
inline constexpr size_t kFunctionName = 4;   // a string, from the start of the code
inline constexpr size_t kFunctionSlots = 8;  // arguments and other variables
inline constexpr size_t kFunctionArguments = 12;
inline constexpr size_t kFunctionSize = 16;

// Instructions: a code and two operands, 32 bits each.
inline constexpr uint32_t kOperandA = 4;
inline constexpr uint32_t kOperandB = 8;
inline constexpr uint32_t kInstructionSize = 12;

enum Code : int32_t {
    _NOP,
    _LOAD,     // pushes a variable. a: slot, b: Access
    _LOADREF,  // pushes a reference to it
    _PUSH,     // pushes a constant. a: Constant, b: the value
    _POP,
    _STORE,  // takes a value and a reference; stores the value there and pushes it again
    _ADD,
    _SUB,
    _MUL,
    _DIV,
    _MOD,
    _INVT,  // changes the sign
    _ITOF,
    _FTOI,
    _CMP,  // a: Relation
    _RET,
    _JMP,    // a: target, from the start of the code
    _JF,     // the same, if the value taken is false; pushes 0 if it jumps and b isn't 0
    _JT,     // if it is true; pushes 1
    _CALL,   // b: function record, from the start of the code
    _PRINT,  // a: how many values
    _EXT,    // a: how many values: the number of an extension function and its arguments
    _NOP2,
    _YIELD,  // the script goes on in the next frame
    _AND,
    _OR,
    _NOT,
    _END,
    _SKIPEND,  // a skipped script goes on from here
    _SIN,
    _COS,
    kCodeCount
};

// Which variable. "Float" makes the variable a float first and keeps its bits: extension functions write bare values.
enum Access : int32_t {
    kVariable = 1,  // in that slot
    kElement = 2,   // so many slots behind it as the value taken from the stack
    kReferred = 4,  // so many behind the one that the reference in that slot names
    kFloatVariable = 8,
    kFloatElement = 16,
    kFloatReferred = 32
};

enum Constant : int32_t {
    kIntConstant = 1,
    kFloatConstant = 2,
    kStringConstant = 3
};  // a string: from the code's start

enum Relation : int32_t { kEqual = 40, kNotEqual, kLess, kLessEqual, kGreater, kGreaterEqual };
}  // namespace ScriptFile
