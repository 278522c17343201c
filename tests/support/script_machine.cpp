#include "support/script_machine.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "disc/script_source.h"
#include "support/test_disc.h"

std::string shown;

static int Show(RS_STACKDATA* args, int argc) {
    std::ostringstream text;
    for (const RS_STACKDATA& arg : std::span(args, static_cast<size_t>(argc))) {
        if (&arg != args) text << ' ';
        if (arg.type == RS_INT) text << GetStackInt(&arg);
        if (arg.type == RS_FLOAT) text << GetStackFloat(&arg);
        if (arg.type == RS_STRING) text << GetStackString(&arg);
        if (arg.type == RS_REFERENCE) text << "-> " << GetStackInt(GetStackVariable(&arg));
    }
    shown += text.str() + ",";
    return 1;
}

static int Refuse(RS_STACKDATA*, int) { return 0; }

static int Same(RS_STACKDATA* args, int) {
    if (args[0].type == RS_FLOAT) {
        SetStack(args + 1, GetStackFloat(args));
    } else {
        SetStack(args + 1, GetStackInt(args));
    }
    return 1;
}

static int Double(RS_STACKDATA* args, int) {
    const RS_STACKDATA* variable = GetStackVariable(args);
    if (!variable) return 0;
    SetStack(args, 2 * GetStackInt(variable));
    return 1;
}

ScriptMachine::ScriptMachine(const std::string& source) {
    static constexpr EXT_FUNC kExtensions[] = {nullptr, Show, Show, Same, Same, Double, Refuse};

    const std::filesystem::path folder = MakeTemporaryFolder();
    std::ofstream(folder / "test.script")
        << "game { 1 SHOW(values...) 2 SHOW_TEXT(text value) 3 SAME(value) -> int 4 SAME_FLOAT(value) -> float "
           "5 DOUBLE(&int value) 6 REFUSE(value) -> int } "
        << source;
    const ByteVector compiled = ConvertScript(folder / "test.script");
    std::filesystem::remove_all(folder);

    alignas(kUnitSize) static std::byte storage[65536];
    static constinit CDataAlloc2 arena;
    arena.SetStorage(storage, true);
    program = {arena.Alloc(static_cast<int>(compiled.size()) / kUnitSize + 1), compiled.size()};
    std::ranges::copy(compiled, program.begin());
    machine.load(program, arena);
    machine.ext_func(kExtensions);
    shown.clear();
}
