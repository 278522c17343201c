/*
 * Times the garden's effects one by one: stepping them, and drawing the water, the particles and
 * the fire. Run does one part and returns its processor seconds; Effects keeps the smallest time
 * of each and turns it into shares of a field. The steps come first in each round, so the drawing
 * that follows shows fresh particles.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "field_share.h"
#include "support/garden_effects.h"

namespace {

struct Scene {
    Garden garden;
    GardenEffects effects;
};

// kParts is the number of parts and sizes the array of times; it is not a part to run.
enum Part { kStep, kWater, kParticles, kFire, kParts };

double Run(Scene& scene, Part part) {
    GardenEffects& effects = scene.effects;
    const double start = ProcessorSeconds();
    // Stepping draws nothing, so it is timed without a frame around it.
    if (part == kStep) {
        effects.Step();
        effects.Fill();
        return ProcessorSeconds() - start;
    }
    MGBeginFrame();
    if (part == kWater) {
        effects.DrawWater();
    } else {
        effects.BeginSprites();
        part == kFire ? effects.DrawFire(scene.garden.camera) : effects.group.Draw();
    }
    MGEndFrame();
    return ProcessorSeconds() - start;
}

}  // namespace

// A pond of 32 x 32 points, 200 particles all over the garden, and a fire beside. The fastest frame counts.
static void Effects(benchmark::State& state) {
    static Scene scene;
    scene.garden.Look({0, 40, 150, 1}, {0, 12, 40, 1});
    for (int i = 0; i < 200; i++) Run(scene, kStep);
    double fastest[kParts];
    // One second is the starting bound: a part that took longer would be reported as one second.
    std::ranges::fill(fastest, 1.0);
    for (auto _ : state) {
        for (const Part part : {kStep, kWater, kParticles, kFire}) {
            fastest[part] = std::min(fastest[part], Run(scene, part));
        }
    }
    // The fire is left out of the sum. The three times may come from different rounds.
    state.counters["field_share"] = (fastest[kStep] + fastest[kWater] + fastest[kParticles]) / kFieldSeconds;
    state.counters["step"] = fastest[kStep] / kFieldSeconds;
    state.counters["water"] = fastest[kWater] / kFieldSeconds;
    state.counters["particles"] = fastest[kParticles] / kFieldSeconds;
    state.counters["fire"] = fastest[kFire] / kFieldSeconds;
}
BENCHMARK(Effects);
