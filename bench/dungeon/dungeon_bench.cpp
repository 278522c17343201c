/*
 * Measures whole frames of dungeon play and the making of floor layouts. Fight and GreatOne each
 * keep a DungeonRun across the library's calls and replace it when the dungeon's number changes,
 * so the repetitions go on in the same place without new loading. In each frame the hero gets his
 * life back and is sent one step further round a circle, which keeps the fight going.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "battle/monster_record.h"
#include "battle/shot_effect.h"
#include "field_share.h"
#include "support/dungeon_run.h"

namespace {

// A fight: the hero runs round a spring, if the floor has one, with all its monsters around him and jars that burst.
class Fight {
public:
    explicit Fight(int dungeon) : run(dungeon) {
        run.GoTo(kFloor);
        // FindPlace reads the current floor's map, so this comes after GoTo.
        middle = FindPlace();
        UserStatus->maxLife[0] = 9999;  // more than any blow takes
        CharaMain.SetPosition(middle);
        for (int i = 0; i < kMonsters; i++) {
            // Steps of 0.39 spread sixteen monsters over nearly a full turn, 16 * 0.39 = 6.24. An
            // empty slot leaves a gap in the ring.
            const float angle = static_cast<float>(i) * 0.39f;
            if (!MainMonstorUnit.slot[i].IsThere()) continue;
            MainMonstorUnit.slotModel[i][0].SetPosition(middle.x + 70 * std::sin(angle), 0,
                                                        middle.z + 70 * std::cos(angle));
        }
        // Lets the floor run for a while before any frame is timed.
        run.Frames(60);
    }
    void Frame() {
        const float angle = static_cast<float>(frame++) * 0.05f;
        UserStatus->life[0] = UserStatus->maxLife[0];
        // frame was already raised above, so the first jar bursts at 20, in slot 1; the slots then
        // go round, and frame 100 is back at slot 0.
        if (frame % 20 == 0) MasekiEffect[frame / 20 % 5].Set(middle, {0, 1, 0, 1}, -1, -1, 0, nullptr, -1);
        // The hero's circle of 50 lies inside the monsters' 70. At 0.05 a frame he needs about 126
        // frames for a turn.
        run.StepTo({middle.x + 50 * std::sin(angle), 0, middle.z + 50 * std::cos(angle), 1});
    }

private:
    static constexpr int kFloor = 13;  // a random one everywhere

    // A spring, or the middle of the largest room.
    static Vector FindPlace() {
        for (int cell = 0; cell < kFloorCells; cell++) {
            const int part = NowDngMap->CellAt(cell % kFloorSide, cell / kFloorSide)->part;
            // A negative part must be ruled out before it is used as an index. The first cell with
            // water in row order wins.
            if (part >= 0 && NowDngMap->parts[part].water) return CellCentre(cell % kFloorSide, cell / kFloorSide);
        }
        // The result is dereferenced at once, so the floor needs at least one room. Of equally
        // large rooms the first is taken.
        const MAP_ROOM& room = *std::ranges::max_element(NowDngMap->layout.rooms, {},
                                                         [](const MAP_ROOM& each) { return each.w * each.h; });
        return CellCentre(room.x + 1, room.y + 1);
    }

    DungeonRun run;
    Vector middle{};
    int frame = 0;
};

void Dungeon(benchmark::State& state) {
    static std::optional<Fight> fight;
    static int where = -1;
    // exchange stores the new number and returns the old one. The -1 at the start matches no
    // dungeon, so the first call builds a fight too.
    if (std::exchange(where, static_cast<int>(state.range(0))) != state.range(0)) fight.emplace(where);
    const FieldShare share;
    for (auto _ : state) fight->Frame();
    share.Report(state);
}
BENCHMARK(Dungeon)->DenseRange(0, kDungeons - 1)->Iterations(120)->Repetitions(20)->ReportAggregatesOnly(false);

// The same with a dungeon's great one, in its hall.
void GreatOne(benchmark::State& state) {
    static std::optional<DungeonRun> run;
    static int where = -1, frame = 0;
    const auto dungeon = static_cast<int>(state.range(0));
    if (std::exchange(where, dungeon) != dungeon) {
        run.emplace(dungeon);
        // Floors count from 0, so the last is one less than their number.
        run->GoTo(GetDungeonRow(dungeon).floors - 1);
        CharaMain.SetPosition(MainMonstorUnit.slotModel[0][0].GetPosition());
    }
    // Read once per call: the circle stays where it is, even if the great one walks off during the
    // loop.
    const Vector middle = MainMonstorUnit.slotModel[0][0].GetPosition();
    const FieldShare share;
    for (auto _ : state) {
        const float angle = static_cast<float>(frame++) * 0.02f;
        UserStatus->life[0] = UserStatus->maxLife[0];
        run->StepTo({middle.x + 90 * std::sin(angle), 0, middle.z - 90 * std::cos(angle), 1});
    }
    share.Report(state);
}
BENCHMARK(GreatOne)->DenseRange(0, kDungeons - 1)->Iterations(120)->Repetitions(20)->ReportAggregatesOnly(false);

void FloorLayoutOfCode(benchmark::State& state) {
    int code = 0;
    for (auto _ : state) {
        // A new generator with the same seed in each round makes a code give the same floor
        // whenever its turn comes again.
        CRandom random(0);
        benchmark::DoNotOptimize(GenerateFloorOfCode(code++ % kMapCodes, 7, random));
    }
}
BENCHMARK(FloorLayoutOfCode)->Unit(benchmark::kMicrosecond);

}  // namespace
