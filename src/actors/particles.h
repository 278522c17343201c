// Particles and small sprites in the scene: smoke, spray, ripples, dust under running feet, candle flames.
//
// Particles live in a group of their owner's and are never allocated; a full group drops new ones. Each frame the owner
// calls EffectMacroStep(), the emitters, and the group's Step() and Draw(). Times are frames, speeds units a frame.
//
// Particles without a texture aren't drawn. Nothing here hides what is drawn later, but particles without blending.

#pragma once

#include <span>

#include "graphics/mglib.h"

struct CTexture;

// A picture of an animated particle: shown before this frame of its life.
struct CEffectFrame {
    int endFrame = 0;
    const CTexture* texture = nullptr;
    CRect<int> rectangle{};
};

// How a particle starts.
struct CEffectParam {
    enum AlphaMode { kConstant = 0, kFadeIn = 1, kFadeOut = 2 };
    enum Blend { kNormal = 0, kAdd = 1, kSubtract = 2 };

    void Initialize() { *this = CEffectParam(); }

    int life = 0;
    int wobble = 0;  // 1: the place sways
    float baseWidth = 0;
    float baseHeight = 0;
    int flat = 0;        // 1: lies level; 0: faces the camera
    int sizeWobble = 0;  // 1: the size does
    Vector position{};
    Vector velocity{};
    Vector acceleration{};
    Vector wobbleAmplitude{};
    Vector wobbleFrequency{};  // radians a frame
    Vector scale{1, 1, 0, 0};  // of width and height
    Vector scaleVelocity{};
    Vector scaleWobbleAmplitude{};
    Vector scaleWobbleFrequency{};
    AlphaMode alphaMode = kConstant;
    int blend = kNormal;
    float startAlpha = 1;  // 0 to 1
    const CTexture* texture = nullptr;
    CRect<int> rectangle{};
    std::span<const CEffectFrame> frames{};  // in place of texture and rectangle, as long as one fits
    int frameCycle = 0;                      // above 0: the frames repeat after so many
};

class CEffect {
public:
    void Initialize() { *this = CEffect(); }
    void SetEffect(const CEffectParam& param);
    void Step();
    // With the blending in force.
    void Draw();

    int active = 0;
    int age = 0;
    float alpha = 1;
    float alphaStep = 0;
    CEffectParam now;  // place, speed and size as they are
};

class CEffectGroup {
public:
    void Initialize(std::span<CEffect> newEffects) { effects = newEffects; }
    // 0: no room.
    int EnterEffect(const CEffectParam& param);
    void Step();
    void Draw();
    void Clear();

private:
    std::span<CEffect> effects;
};

void EffectMacroStep(const Vector& wind);
// Emitters. Those with an interval give off one particle in so many frames.
void EffectSmoke(CEffectGroup* group, const Vector& position, float size, int interval);
void EffectWaterSpray(CEffectGroup* group, const Vector& position, const Vector& extent, int interval, int phase);
void EffectHamon(CEffectGroup* group, const Vector& position, float size);

// Dust under running feet.
class CRunEffect {
public:
    // 1: as bright as the ground.
    void Lighting(int on) { lighting = on; }
    void Set(const Vector& position);
    void Step();
    void Draw();

private:
    struct Puff {
        Vector position;
        float speed;  // upward
        int life;     // 0: free
    };
    int lighting = 0;
    int picture = 0;  // two take turns
    Puff puffs[8] = {};
};

class CCandleEffect {
public:
    void Initialize() { *this = CCandleEffect(); }
    void SetTexture(const CTexture* newTexture) { texture = newTexture; }
    void SetScale(float newWidth, float newHeight) { width = newWidth, height = newHeight; }
    void SetPosition(const Vector& newPosition) { position = newPosition; }
    void Step();
    void Draw() const;

    int on = 1;

private:
    float phase = 0;  // 0 to 8
    const CTexture* texture = nullptr;
    Vector position{};  // of the flame's foot
    float width = 1;
    float height = 1;
};

// A plain sprite that faces the camera.
class C3DSprite {
public:
    void Initialize() { *this = C3DSprite(); }
    void Draw() const;

    Vector position{};
    float width = 0;
    float height = 0;
    const CTexture* texture = nullptr;
    CRect<int> rectangle{};
    spRGBA colour{128, 128, 128, 128};
    int additive = 0;
    int noDepthWrite = 0;
};
