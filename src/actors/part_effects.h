// Fires, candles and smoke that belong to parts of a place: a lantern that is lit at night, a chimney.
//
// An effect hangs on a frame of the part's model. It is there during its hours, while its map flag is clear and its
// frame is shown. All fires of a place show one flame, and all candles another: EditEffectStep() once a frame, then
// while drawing EditEffectStep2() and DrawEditEffect() for each effect that CheckEditEffect() lets through.

#pragma once

#include "platform/vu0.h"

class CCamera;
class CEffectGroup;
class CFrame;
struct EPARTS_FUNC_DATA;

struct EDIT_EFFECT_INFO {
    enum Kind {
        kNone = 0,
        kFire = 1,  // flame and glow
        kFlame = 2,
        kGlow = 3,
        kSmoke = 4,
        kLight = 5,  // of the part's, like kSound not drawn here
        kCandle = 6,
        kSound = 7,
    };

    char name[16] = {};  // of the frame
    int kind = kNone;
    int flag = 0;  // a map flag that switches the effect off; 0 or less: none
    float time_on = 0;
    float time_off = 0;  // the town's clock; equal: always on
    CFrame* frame = nullptr;
    Vector offset{0, 0, 0, 1};  // in the frame's space
    Vector color{};             // x: the size, for candles with y. Lights: their colour
    Vector vec3{};              // candles: x above 0: without a glow
};

// The frame by the effect's name, or else the model itself.
void InitEditEffect(CFrame* model, EDIT_EFFECT_INFO* effect);
// As a part's function point says. 0: it is for something else.
int InitEditEffect(CFrame* model, const EPARTS_FUNC_DATA& point, EDIT_EFFECT_INFO* effect);

// 1: it is there now.
int CheckEditEffect(const EDIT_EFFECT_INFO* effect, float clock);

void EditEffectStep();
void EditEffectStep2();
// Null group: no smoke.
void DrawEditEffect(const EDIT_EFFECT_INFO* effect, const CCamera& camera, CEffectGroup* group);
