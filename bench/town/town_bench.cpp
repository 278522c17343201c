#include <benchmark/benchmark.h>

#include <algorithm>
#include <utility>

#include "field_share.h"
#include "support/town_visit.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_mode.h"
#include "town/town_world.h"

// A town as it is planned, with its people out, from where most of its houses are seen.
static void StandIn(int town, float hour) {
    static int where = -1;
    if (std::exchange(where, town) != town) TownVisit(kMapNone, town);
    EdSetClock(hour);
    TownWorld.MainChara.SetPosition(town == 0 ? Vector{1150, 0, 1250, 1} : Vector{550, 0, 200, 1});
    TownWorld.MainChara.SetRotation(0, town == 0 ? 3.14f : 1.57f, 0);
    TownVisit::Frames(60, {.buttons = kPadCircle});  // the camera swings behind him
    TownVisit::Frames(180);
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

// A frame, step and picture, at noon and in the evening.
static void Town(benchmark::State& state) {
    StandIn(static_cast<int>(state.range(0)), static_cast<float>(state.range(1)));
    Measure(state, [] { TownVisit::Frame(); });
}
BENCHMARK(Town)->ArgsProduct({{0, 3}, {12, 19}})->Iterations(600);

// The longest frame of a walk: an event ends, and everybody who is out is loaded again. Above 1 it would be seen.
static void TownEventEnds(benchmark::State& state) {
    StandIn(0, 12);
    Measure(state, [] {
        TownWorld.EdVillagerBuffer.Clear();
        EdSelectVillager(TownMode.NowTime, *TownWorld.EditMapInfo);
        EdInitVilager();
        EdInitVilagerPosition(*TownWorld.pEditGround);
        TownVisit::Frame();
    });
}
BENCHMARK(TownEventEnds);
