// What the effects of a scene share: the clock of those who give off particles, their pictures, the wind, and the one
// fire and the one candle that all parts of a place show.

#pragma once

#include "actors/fire.h"
#include "actors/particles.h"

struct SCENE_EFFECTS {
    int effect_count = 0;  // frames
    CTexture* smoke_tex = nullptr;
    CTexture* sibuki_tex = nullptr;  // spray
    CTexture* hamon_tex = nullptr;   // a ripple
    Vector wind_dir{};
    CFireOmni Fire;
    CCandleEffect Candle;
};
extern SCENE_EFFECTS SceneEffects;
