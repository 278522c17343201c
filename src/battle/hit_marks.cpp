#include "battle/hit_marks.h"

#include <algorithm>

#include "battle/cell_sprite.h"
#include "graphics/vecmath.h"

constinit CHitMark HitMark[kHitMarks];
constinit CHitPointMark HitPointMark[kHitMarks];
constinit CHitPointMark MyHitPointMark;

int NextHitMark() { return static_cast<int>(std::ranges::min_element(HitMark, {}, &CHitMark::SparksLeft) - HitMark); }

void CHitMark::Initialize() { *this = CHitMark(); }

void CHitMark::Set(const Vector& pos, const Vector& dir, int newKind, float spread, float newFade, float newGravity,
                   float speed, int count, float newFloor) {
    SetPosition(pos);
    kind = newKind;
    fade = newFade;
    gravity = newGravity;
    floor = newFloor;
    live = std::clamp(count, 0, kSparks);
    Vector way;
    sceVu0Normalize(way, dir);
    for (Spark& spark : std::span(sparks).first(static_cast<size_t>(live))) {
        spark.offset = {rnd() - 0.5f, rnd() - 0.5f, rnd() - 0.5f, 1};
        for (int axis = 0; axis < 3; axis++) spark.velocity[axis] = way[axis] * speed + spread * (rnd() - 0.5f);
        spark.size = 0.1f + 1.2f * rnd();
        spark.alive = 1;
    }
}

// As sparks die, the last ones go with them: the burst thins out quickly at its end.
void CHitMark::Step() {
    static constexpr float kBounce = -0.7f;
    static constexpr float kSmallest = 0.1f;
    for (int i = 0; i < live; i++) {
        Spark& spark = sparks[i];
        if (!spark.alive) continue;
        Lanes(spark.offset) = Lanes(spark.offset) + Lanes(spark.velocity);
        spark.velocity.y -= gravity;
        if (position.y + spark.offset.y <= floor) spark.velocity.y *= kBounce;
        spark.size -= fade;
        if (spark.size > kSmallest) continue;
        spark.alive = 0;
        live--;
    }
}

void CHitMark::Draw() {
    static constexpr struct {
        RECT cell;
        int alpha;
    } kKinds[] = {{{0, 0, 16, 16}, 128},
                  {{48, 16, 16, 16}, 128},
                  {{64, 0, 16, 16}, 128},
                  {{16, 0, 32, 32}, 64},
                  {{104, 32, 24, 24}, 128}};
    if (live == 0 || kind < 0 || kind >= static_cast<int>(std::size(kKinds))) return;
    const CTexture* texture = ShowTexture("basefx00");
    for (const Spark& spark : std::span(sparks).first(static_cast<size_t>(live))) {
        if (!spark.alive) continue;
        Vector place;
        Lanes(place) = Lanes(position) + Lanes(spark.offset);
        DrawCell(place, texture, spark.size, kKinds[kind].cell, kKinds[kind].alpha);
    }
}

void CHitPointMark::Set(const Vector& at) {
    pos = at;
    timer = 16;
    blink = 0;
    on = 1;
}

void CHitPointMark::Step() {
    if (!on) return;
    if (timer % 4 == 0) blink = !blink;
    if (timer == 0) {
        on = 0;
    } else {
        timer--;
    }
}

void CHitPointMark::Draw() {
    if (on && blink) DrawCell(pos, ShowTexture("basefx00"), 5, {0, 32, 48, 48}, 128);
}
