// The rasteriser's inner loops, and what they are told.
//
// gs_draw.cpp decides everything that is the same for a run of primitives and writes it into a RasterState; the loops
// in raster_loops.h draw with it. They are built for AVX-512, AVX2 and plain x86-64, and give the same picture.

#pragma once

#include <cstdint>

#include "platform/gs.h"
#include "platform/gs_memory.h"
#include "platform/vertices.h"

// kPixels: sprites only. Each pixel shows that of another buffer in the same place.
enum TextureUse { kUntextured, kNearestTexel, kBilinear, kMipmapped, kPixels };

// The same number for each of eight pixels.
struct Eight {
    alignas(32) uint32_t lanes[8];
    constexpr Eight(uint32_t x = 0) : lanes{x, x, x, x, x, x, x, x} {}
};

// A decoded picture, row after row. Every texel stands together with the one below it, byte by byte: red, red below,
// blue, blue below, green, green below, alpha, alpha below. To the right of each row the picture begins again, and
// below the last row comes the first, so that the neighbours of edge texels are there.
struct TextureLevel {
    const uint64_t* texels = nullptr;
    int pitch = 0;  // texels from row to row
    int width = 0, height = 0;
    bool isOpaque = false;       // all of it
    Eight wrap;                  // coordinates in sixteenths keep these bits, across below, down above
    Eight steps;                 // texels from column to column and from row to row, packed like wrap
    float lastS = 0, lastT = 0;  // the largest coordinates in sixteenths when clamped
};
// The texel itself, with r in the low byte.
constexpr uint32_t Texel(uint64_t withTheOneBelow) {
    const auto byte = [&](int i) { return static_cast<uint32_t>(withTheOneBelow >> i * 8 & 0xFF); };
    return byte(0) | byte(4) << 8 | byte(2) << 16 | byte(6) << 24;
}
inline constexpr int kTexturePadding = 16;  // texels after each row
inline constexpr int kTextureLevels = 3;

// Normal: (source - destination) * source alpha + destination. Add: source * source alpha + destination.
enum BlendUse { kOpaque, kBlendNormal, kBlendAdd, kBlendFormula };

// How a word becomes a texel.
struct TexelBits {
    uint32_t keep = 0xFFFFFFFF, add = 0;
    bool blackIsClear = false;  // what has no colour has no alpha either
};

struct RasterState {
    // Pixels that may be drawn; right and bottom are the first ones that may not.
    int left = 0, top = 0, right = 0, bottom = 0;
    bool cutsTiles = false;  // these borders don't lie between tiles of 4 x 2 pixels
    int offset[2] = {};      // primitive coordinates of pixel 0, 0

    uint32_t colourBase = 0, depthBase = 0;  // byte offsets in graphics memory
    uint32_t pageRow = 0;                    // bytes from one row of pages to the next
    Eight colourBits, depthBits;             // which bits of a word are written
    bool testsDepth = false, writesDepth = false;
    Eight depthSlack;  // a pixel is hidden where the depth there is greater than its own plus this

    int turn = 0;  // 1: only triangles whose corners run clockwise matter; -1: counterclockwise; a strip's first one
    bool flatColour = false;  // of a triangle's last vertex
    TextureUse texture = kUntextured;
    TextureLevel levels[kTextureLevels];
    int lastLevel = 0;
    int levelBias = 0, levelShift = 0;  // K in sixteenths, L
    float attributeScale[8] = {};       // of s, t, q, fog and the colour, for the inner loops
    bool clamps = false, clampS = false, clampT = false;
    uint32_t pixelBase = 0;  // of kPixels: a byte offset like the two above
    TexelBits pixelBits;

    bool isOpaque = false;  // there is no texture, or an opaque one
    bool fog = false;
    uint32_t fogColour = 0;
    bool hasRareTests = false;      // one of the next two
    int alphaReference = 0;         // a pixel is drawn where its alpha is at least this
    bool testsDestination = false;  // and where the top alpha bit there is this one
    uint32_t destinationBit = 0;    // 0 or 0x80000000
    uint32_t destinationAlpha = 0;  // alpha of a 24-bit buffer, else 0
    BlendUse blend = kOpaque;
    sceGsAlpha formula;
};

// Constants of the inner loops. They are defined elsewhere, so that the loops read them from here: the compiler would
// make each one anew every time.
struct LaneConstants {
    Eight bytes = 0x00FF00FF;  // the lower byte of each half
    Eight upperBytes = 0xFF00FF00;
    Eight fractions = 0x000F000F;  // the lower four bits of each half
    Eight depths = 0x00FFFFFF;
    Eight one = 0x3F800000;  // 1.0
    // Added to a number of sixteenths, these leave its whole part in the lower half of the float; the second less 8.
    Eight wholeTexels = 0x4B400000, wholeCentred = 0x4B3FFFF8;
    // A little more than the colour, behind four other numbers, so that no rounding takes it below 0.
    alignas(32) float colourSlack[8] = {0, 0, 0, 0, 8192, 8192, 8192, 8192};
};
extern const LaneConstants kLanes;

// The pixels drawn so far, to know which pages were written: x in the lower half of a word, y in the upper. Each of
// eight lanes has its own.
struct DrawnArea {
    Eight leftTop = 0x7FFF7FFF, rightBottom = 0;
};

struct RasterLoops {
    // `vertices` holds the triangles of a list, strip or fan. The last of them wait for the next call, which must have
    // the same state but for `turn`, or for `finish`.
    void (*triangles)(const RasterState&, DrawnArea&, GsPrimitive, const GsVertex* vertices, int count);
    void (*finish)(const RasterState&, DrawnArea&);
    // Colour, depth and fog are those of the second corner.
    void (*sprite)(const RasterState&, DrawnArea&, const GsVertex& from, const GsVertex& to);
    void (*volumes)(const RasterState&, DrawnArea&, uint32_t rgba, const GsVolume* volumes, int count,
                    const GsVolume& around, const GsBox& box);
    TransformVertices* vertices;
    // One row of a picture with 32-bit words. Writes up to the next multiple of eight.
    void (*words)(const GsPicture&, int y, int count, const TexelBits&, uint32_t* row);
    // Puts the texels of two rows together as in TextureLevel; the same holds for its end.
    // True: the first row is opaque.
    bool (*texels)(const uint32_t* row, const uint32_t* below, int count, uint64_t* texels);
};
extern const RasterLoops kRasterAvx512, kRasterAvx2, kRasterPlain;

// Chosen at start for this machine. Tests and benchmarks set it.
extern const RasterLoops* rasterLoops;
