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
    kFloatReferred = 32,
};

enum Constant : int32_t {
    kIntConstant = 1,
    kFloatConstant = 2,
    kStringConstant = 3,  // from the start of the code
};

enum Relation : int32_t { kEqual = 40, kNotEqual, kLess, kLessEqual, kGreater, kGreaterEqual };
}  // namespace ScriptFile

// Message files (".mes", and inside script programs): numbered texts. The first of two with one number counts.
namespace MessageFile {
inline constexpr size_t kCount = 0;    // records, 16 bits. The 16 bits behind aren't read
inline constexpr size_t kRecords = 4;  // number and place of each text, 16 bits each, with a sign
inline constexpr size_t kRecordSize = 4;
// A text with the place p starts at 2 + 2 * (number of records) + 2 * p.
constexpr size_t TextOffset(int records, int place) { return static_cast<size_t>(2 + 2 * records + 2 * place); }

// The codes of texts, 16 bits each. Those below 0xF600 and in gaps are letters that take room and aren't drawn. Where a
// code stands for several, the distance from it is the value.
enum Code : uint16_t {
    kShape = 0xF600,            // 0 to 255: the shape of the balloon
    kJustify = 0xF700,          // 0 to 255: the spaces of this line make it so many times 4 pixels wide
    kSpaceWidth = 0xF800,       // 0 to 255: of all spaces up to the end of the line, in pixels
    kMove = 0xF900,             // 0 to 255 pixels to the right
    kName = 0xFAFA,             // 0 to 5: of a member of the party
    kText = 0xFB00,             // 0 to 236: a system message
    kTextInLastSlot = 0xFBED,   // the system message named in one of the window's slots: 9 down to 4
    kValueInLastSlot = 0xFBF3,  // the number in one of the window's slots: 7 down to 0
    kTextInSlot3 = 0xFBFB,      // 3 down to 0
    kValue = 0xFBFF,            // the window's number
    kColour = 0xFC00,           // 0: the window's usual one. 1 to 254: the next higher one
    kLastColour = 0xFCFF,       // it blinks
    kGaiji = 0xFD00,            // what is drawn: pictures, then letters (gaiji.h)
    kFirstLetter = 0xFD21,      // A
    kNarrowI = 0xFD43,
    kNarrowL = 0xFD46,
    kApostrophe = 0xFD55,
    kPlus = 0xFD5C,
    kMinus = 0xFD5D,
    kDigit0 = 0xFD6F,
    kBlank = 0xFD9D,  // as wide as a letter
    kPause = 0xFE00,  // 0 to 255 frames, before the text goes on
    kLineBreak = 0xFF00,
    kEnd = 0xFF01,
    kSpace = 0xFF02,
    kPageBreak = 0xFF03,
};

// Shapes of balloons. Any other number is as kShout.
inline constexpr int kBumps = 0, kSpikes = 1, kThought = 2, kShout = 4;
}  // namespace MessageFile
