/*
 * Starts music, ambient sound and the effects from the demo disc, then per iteration moves every
 * effect, steps the sound code and mixes one block of samples.
 */
#include <benchmark/benchmark.h>

#include "build_paths.h"
#include "core/archive.h"
#include "core/dataset.h"
#include "field_share.h"
#include "graphics/memory_layout.h"
#include "platform/disc.h"
#include "platform/sound_mixer.h"
#include "platform/stop.h"
#include "sound/ambient.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"

// The town's tune and wind, and 24 effects that move: six kinds of water and fire at four places each.
static void Sound(benchmark::State& state) {
    constexpr int kLoops[] = {52, 53, 54, 61, 65, 74};
    constexpr int kPlaces = 4;
    constexpr int kFrames = 801;
    if (!OpenDisc(BUILD_DIR "/disc")) Stop("no demo disc\n");
    InitCDFile();
    BufferAllClear();
    SndInit();
    SndInitialize();
    LoadSndTxt();
    SndBgmLoad(0);
    SndBgmPlay(0);
    SndSoundLoad(0);
    SndAmbientPlay(0);
    for (const int id : kLoops) {
        for (int place = 0; place < kPlaces; place++) SndSePlay(id, 60, place);
    }
    // Two floats for each of the 801 sample frames.
    float samples[2 * kFrames];
    int field = 0;
    const FieldShare share;
    for (auto _ : state) {
        for (const int id : kLoops) {
            for (int place = 0; place < kPlaces; place++) {
                // Volume climbs from 0 to 0.99 and starts over: field 75 at place 3 gives 105 %
                // 100, so 0.05.
                SndSetSeVolf(id, static_cast<float>((field + 10 * place) % 100) / 100, place);
                // Runs from -1 to 0.99: field 150 at place 3 gives 225 % 200, so -0.75.
                SndSetSePanf(id, static_cast<float>((field + 25 * place) % 200) / 100 - 1, place);
            }
        }
        SndStep();
        RenderSound(samples);
        // Keeps the compiler from dropping samples that nobody reads.
        benchmark::DoNotOptimize(samples);
        field++;
    }
    share.Report(state);
}
BENCHMARK(Sound);
