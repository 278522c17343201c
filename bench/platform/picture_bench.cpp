/*
 * Measures the output side: reading a finished picture out of graphics memory, and enlarging one
 * to the size of a window. The two benchmarks are independent, and each prepares its data before
 * its clock starts.
 */
#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "field_share.h"
#include "platform/display.h"
#include "platform/enlarger.h"
#include "platform/gs_memory.h"

// What each field costs beside the game: taking the shown buffer and making a whole picture of it.
static void Picture(benchmark::State& state) {
    static sceGsDBuff buffers;
    sceGsSetDefDBuff(&buffers, kPSMCT32, kFieldWidth, kFieldHeight, kDepthGreaterEqual, kPSMZ24, 0);
    // The generator keeps its default seed, so the noise is the same in each run.
    std::minstd_rand random;
    for (uint8_t& byte : gsMemory) byte = static_cast<uint8_t>(random());
    int index = 0;
    const FieldShare share;
    for (auto _ : state) {
        sceGsSetHalfOffset(&buffers.draw[index], 2048, 2048, index);
        sceGsSwapDBuff(&buffers, index);
        benchmark::DoNotOptimize(ShownPicture().data());
        // Switches between buffers 0 and 1, and with them the half-line offset, as successive
        // fields do.
        index ^= 1;
    }
    share.Report(state);
}
BENCHMARK(Picture);

// A picture in the size of a window.
static void Enlarge(benchmark::State& state) {
    const int height = static_cast<int>(state.range(0));
    // Multiplied before it is divided, so the fraction is lost just once: 896 gives 1194, 1080
    // gives 1440 and 2160 gives 2880.
    const int width = height * 4 / 3;
    const std::vector<uint32_t> picture(kFieldWidth * kPictureHeight, 0x123456);
    std::vector<uint32_t> window(static_cast<size_t>(width) * height);
    CEnlarger enlarger;
    const FieldShare share;
    for (auto _ : state) {
        enlarger.Draw(picture, window.data(), width, height, width);
        // Makes the compiler treat the window's pixels as read, so that it can't drop the writes.
        benchmark::ClobberMemory();
    }
    share.Report(state);
}
BENCHMARK(Enlarge)->Arg(896)->Arg(1080)->Arg(2160);
