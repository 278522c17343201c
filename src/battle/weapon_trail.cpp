/*
 * Records where two points of a swung weapon stand and draws a smooth ribbon through those places.
 * InitSet binds the two frames, Set starts a swing, and Step then stores a segment in a ring of
 * slots while it fades those already there. Draw joins neighbouring slots that both have alpha
 * left. A segment whose alpha is 0 counts as absent, so old ones are never removed, just faded and
 * written over.
 */
#include "battle/weapon_trail.h"

#include <algorithm>

#include "actors/billboard.h"
#include "core/numbers.h"
#include "graphics/sprite.h"

constinit CWeaponEffect CWeaponFx;

void CWeaponEffect::InitSet(CFrame* model, const char* nameA, const char* nameB) {
    // The colour outlives the reset. Old segments and frames go even when the model is null, which
    // leaves Set, Step and Draw without effect.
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
    // With a hold of 2 and a fadeRate of 100, four segments are taken, at 255, 255, 155 and 55.
    // Then strength is 0 and the head stands still.
    if (holdTime < hold) {
        holdTime++;
    } else {
        strength = std::max(strength - fadeRate, 0.0f);
    }
    if (strength > 0) {
        head = (head + 1) % kSegments;
        TakeSegment(strength);
    }
    // This includes the segment just taken, which loses its first segFade in the same frame.
    for (Segment& segment : segments) segment.alpha = std::max(segment.alpha - segFade, 0.0f);
}

// On the curve through four points, between the middle two.
static Vector OnCurve(const Vector& p0, const Vector& p1, const Vector& p2, const Vector& p3, float t) {
    Vector point;
    // Gives p1 at t = 0 and p2 at t = 1, so stretches that share a moment meet there without a
    // gap.
    Lanes(point) = Lanes(p1) + (Lanes(p2) - Lanes(p0)) * (t / 2) +
                   (Lanes(p0) * 2 - Lanes(p1) * 5 + Lanes(p2) * 4 - Lanes(p3)) * (t * t / 2) +
                   (Lanes(p1) * 3 - Lanes(p0) - Lanes(p2) * 3 + Lanes(p3)) * (t * t * t / 2);
    point.w = 1;
    return point;
}

// A blade goes far in a frame: between two moments the ribbon follows its curve. It has a seam along its middle, or
// weapons that turn about their middle would twist it.
void CWeaponEffect::DrawBetween(int older, int newer) {
    static constexpr int kSteps = 4;
    const Segment& from = segments[older];
    const Segment& to = segments[newer];
    const Segment& last = segments[(older + kSegments - 1) % kSegments];
    const Segment& next = segments[(newer + 1) % kSegments];
    const Segment& before = last.alpha > 0 ? last : from;
    // Behind the head lies the oldest slot, not a later moment, so the newest end serves as its
    // own neighbour.
    const Segment& after = next.alpha > 0 && newer != head ? next : to;
    ScreenPoint edge[2][3];
    spRGBA shade[2] = {color, color};
    bool isSeen[2] = {};
    for (int i = 0; i <= kSteps; i++) {
        const float t = static_cast<float>(i) / kSteps;
        // Two rows of points take turns: the one not written now still holds the step before.
        const int now = i % 2;
        const Vector a = OnCurve(before.a, from.a, to.a, after.a, t);
        const Vector b = OnCurve(before.b, from.b, to.b, after.b, t);
        Vector middle;
        Lanes(middle) = (Lanes(a) + Lanes(b)) * 0.5f;
        isSeen[now] = MGRotTransPers(edge[now][0], a, 0) && MGRotTransPers(edge[now][1], middle, 0) &&
                      MGRotTransPers(edge[now][2], b, 0);
        shade[now].a = static_cast<uint8_t>(ToInt(from.alpha + (to.alpha - from.alpha) * t));
        // A strip needs both of its rows in view, so an unseen row between two strips drops both.
        if (i == 0 || !isSeen[0] || !isSeen[1]) continue;
        const auto& old = edge[1 - now];
        const auto& young = edge[now];
        for (int half = 0; half < 2; half++) {
            set3DColSprite(GetVif1Packet(), old[half], young[half], old[half + 1], young[half + 1], &shade[1 - now],
                           &shade[now], &shade[1 - now], &shade[now]);
        }
    }
}

void CWeaponEffect::Draw() {
    if (!frameA || !frameB) return;
    const SpriteBlending glow(kAlphaAdd);
    for (int i = 0; i < kSegments; i++) {
        const int before = (i + kSegments - 1) % kSegments;
        if (segments[i].alpha > 0 && segments[before].alpha > 0) DrawBetween(before, i);
    }
}
