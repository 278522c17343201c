// Sparks where a blow lands, and a mark that blinks there.

#pragma once

#include "actors/object.h"

class CHitMark : public CObject {
public:
    static constexpr int kSparks = 32;

    constexpr CHitMark() = default;
    void Initialize();
    // kind 0 to 4: the spark's picture. `floor`: the height at which they bounce.
    void Set(const Vector& pos, const Vector& dir, int kind, float spread, float fade, float gravity, float speed,
             int count, float floor);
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
    int kind = 0;
    float fade = 0;
    float gravity = 0;
    float floor = 0;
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
// One that is over, or has the fewest sparks left: HitMark[NextHitMark()].
int NextHitMark();
