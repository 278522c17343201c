#include <benchmark/benchmark.h>

#include "field_share.h"
#include "support/dungeon_run.h"

namespace {

// A floor as it is played: the hero runs about in its largest room.
void Dungeon(benchmark::State& state) {
    static DungeonRun run;
    const MAP_ROOM& room =
        *std::ranges::max_element(NowDngMap->layout.rooms, {}, [](const MAP_ROOM& each) { return each.w * each.h; });
    CharaMain.SetPosition(CellCentre(room.x + 1, room.y + 1));
    run.Frames(60);
    int frame = 0;
    const FieldShare share;
    for (auto _ : state) {
        const float angle = static_cast<float>(frame++) * 0.02f;
        const Vector& hero = CharaMain.GetPosition();
        run.StepTo({hero.x + 100 * std::sin(angle), 0, hero.z + 100 * std::cos(angle), 1});
    }
    share.Report(state);
}
BENCHMARK(Dungeon)->Iterations(120)->Repetitions(20)->ReportAggregatesOnly(false);

void FloorLayoutOfCode(benchmark::State& state) {
    int code = 0;
    for (auto _ : state) {
        CRandom random(0);
        benchmark::DoNotOptimize(GenerateFloorOfCode(code++ % kMapCodes, 7, random));
    }
}
BENCHMARK(FloorLayoutOfCode)->Unit(benchmark::kMicrosecond);

}  // namespace
