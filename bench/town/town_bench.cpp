#include <benchmark/benchmark.h>

#include <algorithm>

#include "build_paths.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "field_share.h"
#include "game/mode_machine_local.h"
#include "party/journey.h"
#include "platform/disc.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_debug.h"
#include "town/town_mode.h"
#include "town/town_world.h"

static void Frame() {
    GamePad.UpDate();
    MGBeginFrame();
    EditLoop();
    MGEndFrame();
}

// The demo town at noon, with everything built and its people out: seen from the hill that overlooks it, or from the
// street.
static void StandInTown(bool onStreet) {
    [[maybe_unused]] static const bool made = [] {
        OpenDisc(BUILD_DIR "/disc");
        StartGame();
        EdDebugEventEnable = 0;
        ArriveAt(0, kMapNone);  // from the development menu: the town starts whole
        EditInit();
        EdSetClock(12);
        return true;
    }();
    TownWorld.MainChara.SetPosition(onStreet ? Vector{650, 0, 950, 1} : Vector{700, 0, 1640, 1});
    TownWorld.MainChara.SetRotation(0, 3.14f, 0);
    for (int i = 0; i < 240; i++) Frame();
}

// The fastest of all counts.
template <typename Work>
static void Measure(benchmark::State& state, Work&& work) {
    double fastest = 1;
    for (auto _ : state) {
        const double start = ProcessorSeconds();
        work();
        fastest = std::min(fastest, ProcessorSeconds() - start);
    }
    state.counters["field_share"] = fastest / kFieldSeconds;
}

// A frame, step and picture: from the hill (0) and from the street (1).
static void Town(benchmark::State& state) {
    StandInTown(state.range(0) != 0);
    Measure(state, Frame);
}
BENCHMARK(Town)->Arg(0)->Arg(1);

// The longest frame of a walk: an event ends, and everybody who is out is loaded again. Above 1 it would be seen.
static void TownEventEnds(benchmark::State& state) {
    StandInTown(true);
    Measure(state, [] {
        TownWorld.EdVillagerBuffer.Clear();
        EdSelectVillager(TownMode.NowTime, *TownWorld.EditMapInfo);
        EdInitVilager();
        EdInitVilagerPosition(*TownWorld.pEditGround);
        Frame();
    });
}
BENCHMARK(TownEventEnds);
