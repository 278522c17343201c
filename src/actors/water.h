// Water surfaces.
//
// A rectangle of W x H points whose heights follow a damped wave. The picture that lies behind it shows through, moved
// by the slope of the waves and tinted: whoever draws water first copies the frame into the work texture (a render
// target at the start of the textures' area, such as "water_buff").
//
// Each frame: any Shake() calls, Hamon(), DrawVu1(). Heights and stream lie in the arena given to SetSize(); copies of
// a surface share them.

#pragma once

#include <span>

#include "graphics/frame.h"
#include "graphics/visual.h"

class CDataAlloc2;

class CWater {
public:
    static constexpr int kMinSide = 2, kMaxSide = 64;

    // Corners in the frame's space; points run from corner 0 to 1 (W) and from 0 to 2 (H). The surface is level, at the
    // frame's own height.
    void SetVertex(const Vector& c0, const Vector& c1, const Vector& c2, const Vector& c3);
    // Still water of so many points, kept within the limits. Null: the arena of water surfaces.
    void SetSize(int w, int h, CDataAlloc2* arena = nullptr);
    // How fast waves run (stable up to 0.7) and die away, how high they are drawn and how far they move the picture.
    void SetParam(float newSpeed, float newDamping, float newHeightScale, float newTextureScale);
    void SetColor(uint8_t r, uint8_t g, uint8_t b, uint8_t a) { colour = {r, g, b, a}; }

    // Disturbs a point; beyond the grid it comes round from the other side. The border always stays at rest.
    void Shake(int x, int y, float power);
    // One step of the waves.
    void Hamon();

    // 1: nothing of it is in view.
    int CheckClip();
    // 0: not in view.
    int DrawVu1(RenderInfo* ri, sceVif1Packet* packet);

    // By point: i along W, j along H.
    float Height(int i, int j) const { return heights[static_cast<size_t>(i * h + j)]; }

    int w = 0;
    int h = 0;
    CFrameVu1 frame;  // places the surface in the world

private:
    int WriteStream(Bytes room, const RenderInfo& ri);

    std::span<float> heights;     // now
    std::span<float> oldHeights;  // one step before
    Vector corner[4] = {};
    CVisualPolyVu1 visual;
    spRGBA colour{128, 128, 128, 128};
    float waveSpeed = 0.1f;
    float damping = 0.015f;
    float heightScale = 0;
    float textureScale = 0;
};
