// Torches and camp fires.
//
// A flame is a picture that FireCreate() paints anew each frame into the texture "blender": embers ("d01e03") that rise
// through a changing shape ("d01e02"). All flames of a frame show the same picture. A heat haze is a piece of the
// finished scene that wavers; it uses the same texture.
//
// Each frame: FireStep() and RasterStep(); while drawing FireCreate(), then for each fire its position and DrawFire().
// The haze of all fires comes before FireCreate() or after the last DrawFire(). Pictures that aren't there leave out
// their part.

#pragma once

#include <cstdint>

#include "platform/vu0.h"

class CCamera;
struct CTexture;

enum FirePass { kFireFlame = 1, kFireGlow = 2 };

class CFireOmni {
public:
    void FireStep();
    void FireCreate();
    // Null: "lightling" and "blender".
    void SetTexture(const CTexture* glow, const CTexture* flame);
    // The glow is hidden only by what stands this much nearer to the camera than the fire. Restarts the game's random
    // numbers.
    void DrawFire(const CCamera& camera, float scale, int passes, float toward);

    void RasterStep();
    void DrawRaster();

    Vector position{0, 0, 0, 1};  // of the fire's foot

private:
    void DrawGlow(const CTexture* glow, const Vector& heart, const CCamera& camera, float scale, float toward);

    float hazePhase = 0;  // 0 to 8
    float bandRow = 0;    // 0 to 128
    float cell = 15;      // of the flame's shapes, counting down
    float flickerX = 1;
    float flickerY = 1;
    uint16_t seed = 0;
    int glowCounter = 0;
    const CTexture* glowTexture = nullptr;
    const CTexture* flameTexture = nullptr;
};

// How haze wavers: a period of `n` steps (up to 32), so many pixels wide at a middling distance.
void initBlendCnt(int n, float amplitude);
