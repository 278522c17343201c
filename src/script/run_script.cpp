/*
 * Interprets the bytecode of a script on a stack of typed values, in stretches that end where the
 * script yields. reload() binds a program and empties the machine; run() looks up an entry, has
 * EnterFunction lay out its variables and hands the first instruction to exe(). When exe() leaves,
 * resumePoint and `used` hold what resume() and skip() need to go on. Variables and operands share
 * one stack, and `frame` marks where the running function's variables begin. runerror and
 * OperandError end the whole process, so code after them can rely on what they checked.
 */
#include "script/run_script.h"

#include <bit>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string>

#include "core/numbers.h"
#include "platform/address.h"
#include "script/formats.h"

using namespace ScriptFile;

static constexpr int kRuntimeError = -1;
static constexpr int kTooManyCalls = -2;

static constexpr int kMostJumps = 10'000'000;  // between two yields: far more than a frame has time for

[[noreturn]] static void EndProgram(int code) {
    // _Exit leaves without the usual cleanup, so what is still buffered has to be written out
    // here.
    std::fflush(stdout);
    std::fflush(stderr);
    std::_Exit(code);
}

[[noreturn]] static void runerror(const char* message) {
    std::fprintf(stderr, "RUNTIME ERROR: %s\n", message);
    EndProgram(kRuntimeError);
}

// Names the running function: " at _ADD" and "operand is not number" say where and what.
void CRunScript::OperandError(const char* place, const char* problem) const {
    const uint32_t word = program.U32(function + kFunctionName);
    // The name is an offset from the code. One that lies beyond the texts, or an empty one, is
    // reported by its number instead.
    const std::string_view name = code + word < strings ? program.Text(code + word, strings) : std::string_view();
    if (name.empty()) {
        std::fprintf(stderr, "RUNTIME ERROR%s: %u: %s\n", place, word, problem);
    } else {
        std::fprintf(stderr, "RUNTIME ERROR%s: %.*s: %s\n", place, static_cast<int>(name.size()), name.data(), problem);
    }
    EndProgram(kRuntimeError);
}

// --- values

static RS_STACKDATA Int(int value) { return {RS_INT, static_cast<uint32_t>(value)}; }
// A float travels as its bits in the same 32-bit word that holds integers; the type alone says how
// to read it.
static RS_STACKDATA Float(float value) { return {RS_FLOAT, std::bit_cast<uint32_t>(value)}; }
static int AsInt(RS_STACKDATA value) { return static_cast<int>(value.value); }
static float AsFloat(RS_STACKDATA value) { return std::bit_cast<float>(value.value); }

static bool IsNumber(RS_STACKDATA value) { return value.type == RS_INT || value.type == RS_FLOAT; }
// Callers check IsNumber first: any other type would have its address read as the bits of a float.
static float ToFloat(RS_STACKDATA number) {
    return number.type == RS_INT ? static_cast<float>(AsInt(number)) : AsFloat(number);
}

// Only the integer 0 is false: a float 0.0 is true.
static bool is_true(RS_STACKDATA value) { return value.type != RS_INT || value.value != 0; }

// Integers wrap around.
template <typename Operation>
static RS_STACKDATA Combine(RS_STACKDATA left, RS_STACKDATA right, Operation operation) {
    // The operation gets the unsigned words, where overflow is defined: 2147483647 + 1 becomes
    // -2147483648. One float among the two makes the result a float.
    if (left.type == RS_INT && right.type == RS_INT) return {RS_INT, operation(left.value, right.value)};
    return Float(operation(ToFloat(left), ToFloat(right)));
}

static RS_STACKDATA Divide(RS_STACKDATA left, RS_STACKDATA right) {
    if (left.type != RS_INT || right.type != RS_INT) return Float(ToFloat(left) / ToFloat(right));
    // In 64 bits, because -2147483648 / -1 doesn't fit into an int. It wraps back to -2147483648.
    // The quotient is cut towards zero, -7 / 2 giving -3, and the caller has ruled out a divisor
    // of 0.
    return Int(static_cast<int>(int64_t{AsInt(left)} / AsInt(right)));
}

// What is neither less nor equal counts as greater, also when one isn't a number.
template <typename T>
static int Order(T left, T right) {
    // Each outcome has a bit of its own, so that Compare can test several with one mask.
    return left < right ? 1 : left == right ? 2 : 4;
}

static RS_STACKDATA Compare(int relation, int order) {
    // The order follows the relations from kEqual on. The mask 5 accepts less (1) and greater (4),
    // which is "not equal": 3 against 5 gives order 1, and 5 & 1 makes it true.
    static constexpr int kOrders[] = {2, 5, 1, 3, 4, 6};  // that make the relation true
    return Int((kOrders[relation - kEqual] & order) != 0);
}

// --- the program

static int32_t Word(const std::byte* place) {
    int32_t word;
    // Copied, since the place in the image needn't be aligned for an int.
    std::memcpy(&word, place, sizeof word);
    return word;
}

ConstBytes ScriptMessages(ConstBytes program) {
    // Offset 0 means that the program brings no messages. Otherwise they reach to the end of the
    // image.
    const uint32_t offset = Reader(program).U32(kMessages);
    return offset == 0 ? ConstBytes() : Reader(program).From(offset);
}

void CRunScript::load(ConstBytes image, std::span<RS_STACKDATA> valueStack, std::span<RS_CALLDATA> callStack) {
    // Both stacks are only borrowed and must outlive the machine. References hold addresses within
    // the value stack, so it mustn't move while a script runs.
    values = valueStack;
    calls = callStack;
    valuesAddress = BusAddress(values.data());
    reload(image);
}

void CRunScript::load(ConstBytes image, CDataAlloc2& arena) {
    static constexpr size_t kValues = 128, kCalls = 512;
    // Alloc is asked for units of kUnitSize, not for bytes.
    auto* valueStack = reinterpret_cast<RS_STACKDATA*>(arena.Alloc(kValues * sizeof(RS_STACKDATA) / kUnitSize));
    auto* callStack = reinterpret_cast<RS_CALLDATA*>(arena.Alloc(kCalls * sizeof(RS_CALLDATA) / kUnitSize));
    load(image, {valueStack, kValues}, {callStack, kCalls});
}

void CRunScript::reload(ConstBytes image) {
    program = Reader(image);
    programAddress = BusAddress(image.data());
    code = program.U32(kCode);
    // Finds the place after the last zero byte, so that a text beginning before it surely ends
    // inside the image. With 100 bytes and the last zero at 97 this is 98; without a zero it is 0
    // and each string constant is refused.
    strings = static_cast<uint32_t>(image.size());
    while (strings > 0 && image[strings - 1] != std::byte{0}) strings--;
    // What another program left there would name texts of that program.
    for (RS_STACKDATA& value : values) value = Int(0);
    used = depth = frame = function = 0;
    // 0 means that there is nothing to resume, until a run yields.
    resumePoint = 0;
}

// The record of an entry's function; 0: there is none.
static uint32_t FindEntry(const Reader& program, int entry) {
    const size_t entries = program.U32(kEntries);
    const size_t count = program.U32(kEntryCount);
    // A table that runs out of the program ends the search early. Of entries with the same number
    // the first counts.
    for (size_t i = 0; i < count && program.Has(entries + i * kEntrySize, kEntrySize); i++) {
        const size_t record = entries + i * kEntrySize;
        if (program.S32(record + kEntryNumber) == entry) return program.U32(record + kEntryFunction);
    }
    return 0;
}

int CRunScript::check_program(int entry) const { return FindEntry(program, entry) != 0 ? 1 : 0; }
int ScriptHasEntry(ConstBytes program, int entry) { return FindEntry(Reader(program), entry) != 0 ? 1 : 0; }

// --- running

int CRunScript::run(int entry) {
    if (program.Size() == 0) return -1;
    const uint32_t record = entry < 0 ? program.U32(kDefaultEntry) : FindEntry(program, entry);
    if (record == 0) {
        std::printf("not found program %d\n", entry);
        return -1;
    }
    depth = 0;
    finished = 0;
    skipping = false;
    // From value 0 on, so whatever an earlier run left on the stack is given up.
    exe(EnterFunction(record, 0, 0));
    return finished ? 0 : 1;
}

void CRunScript::resume() {
    if (resumePoint != 0) exe(resumePoint);
}

// Goes on from the last yield as far as _SKIPEND or the script's end. Meanwhile exe() takes no
// jumps, ignores yields and leaves out extension calls, but still works out values, calls script
// functions and prints.
void CRunScript::skip() {
    skipping = true;
    resume();
}

// Gives a function its variables, of which the arguments are already there. Returns its first instruction.
uint32_t CRunScript::EnterFunction(uint32_t record, size_t firstValue, size_t arguments) {
    if (!program.Has(record, kFunctionSize)) runerror("function outside the program");
    const size_t slots = program.U32(record + kFunctionSlots);
    // At least one value must stay free behind the variables. With 128 values and the first at
    // 100, 27 slots pass and 28 don't. The subtraction is unsigned and needs firstValue within the
    // stack.
    if (slots >= values.size() - firstValue) runerror("stack overflow");
    // Arguments keep what the caller pushed; the other variables start as integer 0.
    for (size_t i = arguments; i < slots; i++) values[firstValue + i] = Int(0);
    frame = static_cast<uint32_t>(firstValue);
    used = firstValue + slots;
    function = record;
    return code + program.U32(record + kFunctionCode);
}

// Saves the caller and enters the function. The arguments aren't copied: where they lie, they
// become its first variables. With 10 values in use and 2 arguments the new frame begins at 8, and
// with 5 slots 13 values are in use afterwards.
uint32_t CRunScript::call_func(uint32_t record, uint32_t returnPoint, size_t top) {
    if (depth == calls.size()) {
        std::printf("これ以上関数呼び出しができません。\n");
        EndProgram(kTooManyCalls);
    }
    const size_t arguments = program.U32(record + kFunctionArguments);
    if (arguments > top) runerror("stack underflow");
    // This has to come first, as EnterFunction overwrites `frame` and `function`.
    calls[depth++] = {returnPoint, frame, function};
    return EnterFunction(record, top - arguments, arguments);
}

// Says what the script asked for, and what there is.
static void ReportRefusal(const EXT_FUNC_INFO& info, std::span<const RS_STACKDATA> arguments) {
    std::printf("illegal function call ext %d\n%.*s(", info.id, info.NameLength(), info.declaration);
    for (const RS_STACKDATA& value : arguments) {
        if (&value != arguments.data()) std::printf(", ");
        if (value.type == RS_INT) std::printf("%d", AsInt(value));
        if (value.type == RS_FLOAT) std::printf("%g", static_cast<double>(AsFloat(value)));
        if (value.type == RS_STRING) std::printf("\"%s\"", GetStackString(&value));
        if (value.type == RS_REFERENCE) std::printf("&variable");
    }
    std::printf(") for %s\n", info.declaration);
}

void CRunScript::ext(const RS_STACKDATA* values, int count) {
    // The first value is the number of the extension, the rest are its arguments. exe() makes sure
    // that there is at least this one.
    const int number = AsInt(values[0]);
    if (!Within(number, static_cast<int>(extensions.size())) || !extensions[static_cast<size_t>(number)].declaration) {
        // Neither an unknown number nor a refusal stops the script; they are only reported.
        std::printf("not found ext %d\n", number);
        return;
    }
    const EXT_FUNC_INFO& info = extensions[static_cast<size_t>(number)];
    const std::span arguments(values + 1, static_cast<size_t>(count - 1));
    if (!info.function(CScriptArgs(arguments))) ReportRefusal(info, arguments);
}

static void print(const RS_STACKDATA* arguments, int count) {
    // Values of other types, such as references, print nothing.
    for (const RS_STACKDATA& value : std::span(arguments, static_cast<size_t>(count))) {
        if (value.type == RS_INT) std::printf("%d", AsInt(value));
        if (value.type == RS_FLOAT) std::printf("%f", static_cast<double>(AsFloat(value)));
        if (value.type == RS_STRING) std::printf("%s", GetStackString(&value));
        std::fflush(stdout);
    }
}

// The value stack while the machine runs: lean enough to stay in registers.
struct CRunScript::ValueStack {
    RS_STACKDATA* const bottom;
    RS_STACKDATA* const limit;
    RS_STACKDATA* top;  // next free value

    size_t Used() const { return static_cast<size_t>(top - bottom); }
    void push(RS_STACKDATA value) {
        if (top == limit) runerror("stack overflow");
        // Both words at once: what has just been written in two halves can't be read as a whole without waiting.
        const uint64_t words = uint64_t{value.value} << 32 | static_cast<uint32_t>(value.type);
        std::memcpy(top++, &words, sizeof words);
    }
    RS_STACKDATA pop() {
        if (top == bottom) runerror("stack underflow");
        return *--top;
    }
    // Takes the newest values at once, oldest first. They stay there until something is pushed.
    RS_STACKDATA* Take(int count) {
        // The count may come straight from an instruction's operand, so a negative one is caught
        // as well.
        if (count < 0 || count > top - bottom) runerror("stack underflow");
        return top -= count;
    }
};

void CRunScript::exe(uint32_t start) {
    ValueStack stack{values.data(), values.data() + values.size(), values.data() + used};
    const std::byte* const image = program.From(0).data();
    // One past the last offset where a whole instruction fits. A single test of `pc` thus covers
    // the instruction and both operands; in a program shorter than one instruction nothing passes.
    const size_t end = program.Size() < kInstructionSize ? 0 : program.Size() - kInstructionSize + 1;

    const auto popInt = [&] {
        const RS_STACKDATA value = stack.pop();
        if (value.type != RS_INT) OperandError("", "operand is not integer");
        return AsInt(value);
    };
    const auto popNumber = [&](const char* place) {
        const RS_STACKDATA value = stack.pop();
        if (!IsNumber(value)) OperandError(place, "operand is not number");
        return value;
    };
    const auto popNumbers = [&](const char* place) {
        // The right operand was pushed last and so comes off first.
        const RS_STACKDATA right = stack.pop();
        const RS_STACKDATA left = stack.pop();
        if (!IsNumber(left) || !IsNumber(right)) OperandError(place, "operand is not number");
        return std::pair(left, right);
    };
    const auto variable = [&](int64_t index) -> RS_STACKDATA& {
        // As an unsigned number a negative index is huge, so one comparison covers both ends. The
        // limit is the whole stack, not the function's own variables.
        if (static_cast<uint64_t>(index) >= values.size()) OperandError("", "variable outside the stack");
        return stack.bottom[index];
    };
    const auto referred = [&](RS_STACKDATA reference) {
        // Turns an address back into an index: 24 bytes above valuesAddress is value 3. An address
        // below it wraps around to an index far too large and is caught too.
        const uint32_t index = (reference.value - valuesAddress) / sizeof reference;
        if (index >= values.size()) OperandError("", "operand is not reference");
        return index;
    };
    // Ends each stretch that doesn't fail. The next exe() picks up the stack at `used`; a `next`
    // of 0 leaves nothing to resume.
    const auto leave = [&](uint32_t next) {
        resumePoint = next;
        used = stack.Used();
    };
    // The game stands still until the script yields.
    int jumps = 0;
    // The count starts at 0 in each exe() and so covers one stretch only. Calls count as well,
    // which also catches loops made of them.
    const auto countJump = [&] {
        if (++jumps > kMostJumps) OperandError("", "endless loop without a yield");
    };

    for (uint32_t pc = start;;) {
        if (pc >= end) runerror("code outside the program");
        const int32_t instruction = Word(image + pc);
        const int32_t a = Word(image + pc + kOperandA);
        const int32_t b = Word(image + pc + kOperandB);
        switch (instruction) {
            case _LOAD:
            case _LOADREF: {
                // In 64 bits, so that the sum can't overflow before `variable` checks it.
                int64_t index = int64_t{frame} + a;
                if (b == kElement || b == kFloatElement) {
                    // With frame 8, operand 2 and 3 on the stack, this is value 13.
                    index += popInt();
                } else if (b == kReferred || b == kFloatReferred) {
                    const int element = popInt();
                    // The variable holds a reference to where the array lies. If it refers to
                    // value 4 and the element is 3, the result is value 7.
                    index = int64_t{referred(variable(index))} + element;
                } else if (b != kVariable && b != kFloatVariable) {
                    // An unknown kind of variable pushes nothing, and the script goes on.
                    break;
                }
                RS_STACKDATA& found = variable(index);
                if (instruction == _LOADREF) {
                    // The counterpart of `referred`; 8 is the size of one value.
                    stack.push({RS_REFERENCE, valuesAddress + static_cast<uint32_t>(index) * 8});
                    break;
                }
                // Only the type changes, also in the variable itself, and the bits stay. The
                // integer 0 that EnterFunction put there has the same bits as 0.0.
                if (b >= kFloatVariable && found.type != RS_FLOAT) found.type = RS_FLOAT;
                stack.push(found);
                break;
            }
            case _PUSH:
                if (a == kIntConstant) stack.push(Int(b));
                if (a == kFloatConstant) stack.push({RS_FLOAT, static_cast<uint32_t>(b)});
                if (a == kStringConstant) {
                    // String constants are offsets from the code. What is pushed is an address in
                    // the image, not a copy, so the image has to stay in place.
                    const uint32_t text = code + static_cast<uint32_t>(b);
                    if (text >= strings) runerror("string outside the program");
                    stack.push({RS_STRING, programAddress + text});
                }
                break;
            case _POP: stack.pop(); break;
            case _STORE: {
                // The reference lies below the value. The value goes back onto the stack, so an
                // assignment can itself be used as an operand.
                const RS_STACKDATA value = stack.pop();
                stack.bottom[referred(stack.pop())] = value;
                stack.push(value);
                break;
            }
            case _ADD: {
                const auto [left, right] = popNumbers(" at _ADD");
                stack.push(Combine(left, right, std::plus()));
                break;
            }
            case _SUB: {
                const auto [left, right] = popNumbers(" at _SUB");
                stack.push(Combine(left, right, std::minus()));
                break;
            }
            case _MUL: {
                const auto [left, right] = popNumbers(" _MUL");
                stack.push(Combine(left, right, std::multiplies()));
                break;
            }
            case _DIV: {
                // Looks at the bits before anything is popped, which catches the integer 0 and 0.0
                // alike. A float -0.0 has its sign bit set and goes on to the division.
                if (stack.top != stack.bottom && stack.top[-1].value == 0) runerror("Divide by 0");
                const auto [left, right] = popNumbers(" at _DIV");
                stack.push(Divide(left, right));
                break;
            }
            case _MOD: {
                const int right = popInt();
                if (right == 0) runerror("Modulo by 0");
                // In 64 bits, as -2147483648 % -1 is undefined in an int; here it gives 0. The
                // result takes the sign of the left side: -7 % 3 is -1.
                stack.push(Int(static_cast<int>(int64_t{popInt()} % right)));
                break;
            }
            case _INVT: {
                const RS_STACKDATA value = popNumber(" at _INVT");
                // Subtracted as unsigned, so -2147483648 turns into itself instead of overflowing.
                stack.push(value.type == RS_INT ? RS_STACKDATA{RS_INT, 0 - value.value} : Float(-AsFloat(value)));
                break;
            }
            case _ITOF: stack.push(Float(ToFloat(popNumber(" at _ITOF")))); break;
            case _FTOI: {
                const RS_STACKDATA value = popNumber(" at _FTOI");
                stack.push(value.type == RS_INT ? value : Int(ToInt(AsFloat(value))));
                break;
            }
            case _CMP: {
                const auto [left, right] = popNumbers(" at _CMP");
                // Two integers are compared as such: as floats, 16777217 and 16777216 would be
                // equal.
                const bool areInts = left.type == RS_INT && right.type == RS_INT;
                const int order = areInts ? Order(AsInt(left), AsInt(right)) : Order(ToFloat(left), ToFloat(right));
                if (a >= kEqual && a <= kGreaterEqual) stack.push(Compare(a, order));
                break;
            }
            case _RET: {
                const RS_STACKDATA value = stack.pop();
                // The outermost function has returned. Its value is kept for the user and the
                // script is finished.
                if (depth == 0) {
                    returnValue = value;
                    stack.push(value);
                    finished = 1;
                    return leave(0);
                }
                const RS_CALLDATA& caller = calls[--depth];
                // Drops the function's variables, arguments included, and puts the result where
                // they began. This must happen before `frame` goes back to the caller's.
                stack.top = stack.bottom + frame;
                stack.push(value);
                frame = caller.frame;
                function = caller.function;
                // This is the _CALL itself; the step at the end of the loop moves past it.
                pc = caller.returnPoint;
                break;
            }
            case _JMP:
                // While skipping, the script runs straight on, so loops are passed through once.
                if (skipping) break;
                countJump();
                pc = code + static_cast<uint32_t>(a);
                continue;
            case _JF:
            case _JT: {
                const bool wanted = instruction == _JT;
                // The condition is popped in any case, so the stack stays the same whether
                // skipping or not.
                if (is_true(stack.pop()) != wanted || skipping) break;
                // Only a jump that is taken leaves its truth value, 1 for _JT and 0 for _JF. An
                // "and" or "or" can so end early with its result on the stack.
                if (b != 0) stack.push(Int(wanted));
                countJump();
                pc = code + static_cast<uint32_t>(a);
                continue;
            }
            case _CALL:
                countJump();
                pc = call_func(code + static_cast<uint32_t>(b), pc, stack.Used());
                // EnterFunction has set `used` behind the new variables; the local top has to
                // follow.
                stack.top = stack.bottom + used;
                continue;
            case _PRINT: print(stack.Take(a), a); break;
            case _EXT: {
                // Taken off even while skipping, so that the stack stays in step. The values
                // remain readable in place, as nothing is pushed during the call.
                RS_STACKDATA* const arguments = stack.Take(a);
                if (a == 0) runerror("stack underflow");
                if (!skipping) ext(arguments, a);
                break;
            }
            case _YIELD:
                if (skipping) break;
                // Resumes behind the yield, or it would yield again at once.
                return leave(pc + kInstructionSize);
            case _AND: {
                const int right = popInt();
                // Bit by bit, not by truth: 1 and 2 give 0.
                stack.push(Int(popInt() & right));
                break;
            }
            case _OR: {
                const int right = popInt();
                stack.push(Int(popInt() | right));
                break;
            }
            case _NOT: {
                const RS_STACKDATA value = stack.pop();
                if (value.type != RS_INT) OperandError("", "整数でないオペランド");
                // By truth, unlike _AND and _OR: 0 becomes 1, any other integer 0.
                stack.push(Int(value.value == 0));
                break;
            }
            case _END: finished = 1; return leave(0);
            case _SKIPEND:
                if (!skipping) break;
                // Skipping ends here and the script stops as at a yield, so the next resume() goes
                // on normally. Without skipping the instruction does nothing.
                skipping = false;
                return leave(pc + kInstructionSize);
            // The angle is in radians, and an integer is converted first.
            case _SIN: stack.push(Float(std::sin(ToFloat(popNumber(" at _SIN"))))); break;
            case _COS: stack.push(Float(std::cos(ToFloat(popNumber(" at _COS"))))); break;
            // Unknown instructions are passed over.
            default: break;
        }
        pc += kInstructionSize;
    }
}
