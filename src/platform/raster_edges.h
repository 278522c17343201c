// Where a triangle lies: its edges and depth. Part of raster_loops.h.

#pragma once

#include "platform/raster_pixels.h"

namespace {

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

// right * x + down * y
inline Words Lanes(int right, int down) {
    return (AllWords(right) & LoadWords(kLaneRight1)) + (AllWords(Times(right, 2)) & LoadWords(kLaneRight2)) +
           (AllWords(down) & LoadWords(kLaneDown));
}

// Four whole numbers that grow evenly over the screen. Those of the edges are 0 or more on the inner side; depth has
// eight bits of fraction. They may overflow: they are right wherever the triangle is.
enum { kEdgeAB, kEdgeBC, kEdgeCA, kDepth, kNumbers };

struct Triangle {
    int left, top, right, bottom;  // pixels; right and bottom are the first ones outside
    bool clips;                    // tiles reach over the edge of what may be drawn
    Words lanes[kNumbers];         // what the pixels of a tile add to the number of its first one
    alignas(16) int first[kNumbers], nextTile[kNumbers], nextRow[kNumbers];

    // What edges grow by also says how every attribute changes: (to b * edge ca + to c * edge ab) * perPixel.
    __m128 ab, ca;    // to the right, down
    __m128 toFirst;   // from a to the first tile, in pixels
    double perPixel;  // 0 for needles, whose numbers would be wild: they have a's attributes everywhere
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
    Include(drawn, leftTop, rightBottom);
}

// Any triangle. Corners are numbers of sixteenths from pixel 0, 0.
__attribute__((noinline)) bool FindFarEdges(const RasterState& state, const GsVertex& a, const GsVertex& b,
                                            const GsVertex& c, DrawnArea& drawn, Triangle& triangle) {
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
        triangle.first[i] = static_cast<int>((start - (owns ? 0 : 1)) >> 4);
        triangle.nextTile[i] = across * 4;
        triangle.nextRow[i] = down * 2;
        triangle.lanes[i] = Lanes(across, down);
    }
    const auto pair = [](int p, int q) { return _mm_cvtepi32_ps(_mm_setr_epi32(p, q, 0, 0)); };
    triangle.ab = pair(py[0] - py[1], px[1] - px[0]);
    triangle.ca = pair(py[2] - py[0], px[0] - px[2]);
    triangle.toFirst = _mm_mul_ps(pair(x - px[0], y - py[0]), _mm_set1_ps(1.0f / 16));
    const int64_t width = highestX - lowestX, height = highestY - lowestY;
    const bool isNeedle = (area < 0 ? -area : area) < (width * width + height * height) >> 13;
    triangle.perPixel = isNeedle ? 0.0 : 16.0 / static_cast<double>(area);
    return true;
}

// False: no pixel lies in it. Corners near the screen, as nearly all are, fit into 16 bits.
inline bool FindEdges(const RasterState& state, const GsVertex& a, const GsVertex& b, const GsVertex& c,
                      DrawnArea& drawn, Triangle& triangle) {
    const auto load = [](const GsVertex& v) { return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(&v.x)); };
    const __m128i offset = _mm_load_si128(reinterpret_cast<const __m128i*>(state.offset)), first = load(a);
    const __m128i corner = _mm_packs_epi32(_mm_sub_epi32(_mm_unpacklo_epi64(first, load(b)), offset),
                                           _mm_sub_epi32(_mm_unpacklo_epi64(load(c), first), offset));  // a b c a
    if (_mm_movemask_epi8(_mm_add_epi16(corner, _mm_set1_epi16(0x2000))) & 0xAAAA) {
        return FindFarEdges(state, a, b, c, drawn, triangle);
    }
    const __m128i next = _mm_shuffle_epi32(corner, _MM_SHUFFLE(3, 3, 2, 1));
    const __m128i last = _mm_shuffle_epi32(corner, _MM_SHUFFLE(3, 3, 3, 2));
    const __m128i lowest = _mm_min_epi16(_mm_min_epi16(corner, next), last);
    const __m128i highest = _mm_max_epi16(_mm_max_epi16(corner, next), last);
    const auto pixel = [](__m128i x) { return _mm_srai_epi16(_mm_add_epi16(x, _mm_set1_epi16(15)), 4); };
    const __m128i leftTop = _mm_max_epi16(pixel(lowest), _mm_cvtsi32_si128(state.leftTop));
    const __m128i rightBottom = _mm_min_epi16(pixel(highest), _mm_cvtsi32_si128(state.rightBottom));
    if (_mm_cvtsi128_si32(_mm_cmpgt_epi16(rightBottom, leftTop)) != -1) return false;

    // What the numbers grow by: to the right in the lower half of each word, down in the upper.
    const __m128i side = _mm_sub_epi16(next, corner), one = _mm_set1_epi32(1), lower = _mm_set1_epi32(0xFFFF);
    const __m128i turned = _mm_or_si128(_mm_srli_epi32(side, 16), _mm_slli_epi32(side, 16));
    const __m128i growth = _mm_add_epi16(_mm_xor_si128(turned, lower), one);
    const __m128i growthCA = _mm_shuffle_epi32(growth, _MM_SHUFFLE(2, 2, 2, 2));
    const int area = _mm_cvtsi128_si32(_mm_madd_epi16(side, growthCA));
    if (area == 0) return false;
    SetBounds(state, leftTop, rightBottom, drawn, triangle);

    // Turned inwards, whichever way round the triangle is. Pixels on a left or upper edge belong to it.
    const __m128i tile = _mm_slli_epi16(_mm_andnot_si128(_mm_set1_epi32(0x10003), _mm_shuffle_epi32(leftTop, 0)), 4);
    const __m128i toTile = _mm_sub_epi16(tile, corner);
    const __m128i sign = _mm_set1_epi32(area >> 31);
    const __m128i inwards = _mm_sub_epi16(_mm_xor_si128(growth, sign), sign);
    const __m128i right = _mm_slli_epi32(inwards, 16), down = _mm_srai_epi32(inwards, 16);
    const __m128i owns = _mm_cmpgt_epi32(_mm_add_epi32(right, down), _mm_setzero_si128());
    const __m128i start = _mm_srai_epi32(_mm_sub_epi32(_mm_sub_epi32(_mm_madd_epi16(inwards, toTile), one), owns), 4);
    _mm_store_si128(reinterpret_cast<__m128i*>(triangle.first), start);
    _mm_store_si128(reinterpret_cast<__m128i*>(triangle.nextTile), _mm_srai_epi32(right, 14));
    _mm_store_si128(reinterpret_cast<__m128i*>(triangle.nextRow), _mm_add_epi32(down, down));
    alignas(16) int growths[4];
    _mm_store_si128(reinterpret_cast<__m128i*>(growths), inwards);
    const Halves laneXY = AsHalves(LoadWords(kLaneXY));
    for (int i = 0; i < 3; i++) triangle.lanes[i] = PairSum(AsHalves(AllWords(growths[i])), laneXY);

    const auto floats = [](__m128i pair) {
        return _mm_cvtepi32_ps(_mm_srai_epi32(_mm_unpacklo_epi16(pair, pair), 16));
    };
    triangle.ab = floats(growth);
    triangle.ca = floats(growthCA);
    triangle.toFirst = _mm_mul_ps(floats(toTile), _mm_set1_ps(1.0f / 16));
    const __m128i extent = _mm_sub_epi16(highest, lowest);
    const auto length = static_cast<uint32_t>(_mm_cvtsi128_si32(_mm_madd_epi16(extent, extent)));
    const bool isNeedle = static_cast<uint32_t>(area < 0 ? -area : area) < length >> 13;
    triangle.perPixel = isNeedle ? 0.0 : 16.0 / area;
    return true;
}

inline void FindDepth(const GsVertex& a, const GsVertex& b, const GsVertex& c, Triangle& triangle) {
    const int az = a.z & 0xFFFFFF;
    const __m128d toB = _mm_set1_pd(static_cast<int>(b.z & 0xFFFFFF) - az);
    const __m128d toC = _mm_set1_pd(static_cast<int>(c.z & 0xFFFFFF) - az);
    const __m128d sum =
        _mm_add_pd(_mm_mul_pd(toB, _mm_cvtps_pd(triangle.ca)), _mm_mul_pd(toC, _mm_cvtps_pd(triangle.ab)));
    const __m128d growth = _mm_mul_pd(sum, _mm_set1_pd(triangle.perPixel * 256));  // to the right, down
    const __m128d toFirst = _mm_mul_pd(growth, _mm_cvtps_pd(triangle.toFirst));
    const __m128d first =
        _mm_add_pd(_mm_add_pd(toFirst, _mm_unpackhi_pd(toFirst, toFirst)), _mm_set1_pd(az * 256.0 + 128));
    // Added to this, a number has its whole part in the lower 32 bits.
    const __m128d whole = _mm_set1_pd(6755399441055744.0);
    const __m128i pixels = _mm_castpd_si128(_mm_add_pd(growth, whole));
    const __m128i tiles = _mm_castpd_si128(_mm_add_pd(_mm_mul_pd(growth, _mm_setr_pd(4, 2)), whole));
    const auto second = [](__m128i x) { return _mm_cvtsi128_si32(_mm_unpackhi_epi64(x, x)); };
    triangle.first[kDepth] = _mm_cvtsi128_si32(_mm_castpd_si128(_mm_add_pd(first, whole)));
    triangle.nextTile[kDepth] = _mm_cvtsi128_si32(tiles);
    triangle.nextRow[kDepth] = second(tiles);
    triangle.lanes[kDepth] = Lanes(_mm_cvtsi128_si32(pixels), second(pixels));
}

}  // namespace
