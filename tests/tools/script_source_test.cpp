/*
 * Compiles scripts from text and checks what they do when run, or which message a faulty one
 * gives. ScriptMachine takes a source and offers the machine: run(1) starts entry 1, and resume
 * goes on after a wait until finished is set. What a script passes to SHOW gathers in shown, with
 * spaces within a call and a comma after it. The README's examples and the faulty scripts only go
 * through ConvertScript, from files in a temporary folder that is removed at the end.
 */
#include "disc/script_source.h"

#include <gtest/gtest.h>

#include <fstream>

#include "build_paths.h"
#include "support/script_machine.h"
#include "support/source_file.h"
#include "support/test_disc.h"

TEST(ScriptSource, ProgramsDoWhatTheySay) {
    // Some results differ from what C would give or are easy to misread. "&" binds tighter than
    // "==", so 6 & 3 == 2 is 1. An int division stays one even when it goes into a float: 7 / 2
    // gives 3, then (3 + 0.25) * 2 = 6.5. A variable declared in a loop starts at 0 in each round.
    // A plain definition replaces a default one, whichever comes first, and functions may be
    // called before they are defined.
    const struct {
        // Arguments marked "?" may be left out: FAR(1, &a) skips y, and the "&" makes a the value
        // for near. Two texts side by side become two lines of one text.
        const char *source, *shown;
    } cases[] = {
        {"entry 1 { SHOW(1 + 2 * 3 - 8 / 2, 7 % 4, -(1 + 1), (1 + 2) * 3, 0x10) }", "3 3 -2 9 16,"},
        {"entry 1 { SHOW(6 & 3 == 2, 1 | 4, 1 < 2, 2 <= 1, !0, !5) }", "1 5 1 0 1 0,"},
        {"entry 1 { SHOW(3 && 2, 0 && SAME(1), 0 || 7, 1 || SAME(1), 1 && 0 || 1) }", "1 0 1 1 1,"},
        {"entry 1 { SHOW(1 + 0.5, 7 / 2.0, int(2.9), float(3) / 2, int(-2.9), cos(0), 1 > 0.5) }",
         "1.5 3.5 2 1.5 -2 1 1,"},
        {"entry 1 { float f = 3 int i = 7 f = i / 2 SHOW(f) f += 0.25 f *= 2 SHOW(f) i -= 2 SHOW(i) }", "3,6.5,5,"},
        {"const n = 1 entry 1 { int list[3] int n = 2 list[n - 1] += 4 list[n - 1] *= n SHOW(list[1], list[2]) }",
         "8 0,"},
        {"const Five = 5 const Low = -2.5 entry Five { SHOW(Five) } entry 1 { SHOW(-Five, Low) }", "-5 -2.5,"},
        {"default const A = 1 default const B = 2 const B = 3 function f() -> int { return 5 }"
         "default function f() -> int { return A } default entry 1 { SHOW(0) } entry 1 { SHOW(A, B, f()) }",
         "1 3 5,"},
        {"entry 1 { int i while 1 { i += 1 if i == 2 { continue } if i > 4 { break } SHOW(i) } }", "1,3,4,"},
        {"entry 1 { int i while i < 3 { int seen seen += 1 i += 1 SHOW(seen) } }", "1,1,1,"},
        {"function size(int n) -> int { if n < 5 { return 1 } else if n < 9 { return 2 } else { return 3 } }"
         "entry 1 { SHOW(size(4), size(8), size(9)) }",
         "1 2 3,"},
        {"entry 1 { SHOW(power(2.0, 5)) }"
         "function power(float x, int n) -> float { if n == 0 { return 1 } return x * power(x, n - 1) }",
         "32,"},
        {"function sort(&int list, int n) { int i int j while i < n { j = i + 1 while j < n {"
         "  if list[j] < list[i] { int kept = list[i] list[i] = list[j] list[j] = kept } j += 1 } i += 1 } }"
         "entry 1 { int a[4] a[0] = 3 a[1] = 1 a[2] = 4 a[3] = 2 sort(&a, 4) SHOW(a[0], a[1], a[2], a[3]) }",
         "1 2 3 4,"},
        {"function middle(float a, float b, &float m) { m = (a + b) / 2 }"
         "entry 1 { float x, y[2] middle(1, 2, &x) SHOW(x) middle(x, 2, &y[1]) SHOW(y[0], y[1]) }",
         "1.5,0 1.75,"},
        {"entry 1 { text name = \"a \\\"b\\\"\" SHOW_TEXT(name) name = \"c\" \"d\" SHOW_TEXT(name) }", "a \"b\",c\nd,"},
        {"game { 1 FAR(x, y?, &int near?, &int more...) } entry 1 { int a = 3 FAR(1, &a) FAR(1, 2, &a, &a) }",
         "1 -> 3,1 2 -> 3 -> 3,"},
        {"entry 1 { int two = 2 DOUBLE(&two) SHOW(two, SAME(3) + SAME(two) * 2, SAME_FLOAT(0.5) * 2) }", "4 11 1,"},
        {"entry 1 { int i wait 2 wait until SAME(i) == 0 SHOW(i) # nothing more }\n }", "0,"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.source);
        ScriptMachine script(c.source);
        // The state is what run returned and doesn't change in the loop: at 0 nothing is resumed,
        // otherwise finished alone ends it.
        for (int state = script.machine.run(1); state != 0 && !script.machine.finished;) script.machine.resume();
        // Compared as a whole, so nothing from an earlier case may be left in shown.
        EXPECT_EQ(shown, c.shown);
    }
}

// Who skips an event comes to no mark that isn't on his way: not to what others get, and not to an end of theirs.
TEST(ScriptSource, WhoSkipsTakesNoOthersBranch) {
    // Where the mark is in a branch that isn't taken, the script goes on as usual and shows 2. In
    // the second case the branch is taken, and the skip ends at its mark. The fifth expects
    // nothing: the branch with the wait returns, so neither its own SHOW nor the one behind the
    // other mark may appear.
    const struct {
        const char *source, *shown;
    } cases[] = {
        {"entry 1 { wait\n if SAME(0) { skipend SHOW(1) return } SHOW(2) }", "2,"},
        {"entry 1 { wait\n if SAME(1) { wait\n skipend SHOW(1) return } SHOW(2) }", "1,"},
        {"entry 1 { wait\n if SAME(0) { meet() } SHOW(2) } function meet() { wait\n skipend SHOW(1) }", "2,"},
        {"entry 1 { if 1 { wait } else { skipend SHOW(1) } SHOW(2) }", "2,"},
        {"entry 1 { if 1 { wait\n SHOW(1) return }\n wait\n skipend SHOW(2) }", ""},
        {"entry 1 { if asks() { skipend SHOW(1) } SHOW(2) } function asks() -> int { int a = SAME(0) wait\n return a }",
         "2,"},
        {"entry 1 { wait\n while SAME(0) { skipend SHOW(1) } SHOW(2) }", "2,"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.source);
        ScriptMachine script(c.source);
        // The script has to stand at a wait before it can be skipped.
        ASSERT_EQ(script.machine.run(1), 1);
        script.machine.skip();
        // The limit of nine keeps a script that never ends from hanging the test; finished is then
        // checked on its own.
        for (int i = 0; i < 9 && !script.machine.finished; i++) script.machine.resume();
        EXPECT_TRUE(script.machine.finished);
        EXPECT_EQ(shown, c.shown);
    }
}

// The examples of the README, with the functions that the game has.
TEST(ScriptSource, ExamplesOfTheReadmeCompile) {
    const std::filesystem::path demo = std::filesystem::path(PICTURE_DIR) / "../../demo";
    const std::string readme = ReadTextSource(demo / "README.md");
    const std::filesystem::path folder = MakeTemporaryFolder();
    // An include is looked for in the script's folder and those above, so the functions have to
    // lie beside the example.
    std::filesystem::copy(demo / "event.functions", folder);
    std::filesystem::copy(demo / "monster.functions", folder);
    int examples = 0;
    static constexpr std::string_view kStart = "```script\n";
    for (size_t start = readme.find(kStart); start != readme.npos; start = readme.find(kStart, start + 1), examples++) {
        // Searching from start + 1 passes over the opening fence, as only two of its backticks are
        // left there.
        const size_t end = readme.find("```", start + 1);
        // The stream is a temporary and closes at the end of the statement, so the text is on disk
        // before it is converted.
        std::ofstream(folder / "example.script") << readme.substr(start + kStart.size(), end - start - kStart.size());
        EXPECT_NO_THROW(ConvertScript(folder / "example.script"));
    }
    // Also fails if the fences change and the loop finds nothing. Another example in the README
    // needs a higher number here.
    EXPECT_EQ(examples, 2);
    std::filesystem::remove_all(folder);
}

TEST(ScriptSource, WaitsSoManyFrames) {
    ScriptMachine script("entry 1 { wait 3 wait\nint i wait until i == 0 }");
    int frames = 0;
    for (script.machine.run(1); !script.machine.finished; frames++) script.machine.resume();
    // Three frames for wait 3 and one for the plain wait. The last wait takes none, because i
    // starts at 0 and its condition holds at once.
    EXPECT_EQ(frames, 4);
}

TEST(ScriptSource, MistakesAreReportedWithTheirLine) {
    const std::filesystem::path folder = MakeTemporaryFolder();
    std::filesystem::create_directory(folder / "town");
    // Lies one folder above the script, so each case also relies on the search going upwards. OPEN
    // has a last argument that may be missing, WHERE gives back a float, and LIST takes any
    // number.
    std::ofstream(folder / "all.functions")
        << "game {\n1 OPEN(int window, text name, more?)\n2 WHERE(&float x)\n3 LIST(all...)}";
    std::ofstream(folder / "bad.functions") << "\nconst A = b";
    const struct {
        const char *text, *message;
    } cases[] = {
        {"entry 1 {\n a = 1 }", "event.script:2: there is no variable or function a"},
        {"entry 1 {\n OPEN(1) }", "event.script:2: OPEN needs another argument: name"},
        {"entry 1 {\n OPEN(1, \"a\", 2, 3) }", "event.script:2: OPEN takes no more arguments"},
        {"entry 1 {\n OPEN(1, 2) }", "event.script:2: a text is expected here, not an int"},
        {"entry 1 {\n OPEN(1.5, \"\") }", "event.script:2: an int is expected here, not a float: int(...) cuts it off"},
        {"entry 1 {\n int x WHERE(&x) }", "event.script:2: x must be a float"},
        {"entry 1 {\n float x WHERE(x) }",
         "event.script:2: x is a result: a variable with \"&\" before it is expected here"},
        {"entry 1 {\n int x = LIST(1) }", "event.script:2: LIST gives no value"},
        {"entry 1 {\n if 0.5 { } }", "event.script:2: a condition is a comparison or an int, not a float"},
        {"entry 1 {\n int x = 1.5 & 1 }", "event.script:2: \"&\" takes ints, not a float"},
        {"entry 1 {\n LIST(1\n int x }", "event.script:2: \",\" is expected here"},
        {"entry 1 {\n int x int x }", "event.script:2: x is there already"},
        {"\nfunction f(a) { }", "event.script:2: a must be an int, a float, a text or a message"},
        {"entry 1 {\n break }", "event.script:2: there is no loop around this"},
        {"entry 1 {\n int x[200] }", "event.script:2: an array has 1 to 127 elements"},
        {"entry 1 {\n", "event.script:1: the \"}\" of entry 1 is missing"},
        {"entry 1 { } entry 1 { }", "event.script:1: entry 1 is there already"},
        {"\nx = 1", "event.script:2: const, game, function or entry is expected here, not \"x\""},
        {"\n\"abc", "event.script:2: the text has no closing quote"},
        {"\n12x", "event.script:2: \"12x\" isn't a number"},
        {"\nentry 1 ~", "event.script:2: \"~\" can't be used here"},
        {"include \"none\"", "event.script:1: there is no none here or in a folder above"},
        {"include \"bad.functions\"", "bad.functions:2: a number is expected here, not \"b\""},
        {"entry 1 { code {\n JMP there } }", "event.script:2: there is no label there"},
    };
    for (const auto& c : cases) {
        // The include ends with a space and not a line break, so the lines of a case keep their
        // numbers.
        std::ofstream(folder / "town/event.script") << "include \"all.functions\" " << c.text;
        const std::string mistake = MistakeIn([&] { ConvertScript(folder / "town/event.script"); });
        EXPECT_TRUE(mistake.ends_with(c.message)) << mistake;
    }
    std::filesystem::remove_all(folder);
}
