// Blasts, and the wave that runs over the ground from a large one.

#pragma once

#include "platform/vu0.h"

class CCamera;

class CItemBombEffect {
public:
    static constexpr int kPuffs = 5;

    void Initialize() { *this = CItemBombEffect(); }
    void SetBomb(const Vector& at, float size);
    int CheckBomb() const;
    void Step();
    void Draw(const CCamera& camera);

private:
    struct Puff {
        int stage = 0;
        int timer = 0;  // below 0: yet to come
        float size = 0;
        float alpha = 0;
        int on = 0;
    };
    Vector pos{};
    Puff puffs[kPuffs];
    float scale = 1;
};

class CShockWave {
public:
    void Set(const Vector& at, float scale);
    void Step();
    void Draw();

    int on = 0;

private:
    Vector pos{};
    float reach = 0;
    float radius = 0;
    float steps = 0;
    float phase = 0;
    float alpha = 0;
};

inline constexpr int kBombs = 3;
extern CItemBombEffect CBomb[kBombs];
extern CShockWave ShockWave;

// Blast, noise and hit volume. `mask`: whom it hurts (hit_volumes.h). The volume's index; -1: three burst already.
int SetBombEffect(const Vector& pos, int mask, int damage, float scale);
