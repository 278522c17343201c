// The hero on foot.

#pragma once

#include "battle/dungeon_services.h"

class HeroWalk {
public:
    // Puts him somewhere, at rest.
    void Place(const Vector& pos, float heading);
    // One frame. Without `free` he stands, or falls.
    void Step(bool free);

private:
    enum Motion {
        kStanding = 0,
        kRunning = 1,
        kWalking = 2,
        kFalling = 8,
        kLanding = 9,
        kOnGuard = 18,
        kGuardedStep = 19
    };

    int Walk(Vector& move, float& motionSpeed);
    int GuardedStep(float aside);
    void Move(const Vector& move);
    void Leap();
};
