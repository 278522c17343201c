#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <ctime>

#include "field_share.h"
#include "support/garden.h"

namespace {

// Seventeen figures in the garden, of 1,650 triangles each: 30,000 with the ground and the trees, joints between strips
// not counted. Ten of them cast shadows.
constexpr int kFigures = 17, kShadows = 10;

template <typename Act>
void ForEachFigure(int count, float time, Act act) {
    for (int i = 0; i < count; i++) {
        const auto column = static_cast<float>(i % 5), row = static_cast<float>(i / 5);
        act(Vector{column * 22 - 50 + row * 5, 0.5f, 30 - row * 18, 1}, column + row, time + row * 0.3f);
    }
}

enum Part { kVertexPart, kPixelPart, kShadowPart };

double DrawFrame(const Garden& garden, float time, Part upTo) {
    const double start = ProcessorSeconds();
    MGBeginFrame();
    // A window of one pixel leaves only the work on vertices.
    MGSetWindowRect(upTo == kVertexPart ? CRect<int>{0, 0, 0, 0} : CRect<int>{0, 0, kFieldWidth, kFieldHeight});
    garden.DrawGround();
    garden.DrawPlants();
    if (upTo == kShadowPart) {
        garden.BeginShadows();
        ForEachFigure(kShadows, time, [&](const Vector& place, float angle, float step) {
            garden.DrawFigureShadow(place, angle, step);
        });
        garden.EndShadows();
    }
    ForEachFigure(kFigures, time,
                  [&](const Vector& place, float angle, float step) { garden.DrawFigure(place, angle, step); });
    MGEndFrame();
    return ProcessorSeconds() - start;
}

}  // namespace

// A frame of 30,000 lit and textured triangles with ten shadows. The camera and the figures move from frame to frame;
// the fastest frame counts.
static void Models(benchmark::State& state) {
    static Garden garden;
    double fastest[3] = {1, 1, 1};
    float time = 0;
    for (auto _ : state) {
        time += 0.02f;
        garden.Look({60 + 10 * std::sin(time), 36, 96, 1}, {-8, 8, -10, 1});
        for (const Part part : {kVertexPart, kPixelPart, kShadowPart}) {
            fastest[part] = std::min(fastest[part], DrawFrame(garden, time, part));
        }
    }
    state.counters["field_share"] = fastest[kShadowPart] / kFieldSeconds;
    state.counters["vertices"] = fastest[kVertexPart] / kFieldSeconds;
    state.counters["pixels"] = (fastest[kPixelPart] - fastest[kVertexPart]) / kFieldSeconds;
    state.counters["shadows"] = (fastest[kShadowPart] - fastest[kPixelPart]) / kFieldSeconds;
}
BENCHMARK(Models);
