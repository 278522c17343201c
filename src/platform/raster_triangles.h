// Triangles, in tiles of 4 x 2 pixels. Part of raster_loops.h.
//
// FindInView() sorts out most triangles. SetUp() finds out about eight of the others at once. Draw() lists the tiles in
// which something of a triangle is to be seen, and Shade() colours them: simple loops, whose few branches the processor
// guesses right even for the smallest triangles, which are most.
//
// Triangles and tiles wait until there are enough for the next step, also from one call to the next. So depth is
// written some time before colour: the two buffers may not share bits.

#pragma once

#include "platform/raster_setup.h"

namespace {

// Pixel coordinates in a tile.
alignas(32) constexpr int32_t kLaneX[8] = {0, 1, 2, 3, 0, 1, 2, 3};
alignas(32) constexpr int32_t kLaneDown[8] = {0, 0, 0, 0, -1, -1, -1, -1};
alignas(32) constexpr float kFloatX[8] = {0, 1, 2, 3, 0, 1, 2, 3};
alignas(32) constexpr float kFloatY[8] = {0, 0, 0, 0, 1, 1, 1, 1};
alignas(32) constexpr uint32_t kHalvesX[8] = {0, 0x10001, 0x20002, 0x30003, 0, 0x10001, 0x20002, 0x30003};

// What the pixels of a tile add to the number of its first one.
inline Words Lanes(int right, int down) {
    return AllWords(right) * LoadWords(kLaneX) + (AllWords(down) & LoadWords(kLaneDown));
}

// The same for the attributes; for colours in halves, with eight bits of fraction.
struct Surface {
    Floats s, t, q, fog;
    Halves redBlue, greenAlpha;
    BlendUse blend;
    bool isInFog;

    void Find(const RasterState& state, const Triangle& triangle) {
        const Floats right = LoadFloats(triangle.attributesRight), down = LoadFloats(triangle.attributesDown);
        const Floats lowerRight = LowerFourTwice(right), lowerDown = LowerFourTwice(down);
        const Floats laneX = LoadFloats(kFloatX), laneY = LoadFloats(kFloatY);
        s = Spread<0>(lowerRight) * laneX + Spread<0>(lowerDown) * laneY;
        t = Spread<1>(lowerRight) * laneX + Spread<1>(lowerDown) * laneY;
        q = Spread<2>(lowerRight) * laneX + Spread<2>(lowerDown) * laneY;
        isInFog = state.fog && triangle.isInFog;
        if (isInFog) fog = Spread<3>(lowerRight) * laneX + Spread<3>(lowerDown) * laneY;
        Halves redBlueDown, greenAlphaDown;
        SpreadColour(UpperFourTwice(Rounded(right)), redBlue, greenAlpha);
        SpreadColour(UpperFourTwice(Rounded(down)), redBlueDown, greenAlphaDown);
        const Halves halvesX = AsHalves(LoadWords(kHalvesX)), below = AsHalves(LoadWords(kLaneDown));
        redBlue = redBlue * halvesX + (redBlueDown & below);
        greenAlpha = greenAlpha * halvesX + (greenAlphaDown & below);
        blend = BlendingOf(state, triangle.isOpaque);
    }
};

// A tile in which something is to be seen.
struct Tile {
    Words visible, depth;
    alignas(32) float attributes[8];  // of its first pixel
    Texels texels;
    uint32_t part;  // of its address
    int mip;        // level of the texture, in sixteenths
    const Surface* surface;
};

struct WaitingList {
    static constexpr int kManyTiles = 96, kTilesInRow = 2048 / 4, kSurfaces = 128;

    int triangleCount;
    const GsVertex* triangles[2 * kBatch];  // their first corners; the others follow
    GsVertex corners[kBatch][3];            // of triangles from earlier calls, whose vertices are gone

    int tileCount, surfaceCount;
    Tile tiles[kManyTiles + kTilesInRow];
    Texels smallerTexels[kManyTiles + kTilesInRow];  // of each tile, in the next mip level
    Surface surfaces[kSurfaces];
};
WaitingList waiting;
constexpr int kWide = 4;  // tiles; in wider triangles rows of tiles start and end at the edges

template <TextureUse kUse>
void Shade(const RasterState& state) {
    const Tile* const end = waiting.tiles + waiting.tileCount;
    // Dividing takes long: in a loop of its own, the processor does it for several tiles at once.
    for (Tile* tile = waiting.tiles; kUse != kUntextured && tile < end; tile++) {
        const Surface& surface = *tile->surface;
        const Floats near = LoadFloats(kLanes.one.lanes) / (AllFloats(tile->attributes[2]) + surface.q);
        const Floats s = (AllFloats(tile->attributes[0]) + surface.s) * near;
        const Floats t = (AllFloats(tile->attributes[1]) + surface.t) * near;
        if constexpr (kUse == kMipmapped) {
            tile->mip = MipLevel(state, tile->attributes[2]);
            FindMipTexels(state, tile->mip, s, t, tile->texels, waiting.smallerTexels[tile - waiting.tiles]);
        } else {
            tile->texels.Find(state.levels[0], FindTexels(state, kUse, state.levels[0], s, t));
        }
    }
    for (const Tile* tile = waiting.tiles; tile < end; tile++) {
        const Surface& surface = *tile->surface;
        Colours colour;
        SpreadColour(RoundedFourTwice(tile->attributes + 4), colour.redBlue, colour.greenAlpha);
        colour.redBlue = colour.redBlue + surface.redBlue;
        colour.greenAlpha = colour.greenAlpha + surface.greenAlpha;
        if constexpr (kUse == kUntextured) {
            colour = {colour.redBlue >> 8, colour.greenAlpha >> 8};
        } else {
            Colours texture;
            if constexpr (kUse == kMipmapped) {
                texture = ReadMipTexels(state, tile->mip, tile->texels, waiting.smallerTexels[tile - waiting.tiles]);
            } else {
                texture = ReadTexels(kUse, state.levels[0], tile->texels);
            }
            colour = Modulate(texture, {colour.redBlue >> 7, colour.greenAlpha >> 7});
        }
        if (surface.isInFog) {
            colour = Fog(state, colour, Rounded(AllFloats(tile->attributes[3]) + surface.fog));
        }
        WritePixels<32>(state, surface.blend, tile->part, tile->visible, tile->depth, colour);
    }
    waiting.tileCount = 0;
}

// Pixels of a tile that may not be drawn at all, as negative numbers.
inline Words Outside(const RasterState& state, int x, int y) {
    const Words column = AllWords(x) + Lanes(1, 0), row = AllWords(y) + Lanes(0, 1);
    return (column - AllWords(state.left)) | (AllWords(state.right - 1) - column) | (row - AllWords(state.top)) |
           (AllWords(state.bottom - 1) - row);
}

// The tiles of a row that reach inside all edges, given the numbers of its first pixel. For wide triangles only.
struct RowSpan {
    int from, to;
};
__attribute__((noinline)) RowSpan FindSpan(const Triangle& triangle, int number0, int number1, int number2) {
    const int numbers[3] = {number0, number1, number2};
    RowSpan span = {0, triangle.tilesAcross};
    for (int i = 0; i < 3; i++) {
        const int right = triangle.right[i], nextTile = right * 4;
        const int most = numbers[i] + Most(0, right * 3) + Most(0, triangle.nextRow[i] / 2);  // of the eight pixels
        if (right > 0 && most < 0) span.from = Most(span.from, (nextTile - 1 - most) / nextTile);
        if (right < 0) span.to = Least(span.to, most < 0 ? 0 : most / -nextTile + 1);
        if (right == 0 && most < 0) span.to = 0;
    }
    span.from = Least(span.from, span.to);
    return span;
}

inline int Product(int a, int b) { return static_cast<int>(static_cast<uint32_t>(a) * static_cast<uint32_t>(b)); }

template <TextureUse kUse>
inline void Draw(const RasterState& state, const Triangle& triangle) {
    Surface& surface = waiting.surfaces[waiting.surfaceCount++];
    surface.Find(state, triangle);
    const bool writesDepth = state.writesDepth && !state.hasRareTests;
    const auto firstOf = [&](int i) {
        return AllWords(triangle.first[i]) + Lanes(triangle.right[i], triangle.nextRow[i] >> 1);
    };
    Words row0 = firstOf(0), row1 = firstOf(1), row2 = firstOf(2);
    Words rowDepth = AllWords(triangle.first[kDepth]) + Lanes(triangle.right[kDepth], triangle.depthDown);
    Floats rowAttributes = LoadFloats(triangle.attributes);
    const Words nextTile0 = AllWords(triangle.right[0]) << 2, nextTile1 = AllWords(triangle.right[1]) << 2;
    const Words nextTile2 = AllWords(triangle.right[2]) << 2, nextDepth = AllWords(triangle.depthNextTile);
    const Floats nextAttributes = LoadFloats(triangle.attributesRight) * AllFloats(4);
    const Floats nextRowAttributes = LoadFloats(triangle.attributesDown) * AllFloats(2);
    uint32_t rowInPage = triangle.rowInPage, pages = triangle.pages;
    Tile* tile = waiting.tiles + waiting.tileCount;
    for (int row = 0; row < triangle.tilesDown; row++) {
        Words edge0 = row0, edge1 = row1, edge2 = row2, depth = rowDepth;
        Floats attributes = rowAttributes;
        uint32_t column = triangle.column;
        RowSpan span = {0, triangle.tilesAcross};
        if (triangle.tilesAcross > kWide) {
            span = FindSpan(triangle, First(edge0), First(edge1), First(edge2));
            edge0 = edge0 + AllWords(triangle.right[0] * 4 * span.from);
            edge1 = edge1 + AllWords(triangle.right[1] * 4 * span.from);
            edge2 = edge2 + AllWords(triangle.right[2] * 4 * span.from);
            depth = depth + AllWords(Product(triangle.depthNextTile, span.from));
            attributes = attributes + nextAttributes * AllFloats(static_cast<float>(span.from));
            column = ColumnPart(triangle.left + span.from * 4);
        }
        const uint32_t rowPart = rowInPage + pages;
        for (int i = span.from; i < span.to; i++) {
            const uint32_t part = rowPart + column;
            Words outside = edge0 | edge1 | edge2;  // where negative
            if (state.cutsTiles) outside = outside | Outside(state, triangle.left + i * 4, triangle.top + row * 2);
            const Words wholeDepth = depth >> 8;
            if (state.testsDepth || writesDepth) {
                const Words there = Place<32>(state.depthBase, part).Load();
                if (state.testsDepth) outside = outside | Hidden(state, wholeDepth, there);
                if (writesDepth) WriteDepth<32>(state, part, Greater(outside, AllWords(-1)), wholeDepth, there);
            }
            tile->visible = Greater(outside, AllWords(-1));
            tile->depth = wholeDepth;
            Store(tile->attributes, attributes);
            tile->part = part;
            tile->surface = &surface;
            tile += !AllNegative(outside);
            edge0 = edge0 + nextTile0;
            edge1 = edge1 + nextTile1;
            edge2 = edge2 + nextTile2;
            depth = depth + nextDepth;
            attributes = attributes + nextAttributes;
            column = NextColumn(column);
        }
        if (tile >= waiting.tiles + WaitingList::kManyTiles) {
            waiting.tileCount = static_cast<int>(tile - waiting.tiles);
            Shade<kUse>(state);
            tile = waiting.tiles;
        }
        row0 = row0 + AllWords(triangle.nextRow[0]);
        row1 = row1 + AllWords(triangle.nextRow[1]);
        row2 = row2 + AllWords(triangle.nextRow[2]);
        rowDepth = rowDepth + AllWords(triangle.nextRow[kDepth]);
        rowAttributes = rowAttributes + nextRowAttributes;
        NextRows(state, rowInPage, pages);
    }
    waiting.tileCount = static_cast<int>(tile - waiting.tiles);
}

// The first `count` of the triangles that wait. `isLast`: no tile may wait any longer.
template <TextureUse kUse>
void DrawWaiting(const RasterState& state, DrawnArea& drawn, int count, bool isLast) {
    Triangle triangles[kBatch];
    const int visible = count ? SetUp(state, drawn, waiting.triangles, triangles) & ((1 << count) - 1) : 0;
    for (int rest = visible; rest; rest &= rest - 1) {
        Draw<kUse>(state, triangles[__builtin_ctz(static_cast<unsigned>(rest))]);
        // The next triangle must see the depth of this one.
        if (state.writesDepth && state.hasRareTests) Shade<kUse>(state);
    }
    if (!isLast && waiting.surfaceCount <= WaitingList::kSurfaces - kBatch) return;
    Shade<kUse>(state);
    waiting.surfaceCount = 0;
}
void DrawWaiting(const RasterState& state, DrawnArea& drawn, int count, bool isLast) {
    switch (state.texture) {
        case kNearestTexel: return DrawWaiting<kNearestTexel>(state, drawn, count, isLast);
        case kBilinear: return DrawWaiting<kBilinear>(state, drawn, count, isLast);
        case kMipmapped: return DrawWaiting<kMipmapped>(state, drawn, count, isLast);
        default: return DrawWaiting<kUntextured>(state, drawn, count, isLast);
    }
}

void FinishTriangles(const RasterState& state, DrawnArea& drawn) {
    for (int i = waiting.triangleCount; i < kBatch; i++) waiting.triangles[i] = waiting.triangles[0];
    DrawWaiting(state, drawn, waiting.triangleCount, true);
    waiting.triangleCount = 0;
}

void DrawTriangles(const RasterState& state, DrawnArea& drawn, GsPrimitive primitive, const GsVertex* vertices,
                   int count) {
    if (primitive == kPrimTriangleFan) {
        for (int i = 2; i < count; i++) {
            const GsVertex corners[3] = {vertices[0], vertices[i - 1], vertices[i]};
            DrawTriangles(state, drawn, kPrimTriangle, corners, 3);
        }
        return;
    }
    const bool isStrip = primitive == kPrimTriangleStrip;
    const int step = isStrip ? 1 : 3, triangleCount = count < 3 ? 0 : (count - 3) / step + 1;
    const int together = Least(triangleCount, kBatch);
    int kept = waiting.triangleCount;
    for (int next = 0; next < triangleCount; next += kBatch) {
        // The last eight may contain some that have had their turn.
        const int first = Most(Least(next, triangleCount - kBatch), 0);
        int inView = -1 << (next - first) & 0xFF;
        if (together == kBatch) {
            const int turn = isStrip && first % 2 ? -state.turn : state.turn;
            inView &= FindInView(state, vertices + first * step, isStrip, turn);
        }
        if (!inView) continue;
        for (int i = 0; i < together; i++) {
            waiting.triangles[waiting.triangleCount] = vertices + (first + i) * step;
            waiting.triangleCount += inView >> i & 1;
        }
        if (waiting.triangleCount < kBatch) continue;
        DrawWaiting(state, drawn, kBatch, false);
        waiting.triangleCount -= kBatch;
        for (int i = 0; i < kBatch; i++) waiting.triangles[i] = waiting.triangles[i + kBatch];
        kept = 0;
    }
    for (int i = kept; i < waiting.triangleCount; i++) {
        for (int corner = 0; corner < 3; corner++) waiting.corners[i][corner] = waiting.triangles[i][corner];
        waiting.triangles[i] = waiting.corners[i];
    }
}

}  // namespace
