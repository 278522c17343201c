/*
 * Measures drawing the garden with its figures and splits the cost into vertices, pixels and
 * shadows. DrawFrame draws the same scene to three depths of work, each including the one before,
 * and the benchmark gets a part's cost by subtracting. Times are summed over the iterations, so
 * the counters are means. The complete frame is also what the library is told as the iteration's
 * time.
 */
#include <benchmark/benchmark.h>

#include <ctime>

#include "field_share.h"
#include "support/garden.h"

namespace {

// Ten figures in the garden: with the ground and the trees about 30,000 triangles in view.
template <typename Act>
void ForEachFigure(float time, Act act) {
    // Rows of four: figure 6 is in column 2 and row 1, so x = 48 - 40 + 4 = 12 and z = 20 - 18 =
    // 2, and its time runs 0.3 ahead of the first row's.
    for (int i = 0; i < 10; i++) {
        const auto column = static_cast<float>(i % 4);
        const auto row = static_cast<float>(i / 4);
        act(Vector{column * 24 - 40 + row * 4, 0.5f, 20 - row * 18, 1}, column + row, time + row * 0.3f);
    }
}

// Of this thread: what other programs take doesn't count.
double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// The order matters: the values index the times, and each part adds work to the one before it.
enum Part { kVertices, kPixels, kShadows };

double DrawFrame(const Garden& garden, float time, Part upTo) {
    const double start = ProcessorSeconds();
    MGBeginFrame();
    // A window of one pixel leaves only the work on vertices.
    MGSetWindowRect(upTo == kVertices ? CRect<int>{0, 0, 0, 0} : CRect<int>{0, 0, kFieldWidth, kFieldHeight});
    garden.DrawGround();
    garden.DrawPlants();
    if (upTo == kShadows) {
        // Shadows and figures get their places from the same function and time, so that each
        // shadow belongs to a figure's pose.
        garden.BeginShadows();
        ForEachFigure(
            time, [&](const Vector& place, float angle, float step) { garden.DrawFigureShadow(place, angle, step); });
        garden.EndShadows();
    }
    ForEachFigure(time, [&](const Vector& place, float angle, float step) { garden.DrawFigure(place, angle, step); });
    MGEndFrame();
    return ProcessorSeconds() - start;
}

}  // namespace

// A frame of 30,000 lit and textured triangles with ten shadows.
static void Models(benchmark::State& state) {
    static Garden garden;
    static int run = 0;
    // Each call by the library moves the camera by 1, from 60 to 79 and back again, so that runs
    // don't all measure one view.
    garden.Look({60 + static_cast<float>(run++ % 20), 36, 96, 1}, {-8, 8, -10, 1});
    double seconds[3] = {};
    float time = 0;
    for (auto _ : state) {
        time += 0.02f;
        double frame[3];
        for (const Part part : {kVertices, kPixels, kShadows}) frame[part] = DrawFrame(garden, time, part);
        state.SetIterationTime(frame[kShadows]);
        for (int part = 0; part < 3; part++) seconds[part] += frame[part];
    }
    const double fields = static_cast<double>(state.iterations()) * kFieldSeconds;
    state.counters["field_share"] = seconds[kShadows] / fields;
    state.counters["vertices"] = seconds[kVertices] / fields;
    // The vertices' work is in both times and cancels out, leaving the cost of filling pixels.
    state.counters["pixels"] = (seconds[kPixels] - seconds[kVertices]) / fields;
    state.counters["shadows"] = (seconds[kShadows] - seconds[kPixels]) / fields;
}
BENCHMARK(Models)->UseManualTime();
