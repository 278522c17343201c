// Sparks where a blow lands, and a mark that blinks there.

#pragma once

#include "actors/object.h"

enum HitSparks { kHurtSparks, kParriedSparks };

class CHitMark : public CObject {
public:
    static constexpr int kSparks = 32;

    constexpr CHitMark() = default;
    void Initialize();
    void Set(HitSparks newKind, const Vector& pos, const Vector& dir, float newFloor);
    void Step() override;
    void Draw();
    int SparksLeft() const { return live; }

private:
    struct Spark {
        Vector offset{};
        Vector velocity{};
        float size = 0;
        int alive = 0;
    };
    Spark sparks[kSparks];
    int live = 0;
    HitSparks kind = kHurtSparks;
    float floor = 0;  // at which they bounce
};

class CHitPointMark {
public:
    void Set(const Vector& at);
    void Step();
    void Draw();

private:
    Vector pos{};
    int timer = 0;
    int blink = 0;
    int on = 0;
};

inline constexpr int kHitMarks = 16;
extern CHitMark HitMark[kHitMarks];
extern CHitPointMark HitPointMark[kHitMarks];
extern CHitPointMark MyHitPointMark;  // the hero's
// Sparks fly there, away from the blow, in the mark that is over or has the fewest left. Returns its number.
int ShowSparks(HitSparks kind, const Vector& at, const Vector& away, float floor);
