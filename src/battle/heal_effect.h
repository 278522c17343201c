// Sparks that circle and rise around the hero while the floor heals him.

#pragma once

#include "platform/vu0.h"

class CHealEffect {
public:
    void Set(const Vector& pos);
    void Step();
    void Draw();

    int on = 0;
};
extern CHealEffect HealEffect;
