/*
 * Compiles a script given as text, loads it into a machine and binds a few test functions to it.
 * Those functions report through the global string `shown`, which each new machine empties. The
 * source passes through a temporary folder, because the compiler reads a file.
 */
#include "support/script_machine.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "disc/script_source.h"
#include "support/test_disc.h"

std::string shown;

static int Show(const CScriptArgs& args) {
    std::ostringstream text;
    for (int i = 0; i < args.Count(); i++) {
        if (i > 0) text << ' ';
        if (args.IsText(i)) {
            text << args.Text(i);
        } else if (const RS_STACKDATA* variable = args.Variable(i)) {
            // An argument passed by reference shows as an arrow and the variable's present value.
            text << "-> " << GetStackInt(variable);
        } else if (args.Float(i) == static_cast<float>(args.Int(i))) {
            // Whole numbers lose their point: 3.0 shows as 3, while 2.5 stays 2.5.
            text << args.Int(i);
        } else {
            text << args.Float(i);
        }
    }
    shown += text.str() + ",";
    return 1;
}

static int Refuse(const CScriptArgs&) { return 0; }

static int Same(const CScriptArgs& args) {
    args.Return(1, args.Int(0));
    return 1;
}

static int SameFloat(const CScriptArgs& args) {
    args.Return(1, args.Float(0));
    return 1;
}

static int Double(const CScriptArgs& args) {
    const RS_STACKDATA* variable = args.Variable(0);
    if (!variable) return 0;
    // Writes back through argument 0 itself: a variable of 4 becomes 8. Same() and SameFloat()
    // answer in slot 1, behind their argument.
    args.Return(0, 2 * GetStackInt(variable));
    return 1;
}

ScriptMachine::ScriptMachine(const std::string& source) {
    // The numbers must agree with those in the game declaration below, since scripts are compiled
    // against that one.
    static constexpr EXT_FUNC_INFO kExtensions[] = {
        {},
        {Show, 1, "SHOW(values...)"},
        {Show, 2, "SHOW_TEXT(text value)"},
        {Same, 3, "SAME(value)"},
        {SameFloat, 4, "SAME_FLOAT(value)"},
        {Double, 5, "DOUBLE(&int value)"},
        {Refuse, 6, "REFUSE(value)"},
    };

    const std::filesystem::path folder = MakeTemporaryFolder();
    std::ofstream(folder / "test.script")
        << "game { 1 SHOW(values...) 2 SHOW_TEXT(text value) 3 SAME(value) -> int 4 SAME_FLOAT(value) -> float "
           "5 DOUBLE(&int value) 6 REFUSE(value) -> int } "
        << source;
    const ByteVector compiled = ConvertScript(folder / "test.script");
    std::filesystem::remove_all(folder);

    // Static, so the next machine takes over the same bytes: use one at a time.
    alignas(kUnitSize) static std::byte storage[65536];
    static constinit CDataAlloc2 arena;
    arena.SetStorage(storage, true);
    // One unit more than the division gives covers the remainder: with units of 16, 33 bytes get
    // 3.
    program = {arena.Alloc(static_cast<int>(compiled.size()) / kUnitSize + 1), compiled.size()};
    std::ranges::copy(compiled, program.begin());
    machine.load(program, arena);
    machine.ext_func(kExtensions);
    shown.clear();
}
