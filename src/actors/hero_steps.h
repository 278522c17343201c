// How the hero walks, in towns as in dungeons.

#pragma once

#include <algorithm>
#include <cmath>

namespace HeroSteps {

inline constexpr float kTurn = 0.2f;   // radians a frame, towards where he goes
inline constexpr float kRuns = 0.85f;  // so far a push of the stick makes him run
inline constexpr float kGravity = 0.1f, kTopSpeed = 4;
inline constexpr float kFalls = 0.5f, kLandsHard = 1;  // faster than this, down

// Where the stick points, as the camera sees it.
struct Way {
    float x, z;
};
inline Way WayOf(float stickX, float stickY, float cameraAngle) {
    const float sine = std::sin(cameraAngle), cosine = std::cos(cameraAngle);
    return {stickX * cosine + stickY * sine, stickY * cosine - stickX * sine};
}

// Of the walking motion.
inline float MotionSpeed(float push) { return std::min(0.8f * (0.2f + push), kRuns); }

}  // namespace HeroSteps
