// The rasteriser's loop for volumes (GsFillVolumes), in rows of eight pixels.

#pragma once

#include "platform/raster_loops.h"

namespace {

// Where eight points lie outside: negative numbers.
//
// Neighbouring volumes have the same plane between them, turned round. The sums are made so that they then differ in
// their signs alone, and no point falls between the two.
inline Words OutsideVolume(const GsVolume& volume, Floats x, float y, Floats depth) {
    // Only the sign bits matter: ORed together, they mark a point that is behind even one plane.
    Words outside = AllWords(0);
    for (const float(&plane)[4] : volume.plane) {
        const float start = plane[1] * y + plane[3];
        // Rounding treats both signs alike, so a plane with all four numbers negated gives exactly
        // the negated sum. That holds only while every volume adds in this same order.
        outside = outside | Bits((AllFloats(plane[0]) * x + AllFloats(start)) + AllFloats(plane[2]) * depth);
    }
    return outside;
}

// Colours the pixels whose stored depth puts them in at least one volume, once each however many
// overlap there. Depth is read and never written. `around` only rejects blocks of eight and masks
// no single pixel, so it must enclose all the volumes.
void FillVolumes(const RasterState& state, DrawnArea& drawn, uint32_t rgba, const GsVolume* volumes, int count,
                 const GsVolume& around, const GsBox& box) {
    const float offsetX = static_cast<float>(state.offset[0]) / 16, offsetY = static_cast<float>(state.offset[1]) / 16;
    // Limits the number before the cast, which is undefined for values an int can't hold.
    // Not-a-number ends up at -1000000.
    const auto whole = [](float x) { return x > -1e6f ? x < 1e8f ? static_cast<int>(x) : 100000000 : -1000000; };
    const int left = Most(whole(box.from[0] - offsetX), state.left);
    // The right and bottom ends are exclusive, hence + 1: with an offset of 2048, a box from
    // 2058.5 to 2070.2 covers columns 10 to 22.
    const int right = Least(whole(box.to[0] - offsetX) + 1, state.right);
    const int top = Most(whole(box.from[1] - offsetY), state.top);
    const int bottom = Least(whole(box.to[1] - offsetY) + 1, state.bottom);
    if (left >= right || top >= bottom) return;
    Include(drawn, left, top, right, bottom);

    // One step of margin on both sides makes up for the truncation.
    const Words farthest = AllWords(whole(box.from[2]) - 1), nearest = AllWords(whole(box.to[2]) + 1);
    const Words colour = AllWords(static_cast<int>(rgba)), colourBits = Load(state.colourBits);
    const Floats lanes = ToFloats(RowLanes(0, 1)) + AllFloats(offsetX);
    for (int y = top; y < bottom; y++) {
        const uint32_t rowPart = RowPart(state, y);
        const float yNow = static_cast<float>(y) + offsetY;
        // Begins at a multiple of eight: for a left of 13 at column 8, with 8 to 12 masked out
        // below.
        for (int x = left & ~7; x < right; x += 8) {
            const uint32_t part = rowPart + ColumnPart(x);
            const Words depth = LoadWords(&gsMemory[(state.depthBase + part) & kMemoryMask]) & AllWords(0xFFFFFF);
            // A difference is negative where the depth is out of the box's range. This cheap test
            // comes before any plane is computed.
            Words outside = (depth - farthest) | (nearest - depth);
            if (AllNegative(outside)) continue;
            const Floats xNow = lanes + AllFloats(static_cast<float>(x)), depthNow = ToFloats(depth);
            outside = outside | OutsideVolume(around, xNow, yNow, depthNow);
            if (AllNegative(outside)) continue;

            Words inside = AllWords(0);
            // Ends early once all eight pixels are inside something.
            for (int i = 0; i < count && !AllNegative(inside); i++) {
                inside = inside | WithoutBits(Negative(OutsideVolume(volumes[i], xNow, yNow, depthNow)), AllWords(-1));
            }
            if (x < left || x + 8 > right) {
                const Words column = RowLanes(x, 1);
                inside = inside & Greater(column, AllWords(left - 1)) & Greater(AllWords(right), column);
            }
            uint8_t* const place = &gsMemory[(state.colourBase + part) & kMemoryMask];
            // Pixels outside, and bits that colourBits leaves out, keep what memory holds.
            Store(place, Choose(inside & colourBits, colour, LoadWords(place)));
        }
    }
}

}  // namespace
