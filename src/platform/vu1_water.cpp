// The program for water.
//
// The points come as they lie on the screen, not yet divided by w. The surface shows the picture that was there before,
// moved by the slope of the waves: still water shows exactly what lies behind it.

#include <algorithm>

#include "platform/display.h"
#include "platform/gs_local.h"
#include "platform/vu1_local.h"

static constexpr float kHalfWidth = kFieldWidth / 2, kHalfHeight = kFieldHeight / 2;
static constexpr float kGlint = 1.0f / 14;  // how much brighter a wave is for each texel that it moves the picture

static GsVertex ToVertex(const VuCorner& corner) {
    const Vector& p = corner.position;
    const int x = static_cast<int>(p.x / p.w * 16), y = static_cast<int>(p.y / p.w * 16);
    // Slopes toward the light glint, those behind lie in shade.
    const float moveX = corner.s - kHalfWidth, moveY = corner.t - kHalfHeight;
    const float light = std::clamp(1 + (moveX + moveY) * kGlint, 0.75f, 1.75f);
    const auto byte = [](float value) { return static_cast<uint32_t>(std::clamp(value, 0.0f, 255.0f)); };
    const Vector& colour = corner.colour;
    // The texel behind the pixel, at its centre. Every second field is drawn half a line higher than the others.
    const auto texel = [](int place, uint64_t first, float move, int size) {
        const float behind = static_cast<float>(place - static_cast<int>(first)) / 16;
        return std::clamp(behind + move, 0.0f, static_cast<float>(size - 1)) + 0.5f;
    };
    return {.x = x,
            .y = y,
            .z = static_cast<uint32_t>(p.z / p.w),
            .rgba = byte(colour.x * light) | byte(colour.y * light) << 8 | byte(colour.z * light) << 16 |
                    byte(colour.w) << 24,
            .s = texel(x, gs.xyoffset.OFX, moveX, kFieldWidth),
            .t = texel(y, gs.xyoffset.OFY, moveY, kFieldHeight)};
}

void Vu1DrawWater(const VuBatch& batch) {
    const int count = *batch.At<int32_t>(1);
    if (count < 3 || count > kMaxVuVertices || !batch.Has(2 + 3 * count)) return;
    const auto* const positions = batch.At<Vector>(2);
    const Vector *const colours = positions + count, *const texels = colours + count;
    const auto& header = Vu1At<VuHeader>(0);

    // What lies outside the screen is cut off: there is no picture for it. The last pixel is drawn if the surface
    // reaches a sixteenth beyond its place.
    constexpr float kLast = -1 + 1.5f / 16;
    const float left = static_cast<float>(gs.xyoffset.OFX) / 16, top = static_cast<float>(gs.xyoffset.OFY) / 16;
    const VuView view = {header.clipMin.w,           header.clipMax.w,          left, top,
                         left + kFieldWidth + kLast, top + kFieldHeight + kLast};
    VuCorner corners[kMaxVuVertices];
    GsVertex vertices[kMaxVuVertices];
    for (int i = 0; i < count; i++) {
        corners[i] = {positions[i], colours[i], texels[i].x, texels[i].y, &vertices[i]};
        // Behind the eye there is no place on the screen, and nobody asks for one.
        if (positions[i].w >= header.clipMin.w) vertices[i] = ToVertex(corners[i]);
    }
    Vu1DrawInView(view, batch.Primitive(), {corners, static_cast<size_t>(count)}, ToVertex);
}
