/*
 * Measures what a crowd of animated people, a pond and particles in the air cost per frame, as a
 * share of one field's time. A Crowd sets up its people with one common wind and takes 200 steps
 * to fill the air; after that the benchmark steps it and draws it, first whole and then part by
 * part. Drawing shows the state the last Step left behind. The crowd is static, so it keeps its
 * state when the library calls the benchmark again.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "field_share.h"
#include "support/garden_effects.h"
#include "support/hero.h"

namespace {

// Twenty people with skins around the garden's pond, two of them with cloth; 200 particles in the air.
class Crowd {
public:
    static constexpr int kCount = 20;

    Crowd() {
        Hero hero(people[0]);
        Hero(people[1], "chara/keeper.chr", 2);
        for (int i = 2; i < kCount; i++) {
            // Even places copy person 0 and odd ones person 1; DrawPeople relies on this when it
            // picks the textures. Of the copies, number 2 alone keeps cloths[0].
            people[i] = people[i % 2];
            people[i].CopyModels(VisualData);
            if (i != 2) people[i].cloths[0] = nullptr;
        }
        wind.SetDir({1, 0, 0, 0});
        wind.SetVelocity(0.1f);
        for (int i = 0; i < kCount; i++) {
            // Rows of five: person 7 is in column 2 and row 1, so x = 52 - 60 + 5 = -3 and z = 70
            // - 28 = 42.
            const auto column = static_cast<float>(i % 5), row = static_cast<float>(i / 5);
            people[i].SetPosition(column * 26 - 60 + row * 5, 0.5f, 70 - row * 28);
            people[i].SetRotation(0, column + row, 0);
            people[i].wind = &wind;
            people[i].ClothStep(-1);
        }
        garden.Look({0, 40, 150, 1}, {0, 12, 40, 1});
        for (int frame = 0; frame < 200; frame++) Step();  // until the air is full
    }

    void Step() {
        wind.Step();
        for (int i = 0; i < kCount; i++) {
            // Odd people get motion 1; the even ones go through 0, 2, 1, as persons 0, 2 and 4 do.
            people[i].motionNo = i % 2 ? 1 : i % 3;
            people[i].Step();
            people[i].ShadowStep();
            people[i].ClothStep(0);
        }
        effects.Step();
        effects.Fill();
    }

    void DrawPeople() {
        // Grouped by kind, so that each of the two texture blocks is asked for once a frame and
        // not again for each person.
        for (int kind = 0; kind < 2; kind++) {
            TexManager.ReloadTexture(GetVif1Packet(), 1 + kind);
            for (int i = kind; i < kCount; i += 2) people[i].Draw();
        }
    }
    void DrawWater() { effects.DrawWater(); }
    void DrawParticles() {
        effects.BeginSprites();
        effects.group.Draw();
    }
    void DrawAll() {
        DrawPeople();
        DrawWater();
        DrawParticles();
    }

    void DrawShadows() {
        garden.BeginShadows();
        for (CCharacter& person : people) person.DrawShadow();
        garden.EndShadows();
    }
    void DrawFire() {
        effects.BeginSprites();
        effects.DrawFire(garden.camera);
    }

private:
    Garden garden;
    GardenEffects effects;
    CCharacter people[kCount];
    CWind wind;
};

}  // namespace

// A frame of it all, stepped and drawn. Beside it its parts, each drawn in a frame of its own, and what shadows and a
// fire would add. The fastest frame counts.
static void Characters(benchmark::State& state) {
    static Crowd crowd;
    const auto measure = [&](const char* name, auto work) {
        const double start = ProcessorSeconds();
        work();
        const double share = (ProcessorSeconds() - start) / kFieldSeconds;
        // try_emplace stores the first share under the name and later returns the entry already
        // there, so the counter itself holds the smallest share so far.
        double& fastest = state.counters.try_emplace(name, share).first->second.value;
        fastest = std::min(fastest, share);
    };
    const auto draw = [](void (Crowd::*part)()) {
        MGBeginFrame();
        (crowd.*part)();
        MGEndFrame();
    };
    for (auto _ : state) {
        measure("field_share", [&] {
            crowd.Step();
            draw(&Crowd::DrawAll);
        });
        measure("step", [] { crowd.Step(); });
        // Each drawn part pays for beginning and ending a frame of its own, so the parts don't add
        // up to field_share.
        measure("people", [&] { draw(&Crowd::DrawPeople); });
        measure("water", [&] { draw(&Crowd::DrawWater); });
        measure("particles", [&] { draw(&Crowd::DrawParticles); });
        measure("shadows", [&] { draw(&Crowd::DrawShadows); });
        measure("fire", [&] { draw(&Crowd::DrawFire); });
    }
}
BENCHMARK(Characters);
