/*
 * Measures frames full of monsters, with their stepping and drawing but without a step of the
 * hero. A dungeon run supplies the surroundings; its own monsters are removed and a fixed mix is
 * put in their place. That is repeated at each call, so all repetitions start from the same kinds
 * and places.
 */
#include <benchmark/benchmark.h>

#include "field_share.h"
#include "graphics/texture_blocks.h"
#include "monster/monster_frame.h"
#include "monster/monster_unit.h"
#include "support/dungeon_run.h"

namespace {

// Sixteen of them around the hero, all awake, as on a dungeon's last floor: their scripts, steps, collisions and
// drawing.
void Monsters(benchmark::State& state) {
    // One row for each kind: the loop below needs at least kMonsterKinds entries.
    static constexpr int kRows[] = {0, 1, 2, 3, 4, 5, 6, 7, 9};
    static DungeonRun run;
    run.Frames(30);
    ClearMonsters();
    // Emptied after the monsters are gone and before the models are loaded anew, so that
    // repetitions don't fill it up.
    MonstorModelBuffer.Clear();
    for (int kind = 0; kind < kMonsterKinds; kind++) {
        SetupBaseModel(kind, kRows[kind], DungeonBlock::kMonsterShots, MonstorModelBuffer);
    }
    const Vector hero = CharaMain.GetPosition();
    for (int i = 0; i < kMonsters; i++) {
        const auto column = static_cast<float>(i % 4), row = static_cast<float>(i / 4);
        // Four columns at -45, -15, 15 and 45 beside the hero, and rows from 50 to 140 along z.
        SetupViewMonstor(i % kMonsterKinds, {hero.x - 45 + 30 * column, hero.y, hero.z + 50 + 30 * row, 1}, -1);
    }
    UserStatus->floor = GetDungeonRow(0).floors - 1;
    const auto frame = [] {
        MGBeginFrame();
        SetEnv(GetVif1Packet());
        sceVif1PkCall(GetVif1Packet(), Vu_prog0f, 0);
        StepMonsters();
        DrawMonsters();
        MGEndFrame();
    };
    // These frames let the monsters get going before the clock starts.
    for (int i = 0; i < 20; i++) frame();
    const FieldShare share;
    for (auto _ : state) frame();
    share.Report(state);
}
BENCHMARK(Monsters)->Iterations(60)->Repetitions(20)->ReportAggregatesOnly(false);

}  // namespace
