// Triangles, in tiles of 4 x 2 pixels. Part of raster_loops.h.
//
// Draw() lists the tiles in which something of a triangle is to be seen, and Shade() draws those: two simple loops,
// whose few branches the processor guesses right even for the smallest triangles, which are most.

#pragma once

#include "platform/raster_edges.h"

namespace {

// How the attributes run over a triangle: s t q fog and the colour.
struct Surface {
    Floats first;                // of the first tile's first pixel
    Floats nextTile, nextRow;    // steps from there
    Floats s, t, q, fog;         // what a tile's pixels add to them
    Halves redBlue, greenAlpha;  // the same, with eight bits of fraction
};

// A tile in which something is to be seen.
struct Tile {
    Words visible, depth;
    alignas(32) float attributes[8];  // of its first pixel
    uint32_t part;                    // of its address
};

// Large triangles are drawn in several goes.
constexpr int kTilesAtOnce = 32, kTilesInRow = 2048 / 4;
constexpr int kWide = 4;  // tiles; in wider triangles rows of tiles start and end at the edges

inline void FindSurface(const RasterState& state, bool textured, const GsVertex& a, const GsVertex& b,
                        const GsVertex& c, const Triangle& triangle, Surface& surface) {
    const Floats scale = LoadFloats(state.attributeScale);
    const Floats start = Attributes(&a.s, state.flatColour ? c.rgba : a.rgba) * scale;
    const Floats toB = Attributes(&b.s, state.flatColour ? c.rgba : b.rgba) * scale - start;
    const Floats toC = Attributes(&c.s, c.rgba) * scale - start;
    const Floats share = AllFloats(static_cast<float>(triangle.perPixel));
    const Floats right = (toB * SpreadFirst(triangle.ca) + toC * SpreadFirst(triangle.ab)) * share;
    const Floats down = (toB * SpreadSecond(triangle.ca) + toC * SpreadSecond(triangle.ab)) * share;
    surface.first = start + right * SpreadFirst(triangle.toFirst) + down * SpreadSecond(triangle.toFirst) +
                    LoadFloats(kLanes.colourSlack);
    surface.nextTile = right * AllFloats(4);
    surface.nextRow = down + down;

    const Floats laneX = LoadFloats(kLaneX), laneY = LoadFloats(kLaneY);
    const Floats lowerRight = LowerFourTwice(right), lowerDown = LowerFourTwice(down);
    if (textured) {
        surface.s = Spread<0>(lowerRight) * laneX + Spread<0>(lowerDown) * laneY;
        surface.t = Spread<1>(lowerRight) * laneX + Spread<1>(lowerDown) * laneY;
        surface.q = Spread<2>(lowerRight) * laneX + Spread<2>(lowerDown) * laneY;
    }
    if (state.fog) surface.fog = Spread<3>(lowerRight) * laneX + Spread<3>(lowerDown) * laneY;
    Halves redBlueRight, greenAlphaRight, redBlueDown, greenAlphaDown;
    SpreadColour(UpperFourTwice(Rounded(right)), redBlueRight, greenAlphaRight);
    SpreadColour(UpperFourTwice(Rounded(down)), redBlueDown, greenAlphaDown);
    const Halves laneXX = AsHalves(LoadWords(kLaneXX)), laneYY = AsHalves(LoadWords(kLaneYY));
    surface.redBlue = redBlueRight * laneXX + redBlueDown * laneYY;
    surface.greenAlpha = greenAlphaRight * laneXX + greenAlphaDown * laneYY;
}

template <TextureUse kUse>
void Shade(const RasterState& state, const Surface& surface, const Tile* tiles, const Tile* end) {
    for (const Tile* tile = tiles; tile < end; tile++) {
        Colours colour;
        SpreadColour(RoundedFourTwice(tile->attributes + 4), colour.redBlue, colour.greenAlpha);
        colour.redBlue = colour.redBlue + surface.redBlue;
        colour.greenAlpha = colour.greenAlpha + surface.greenAlpha;
        if constexpr (kUse == kUntextured) {
            colour = {colour.redBlue >> 8, colour.greenAlpha >> 8};
        } else {
            const Floats near = LoadFloats(kLanes.one.lanes) / (AllFloats(tile->attributes[2]) + surface.q);
            const Floats s = (AllFloats(tile->attributes[0]) + surface.s) * near;
            const Floats t = (AllFloats(tile->attributes[1]) + surface.t) * near;
            const Colours texture = kUse == kMipmapped ? ReadMipLevels(state, tile->attributes[2], s, t)
                                                       : ReadTexture(state, kUse, state.levels[0], s, t);
            colour = Modulate(texture, {colour.redBlue >> 7, colour.greenAlpha >> 7});
        }
        if (state.fog) colour = Fog(state, colour, Rounded(AllFloats(tile->attributes[3]) + surface.fog));
        WritePixels<32>(state, tile->part, tile->visible, tile->depth, colour);
    }
}

// Pixels of a tile that may not be drawn at all, as negative numbers.
inline Words Outside(const RasterState& state, int x, int y) {
    const Words column = AllWords(x) + Lanes(1, 0), row = AllWords(y) + Lanes(0, 1);
    return (column - AllWords(state.left)) | (AllWords(state.right - 1) - column) | (row - AllWords(state.top)) |
           (AllWords(state.bottom - 1) - row);
}

// Leaves out the tiles of a row that lie wholly outside an edge, whose number is `first` in the row's first tile.
inline void Narrow(int first, int nextTile, int nextRow, int& from, int& to) {
    const int most = first + Most(0, nextTile / 4 * 3) + Most(0, nextRow / 2);  // of the eight pixels
    if (nextTile > 0 && most < 0) from = Most(from, (nextTile - 1 - most) / nextTile);
    if (nextTile < 0) to = Least(to, most < 0 ? 0 : most / -nextTile + 1);
    if (nextTile == 0 && most < 0) to = 0;
}

template <TextureUse kUse>
inline void Draw(const RasterState& state, const Triangle& triangle, const Surface& surface, Tile* tiles) {
    const int left = triangle.left & ~3, top = triangle.top & ~1;
    const int tilesAcross = (triangle.right - left + 3) >> 2;
    uint32_t rowInPage = RowInPage(top), pages = static_cast<uint32_t>(top) / 32 * state.pageRow;
    const uint32_t firstColumn = ColumnPart(left);
    const Words nextTile0 = AllWords(triangle.nextTile[0]), nextTile1 = AllWords(triangle.nextTile[1]);
    const Words nextTile2 = AllWords(triangle.nextTile[2]), nextDepth = AllWords(triangle.nextTile[kDepth]);
    const __m128i nextRow = _mm_load_si128(reinterpret_cast<const __m128i*>(triangle.nextRow));
    __m128i first = _mm_load_si128(reinterpret_cast<const __m128i*>(triangle.first));
    Floats firstAttributes = surface.first;
    Tile* tile = tiles;
    for (int y = top; y < triangle.bottom; y += 2) {
        alignas(16) int number[kNumbers];
        _mm_store_si128(reinterpret_cast<__m128i*>(number), first);
        int from = 0, to = tilesAcross;
        uint32_t column = firstColumn;
        Floats attributes = firstAttributes;
        if (tilesAcross > kWide) {
            for (int i = 0; i < 3; i++) Narrow(number[i], triangle.nextTile[i], triangle.nextRow[i], from, to);
            for (int i = 0; i < kNumbers; i++) {
                number[i] = static_cast<int>(static_cast<uint32_t>(number[i]) +
                                             static_cast<uint32_t>(Times(triangle.nextTile[i], from)));
            }
            attributes = attributes + surface.nextTile * AllFloats(static_cast<float>(from));
            column = ColumnPart(left + from * 4);
        }
        const uint32_t rowPart = rowInPage + pages;
        Words edge0 = AllWords(number[0]) + triangle.lanes[0], edge1 = AllWords(number[1]) + triangle.lanes[1];
        Words edge2 = AllWords(number[2]) + triangle.lanes[2],
              depth = AllWords(number[kDepth]) + triangle.lanes[kDepth];
        for (int i = from; i < to; i++) {
            const uint32_t part = rowPart + column;
            Words outside = edge0 | edge1 | edge2;  // where negative
            if (triangle.clips) outside = outside | Outside(state, left + i * 4, y);
            const Words wholeDepth = depth >> 8;
            if (state.testsDepth) {
                outside = outside | Hidden(state, wholeDepth, Place<32>(state.depthBase, part).Load());
            }
            tile->visible = Greater(outside, AllWords(-1));
            tile->depth = wholeDepth;
            Store(tile->attributes, attributes);
            tile->part = part;
            tile += !AllNegative(outside);
            edge0 = edge0 + nextTile0;
            edge1 = edge1 + nextTile1;
            edge2 = edge2 + nextTile2;
            depth = depth + nextDepth;
            attributes = attributes + surface.nextTile;
            column = NextColumn(column);
        }
        if (tile >= tiles + kTilesAtOnce) {
            Shade<kUse>(state, surface, tiles, tile);
            tile = tiles;
        }
        first = _mm_add_epi32(first, nextRow);
        firstAttributes = firstAttributes + surface.nextRow;
        NextRows(state, rowInPage, pages);
    }
    Shade<kUse>(state, surface, tiles, tile);
}

// 1: the corners run clockwise on the screen.
inline int Turn(const GsVertex& a, const GsVertex& b, const GsVertex& c) {
    const auto across = [&](const GsVertex& v) { return static_cast<int64_t>(v.x - a.x); };
    const auto down = [&](const GsVertex& v) { return static_cast<int64_t>(v.y - a.y); };
    return across(b) * down(c) > across(c) * down(b) ? 1 : -1;
}

template <TextureUse kUse>
void DrawTriangles(const RasterState& state, DrawnArea& drawn, GsPrimitive primitive, const GsVertex* vertices,
                   int count) {
    Triangle triangle;
    Surface surface;
    Tile tiles[kTilesAtOnce + kTilesInRow];
    const int step = primitive == kPrimTriangle ? 3 : 1;
    int turn = state.turn;
    for (int i = 0; i + 2 < count; i += step) {
        const GsVertex& a = vertices[primitive == kPrimTriangleFan ? 0 : i];
        const GsVertex &b = vertices[i + 1], &c = vertices[i + 2];
        const bool isHidden = turn != 0 && Turn(a, b, c) != turn;
        if (primitive == kPrimTriangleStrip) turn = -turn;
        if (isHidden) continue;
        if (!FindEdges(state, a, b, c, drawn, triangle)) continue;
        FindDepth(a, b, c, triangle);
        FindSurface(state, kUse != kUntextured, a, b, c, triangle, surface);
        Draw<kUse>(state, triangle, surface, tiles);
    }
}

}  // namespace
