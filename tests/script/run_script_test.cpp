/*
 * Runs small programs through the script interpreter, from single instructions to whole scripts
 * that wait, skip and call the game. A ScriptMachine turns source text into a loaded program, run
 * starts one of its entries, and resume carries on after a wait. What a script does is mostly read
 * from the shared text "shown", which the calls to SHOW fill. Runtime errors end the process, so
 * those tests and the one with damaged programs run the machine in a child process and judge its
 * exit code.
 */
#include "script/run_script.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <bit>

#include "core/numbers.h"
#include "graphics/memory_layout.h"
#include "platform/address.h"
#include "support/script_machine.h"

// An entry of plain instructions, divided by semicolons.
static std::string Plain(std::string code) {
    // Every semicolon becomes a line break, even inside quotes, so a text in the code can't
    // contain one. The entry calls main with 3, which makes v a known value for LOAD.
    std::ranges::replace(code, ';', '\n');
    return "function main(int v) { code {\n" + code + "\n} } entry 1 { main(3) }";
}

// The cases hold on to results that C++ leaves undefined: a sum past the largest int wraps round,
// the smallest int divided by -1 stays what it is, and a float too big for an int becomes the
// smallest one. LOAD v 8 reads the 3 in v as the bits of a float, three times the smallest there
// is. A jump with 1 as its second operand leaves the truth behind, so 9 becomes 1.
TEST(RunScript, InstructionsGiveTheirResults) {
    const struct {
        const char *code, *shown;
    } cases[] = {
        {"PUSH 1 2; PUSH 2 0.5; ADD", "2.5,"},
        {"PUSH 1 2147483647; PUSH 1 1; ADD", "-2147483648,"},
        {"PUSH 1 -2147483648; PUSH 1 -1; DIV", "-2147483648,"},
        {"PUSH 1 -2147483648; PUSH 1 -1; MOD", "0,"},
        {"PUSH 1 -7; PUSH 1 2; DIV", "-3,"},
        {"PUSH 1 -7; PUSH 1 2; MOD", "-1,"},
        {"PUSH 1 7; PUSH 2 2.0; DIV", "3.5,"},
        {"PUSH 2 0x7fc00000; PUSH 1 1; CMP 44", "1,"},  // not a number: neither less nor equal
        {"PUSH 2 0x7fc00000; PUSH 1 1; CMP 43", "0,"},
        {"PUSH 2 0x7fc00000; FTOI", "0,"},
        {"PUSH 2 -1e20; FTOI", "-2147483648,"},
        {"PUSH 2 0.0; JT yes; PUSH 1 5; JMP end; yes: PUSH 1 6; end: NOP", "6,"},  // every float is true
        {"PUSH 1 0; JF end 1; PUSH 1 5; end: NOP", "0,"},
        {"PUSH 1 9; JT end 1; PUSH 1 5; end: NOP", "1,"},
        {"LOAD v 8", "4.2039e-45,"},  // the same bits, read as a float
        {"PUSH 1 4; PUSH 1 5; PUSH 1 6; CMP 99", "4,"},
        {"PUSH 1 4; LOAD v 3; LOADREF v 0; PUSH 7 1", "4,"},  // operands that mean nothing
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.code);
        // The 1 pushed first and the value that the code leaves are the two cells that EXT 2
        // takes. A case must therefore leave one value on top of that 1, or something else is
        // shown.
        ScriptMachine script(Plain("PUSH 1 1; " + std::string(c.code) + "; EXT 2"));
        EXPECT_EQ(script.machine.run(1), 0);
        EXPECT_EQ(shown, c.shown);
    }
}

TEST(RunScript, MistakesEndTheGameWithAMessage) {
    const struct {
        std::string source;
        const char* message;
    } cases[] = {
        {"entry 1 { int a a = 1 / a }", "RUNTIME ERROR: Divide by 0"},
        {"entry 1 { float a print(1 / a) }", "RUNTIME ERROR: Divide by 0"},
        {"entry 1 { int a a = 1 % a }", "RUNTIME ERROR: Modulo by 0"},
        {"function f() { int many[100] f() } entry 1 { f() }", "RUNTIME ERROR: stack overflow"},
        {"entry 1 { int list[3] int i = 1000 list[i] = 1 }", "RUNTIME ERROR: entry 1: variable outside the stack"},
        {"entry 1 { int list[3] int i = -9 i = list[i] }", "RUNTIME ERROR: entry 1: variable outside the stack"},
        {Plain("PUSH 2 1.0; PUSH 2 2.0; MOD"), "RUNTIME ERROR: main: operand is not integer"},
        {Plain("PUSH 3 \"a\"; PUSH 1 1; ADD"), "RUNTIME ERROR at _ADD: main: operand is not number"},
        {Plain("PUSH 1 1; PUSH 3 \"a\"; MUL"), "RUNTIME ERROR _MUL: main: operand is not number"},
        {Plain("PUSH 3 \"a\"; NOT"), "RUNTIME ERROR: main: 整数でないオペランド"},
        {Plain("PUSH 1 5; PUSH 1 5; STORE"), "RUNTIME ERROR: main: operand is not reference"},
        {Plain("again: POP; JMP again"), "RUNTIME ERROR: stack underflow"},
        {Plain("again: PUSH 1 1; JMP again"), "RUNTIME ERROR: stack overflow"},
        {Plain("EXT 0"), "RUNTIME ERROR: stack underflow"},
    };
    for (const auto& c : cases) {
        ScriptMachine script(c.source);
        // The error ends only the child that EXPECT_EXIT starts, so the loop goes on with the next
        // case. The message is a pattern to be found in what the child writes to stderr.
        EXPECT_EXIT(script.machine.run(1), testing::ExitedWithCode(255), c.message) << c.source;
    }
    ScriptMachine script("function f() { f() } entry 1 { f() }");
    // Room for 512 calls and 2000 values. The function has no variables, so the calls run out
    // before the values do, and that ends with 254 instead of 255. The empty pattern accepts any
    // output.
    static RS_CALLDATA calls[512];
    static RS_STACKDATA values[2000];
    script.machine.load(script.program, values, calls);
    EXPECT_EXIT(script.machine.run(1), testing::ExitedWithCode(254), "");
}

// A run gives 1 when the script waits, 0 when it has ended and -1 when there is no such entry.
TEST(RunScript, GoesOnWhereItWaits) {
    ScriptMachine script("function pause(int n) { SHOW(n) wait\nSHOW(-n) } entry 5 { pause(1) pause(2) }");
    CRunScript& machine = script.machine;
    // Entry -1 starts the program without naming a number; the only entry here is 5.
    EXPECT_EQ(machine.run(-1), 1);
    EXPECT_EQ(machine.check_program(5), 1);
    EXPECT_EQ(machine.check_program(6), 0);
    EXPECT_EQ(machine.run(6), -1);  // there is none: the waiting one stays as it is
    EXPECT_EQ(shown, "1,");
    machine.resume();
    // One resume finishes pause(1), returns to the entry and goes on into pause(2) up to its wait.
    EXPECT_EQ(shown, "1,-1,2,");
    EXPECT_EQ(machine.finished, 0);
    machine.resume();
    EXPECT_EQ(machine.finished, 1);
    // Nothing is left to run, so this must not show anything again.
    machine.resume();
    EXPECT_EQ(shown, "1,-1,2,-2,");

    EXPECT_EQ(machine.run(5), 1);
    // Loading again forgets the place where the script waited, so the resume behind it shows
    // nothing and -1 is missing from the end.
    machine.reload(script.program);
    machine.resume();
    EXPECT_EQ(shown, "1,-1,2,-2,1,");

    static constinit CRunScript other;
    // No program has been loaded, and the machine must say so instead of reading one.
    EXPECT_EQ(other.run(5), -1);
    BufferAllClear();
    // This form of load takes its room from WorkBuffer, and the 448 below pins down how much.
    other.load(script.program, WorkBuffer);
    EXPECT_EQ(other.run(5), 1);
    EXPECT_EQ(WorkBuffer.Used(), 448);
}

// Skipping runs everything once, without the game, up to the mark.
TEST(RunScript, SkipsToTheMark) {
    ScriptMachine script(R"(
        function add(int a, int b) -> int {
            if a == 0 { return b }
            return a + b
        }
        entry 1 {
            int sum = 1
            wait
            while sum < 100 {
                SHOW(sum)
                sum = add(sum, SAME(20))
                wait 10
                if sum == 1 { return }
            }
            skipend
            SHOW(sum)
            wait
            SHOW(7)
        })");
    CRunScript& machine = script.machine;
    EXPECT_EQ(machine.run(1), 1);
    // The skip starts at the first wait and passes the one in the loop without stopping. Neither
    // SHOW(sum) nor SAME reaches the game, and the return inside the loop doesn't end the script.
    // It halts at skipend, with sum still 1 for the next resume to show.
    machine.skip();
    EXPECT_EQ(shown, "");
    EXPECT_EQ(machine.finished, 0);
    machine.resume();
    EXPECT_EQ(shown, "1,");
    machine.resume();
    EXPECT_EQ(shown, "1,7,");
    EXPECT_EQ(machine.finished, 1);
}

TEST(RunScript, ReportsCallsThatTheGameRefuses) {
    testing::internal::CaptureStdout();
    ScriptMachine script(
        "game { 0 NONE() 99 FAR() } entry 1 { NONE() FAR() int a = SAME(1) a = REFUSE(a) SHOW(a) "
        "print(a, 0.5, \"c\") }");
    // Calls that are unknown or refused are only reported: the script runs to its end and gives 0.
    // The refused call hands back 0, which SHOW and print then see. As print adds neither spaces
    // nor a line break, its 0, 0.500000 and c run straight into the next message.
    EXPECT_EQ(script.machine.run(1), 0);
    EXPECT_EQ(script.machine.run(2), -1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "not found ext 0\nnot found ext 99\nillegal function call ext 6\nREFUSE(1, &variable) for REFUSE(value)\n"
              "00.500000cnot found program 2\n");
    EXPECT_EQ(shown, "0,");
}

// Whoever asks for an argument that the script left out, or gives it a result, touches nothing else.
TEST(RunScript, ArgumentsHaveBounds) {
    // The arguments are the first three cells. The fourth lies directly behind them and is the
    // variable that the third refers to, so a write past the end would show up there.
    alignas(kUnitSize) static RS_STACKDATA cells[4];
    const uint32_t variable = BusAddress(&cells[3]);
    cells[0] = {RS_INT, 7};
    cells[1] = {RS_FLOAT, std::bit_cast<uint32_t>(-2.7f)};
    cells[2] = {RS_REFERENCE, variable};
    const CScriptArgs args{std::span(cells).first(3)};

    EXPECT_EQ(args.Int(0, 1), 7);
    // Towards zero, so -2.7 gives -2 and not -3.
    EXPECT_EQ(args.Int(1, 1), -2);
    EXPECT_EQ(args.Float(0, 1), 7.0f);
    // Index 2 exists but is a reference, not a number or a text, so it gives the default just like
    // an index outside.
    for (const int i : {-1, 2, 3, 1000}) {
        EXPECT_EQ(args.Int(i, 1), 1) << i;
        EXPECT_EQ(args.Float(i, 1), 1.0f) << i;
        EXPECT_STREQ(args.Text(i, "none"), "none") << i;
    }
    // The third argument is a reference and counts as 0; the last component is 1.
    EXPECT_EQ(args.Xyz(0), (Vector{7, -2.7f, 0, 1}));

    // Neither call may write: 3 is behind the arguments, even though a cell lies there, and 0 is a
    // plain value instead of a reference.
    args.Return(3, 5);
    args.Return(0, 5);
    EXPECT_EQ(cells[3].value, 0u);
    EXPECT_EQ(cells[0].value, 7u);
    // Only x finds a reference to go to. Arguments 3 and 4 don't exist, so y and z are dropped.
    // The cell takes the bits of 8.0 and keeps its type.
    args.Return(2, Vector{8, 9, 10, 1});
    EXPECT_EQ(GetStackInt(&cells[3]), std::bit_cast<int>(8.0f));  // the variable stays an int
    SetVariable(args.Variable(2), 6);
    EXPECT_EQ(GetStackInt(&cells[3]), 6);
    EXPECT_EQ(args.Variable(0), nullptr);
}

// The game's tables come from the lists in demo/.
TEST(RunScript, FunctionsOfTheGameAreFoundByNumber) {
    // The index is the number by which a script calls the function. Numbers without a function
    // keep an empty entry, such as 1002.
    const std::span events = EventExtFuncs();
    EXPECT_STREQ(events[64].declaration, "GET_CHARA_POS(&float x, &float y, &float z)");
    EXPECT_STREQ(events[1096].declaration, "SET_ACTIVE_ITEM_ICON()");
    EXPECT_EQ(events[1002].declaration, nullptr);
    EXPECT_STREQ(MonsterExtFuncs()[13].declaration, "CHK_ROTATION() -> int");
}

// Whatever stands in a program, it ends, well or in a runtime error.
TEST(RunScript, DamagedProgramsTouchNothingElse) {
    ScriptMachine script(R"(
        function sum(int number, &int total) { total += number }
        entry 1 {
            int numbers[5]
            int i
            int total
            while i < 5 { numbers[i] = i * 2 + SAME(1) sum(numbers[i], &total) i += 1 wait }
            SHOW(total, sin(1.5), SAME_FLOAT(0.5))
            text name = "a name"
            SHOW_TEXT(name)
            DOUBLE(&total)
            print(name, total)
        })");
    // Damage is done in the program's own memory, so each round first puts this copy back.
    const std::vector<std::byte> whole(script.program.begin(), script.program.end());
    const int size = static_cast<int>(whole.size());
    int reported = 0, unharmed = 0;
    // Each word in turn gets another bit, and then leads to a place near the program.
    for (int round = 0; round < size / 4 * 2; round++) {
        std::ranges::copy(whole, script.program.begin());
        std::byte* const place = &script.program[static_cast<size_t>(round / 2 * 4)];
        int word;
        std::memcpy(&word, place, sizeof word);
        word = round % 2 == 0 ? word ^ static_cast<int>(1u << RandomBelow(32)) : RandomBelow(3 * size) - size;
        std::memcpy(place, &word, sizeof word);
        // A child for each round, so a crash or a runtime error ends only that child. The random
        // numbers are drawn before the fork, in the parent; drawn in the child, they would not
        // move on from round to round.
        const pid_t child = fork();
        if (child == 0) {
            std::freopen("/dev/null", "w", stdout);
            script.machine.reload(script.program);
            for (int entry : {1, -1}) {
                script.machine.run(entry);
                // The undamaged script waits five times, so ten resumes see it through, and a
                // damaged one that waits for ever is simply left.
                for (int frame = 0; frame < 10; frame++) script.machine.resume();
            }
            // Leaves at once, without running the exit handlers or writing the buffers that the
            // child has from the test program.
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        // The two exit codes of runtime errors. A child ended by a signal has neither these nor
        // status 0 and fails the test.
        const bool isReported = WIFEXITED(status) && (WEXITSTATUS(status) == 255 || WEXITSTATUS(status) == 254);
        ASSERT_TRUE(isReported || status == 0) << "round " << round << ", status " << status;
        reported += isReported;
        unharmed += status == 0;
    }
    // Both outcomes must be common. If nearly all programs failed, or hardly any, the damage would
    // be testing very little.
    EXPECT_GT(reported, 50);
    EXPECT_GT(unharmed, 50);
}
