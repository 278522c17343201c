/*
 * Puts a burst of sparks around the hero: Set gives them random orbits, Step ages and moves them,
 * and Draw adds their offsets to his position. `on` links the three, since Step recomputes it from
 * the sparks still living and both others' work is skipped or hidden while it is zero.
 */
#include "battle/heal_effect.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "actors/dungeon_hero.h"
#include "battle/cell_sprite.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"

constinit CHealEffect HealEffect;

void CHealEffect::Set(const Vector&) {
    on = 1;
    for (Spark& spark : sparks) {
        spark.radius = 3 + 6 * rnd();
        spark.angle = 2 * kPi * rnd() - kPi;
        spark.turn = kPi / 18 * rnd();
        spark.size = 0.4f + 0.6f * rnd();
        spark.alpha = spark.phase = 0;
        spark.offset = {0, 2 + 10 * rnd(), 0, 1};
    }
}

void CHealEffect::Step() {
    static constexpr float kPhaseStep = kPi / 60;
    if (!on) return;
    // Cleared first, then raised again by any spark whose phase is still below pi, so the effect
    // switches itself off.
    on = 0;
    for (Spark& spark : sparks) {
        if (spark.phase >= kPi) continue;
        on = 1;
        const float swell = std::sin(spark.phase);
        spark.phase += kPhaseStep;
        // A spark stays invisible until the sine passes 0.25; at its peak this gives 128 - 32 =
        // 96.
        spark.alpha = std::max(128 * swell - 32, 0.0f);
        spark.angle = AngleLimit(spark.angle + spark.turn);
        const float reach = swell * spark.radius;
        spark.offset = {reach * std::sin(spark.angle), spark.offset.y + 0.3f * rnd(), reach * std::cos(spark.angle), 1};
    }
    if (!on) std::printf("emd!!\n");
}

void CHealEffect::Draw() {
    if (!on) return;
    const CTexture* texture = ShowTexture("basefx00");
    for (const Spark& spark : sparks) {
        if (spark.phase >= kPi) continue;
        Vector place;
        Lanes(place) = Lanes(CharaMain.GetPosition()) + Lanes(spark.offset);
        DrawCell(place, texture, spark.size, {16, 0, 32, 32}, ToInt(spark.alpha));
    }
}
