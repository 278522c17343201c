// Triangles, in tiles of 4 x 2 pixels. Part of raster_loops.h.
//
// SetUp() finds where a triangle lies and how its edges and attributes change over the screen. Draw() lists the tiles
// in which something of it is to be seen, and Shade() draws those: two simple loops, whose few branches the processor
// guesses right even for the smallest triangles, which are most.

#pragma once

#include "platform/raster_pixels.h"

namespace {

// A whole number that changes evenly over the screen, for the eight pixels of a tile.
struct Plane {
    Words first;    // in the first tile
    Words right;    // to the next tile
    Words nextRow;  // from behind the last tile of a row to the first of the next
};

struct Triangle {
    int left, top, right, bottom;  // pixels; right and bottom are the first ones outside
    int tilesAcross;
    bool clips;                                          // tiles reach over the edge of what may be drawn
    Plane edges[3];                                      // 0 or more: inside
    Plane depth;                                         // with eight bits of fraction
    Floats attributes, attributesRight, attributesDown;  // s t q fog and colour of a tile's first pixel
    Floats s, t, q, fog;                                 // what a tile's pixels add to them
    Halves redBlue, greenAlpha;                          // the same, with eight bits of fraction
};

// A tile in which something is to be seen.
struct Tile {
    Words visible, depth;
    alignas(32) float attributes[8];
    uint32_t part;  // of its address
};

// Large triangles are drawn in several goes.
constexpr int kTilesAtOnce = 32, kTilesInRow = 2048 / 4;

// Pixel coordinates in a tile: x in the lower half, y in the upper.
alignas(32) constexpr uint32_t kLaneXY[8] = {0, 1, 2, 3, 0x10000, 0x10001, 0x10002, 0x10003};
alignas(32) constexpr uint32_t kLaneXX[8] = {0, 0x10001, 0x20002, 0x30003, 0, 0x10001, 0x20002, 0x30003};
alignas(32) constexpr uint32_t kLaneYY[8] = {0, 0, 0, 0, 0x10001, 0x10001, 0x10001, 0x10001};
alignas(32) constexpr float kLaneX[8] = {0, 1, 2, 3, 0, 1, 2, 3};
alignas(32) constexpr float kLaneY[8] = {0, 0, 0, 0, 1, 1, 1, 1};
alignas(32) constexpr int32_t kLaneRight1[8] = {0, -1, 0, -1, 0, -1, 0, -1};
alignas(32) constexpr int32_t kLaneRight2[8] = {0, 0, -1, -1, 0, 0, -1, -1};
alignas(32) constexpr int32_t kLaneDown[8] = {0, 0, 0, 0, -1, -1, -1, -1};

inline int Times(int a, int b) { return static_cast<int>(static_cast<uint32_t>(a) * static_cast<uint32_t>(b)); }

// start + right * x + down * y
inline Words Lanes(int start, int right, int down) {
    return AllWords(start) + (AllWords(right) & LoadWords(kLaneRight1)) +
           (AllWords(Times(right, 2)) & LoadWords(kLaneRight2)) + (AllWords(down) & LoadWords(kLaneDown));
}

// Where a triangle lies. The numbers of its edges grow evenly over the screen; what they grow by also says how every
// attribute changes: (to b * edge ca + to c * edge ab) / area.
struct Shape {
    __m128 ab, ca;    // growth of two edges' numbers, to the right and down
    __m128 first;     // from a to the first tile, in pixels
    double perPixel;  // 16 / area; 0 for needles, whose numbers would be wild: they have a's attributes everywhere
};

inline void SetBounds(const RasterState& state, __m128i leftTop, __m128i rightBottom, DrawnArea& drawn,
                      Triangle& triangle) {
    const __m128i atLeftTop = _mm_cmpeq_epi16(leftTop, _mm_cvtsi32_si128(state.leftTop));
    const __m128i atRightBottom = _mm_cmpeq_epi16(rightBottom, _mm_cvtsi32_si128(state.rightBottom));
    const int atBorder =
        _mm_cvtsi128_si32(_mm_or_si128(_mm_and_si128(atLeftTop, leftTop), _mm_and_si128(atRightBottom, rightBottom)));
    triangle.clips = atBorder & 0x10003;
    const int lt = _mm_cvtsi128_si32(leftTop), rb = _mm_cvtsi128_si32(rightBottom);
    triangle.left = lt & 0xFFFF;
    triangle.top = lt >> 16;
    triangle.right = rb & 0xFFFF;
    triangle.bottom = rb >> 16;
    triangle.tilesAcross = ((triangle.right + 3) >> 2) - (triangle.left >> 2);
    Include(drawn, leftTop, rightBottom);
}

inline bool Needle(int64_t area, int64_t width, int64_t height) {
    return (area < 0 ? -area : area) < (width * width + height * height) >> 13;
}

// Any triangle. Corners are numbers of sixteenths from pixel 0, 0.
__attribute__((noinline)) bool FindFarShape(const RasterState& state, const GsVertex& a, const GsVertex& b,
                                            const GsVertex& c, DrawnArea& drawn, Triangle& triangle, Shape& shape) {
    const auto fromFirstPixel = [&](int value, int axis) { return Least(Most(value, 0), 0xFFFF) - state.offset[axis]; };
    const int px[4] = {fromFirstPixel(a.x, 0), fromFirstPixel(b.x, 0), fromFirstPixel(c.x, 0), fromFirstPixel(a.x, 0)};
    const int py[4] = {fromFirstPixel(a.y, 1), fromFirstPixel(b.y, 1), fromFirstPixel(c.y, 1), fromFirstPixel(a.y, 1)};
    const int lowestX = Least(px[0], Least(px[1], px[2])), highestX = Most(px[0], Most(px[1], px[2]));
    const int lowestY = Least(py[0], Least(py[1], py[2])), highestY = Most(py[0], Most(py[1], py[2]));
    const int left = Most((lowestX + 15) >> 4, state.left), right = Least((highestX + 15) >> 4, state.right);
    const int top = Most((lowestY + 15) >> 4, state.top), bottom = Least((highestY + 15) >> 4, state.bottom);
    const int64_t area =
        static_cast<int64_t>(px[1] - px[0]) * (py[2] - py[0]) - static_cast<int64_t>(px[2] - px[0]) * (py[1] - py[0]);
    if (left >= right || top >= bottom || area == 0) return false;
    SetBounds(state, _mm_cvtsi32_si128(left | top << 16), _mm_cvtsi32_si128(right | bottom << 16), drawn, triangle);
    const int x = (left & ~3) * 16, y = (top & ~1) * 16;
    for (int i = 0; i < 3; i++) {
        const int sign = area < 0 ? -1 : 1;
        const int across = sign * (py[i] - py[i + 1]), down = sign * (px[i + 1] - px[i]);
        const bool owns = across > 0 || (across == 0 && down > 0);
        const int64_t start = static_cast<int64_t>(across) * (x - px[i]) + static_cast<int64_t>(down) * (y - py[i]);
        triangle.edges[i] = {Lanes(static_cast<int>((start - (owns ? 0 : 1)) >> 4), across, down), AllWords(across * 4),
                             AllWords(down * 2 - across * 4 * triangle.tilesAcross)};
    }
    const auto pair = [](int p, int q) { return _mm_cvtepi32_ps(_mm_setr_epi32(p, q, 0, 0)); };
    shape.ab = pair(py[0] - py[1], px[1] - px[0]);
    shape.ca = pair(py[2] - py[0], px[0] - px[2]);
    shape.first = _mm_mul_ps(pair(x - px[0], y - py[0]), _mm_set1_ps(1.0f / 16));
    const bool needle = Needle(area, highestX - lowestX, highestY - lowestY);
    shape.perPixel = needle ? 0.0 : 16.0 / static_cast<double>(area);
    return true;
}

// False: nothing of it can be seen. Corners near the screen, as nearly all are, fit into 16 bits.
inline bool FindShape(const RasterState& state, const GsVertex& a, const GsVertex& b, const GsVertex& c,
                      DrawnArea& drawn, Triangle& triangle, Shape& shape) {
    const auto load = [](const GsVertex& v) { return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(&v.x)); };
    const __m128i offset = _mm_load_si128(reinterpret_cast<const __m128i*>(state.offset)), first = load(a);
    const __m128i corner = _mm_packs_epi32(_mm_sub_epi32(_mm_unpacklo_epi64(first, load(b)), offset),
                                           _mm_sub_epi32(_mm_unpacklo_epi64(load(c), first), offset));  // a b c a
    if (_mm_movemask_epi8(_mm_add_epi16(corner, _mm_set1_epi16(0x2000))) & 0xAAAA) {
        return FindFarShape(state, a, b, c, drawn, triangle, shape);
    }
    const __m128i next = _mm_shuffle_epi32(corner, _MM_SHUFFLE(3, 3, 2, 1));
    const __m128i last = _mm_shuffle_epi32(corner, _MM_SHUFFLE(3, 3, 3, 2));
    const __m128i lowest = _mm_min_epi16(_mm_min_epi16(corner, next), last);
    const __m128i highest = _mm_max_epi16(_mm_max_epi16(corner, next), last);
    const auto pixel = [](__m128i x) { return _mm_srai_epi16(_mm_add_epi16(x, _mm_set1_epi16(15)), 4); };
    const __m128i leftTop = _mm_max_epi16(pixel(lowest), _mm_cvtsi32_si128(state.leftTop));
    const __m128i rightBottom = _mm_min_epi16(pixel(highest), _mm_cvtsi32_si128(state.rightBottom));
    if (_mm_cvtsi128_si32(_mm_cmpgt_epi16(rightBottom, leftTop)) != -1) return false;

    // Growth of the edges' numbers: to the right in the lower half of each word, down in the upper.
    const __m128i side = _mm_sub_epi16(next, corner), one = _mm_set1_epi32(1), lower = _mm_set1_epi32(0xFFFF);
    const __m128i turned = _mm_or_si128(_mm_srli_epi32(side, 16), _mm_slli_epi32(side, 16));
    const __m128i growth = _mm_add_epi16(_mm_xor_si128(turned, lower), one);
    const __m128i growthCA = _mm_shuffle_epi32(growth, _MM_SHUFFLE(2, 2, 2, 2));
    const int area = _mm_cvtsi128_si32(_mm_madd_epi16(side, growthCA));
    if (area == 0) return false;
    SetBounds(state, leftTop, rightBottom, drawn, triangle);

    // The numbers themselves, from the inside: 0 or more there, also on left and upper edges.
    const __m128i tile = _mm_slli_epi16(_mm_andnot_si128(_mm_set1_epi32(0x10003), _mm_shuffle_epi32(leftTop, 0)), 4);
    const __m128i toTile = _mm_sub_epi16(tile, corner);
    const __m128i sign = _mm_set1_epi32(area >> 31);
    const __m128i inwards = _mm_sub_epi16(_mm_xor_si128(growth, sign), sign);
    const __m128i owns =
        _mm_cmpgt_epi32(_mm_add_epi32(_mm_slli_epi32(inwards, 16), _mm_srai_epi32(inwards, 16)), _mm_setzero_si128());
    const __m128i start = _mm_srai_epi32(_mm_sub_epi32(_mm_sub_epi32(_mm_madd_epi16(inwards, toTile), one), owns), 4);
    alignas(16) int starts[4], growths[4];
    _mm_store_si128(reinterpret_cast<__m128i*>(starts), start);
    _mm_store_si128(reinterpret_cast<__m128i*>(growths), inwards);
    const Halves nextTile = AsHalves(AllWords(4));
    const Halves nextRow = AsHalves(AllWords((2 << 16) | (-4 * triangle.tilesAcross & 0xFFFF)));
    for (int i = 0; i < 3; i++) {
        const Halves grows = AsHalves(AllWords(growths[i]));
        triangle.edges[i] = {AllWords(starts[i]) + PairSum(grows, AsHalves(LoadWords(kLaneXY))),
                             PairSum(grows, nextTile), PairSum(grows, nextRow)};
    }

    const auto floats = [](__m128i pair) {
        return _mm_cvtepi32_ps(_mm_srai_epi32(_mm_unpacklo_epi16(pair, pair), 16));
    };
    shape.ab = floats(growth);
    shape.ca = floats(growthCA);
    shape.first = _mm_mul_ps(floats(toTile), _mm_set1_ps(1.0f / 16));
    const __m128i extent = _mm_sub_epi16(highest, lowest);
    const auto length = static_cast<uint32_t>(_mm_cvtsi128_si32(_mm_madd_epi16(extent, extent)));
    shape.perPixel = static_cast<uint32_t>(area < 0 ? -area : area) < length >> 13 ? 0.0 : 16.0 / area;
    return true;
}

// Depth, a whole number of 24 bits, with eight more behind the point. Overflowing is fine: only pixels inside count.
inline Plane DepthPlane(const Shape& shape, int tilesAcross, const GsVertex& a, const GsVertex& b, const GsVertex& c) {
    const int az = a.z & 0xFFFFFF;
    const __m128d toB = _mm_set1_pd(static_cast<int>(b.z & 0xFFFFFF) - az);
    const __m128d toC = _mm_set1_pd(static_cast<int>(c.z & 0xFFFFFF) - az);
    const __m128d sum = _mm_add_pd(_mm_mul_pd(toB, _mm_cvtps_pd(shape.ca)), _mm_mul_pd(toC, _mm_cvtps_pd(shape.ab)));
    const __m128d growth = _mm_mul_pd(sum, _mm_set1_pd(shape.perPixel * 256));  // to the right, down
    const __m128d toFirst = _mm_mul_pd(growth, _mm_cvtps_pd(shape.first));
    const __m128d first =
        _mm_add_pd(_mm_add_pd(toFirst, _mm_unpackhi_pd(toFirst, toFirst)), _mm_set1_pd(az * 256.0 + 128));
    // Added to this, a number has its whole part in the lower 32 bits.
    const __m128d whole = _mm_set1_pd(6755399441055744.0);
    alignas(16) int starts[4], pixels[4], tiles[4];
    _mm_store_pd(reinterpret_cast<double*>(starts), _mm_add_pd(first, whole));
    _mm_store_pd(reinterpret_cast<double*>(pixels), _mm_add_pd(growth, whole));
    _mm_store_pd(reinterpret_cast<double*>(tiles), _mm_add_pd(_mm_mul_pd(growth, _mm_setr_pd(4, 2)), whole));
    return {Lanes(starts[0], pixels[0], pixels[2]), AllWords(tiles[0]),
            AllWords(static_cast<int>(static_cast<uint32_t>(tiles[2]) -
                                      static_cast<uint32_t>(Times(tiles[0], tilesAcross))))};
}

// False: nothing of it can be seen.
__attribute__((always_inline)) inline bool SetUp(const RasterState& state, bool textured, const GsVertex& a,
                                                 const GsVertex& b, const GsVertex& c, DrawnArea& drawn,
                                                 Triangle& triangle) {
    Shape shape;
    if (!FindShape(state, a, b, c, drawn, triangle, shape)) return false;
    triangle.depth = DepthPlane(shape, triangle.tilesAcross, a, b, c);

    const Floats scale = LoadFloats(state.attributeScale);
    const Floats start = Attributes(&a.s, state.flatColour ? c.rgba : a.rgba) * scale;
    const Floats toB = Attributes(&b.s, state.flatColour ? c.rgba : b.rgba) * scale - start;
    const Floats toC = Attributes(&c.s, c.rgba) * scale - start;
    const Floats share = AllFloats(static_cast<float>(shape.perPixel));
    const Floats perRight = (toB * SpreadFirst(shape.ca) + toC * SpreadFirst(shape.ab)) * share;
    const Floats perDown = (toB * SpreadSecond(shape.ca) + toC * SpreadSecond(shape.ab)) * share;
    triangle.attributes = start + perRight * SpreadFirst(shape.first) + perDown * SpreadSecond(shape.first) +
                          LoadFloats(kLanes.colourSlack);
    triangle.attributesRight = perRight * AllFloats(4);
    triangle.attributesDown = perDown * AllFloats(2);

    const Floats laneX = LoadFloats(kLaneX), laneY = LoadFloats(kLaneY);
    const Floats lowerRight = LowerFourTwice(perRight), lowerDown = LowerFourTwice(perDown);
    if (textured) {
        triangle.s = Spread<0>(lowerRight) * laneX + Spread<0>(lowerDown) * laneY;
        triangle.t = Spread<1>(lowerRight) * laneX + Spread<1>(lowerDown) * laneY;
        triangle.q = Spread<2>(lowerRight) * laneX + Spread<2>(lowerDown) * laneY;
    }
    if (state.fog) triangle.fog = Spread<3>(lowerRight) * laneX + Spread<3>(lowerDown) * laneY;
    Halves redBlueRight, greenAlphaRight, redBlueDown, greenAlphaDown;
    SpreadColour(UpperFourTwice(Rounded(perRight)), redBlueRight, greenAlphaRight);
    SpreadColour(UpperFourTwice(Rounded(perDown)), redBlueDown, greenAlphaDown);
    const Halves laneXX = AsHalves(LoadWords(kLaneXX)), laneYY = AsHalves(LoadWords(kLaneYY));
    triangle.redBlue = redBlueRight * laneXX + redBlueDown * laneYY;
    triangle.greenAlpha = greenAlphaRight * laneXX + greenAlphaDown * laneYY;
    return true;
}

// Pixels of a tile that may not be drawn at all, as negative numbers.
inline Words Outside(const RasterState& state, int x, int y) {
    const Words column = Lanes(x, 1, 0), row = Lanes(y, 0, 1);
    return (column - AllWords(state.left)) | (AllWords(state.right - 1) - column) | (row - AllWords(state.top)) |
           (AllWords(state.bottom - 1) - row);
}

template <TextureUse kUse>
void Shade(const RasterState& state, const Triangle& triangle, const Tile* tiles, const Tile* end) {
    for (const Tile* tile = tiles; tile < end; tile++) {
        Colours colour;
        SpreadColour(RoundedFourTwice(tile->attributes + 4), colour.redBlue, colour.greenAlpha);
        colour.redBlue = colour.redBlue + triangle.redBlue;
        colour.greenAlpha = colour.greenAlpha + triangle.greenAlpha;
        if constexpr (kUse == kUntextured) {
            colour = {colour.redBlue >> 8, colour.greenAlpha >> 8};
        } else {
            const Floats near = LoadFloats(kLanes.one.lanes) / (AllFloats(tile->attributes[2]) + triangle.q);
            const Floats s = (AllFloats(tile->attributes[0]) + triangle.s) * near;
            const Floats t = (AllFloats(tile->attributes[1]) + triangle.t) * near;
            const Colours texture = kUse == kMipmapped ? ReadMipLevels(state, tile->attributes[2], s, t)
                                                       : ReadTexture(state, kUse, state.levels[0], s, t);
            colour = Modulate(texture, {colour.redBlue >> 7, colour.greenAlpha >> 7});
        }
        if (state.fog) colour = Fog(state, colour, Rounded(AllFloats(tile->attributes[3]) + triangle.fog));
        WritePixels<32>(state, tile->part, tile->visible, tile->depth, colour);
    }
}

template <TextureUse kUse>
inline void Draw(const RasterState& state, const Triangle& triangle, Tile* tiles) {
    Tile* tile = tiles;
    const int left = triangle.left & ~3, top = triangle.top & ~1;
    uint32_t column = ColumnPart(left), rowInPage = RowInPage(top),
             pages = static_cast<uint32_t>(top) / 32 * state.pageRow;
    const uint32_t firstColumn = column;
    Words edge0 = triangle.edges[0].first, edge1 = triangle.edges[1].first, edge2 = triangle.edges[2].first;
    Words depth = triangle.depth.first;
    Floats row = triangle.attributes;
    for (int y = top; y < triangle.bottom; y += 2) {
        const uint32_t rowPart = rowInPage + pages;
        Floats attributes = row;
        for (int x = left; x < triangle.right; x += 4) {
            const uint32_t part = rowPart + column;
            Words outside = edge0 | edge1 | edge2;  // where negative
            if (triangle.clips) outside = outside | Outside(state, x, y);
            const Words wholeDepth = depth >> 8;
            if (state.testsDepth) {
                outside = outside | Hidden(state, wholeDepth, Place<32>(state.depthBase, part).Load());
            }
            tile->visible = Greater(outside, AllWords(-1));
            tile->depth = wholeDepth;
            Store(tile->attributes, attributes);
            tile->part = part;
            tile += !AllNegative(outside);
            edge0 = edge0 + triangle.edges[0].right;
            edge1 = edge1 + triangle.edges[1].right;
            edge2 = edge2 + triangle.edges[2].right;
            depth = depth + triangle.depth.right;
            attributes = attributes + triangle.attributesRight;
            column = NextColumn(column);
        }
        if (tile >= tiles + kTilesAtOnce) {
            Shade<kUse>(state, triangle, tiles, tile);
            tile = tiles;
        }
        edge0 = edge0 + triangle.edges[0].nextRow;
        edge1 = edge1 + triangle.edges[1].nextRow;
        edge2 = edge2 + triangle.edges[2].nextRow;
        depth = depth + triangle.depth.nextRow;
        row = row + triangle.attributesDown;
        column = firstColumn;
        NextRows(state, rowInPage, pages);
    }
    Shade<kUse>(state, triangle, tiles, tile);
}

template <TextureUse kUse>
void DrawTriangles(const RasterState& state, DrawnArea& drawn, GsPrimitive primitive, const GsVertex* vertices,
                   int count) {
    Triangle triangle;
    Tile tiles[kTilesAtOnce + kTilesInRow];
    const int step = primitive == kPrimTriangle ? 3 : 1;
    for (int i = 0; i + 2 < count; i += step) {
        const GsVertex& first = vertices[primitive == kPrimTriangleFan ? 0 : i];
        if (!SetUp(state, kUse != kUntextured, first, vertices[i + 1], vertices[i + 2], drawn, triangle)) continue;
        Draw<kUse>(state, triangle, tiles);
    }
}

}  // namespace
