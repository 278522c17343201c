// The rasteriser's loop for volumes (GsFillVolume), in rows of eight pixels.

#pragma once

#include "platform/raster_loops.h"

namespace {

// Where eight rows can show something of a volume: pixels from `first` to before `end`.
struct RowEnds {
    alignas(32) int32_t first[8], end[8];
};

// A plane leaves a row at some x, if it's as favourable as the volume's depths allow.
inline void FindEnds(const GsVolume& volume, Floats y, float offsetX, RowEnds& ends) {
    Floats first = AllFloats(volume.from[0]), end = AllFloats(volume.to[0]);
    for (const float(&plane)[4] : volume.plane) {
        const float slope = plane[0];
        if (slope == 0) continue;
        const float nearest = plane[2] * volume.to[2], farthest = plane[2] * volume.from[2];
        const float best = plane[3] + (nearest > farthest ? nearest : farthest);
        const Floats x = (y * AllFloats(plane[1]) + AllFloats(best)) * AllFloats(-1 / slope);
        if (slope > 0) {
            first = Higher(x, first);
        } else {
            end = Lower(x, end);
        }
    }
    // A pixel more on each side: the numbers are rounded.
    const Floats offset = AllFloats(offsetX);
    Store(ends.first, Truncated(Higher(first - offset, AllFloats(1))) - AllWords(1));
    Store(ends.end, Truncated(Higher(end - offset, AllFloats(-2))) + AllWords(2));
}

void FillVolume(const RasterState& state, DrawnArea& drawn, uint32_t rgba, const GsVolume& volume) {
    const float offsetX = static_cast<float>(state.offset[0]) / 16, offsetY = static_cast<float>(state.offset[1]) / 16;
    const auto pixel = [](float x) { return x > -1e6f ? x < 1e6f ? static_cast<int>(x) : 1000000 : -1000000; };
    const int left = Most(pixel(volume.from[0] - offsetX), state.left);
    const int right = Least(pixel(volume.to[0] - offsetX) + 1, state.right);
    const int top = Most(pixel(volume.from[1] - offsetY), state.top);
    const int bottom = Least(pixel(volume.to[1] - offsetY) + 1, state.bottom);
    if (left >= right || top >= bottom) return;
    Include(drawn, left, top, right, bottom);

    constexpr int kPlanes = GsVolume::kPlanes;
    Floats across[kPlanes], perDepth[kPlanes];
    for (int i = 0; i < kPlanes; i++) {
        across[i] = AllFloats(volume.plane[i][0]);
        perDepth[i] = AllFloats(volume.plane[i][2]);
    }
    const Words colour = AllWords(static_cast<int>(rgba)), colourBits = Load(state.colourBits);
    const Floats lanes = ToFloats(RowLanes(0, 1));
    RowEnds ends;
    for (int y = top; y < bottom; y++) {
        const int row = (y - top) & 7;
        if (row == 0) {
            FindEnds(volume, lanes + AllFloats(static_cast<float>(y) + offsetY), offsetX, ends);
        }
        const int first = Most(ends.first[row], left), end = Least(ends.end[row], right);
        const uint32_t rowPart = RowPart(state, y);
        float start[kPlanes];
        for (int i = 0; i < kPlanes; i++) {
            start[i] = volume.plane[i][1] * (static_cast<float>(y) + offsetY) + volume.plane[i][3];
        }
        for (int x = first & ~7; x < end; x += 8) {
            const uint32_t part = rowPart + ColumnPart(x);
            const Words depth = LoadWords(&gsMemory[(state.depthBase + part) & kMemoryMask]) & AllWords(0xFFFFFF);
            const Floats z = ToFloats(depth), xNow = lanes + AllFloats(static_cast<float>(x) + offsetX);
            // Neighbouring volumes have the same plane between them, turned round. All is computed so that no point
            // falls between them.
            Words outside = AllWords(0);
            for (int i = 0; i < kPlanes; i++) {
                outside = outside | Bits((across[i] * xNow + AllFloats(start[i])) + perDepth[i] * z);
            }
            if (AllNegative(outside)) continue;
            if (x < left || x + 8 > right) {
                const Words column = RowLanes(x, 1);
                outside = outside | (column - AllWords(left)) | (AllWords(right - 1) - column);
            }
            uint8_t* const place = &gsMemory[(state.colourBase + part) & kMemoryMask];
            Store(place, Choose(WithoutBits(Negative(outside), colourBits), colour, LoadWords(place)));
        }
    }
}

}  // namespace
