/*
 * Shows where blows land, with bursts of sparks and a blinking mark. ShowSparks picks one of the
 * shared bursts and Set fills it; from then on Step moves and shrinks the sparks, and Draw puts
 * them on the screen from the same texture as the mark. Both kinds run out by themselves, and
 * stepping or drawing one that is over does nothing.
 */
#include "battle/hit_marks.h"

#include <algorithm>

#include "battle/cell_sprite.h"
#include "graphics/vecmath.h"

constinit CHitMark HitMark[kHitMarks];
constinit CHitPointMark HitPointMark[kHitMarks];
constinit CHitPointMark MyHitPointMark;

// HitSparks is the index, so the order must match that enum.
static constexpr struct {
    RECT cell;
    float spread, fade, gravity, speed;
} kLooks[] = {
    {{0, 0, 16, 16}, 0.5f, 0.01f, 0.02f, 1},       // kHurtSparks
    {{64, 0, 16, 16}, 0.8f, 0.005f, 0.02f, 1.3f},  // kParriedSparks
};

int ShowSparks(HitSparks kind, const Vector& at, const Vector& away, float floor) {
    CHitMark* const mark = std::ranges::min_element(HitMark, {}, &CHitMark::SparksLeft);
    mark->Set(kind, at, away, floor);
    return static_cast<int>(mark - HitMark);
}

void CHitMark::Initialize() { *this = CHitMark(); }

void CHitMark::Set(HitSparks newKind, const Vector& pos, const Vector& dir, float newFloor) {
    SetPosition(pos);
    kind = newKind;
    floor = newFloor;
    live = kSparks;
    Vector way;
    // At length 1, the speed of the sparks depends on their kind alone, not on how long the given
    // direction was.
    sceVu0Normalize(way, dir);
    for (Spark& spark : sparks) {
        spark.offset = {rnd() - 0.5f, rnd() - 0.5f, rnd() - 0.5f, 1};
        for (int axis = 0; axis < 3; axis++) {
            spark.velocity[axis] = way[axis] * kLooks[kind].speed + kLooks[kind].spread * (rnd() - 0.5f);
        }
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
        spark.velocity.y -= kLooks[kind].gravity;
        // Offsets count from the burst's position, so both are added before the height is
        // compared. A spark falling at 1 goes back up at 0.7.
        if (position.y + spark.offset.y <= floor) spark.velocity.y *= kBounce;
        spark.size -= kLooks[kind].fade;
        if (spark.size > kSmallest) continue;
        spark.alive = 0;
        live--;
    }
}

void CHitMark::Draw() {
    if (live == 0) return;
    const CTexture* texture = ShowTexture("basefx00");
    // The same limit as in Step: sparks beyond it are gone, even if still marked alive.
    for (const Spark& spark : std::span(sparks).first(static_cast<size_t>(live))) {
        if (!spark.alive) continue;
        Vector place;
        Lanes(place) = Lanes(position) + Lanes(spark.offset);
        DrawCell(place, texture, spark.size, kLooks[kind].cell, 128);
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
    // From 16 down, this switches at 16, 12, 8, 4 and 0: four frames shown, four hidden, and the
    // same again.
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
