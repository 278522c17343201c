// The rasteriser's inner loops, and what they are told.
//
// gs_draw.cpp decides everything that is the same for a run of primitives and writes it into a RasterState; the loops
// in raster_loops.h draw with it. They are built twice, for AVX2 and for plain x86-64, and give the same picture.

#pragma once

#include <cstdint>

#include "platform/gs.h"
#include "platform/vertices.h"

enum TextureUse { kUntextured, kNearestTexel, kBilinear, kMipmapped, kTextureUses };

// A picture decoded to 32-bit pixels, row after row. To the right of each row and below the last one the picture
// begins again, so that the neighbours of edge texels are there.
struct TextureLevel {
    const uint32_t* texels = nullptr;
    int pitch = 0;  // texels from row to row
    int width = 0, height = 0;
};
inline constexpr int kTexturePadding = 16;  // texels after each row
inline constexpr int kTextureLevels = 3;

enum BlendUse { kOpaque, kBlendNormal, kBlendFormula };  // normal: (source - destination) * source alpha + destination

struct RasterState {
    // Pixels that may be drawn; right and bottom are the first ones that may not.
    int left = 0, top = 0, right = 0, bottom = 0;
    int offsetX = 0, offsetY = 0;  // primitive coordinates of pixel 0, 0

    uint32_t colourBase = 0, depthBase = 0;  // byte offsets in graphics memory
    uint32_t pageRow = 0;                    // bytes from one row of pages to the next
    uint32_t colourBits = 0, depthBits = 0;  // which bits of a word are written
    bool usesDepth = false;
    int depthSlack = 0;  // a pixel is drawn where its depth plus this is greater than what is there

    bool flatColour = false;  // of a triangle's last vertex
    TextureUse texture = kUntextured;
    TextureLevel levels[kTextureLevels];
    int lastLevel = 0;
    int levelBias = 0, levelShift = 0;  // K in sixteenths, L
    float attributeScale[8] = {};       // of s, t, q, fog and the colour, for the inner loops
    bool clampS = false, clampT = false;

    bool fog = false;
    uint32_t fogColour = 0;
    int alphaReference = 0;         // a pixel is drawn where its alpha is at least this
    bool testsDestination = false;  // and where the top alpha bit there is this one
    uint32_t destinationBit = 0;    // 0 or 0x80000000
    uint32_t destinationAlpha = 0;  // alpha of a 24-bit buffer, else 0
    BlendUse blend = kOpaque;
    sceGsAlpha formula;
};

// The pixels drawn so far, to know which pages were written.
struct DrawnArea {
    int left = 1 << 20, top = 1 << 20, right = 0, bottom = 0;
};

struct RasterLoops {
    // `vertices` holds the triangles of a list, strip or fan.
    void (*triangles)(const RasterState&, DrawnArea&, GsPrimitive, const GsVertex* vertices, int count);
    // Colour, depth and fog are those of the second corner.
    void (*sprite)(const RasterState&, DrawnArea&, const GsVertex& from, const GsVertex& to);
    void (*volume)(const RasterState&, DrawnArea&, uint32_t rgba, const GsVolume&);
    TransformVertices* vertices;
};
extern const RasterLoops kRasterAvx2, kRasterPlain;

// Chosen at start for this machine. Tests and benchmarks set it.
extern const RasterLoops* rasterLoops;
