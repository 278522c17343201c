// The trail that a swung weapon leaves: a ribbon between two points of its blade.

#pragma once

#include "graphics/frame.h"

class CWeaponEffect {
public:
    static constexpr int kSegments = 32;

    // The blade's ends are frames of the weapon's model. Without them nothing is drawn.
    void InitSet(CFrame* model, const char* nameA, const char* nameB);
    // A swing: the ribbon grows for `hold` frames, then grows fainter by `fadeRate` a frame. What it has left behind
    // fades by `segFade`.
    void Set(int hold, float segFade, float fadeRate);
    void Step();
    void Draw();

    spRGBA color{128, 128, 128, 0};

private:
    struct Segment {
        Vector a{}, b{};
        float alpha = 0;  // 0: none
    };

    void TakeSegment(float alpha);
    void DrawBetween(int older, int newer);

    CFrame* frameA = nullptr;
    CFrame* frameB = nullptr;
    Segment segments[kSegments];
    int head = 0;
    int holdTime = 0;
    int hold = 0;
    float strength = 0;
    float fadeRate = 0;
    float segFade = 0;
};
extern CWeaponEffect CWeaponFx;
