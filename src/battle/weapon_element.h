// Fire, frost, lightning, wind and light that burst where a weapon with an element strikes.

#pragma once

#include "platform/vu0.h"

class CWeaponElement {
public:
    static constexpr int kParticles = 32;
    static constexpr int kArcs = 16;

    void Initialize();
    // `anchor` is followed as long as the burst lasts. `level`: the element's strength in the weapon.
    void Set(const Vector* anchor, const Vector& point, float level, int element, float radius);
    void Step();
    void Draw();

    int active = 0;

private:
    struct Particle {
        Vector point{};  // from the centre
        Vector velocity{};
        float size = 1;
        float life = 1;
        float alpha = 1;  // 0: dead
        float spin = 0;
        float spinSpeed = 0;
        int phase = 0;  // 1: fades
        int cell = 0;
    };
    struct Arc {
        int from = 0, to = 0;
        int time = 0;
        int cell = 0;
    };

    void Birth(Particle& particle);
    void StartParticles();
    void StartThunder(const Vector& point);
    void StepParticles();
    void StepParticle(Particle& particle);
    void StepThunder();
    void DrawThunder();
    void Jump(Arc& arc);

    const Vector* anchor = nullptr;
    Vector base{};
    Particle particles[kParticles];
    Arc arcs[kArcs];
    float spread = 0;
    float scale = 0;
    float drawScale = 0;
    int element = 0;
    int initialCount = 0;
    int arcCount = 0;
    int spawnMax = 0;
    int spawnWait = 0;
    int emitFrames = 0;
    int flicker = 4;
};
inline constexpr int kElementBursts = 4;
extern CWeaponElement CWeaponElFx[kElementBursts];
