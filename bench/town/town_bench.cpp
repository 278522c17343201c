#include <benchmark/benchmark.h>

#include <algorithm>

#include "build_paths.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "field_share.h"
#include "game/mode_machine_local.h"
#include "party/journey.h"
#include "platform/disc.h"
#include "town/town_debug.h"
#include "town/town_mode.h"
#include "town/town_world.h"

static void Frame() {
    GamePad.UpDate();
    MGBeginFrame();
    EditLoop();
    MGEndFrame();
}

// A frame of the demo town at noon, step and picture, with everything built and its people out: from the hill that
// overlooks it (0), and from the street (1). The fastest of all frames counts.
static void Town(benchmark::State& state) {
    [[maybe_unused]] static const bool made = [] {
        OpenDisc(BUILD_DIR "/disc");
        StartGame();
        EdDebugEventEnable = 0;
        ArriveAt(0, kMapNone);  // from the development menu: the town starts whole
        EditInit();
        EdSetClock(12);
        return true;
    }();
    const bool fromStreet = state.range(0) != 0;
    TownWorld.MainChara.SetPosition(fromStreet ? Vector{650, 0, 950, 1} : Vector{700, 0, 1640, 1});
    TownWorld.MainChara.SetRotation(0, 3.14f, 0);
    for (int i = 0; i < 240; i++) Frame();
    double fastest = 1;
    for (auto _ : state) {
        const double start = ProcessorSeconds();
        Frame();
        fastest = std::min(fastest, ProcessorSeconds() - start);
    }
    state.counters["field_share"] = fastest / kFieldSeconds;
}
BENCHMARK(Town)->Arg(0)->Arg(1);
