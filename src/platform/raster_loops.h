// The rasteriser's inner loops. raster_avx512.cpp, raster_avx2.cpp and raster_plain.cpp compile them.
//
// Pixel centres have whole coordinates. A pixel on an edge belongs to the primitive to its right or below it. Eight
// pixels are worked on at a time, those of a triangle as 4 x 2, which small triangles fill better than a row of eight;
// both lie in one cache line of graphics memory. What doesn't change within a primitive is tested by branches, which
// the processor foresees; how a texture is read is a template's argument.

#pragma once

#include "platform/raster_sprites.h"
#include "platform/raster_triangles.h"

namespace {

void DrawSprite(const RasterState& state, DrawnArea& drawn, const GsVertex& a, const GsVertex& b) {
    switch (state.texture) {
        case kNearestTexel: return DrawSprite<kNearestTexel>(state, drawn, a, b);
        case kBilinear:
        case kMipmapped: return DrawSprite<kBilinear>(state, drawn, a, b);
        case kPixels: return DrawSprite<kPixels>(state, drawn, a, b);
        default: return DrawSprite<kUntextured>(state, drawn, a, b);
    }
}

}  // namespace
