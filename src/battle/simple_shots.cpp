/*
 * Runs nails, sparks, the marks that sparks leave on the floor and a line of flames, each in a
 * fixed array where a zero counter or flag marks a slot as idle. For nails and sparks, Set() takes
 * an idle slot, the step function tests the way with checkCollision(), and a touch can become a
 * short-lived hit volume in CColData, which carries the damage. Sparks that meet the floor hand
 * their position to VarnholtShotEffect. The fire searches for no slot: Init() places its whole
 * line, and Set() then steers and relights it.
 */
#include "battle/simple_shots.h"

#include <algorithm>

#include "actors/billboard.h"
#include "battle/cell_sprite.h"
#include "battle/hit_volumes.h"
#include "battle/shot_effect.h"
#include "battle/weapon_wear.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/party_status.h"

constinit CSHOT ShotData;
constinit CSHOT_MACHINGUN VarnholtShot;
constinit CHIT_MACHINGUN_EFFECT VarnholtShotEffect;
constinit CSHOT_FIREBAR VarnholtFire;

// Radius of the touch test along the way; the volumes put down afterwards are wider, 3 or 4.
static constexpr float kTouch = 2;
static constexpr int kSparkAttack = 6;

// The weapon's values go into the volume that was just set, so they are filled in only if Set()
// gave one.
static void PutVolume(const Vector& pos, int damage, int time, float radius, int member, int attack) {
    if (CColData.Set({.pos = pos, .damage = damage, .radius = radius, .time = time, .mask = kHitsMonsters}) >= 0) {
        FillFromWeapon(*CColData.Last(), member, attack);
    }
}

// --- nails

int CSHOT::Set(const Vector& from, const Vector& velocity, int damage, int frames, float size) {
    // Free means a life of exactly 0, so `frames` must be above 0: a nail with a negative life
    // would neither be stepped nor be found again.
    Nail* const free = std::ranges::find(nails, 0, &Nail::life);
    if (free == std::end(nails)) return -1;
    *free = {from, velocity, frames, damage, size};
    return static_cast<int>(free - nails);
}

void CSHOT::step() {
    for (Nail& nail : nails) {
        if (nail.life <= 0) continue;
        // Counted down before the test, so a nail set with 1 frame still gets one test and one
        // move.
        nail.life--;
        Vector at;
        if (checkCollision(at, nail.pos, nail.vel, kHitsMonsters, kTouch) == kTouchesNothing) {
            Lanes(nail.pos) = Lanes(nail.pos) + Lanes(nail.vel);
            continue;
        }
        // Floor and monster end a nail alike. The volume lies where the nail was before this
        // frame's move, not at the touch in `at`.
        PutVolume(nail.pos, nail.damage, 1, 3, kRuda, 0);
        nail.life = 0;
    }
}

void CSHOT::draw() {
    static constexpr int kFirst = 300;
    static constexpr int kCell = 32, kColumns = 4;
    if (std::ranges::all_of(nails, [](const Nail& nail) { return nail.life <= 0; })) return;
    const CTexture* texture = ShowTexture("basefx01");
    // The weapon now held picks the picture, also for nails already in the air: number 305 gives
    // look 5, column 1 and row 1, so the cell at 32, 32.
    const int look = std::max(NowWeaponHave.number - kFirst, 0);
    const RECT cell = {look % kColumns * kCell, look / kColumns * kCell, kCell, kCell};
    for (const Nail& nail : nails) {
        if (nail.life > 0) DrawCell(nail.pos, texture, nail.size, cell, 128);
    }
}

// --- sparks

int CSHOT_MACHINGUN::Set(const Vector& from, const Vector& velocity, int damage, int tag) {
    Spark* const free = std::ranges::find(sparks, 0, &Spark::age);
    if (free == std::end(sparks)) return -1;
    *free = {from, velocity, damage, tag, 1};
    return static_cast<int>(free - sparks);
}

void CSHOT_MACHINGUN::Step() {
    static constexpr int kOldest = 240;
    for (Spark& spark : sparks) {
        if (spark.age == 0) continue;
        // Age starts at 1, so a spark moves for at most 238 frames; the step that makes it 240
        // frees it without a test.
        if (++spark.age >= kOldest) {
            spark.age = 0;
            continue;
        }
        // The position is also the output, so the burst and the volume sit at the point touched.
        const int touched = checkCollision(spark.pos, spark.pos, spark.vel, kHitsMonsters, kTouch);
        if (touched == kTouchesFloor) VarnholtShotEffect.Set(spark.pos);
        if (touched == kTouchesMonster) {
            PutVolume(spark.pos, spark.damage, 2, 4, kVarnholt, kSparkAttack);
        }
        if (touched != kTouchesNothing) spark.age = 0;
        Lanes(spark.pos) = Lanes(spark.pos) + Lanes(spark.vel);
    }
}

void CSHOT_MACHINGUN::Draw() {
    if (std::ranges::all_of(sparks, [](const Spark& spark) { return spark.age == 0; })) return;
    const CTexture* texture = ShowTexture("basefx00");
    for (const Spark& spark : sparks) {
        if (spark.age > 0) DrawCell(spark.pos, texture, 5, {0, 0, 16, 16}, 128);
    }
}

// With all slots taken the new mark is dropped; the spark goes out all the same.
void CHIT_MACHINGUN_EFFECT::Set(const Vector& at) {
    Spark* const free = std::ranges::find(sparks, 0, &Spark::left);
    if (free != std::end(sparks)) *free = {at, 18};
}

void CHIT_MACHINGUN_EFFECT::Step() {
    for (Spark& spark : sparks) {
        if (spark.left > 0) spark.left--;
    }
}

void CHIT_MACHINGUN_EFFECT::Draw() {
    static constexpr int kCell = 16;
    for (const Spark& spark : sparks) {
        if (spark.left > 0) {
            // Three cells of six frames each: 18 to 13 left give cell 0, 12 to 7 cell 1, 6 to 1
            // cell 2.
            DrawCell(spark.pos, ShowTexture("basefx00"), 5, {kCell * (2 - (spark.left - 1) / 6), 112, kCell, kCell},
                     128);
        }
    }
}

// --- fire

static constexpr float kFlameStep = 2;

bool CSHOT_FIREBAR::Burns() const {
    return std::ranges::any_of(flames, [](const Flame& flame) { return flame.burns != 0; });
}

// Flame n lies 2n along the way, larger and fainter the farther out: flame 10 is 20 away with size
// 6 and alpha 100.
void CSHOT_FIREBAR::Init(const Vector& from, const Vector& direction, int damage, int kind) {
    Vector way;
    sceVu0Normalize(way, direction);
    for (int i = 0; i < kFlames; i++) {
        const auto n = static_cast<float>(i);
        Flame& flame = flames[i];
        Lanes(flame.pos) = Lanes(from) + Lanes(way) * (kFlameStep * n);
        Lanes(flame.vel) = Lanes(way) * 0.01f;
        flame.size = 0.3f * n + 3;
        flame.alpha = 180 - 8 * n;
        flame.damage = damage;
        flame.kind = kind;
        flame.burns = 1;
    }
}

void CSHOT_FIREBAR::Set(const Vector& from, const Vector& direction, int damage, int kind) {
    Vector way;
    sceVu0Normalize(way, direction);
    for (int i = 0; i < kFlames; i++) {
        const auto n = static_cast<float>(i);
        Flame& flame = flames[i];
        // Each flame heads for its place on the new line and would reach it in 1 + n / 2 frames:
        // flame 0 in one, flame 10 in six. Positions are left alone, so Init() has to have placed
        // them before.
        Lanes(flame.vel) = (Lanes(from) + Lanes(way) * (kFlameStep * n) - Lanes(flame.pos)) / (0.5f * n + 1);
        flame.size = 0.3f * n + 3 + 3 * rnd();
        // Renewed at each call, so the line burns on while Set() is repeated; without that, flame
        // 0 lasts 37 frames.
        flame.alpha = 180 - 8 * n;
        flame.damage = damage;
        flame.kind = kind;
        flame.burns = 1;
    }
}

void CSHOT_FIREBAR::Step() {
    static constexpr int kPeriod = 30;
    static constexpr float kFaintest = 32;
    // One counter serves the whole line, so all burning flames put their volumes in the same
    // frame, once in 30. Lighting doesn't reset it, so the first hit comes 1 to 30 steps later.
    counter = (counter + 1) % kPeriod;
    for (Flame& flame : flames) {
        if (!flame.burns) continue;
        flame.alpha -= 4;
        flame.size += 0.06f;
        if (counter == 0) PutVolume(flame.pos, flame.damage, 2, 4, kVarnholt, kSparkAttack);
        Lanes(flame.pos) = Lanes(flame.pos) + Lanes(flame.vel);
        if (flame.alpha <= kFaintest) flame.burns = 0;
    }
}

void CSHOT_FIREBAR::Draw() {
    static constexpr int kCell = 128;
    static constexpr struct { int column, row; } kKinds[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}, {2, 1}};
    if (!Burns()) return;
    const SpriteBlending blending(mgAlpha);  // added to the picture, all fires would be white
    const CTexture* texture = ShowTexture("c05w_h");
    for (const Flame& flame : flames) {
        if (!flame.burns) continue;
        const auto& kind = kKinds[Within(flame.kind, static_cast<int>(std::size(kKinds))) ? flame.kind : 0];
        DrawCell(flame.pos, texture, flame.size, {kCell * kind.column, kCell * kind.row, kCell, kCell},
                 ToInt(flame.alpha));
    }
}
