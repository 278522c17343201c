/*
 * Turns function points into effects, decides whether an effect is there now, and draws it at its
 * frame's place in the world. Fire and candles are single shared objects in SceneEffects, so
 * drawing sets their place anew for each effect, while their animation is stepped apart from it.
 * Smoke differs: drawing it only enters particles into the group given.
 */
#include "actors/part_effects.h"

#include <cstring>

#include "actors/part_formats.h"
#include "actors/scene_effects.h"
#include "graphics/frame.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "party/day_time.h"
#include "party/map_flags.h"

// A null model leaves the frame null, and DrawEditEffect() then draws nothing.
void InitEditEffect(CFrame* model, EDIT_EFFECT_INFO* effect) {
    CFrame* const named = model && effect->name[0] ? model->SearchFrame(effect->name) : nullptr;
    effect->frame = named ? named : model;
}

static int EffectKind(int functionKind) {
    switch (functionKind) {
        case kFuncFire: return EDIT_EFFECT_INFO::kFire;
        case kFuncFlame: return EDIT_EFFECT_INFO::kFlame;
        case kFuncGlow:
        case kFuncGlow2: return EDIT_EFFECT_INFO::kGlow;
        case kFuncSmoke: return EDIT_EFFECT_INFO::kSmoke;
        case kFuncLight: return EDIT_EFFECT_INFO::kLight;
        case kFuncCandle: return EDIT_EFFECT_INFO::kCandle;
        case kFuncSound: return EDIT_EFFECT_INFO::kSound;
        default: return EDIT_EFFECT_INFO::kNone;
    }
}

int InitEditEffect(CFrame* model, const EPARTS_FUNC_DATA& point, EDIT_EFFECT_INFO* effect) {
    const int kind = EffectKind(point.kind);
    // The effect is left as it was when the point is for something else.
    if (!kind) return 0;
    *effect = {.kind = kind,
               .flag = point.flag,
               .time_on = ConvertTime(point.time_on),
               .time_off = ConvertTime(point.time_off),
               .offset = {point.pos.x, point.pos.y, point.pos.z, 1},
               .color = point.size,
               .vec3 = point.value};
    // The assignment above zeroed the name, so its untouched last byte ends it.
    std::memcpy(effect->name, point.frame, sizeof effect->name - 1);
    InitEditEffect(model, effect);
    return 1;
}

int CheckEditEffect(const EDIT_EFFECT_INFO* effect, float clock) {
    if (effect->kind <= EDIT_EFFECT_INFO::kNone || EdGetMapFlag(effect->flag)) return 0;
    if (!EdCheckTime(clock, effect->time_on, effect->time_off)) return 0;
    // Goes up through the parents, because a part hidden higher up hides its effects too.
    for (const CFrame* frame = effect->frame; frame; frame = frame->parent) {
        if (!(frame->attr.drawState & kFrameOn)) return 0;
    }
    return 1;
}

void EditEffectStep() {
    SceneEffects.Fire.FireStep();
    SceneEffects.Candle.Step();
    // Looked up at every step, so the candle's texture pointer is no older than the last step.
    SceneEffects.Candle.SetTexture(TexManager.GetTexture("rousoku", -1));
}

void EditEffectStep2() { SceneEffects.Fire.FireCreate(); }

void DrawEditEffect(const EDIT_EFFECT_INFO* effect, const CCamera& camera, CEffectGroup* group) {
    if (!effect || !effect->frame) return;
    Vector place;
    effect->frame->GetWorldPosition(place, effect->offset);
    place.w = 1;
    const float size = effect->color.x;
    const auto drawFire = [&](const Vector& foot, float scale, int passes) {
        constexpr float kTowardCamera = 15;
        SceneEffects.Fire.position = foot;
        SceneEffects.Fire.DrawFire(camera, scale, passes, kTowardCamera);
    };
    switch (effect->kind) {
        case EDIT_EFFECT_INFO::kFire: drawFire(place, size, kFireFlame | kFireGlow); break;
        case EDIT_EFFECT_INFO::kFlame: drawFire(place, size, kFireFlame); break;
        case EDIT_EFFECT_INFO::kGlow: drawFire(place, size, kFireGlow); break;
        case EDIT_EFFECT_INFO::kSmoke:
            // One puff in 13 counts. Effects share the count without a phase, so chimneys drawn in
            // the same frame puff together.
            if (group) EffectSmoke(group, place, size, 13);
            break;
        case EDIT_EFFECT_INFO::kCandle: {
            CCandleEffect& candle = SceneEffects.Candle;
            candle.SetPosition(place);
            candle.SetScale(size, effect->color.y);
            candle.Draw();
            // The candle's glow is the shared fire at a tenth of the size, 4 units lower: a candle
            // of size 20 gets a glow of 2.
            if (effect->vec3.x <= 0) drawFire({place.x, place.y - 4, place.z, 1}, 0.1f * size, kFireGlow);
            break;
        }
        default: break;
    }
}
