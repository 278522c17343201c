// Sparks that circle and rise around the hero while the floor heals him.

#pragma once

#include "platform/vu0.h"

class CHealEffect {
public:
    void Set(const Vector& pos);
    void Step();
    void Draw();

    int on = 0;

private:
    static constexpr int kSparks = 32;
    struct Spark {
        Vector offset{};  // its height only grows
        float angle = 0;
        float turn = 0;
        float radius = 0;
        float alpha = 0;
        float phase = 0;  // of its life, 0 to pi
        float size = 0;
    };
    Spark sparks[kSparks];
};
extern CHealEffect HealEffect;
