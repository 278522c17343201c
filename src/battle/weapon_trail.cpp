#include "battle/weapon_trail.h"

#include <algorithm>

#include "actors/billboard.h"
#include "core/numbers.h"
#include "graphics/sprite.h"

constinit CWeaponEffect CWeaponFx;

void CWeaponEffect::InitSet(CFrame* model, const char* nameA, const char* nameB) {
    const spRGBA kept = color;
    *this = CWeaponEffect();
    color = kept;
    if (!model) return;
    frameA = model->SearchFrame(nameA);
    frameB = model->SearchFrame(nameB);
}

void CWeaponEffect::TakeSegment(float alpha) {
    static constexpr Vector kOrigin{0, 0, 0, 1};
    Segment& segment = segments[head];
    frameA->GetWorldPosition(segment.a, kOrigin);
    frameB->GetWorldPosition(segment.b, kOrigin);
    segment.a.w = segment.b.w = 1;
    segment.alpha = alpha;
}

void CWeaponEffect::Set(int newHold, float newSegFade, float newFadeRate) {
    if (!frameA || !frameB) return;
    holdTime = 0;
    hold = newHold;
    strength = 255;
    fadeRate = newFadeRate;
    segFade = newSegFade;
    TakeSegment(128);
    head = (head + 1) % kSegments;
}

void CWeaponEffect::Step() {
    if (!frameA || !frameB) return;
    if (holdTime < hold) {
        holdTime++;
    } else {
        strength = std::max(strength - fadeRate, 0.0f);
    }
    if (strength > 0) {
        head = (head + 1) % kSegments;
        TakeSegment(strength);
    }
    for (Segment& segment : segments) segment.alpha = std::max(segment.alpha - segFade, 0.0f);
}

void CWeaponEffect::Draw() {
    if (!frameA || !frameB) return;
    const SpriteBlending glow(kAlphaAdd);
    for (int i = 0; i < kSegments; i++) {
        const Segment& now = segments[i];
        const Segment& before = segments[(i + kSegments - 1) % kSegments];
        ScreenPoint a0, a1, b0, b1;
        if (now.alpha <= 0 || before.alpha <= 0 || !MGRotTransPers(a0, before.a, 0) || !MGRotTransPers(a1, now.a, 0) ||
            !MGRotTransPers(b0, before.b, 0) || !MGRotTransPers(b1, now.b, 0)) {
            continue;
        }
        spRGBA older = color, newer = color;
        older.a = static_cast<uint8_t>(ToInt(before.alpha));
        newer.a = static_cast<uint8_t>(ToInt(now.alpha));
        set3DColSprite(GetVif1Packet(), a0, a1, b0, b1, &older, &newer, &older, &newer);
    }
}
