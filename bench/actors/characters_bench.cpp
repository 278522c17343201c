#include <benchmark/benchmark.h>

#include <chrono>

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

// Adds the seconds that each part takes.
void RunFrame(Crowd& crowd, double (&seconds)[kParts]) {
    using Clock = std::chrono::steady_clock;
    auto start = Clock::now();
    const auto stop = [&](Part part) {
        const auto now = Clock::now();
        seconds[part] += std::chrono::duration<double>(now - start).count();
        start = now;
    };
    crowd.Step();
    stop(kStep);
    MGBeginFrame();
    crowd.Draw();
    MGEndFrame();
    stop(kDraw);
    MGBeginFrame();
    crowd.DrawShadows();
    MGEndFrame();
    stop(kShadows);
}

}  // namespace

// Steps and pictures of twenty people; their shadows beside.
static void Characters(benchmark::State& state) {
    static Crowd crowd;
    double seconds[kParts] = {};
    for (auto _ : state) {
        double frame[kParts] = {};
        RunFrame(crowd, frame);
        state.SetIterationTime(frame[kStep] + frame[kDraw]);
        for (int part = 0; part < kParts; part++) seconds[part] += frame[part];
    }
    const double fields = static_cast<double>(state.iterations()) * kFieldSeconds;
    state.counters["field_share"] = (seconds[kStep] + seconds[kDraw]) / fields;
    state.counters["step"] = seconds[kStep] / fields;
    state.counters["draw"] = seconds[kDraw] / fields;
    state.counters["shadows"] = seconds[kShadows] / fields;
}
BENCHMARK(Characters)->UseManualTime();
