// Numbers that jump out of whoever is hurt or healed.

#pragma once

#include "graphics/frame.h"

class CHitValue {
public:
    enum Kind { kNoDamage = -1, kDealt = 0, kGained = 1, kSuffered = 2, kHealed = 3 };
    static constexpr int kDigits = 5;

    void EntryValue(const Vector& pos, int value, Kind kind, CFrame* follow);
    void Step();
    void Draw();

    int on = 0;

private:
    Vector pos{};  // or how far from `follow`
    CFrame* follow = nullptr;
    float phase[kDigits] = {};
    int digit[kDigits] = {};  // from the units; -1: none
    float alpha = 0;
    float alphaStep = 0;
    Kind kind = kDealt;
};

inline constexpr int kHitValues = 32;
extern CHitValue HitValue[kHitValues];

// Shows a number; with `follow`, `pos` counts from that frame. When 32 are shown, it isn't.
void HitValueEntry(const Vector& pos, int value, CHitValue::Kind kind, CFrame* follow);
