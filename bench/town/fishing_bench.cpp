#include <benchmark/benchmark.h>

#include <algorithm>

#include "field_share.h"
#include "support/pond.h"

// What line, float and fish add to the town's frame: their step, and how much longer a picture takes with them.
static void Fishing(benchmark::State& state) {
    static Pond pond;
    static constexpr int kCast = 200;  // frames until the float lies on the water
    pond.Frame({.buttons = kPadCross});
    pond.Frames(kCast);
    double fastest[] = {1, 1}, step = 1;
    for (auto _ : state) {
        // Nothing moves in a pause, and only that of the angler shows his line.
        TownMode.GameMode = kTownPause;
        for (const int fishing : {0, 1}) {
            TownMode.pausedMode = fishing ? kTownFishing : kTownWalking;
            const double start = ProcessorSeconds();
            pond.Frame();
            fastest[fishing] = std::min(fastest[fishing], ProcessorSeconds() - start);
        }
        TownMode.GameMode = kTownFishing;
        const double start = ProcessorSeconds();
        FishLineStep({216, 40, 270, 1});
        FishingStepFish();
        step = std::min(step, ProcessorSeconds() - start);
    }
    state.counters["field_share"] = (fastest[1] - fastest[0] + step) / kFieldSeconds;
    state.counters["step"] = step / kFieldSeconds;
}
BENCHMARK(Fishing)->Iterations(200);
