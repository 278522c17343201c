#include <benchmark/benchmark.h>

#include "field_share.h"
#include "support/hero.h"

namespace {

// Twenty people with skins in the garden, two of them with cloth.
class Crowd {
public:
    static constexpr int kCount = 20;

    Crowd() {
        Hero hero(people[0]);
        Hero(people[1], "chara/keeper.chr", 2);
        for (int i = 2; i < kCount; i++) {
            people[i] = people[i % 2];
            people[i].CopyModels(VisualData);
            if (i != 2) people[i].cloths[0] = nullptr;
        }
        wind.SetDir({1, 0, 0, 0});
        wind.SetVelocity(0.1f);
        for (int i = 0; i < kCount; i++) {
            const auto column = static_cast<float>(i % 5), row = static_cast<float>(i / 5);
            people[i].SetPosition(column * 26 - 60 + row * 5, 0.5f, 70 - row * 28);
            people[i].SetRotation(0, column + row, 0);
            people[i].wind = &wind;
            people[i].ClothStep(-1);
        }
    }

    void Step() {
        wind.Step();
        for (int i = 0; i < kCount; i++) {
            people[i].motionNo = i % 2 ? 1 : i % 3;
            people[i].Step();
            people[i].ShadowStep();
            people[i].ClothStep(0);
        }
    }

    void Draw() {
        for (int kind = 0; kind < 2; kind++) {
            TexManager.ReloadTexture(GetVif1Packet(), 1 + kind);
            for (int i = kind; i < kCount; i += 2) people[i].Draw();
        }
    }

    void DrawShadows() {
        garden.BeginShadows();
        for (CCharacter& person : people) person.DrawShadow();
        garden.EndShadows();
    }

private:
    Garden garden;
    CCharacter people[kCount];
    CWind wind;
};

enum Part { kStep, kDraw, kShadows, kParts };

double Run(Crowd& crowd, Part part) {
    const double start = ProcessorSeconds();
    if (part == kStep) {
        crowd.Step();
    } else {
        MGBeginFrame();
        part == kDraw ? crowd.Draw() : crowd.DrawShadows();
        MGEndFrame();
    }
    return ProcessorSeconds() - start;
}

}  // namespace

// Steps and pictures of twenty people; their shadows beside. The fastest frame counts.
static void Characters(benchmark::State& state) {
    static Crowd crowd;
    double fastest[kParts] = {1, 1, 1};
    for (auto _ : state) {
        for (const Part part : {kStep, kDraw, kShadows}) fastest[part] = std::min(fastest[part], Run(crowd, part));
    }
    state.counters["field_share"] = (fastest[kStep] + fastest[kDraw]) / kFieldSeconds;
    state.counters["step"] = fastest[kStep] / kFieldSeconds;
    state.counters["draw"] = fastest[kDraw] / kFieldSeconds;
    state.counters["shadows"] = fastest[kShadows] / kFieldSeconds;
}
BENCHMARK(Characters);
