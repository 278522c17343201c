/*
 * Writes a small script to disk, converts it, loads it into the work buffer and runs its entry
 * once per iteration, reporting instructions per second from a count made by hand.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "build_paths.h"
#include "disc/script_source.h"
#include "graphics/memory_layout.h"
#include "script/run_script.h"

// Has to match the 10000 that the script compares i with.
static constexpr int kRounds = 10000;
// The loop has 17 instructions, from LOADREF to JT, and each call of triple adds 4.
static constexpr int kInstructionsPerRound = 21;

// while i < 10000 { sum += triple(i) i += 1 }, written out so that the instructions can be counted.
static constexpr char kSource[] = R"(
    function triple(int n) -> int {
        code {
            LOAD n 1
            PUSH 1 3
            MUL
            RET
        }
    }
    entry 1 {
        int i
        int sum
        code {
        again:
            LOADREF sum 1
            LOAD sum 1
            LOAD i 1
            CALL 0 triple
            ADD
            STORE
            POP
            LOADREF i 1
            LOAD i 1
            PUSH 1 1
            ADD
            STORE
            POP
            LOAD i 1
            PUSH 1 10000
            CMP 42
            JT again
        }
    })";

static void Script(benchmark::State& state) {
    const std::filesystem::path source = std::filesystem::path(BUILD_DIR) / "bench.script";
    // The unnamed stream closes at the end of this statement, so the text is complete before
    // ConvertScript reads it.
    std::ofstream(source) << kSource;
    const ByteVector compiled = ConvertScript(source);

    BufferAllClear();
    // Division rounds down, hence the extra unit for a remainder.
    const Bytes program(WorkBuffer.Alloc(static_cast<int>(compiled.size()) / kUnitSize + 1), compiled.size());
    std::ranges::copy(compiled, program.begin());
    CRunScript machine;
    machine.load(program, WorkBuffer);
    for (auto _ : state) machine.run(1);
    state.counters["instructions_per_second"] = benchmark::Counter(
        static_cast<double>(state.iterations()) * kRounds * kInstructionsPerRound, benchmark::Counter::kIsRate);
}
BENCHMARK(Script);
