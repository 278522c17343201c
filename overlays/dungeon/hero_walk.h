// The hero on foot, and the camera that follows.

#pragma once

#include <span>

#include "battle/dungeon_services.h"

class HeroWalk {
public:
    // Puts hero and camera somewhere, at rest.
    void Place(const Vector& pos, float heading);
    // One frame. Without `free` he stands, or falls, and the camera follows.
    void Step(bool free);
    // Only the camera.
    void StepCamera(bool free);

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
    void LookPast(const Vector& target);
    void Shake();
    void DragAlong(const Vector& move);
    void KeepInSight(bool free);
    void GoRound(std::span<const CCPoly> polys, const Vector& from);

    Vector eye{};        // where the camera was left,
    Vector farEye{};     // where it would be without walls,
    float part = 1;      // and the part of that way which it has gone back
    float gaze = 0;      // how much higher than his eyes it looks
    float roundWay = 0;  // 1 or -1: it goes round him
};
