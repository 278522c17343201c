// Water, fire and particles in the garden of the demo disc, as tests and benchmarks draw them.
//
//     Garden garden;
//     GardenEffects effects;  // after the garden
//
// A frame: Step(), Fill() for all 200 particles, the scene, DrawWater(), BeginSprites(), DrawFire(), group.Draw().

#pragma once

#include "actors/lens_effects.h"
#include "actors/scene_effects.h"
#include "actors/water.h"
#include "support/garden.h"

class GardenEffects {
public:
    static constexpr int kFrameBlock = 10, kEffectBlock = 11;
    static constexpr int kParticles = 200;
    static constexpr Vector kPond{-30, 0.5f, 64, 1}, kFire{36, 0.5f, 60, 1};
    static constexpr Vector kFlame{36, 11.2f, 60, 1}, kWick{53, 10.3f, 60, 1};

    GardenEffects() {
        const LOADTEXTURE_INFO pictures[] = {{"#work_frame#640#224#4", kFrameBlock},
                                             {"#blender#640#224#4", kEffectBlock},
                                             {"effects.img", kEffectBlock}};
        TexManager.LoadTextureBlock(-1, pictures, read_buffer);
        pond = Garden::Load("garden/pond.mds");
        brazier = Garden::Load("garden/brazier.mds");
        pond->SetPosition(kPond);
        brazier->SetPosition(kFire);

        water.SetVertex({-32, 0, -24, 1}, {32, 0, -24, 1}, {-32, 0, 24, 1}, {32, 0, 24, 1});
        water.frame.SetPosition(kPond.x, kPond.y + 5, kPond.z);
        water.SetSize(32, 32);
        water.SetParam(0.35f, 0.02f, 0, 10);
        water.SetColor(100, 122, 128, 128);
        group.Initialize(particles);
        SceneEffects.Fire.position = kFlame;
        SceneEffects.Candle.SetPosition(kWick);
        SceneEffects.Candle.SetScale(3, 3);
    }

    void Step() {
        // A fountain, and drops now and then.
        const float time = static_cast<float>(++frame);
        water.Shake(18, 14, 0.7f * std::sin(time * 0.32f));
        if (frame % 40 < 8) water.Shake(frame / 40 * 13, frame / 40 * 7, 0.12f);
        water.Hamon();
        SceneEffects.Fire.FireStep();
        SceneEffects.Fire.RasterStep();
        SceneEffects.Candle.Step();
        SceneEffects.Candle.SetTexture(TexManager.GetTexture("rousoku", -1));
        EffectMacroStep({0.02f, 0, 0.01f, 0});
        group.Step();
    }
    // As many particles as there is room for: chimneys and fountains all over the garden.
    void Fill() {
        const auto place = [&](int number) {
            return Vector{static_cast<float>(number * 61 % 300 - 150), 5, static_cast<float>(number * 37 % 200 - 150),
                          1};
        };
        EffectSmoke(&group, place(frame % 10), 1, 1);
        for (int i = 0; i < 2; i++) EffectWaterSpray(&group, place(frame % 7 + i * 7), {1, 1, 1, 0}, 1, 0);
    }

    void DrawBasins() const {
        MGDraw(pond);
        MGDraw(brazier);
    }
    // The surface shows the picture behind it, which must be whole by now.
    void DrawWater() {
        TexManager.ReloadTexture(GetVif1Packet(), kFrameBlock);
        sceGsTex0 screen;
        MGGetFBuffTex(&screen);
        MGMoveImage(&screen, {0, 0, kFieldWidth, kFieldHeight}, &TexManager.GetTexture("work_frame", -1)->tex0, 0, 0,
                    0);
        water.DrawVu1(&mgRenderInfo, GetVif1Packet());
    }
    void BeginSprites() const { TexManager.ReloadTexture(GetVif1Packet(), kEffectBlock); }
    void DrawFire(const CCamera& camera) {
        SceneEffects.Fire.FireCreate();
        SceneEffects.Fire.DrawFire(camera, 1, kFireFlame | kFireGlow, 15);
    }

    CWater water;
    CEffect particles[kParticles];
    CEffectGroup group;
    CFrameVu1 *pond, *brazier;
    int frame = 0;
};
