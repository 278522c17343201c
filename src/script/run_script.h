// The script machine.
//
// It runs one script program beside the game: an entry, chosen by number, runs until it yields, and goes on when it is
// resumed in the next frame. All that a script does to the game it does through extension functions (ext_func.h).
//
// The machine allocates nothing: program, stacks and table are the caller's, and program and stacks lie in an arena. A
// mistake in a script ends the game with a message. A damaged program does too, or calls extension functions with
// nonsense; but it reads nothing outside the program and writes nothing outside its own stacks.

#pragma once

#include <cstdint>

#include "core/dataset.h"
#include "script/ext_func.h"

// A call that hasn't returned. The caller's side of it.
struct RS_CALLDATA {
    uint32_t returnPoint;  // the _CALL instruction, as an offset in the program
    uint32_t frame;        // first variable, as an index in the value stack
    uint32_t function;     // record, as an offset in the program
};

// The message file inside a program: the texts it brings along.
ConstBytes ScriptMessages(ConstBytes program);
int ScriptHasEntry(ConstBytes program, int entry);

class CRunScript {
public:
    void load(ConstBytes program, std::span<RS_STACKDATA> values, std::span<RS_CALLDATA> calls);
    // With the stacks that all scripts of the game have, 128 values and 512 calls: takes 448 units.
    void load(ConstBytes program, CDataAlloc2& arena);
    // Another program on the same stacks. A suspended script is dropped.
    void reload(ConstBytes program);
    // The functions that the program may call: EventExtFuncs() or MonsterExtFuncs().
    void ext_func(std::span<const EXT_FUNC_INFO> table) { extensions = table; }

    // Starts an entry from its beginning; a negative number is the default entry. 1: the script waits to be resumed,
    // 0: it has ended, -1: there is no such entry, and the machine is as it was.
    int run(int entry);
    // Goes on behind the yield. Does nothing when nothing waits.
    void resume();
    // Goes on without jumps, extension calls and yields, up to the next mark for it, and waits there.
    void skip();

    int check_program(int entry) const;  // 1: the program has that entry

    int finished = 0;            // 1 once the entry has ended
    RS_STACKDATA returnValue{};  // of the last entry that returned

private:
    uint32_t EnterFunction(uint32_t record, size_t firstValue, size_t arguments);
    uint32_t call_func(uint32_t record, uint32_t returnPoint, size_t used);
    void exe(uint32_t start);
    void ext(const RS_STACKDATA* values, int count);
    struct ValueStack;

    [[noreturn]] void OperandError(const char* place, const char* problem) const;

    Reader program;
    uint32_t code = 0;            // offsets in the program
    uint32_t strings = 0;         // a string that starts before this one has an end
    uint32_t programAddress = 0;  // bus addresses
    uint32_t valuesAddress = 0;

    std::span<RS_STACKDATA> values;
    std::span<RS_CALLDATA> calls;
    std::span<const EXT_FUNC_INFO> extensions;

    size_t used = 0;   // values on the stack
    size_t depth = 0;  // calls that haven't returned
    uint32_t frame = 0;
    uint32_t function = 0;
    uint32_t resumePoint = 0;  // 0: nothing to resume
    bool skipping = false;
};
