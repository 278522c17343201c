// Eight pixels at a time: the vectors that the rasteriser's inner loops are written in.
//
// Words are eight 32-bit numbers, one a pixel. Halves are sixteen 16-bit numbers: two colour channels a pixel, red and
// blue in one vector, green and alpha in another. Floats are eight numbers with a fraction.
//
// Only raster_avx2.cpp and raster_plain.cpp include this, each for its own processor: one AVX2 register, or two of
// plain x86-64. Every function gives the same bits in both. No function of the standard library may be used here: the
// linker keeps one copy of those, and an AVX2 copy would stop a machine that has no AVX2.

#pragma once

#include <cstdint>

#include "platform/raster.h"

#ifdef __AVX2__
#include <immintrin.h>
#else
#include <emmintrin.h>
#endif

namespace {

#ifdef __AVX2__
struct Words {
    __m256i all;
};
struct Halves {
    __m256i all;
};
struct Floats {
    __m256 all;
};
#define LANES_1(Result, Name, Type, avx2, sse2) \
    inline Result Name(Type x) { return {avx2(x.all)}; }
#define LANES_2(Result, Name, Type, avx2, sse2) \
    inline Result Name(Type x, Type y) { return {avx2(x.all, y.all)}; }
#define LANES_SHIFT(Name, Type, avx2, sse2) \
    inline Type Name(Type x, int bits) { return {avx2(x.all, bits)}; }
#define LANES_SAME(Result, Name, Type, avx2, sse2) \
    inline Result Name(Type x) { return {avx2(x)}; }
#else
struct Words {
    __m128i low, high;
};
struct Halves {
    __m128i low, high;
};
struct Floats {
    __m128 low, high;
};
#define LANES_1(Result, Name, Type, avx2, sse2) \
    inline Result Name(Type x) { return {sse2(x.low), sse2(x.high)}; }
#define LANES_2(Result, Name, Type, avx2, sse2) \
    inline Result Name(Type x, Type y) { return {sse2(x.low, y.low), sse2(x.high, y.high)}; }
#define LANES_SHIFT(Name, Type, avx2, sse2) \
    inline Type Name(Type x, int bits) { return {sse2(x.low, bits), sse2(x.high, bits)}; }
#define LANES_SAME(Result, Name, Type, avx2, sse2) \
    inline Result Name(Type x) { return {sse2(x), sse2(x)}; }
#endif

LANES_SAME(Words, AllWords, int32_t, _mm256_set1_epi32, _mm_set1_epi32)
LANES_2(Words, operator+, Words, _mm256_add_epi32, _mm_add_epi32)
LANES_2(Words, operator-, Words, _mm256_sub_epi32, _mm_sub_epi32)
LANES_2(Words, operator&, Words, _mm256_and_si256, _mm_and_si128)
LANES_2(Words, operator|, Words, _mm256_or_si256, _mm_or_si128)
LANES_2(Words, operator^, Words, _mm256_xor_si256, _mm_xor_si128)
LANES_2(Words, WithoutBits, Words, _mm256_andnot_si256, _mm_andnot_si128)  // y without the bits of x
LANES_2(Words, Greater, Words, _mm256_cmpgt_epi32, _mm_cmpgt_epi32)        // signed; all bits set, or none
LANES_SHIFT(operator<<, Words, _mm256_slli_epi32, _mm_slli_epi32)
LANES_SHIFT(operator>>, Words, _mm256_srli_epi32, _mm_srli_epi32)  // unsigned

LANES_SAME(Halves, AllHalves, int16_t, _mm256_set1_epi16, _mm_set1_epi16)
LANES_2(Halves, operator+, Halves, _mm256_add_epi16, _mm_add_epi16)
LANES_2(Halves, operator-, Halves, _mm256_sub_epi16, _mm_sub_epi16)
LANES_2(Halves, operator*, Halves, _mm256_mullo_epi16, _mm_mullo_epi16)
LANES_2(Halves, operator&, Halves, _mm256_and_si256, _mm_and_si128)
LANES_2(Halves, operator|, Halves, _mm256_or_si256, _mm_or_si128)
LANES_2(Halves, TimesHigh, Halves, _mm256_mulhi_epi16, _mm_mulhi_epi16)  // signed product / 65536
LANES_2(Halves, UnsignedTimesHigh, Halves, _mm256_mulhi_epu16, _mm_mulhi_epu16)
LANES_2(Halves, Lower, Halves, _mm256_min_epi16, _mm_min_epi16)
LANES_2(Halves, Higher, Halves, _mm256_max_epi16, _mm_max_epi16)
LANES_2(Words, PairSum, Halves, _mm256_madd_epi16, _mm_madd_epi16)  // sum of the two products in each word
LANES_SHIFT(operator<<, Halves, _mm256_slli_epi16, _mm_slli_epi16)
LANES_SHIFT(operator>>, Halves, _mm256_srli_epi16, _mm_srli_epi16)  // unsigned

LANES_SAME(Floats, AllFloats, float, _mm256_set1_ps, _mm_set1_ps)
LANES_2(Floats, operator+, Floats, _mm256_add_ps, _mm_add_ps)
LANES_2(Floats, operator-, Floats, _mm256_sub_ps, _mm_sub_ps)
LANES_2(Floats, operator*, Floats, _mm256_mul_ps, _mm_mul_ps)
LANES_2(Floats, operator/, Floats, _mm256_div_ps, _mm_div_ps)
LANES_2(Floats, Lower, Floats, _mm256_min_ps, _mm_min_ps)   // y when one of them isn't a number
LANES_2(Floats, Higher, Floats, _mm256_max_ps, _mm_max_ps)  // the same
LANES_1(Words, Rounded, Floats, _mm256_cvtps_epi32, _mm_cvtps_epi32)
LANES_1(Words, Truncated, Floats, _mm256_cvttps_epi32, _mm_cvttps_epi32)  // the least number when it doesn't fit
LANES_2(Floats, MixLow, Floats, _mm256_unpacklo_ps,
        _mm_unpacklo_ps)  // of each four: the first of x, of y, the second of x, of y
LANES_2(Floats, MixHigh, Floats, _mm256_unpackhi_ps, _mm_unpackhi_ps)  // the same with the third and fourth
LANES_1(Words, Bits, Floats, _mm256_castps_si256, _mm_castps_si128)
LANES_1(Floats, AsFloats, Words, _mm256_castsi256_ps, _mm_castsi128_ps)
LANES_1(Floats, ToFloats, Words, _mm256_cvtepi32_ps, _mm_cvtepi32_ps)

#undef LANES_1
#undef LANES_2
#undef LANES_SHIFT
#undef LANES_SAME

#ifdef __AVX2__

inline Words AsWords(Halves x) { return {x.all}; }
inline Halves AsHalves(Words x) { return {x.all}; }

inline Words LoadWords(const void* p) { return {_mm256_loadu_si256(static_cast<const __m256i*>(p))}; }
inline void Store(void* p, Words x) { _mm256_storeu_si256(static_cast<__m256i*>(p), x.all); }
inline Floats LoadFloats(const void* p) { return {_mm256_loadu_ps(static_cast<const float*>(p))}; }

// Four words from each of two places.
inline Words LoadWords(const void* p, const void* q) {
    const __m128i low = _mm_load_si128(static_cast<const __m128i*>(p));
    return {_mm256_inserti128_si256(_mm256_castsi128_si256(low), _mm_load_si128(static_cast<const __m128i*>(q)), 1)};
}
inline void Store(void* p, void* q, Words x) {
    _mm_store_si128(static_cast<__m128i*>(p), _mm256_castsi256_si128(x.all));
    _mm_store_si128(static_cast<__m128i*>(q), _mm256_extracti128_si256(x.all, 1));
}

inline bool AnyBit(Words x) { return !_mm256_testz_si256(x.all, x.all); }
inline int First(Words x) { return _mm_cvtsi128_si32(_mm256_castsi256_si128(x.all)); }
inline bool AllNegative(Words x) { return _mm256_movemask_ps(_mm256_castsi256_ps(x.all)) == 0xFF; }

// All bits set where x is at least y, else none.
inline Words AtLeast(Floats x, Floats y) { return {_mm256_castps_si256(_mm256_cmp_ps(x.all, y.all, _CMP_GE_OQ))}; }
// Of each four: two of x, then two of y.
inline Floats JoinLow(Floats x, Floats y) { return {_mm256_shuffle_ps(x.all, y.all, 0x44)}; }
inline Floats JoinHigh(Floats x, Floats y) { return {_mm256_shuffle_ps(x.all, y.all, 0xEE)}; }
// A bit for each number, set where it is negative.
inline int Signs(Words x) { return _mm256_movemask_ps(_mm256_castsi256_ps(x.all)); }

// The upper half of each word from one, the lower from the other.
inline Halves JoinHalves(Halves upper, Halves lower) { return {_mm256_blend_epi16(lower.all, upper.all, 0xAA)}; }
// The upper half of each word, twice.
inline Halves UpperTwice(Halves x) {
    const __m256i order = _mm256_setr_epi8(2, 3, 2, 3, 6, 7, 6, 7, 10, 11, 10, 11, 14, 15, 14, 15,  //
                                           2, 3, 2, 3, 6, 7, 6, 7, 10, 11, 10, 11, 14, 15, 14, 15);
    return {_mm256_shuffle_epi8(x.all, order)};
}

// Pixels from their channels, each cut to 0..255.
inline Words Pixels(Halves redBlue, Halves greenAlpha) {
    const __m256i order = _mm256_setr_epi8(0, 8, 1, 9, 2, 10, 3, 11, 4, 12, 5, 13, 6, 14, 7, 15,  //
                                           0, 8, 1, 9, 2, 10, 3, 11, 4, 12, 5, 13, 6, 14, 7, 15);
    return {_mm256_shuffle_epi8(_mm256_packus_epi16(redBlue.all, greenAlpha.all), order)};
}

// One of the eight texels from `texels` on for each pixel.
inline Words Pick(const uint32_t* texels, Words index) {
    return {_mm256_permutevar8x32_epi32(LoadWords(texels).all, index.all)};
}

inline Words Gather(const uint32_t* texels, Words offset) {
    return {_mm256_i32gather_epi32(reinterpret_cast<const int*>(texels), offset.all, 4)};
}

// The texel at each offset beside its right neighbour, byte by byte, for Weigh(); and the same a row below.
inline void GatherPairs(const uint32_t* texels, int pitch, Words offset, Halves& redBlue, Halves& greenAlpha,
                        Halves& redBlueBelow, Halves& greenAlphaBelow) {
    const __m256i order = _mm256_setr_epi8(0, 4, 2, 6, 1, 5, 3, 7, 8, 12, 10, 14, 9, 13, 11, 15,  //
                                           0, 4, 2, 6, 1, 5, 3, 7, 8, 12, 10, 14, 9, 13, 11, 15);
    alignas(32) uint32_t index[8];
    _mm256_store_si256(reinterpret_cast<__m256i*>(index), offset.all);
    // Single loads: faster than the gathering instruction on most machines.
    const auto row = [&](const uint32_t* from, Halves& evenPairs, Halves& oddPairs) {
        const auto two = [&](int i) {
            const __m128i x = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(from + index[i]));
            const auto* const other = reinterpret_cast<const __m64*>(from + index[i + 1]);
            return _mm_castps_si128(_mm_loadh_pi(_mm_castsi128_ps(x), other));
        };
        const __m256i a = _mm256_inserti128_si256(_mm256_castsi128_si256(two(0)), two(4), 1);
        const __m256i b = _mm256_inserti128_si256(_mm256_castsi128_si256(two(2)), two(6), 1);
        const __m256 first = _mm256_castsi256_ps(_mm256_shuffle_epi8(a, order));
        const __m256 second = _mm256_castsi256_ps(_mm256_shuffle_epi8(b, order));
        evenPairs = {_mm256_castps_si256(_mm256_shuffle_ps(first, second, 0x88))};
        oddPairs = {_mm256_castps_si256(_mm256_shuffle_ps(first, second, 0xDD))};
    };
    row(texels, redBlue, greenAlpha);
    row(texels + pitch, redBlueBelow, greenAlphaBelow);
}

// The mean of each pair: 16 - f parts of the first and f of the second, not yet divided by 16.
inline Halves Weigh(Halves pairs, Halves weights) { return {_mm256_maddubs_epi16(pairs.all, weights.all)}; }

// From fractions in sixteenths (across in the lower half of a word, down in the upper): weights for Weigh(), and the
// fraction down in both halves.
inline void Weights(Halves fraction, Halves& across, Halves& down) {
    const __m256i lowest = _mm256_setr_epi8(0, 0, 0, 0, 4, 4, 4, 4, 8, 8, 8, 8, 12, 12, 12, 12,  //
                                            0, 0, 0, 0, 4, 4, 4, 4, 8, 8, 8, 8, 12, 12, 12, 12);
    const __m256i f = _mm256_shuffle_epi8(fraction.all, lowest);
    across = {_mm256_add_epi8(_mm256_xor_si256(f, _mm256_set1_epi16(0x00FF)), _mm256_set1_epi16(17))};
    down = UpperTwice(fraction);
}

// Colours run as four 32-bit numbers with 16 bits of fraction, r g b a, in both halves of the vector. This takes the
// middle 16 bits of two of them for every pixel.
inline void SpreadColour(Words colour, Halves& redBlue, Halves& greenAlpha) {
    const __m256i first = _mm256_setr_epi8(1, 2, 9, 10, 1, 2, 9, 10, 1, 2, 9, 10, 1, 2, 9, 10,  //
                                           1, 2, 9, 10, 1, 2, 9, 10, 1, 2, 9, 10, 1, 2, 9, 10);
    const __m256i second = _mm256_setr_epi8(5, 6, 13, 14, 5, 6, 13, 14, 5, 6, 13, 14, 5, 6, 13, 14,  //
                                            5, 6, 13, 14, 5, 6, 13, 14, 5, 6, 13, 14, 5, 6, 13, 14);
    redBlue = {_mm256_shuffle_epi8(colour.all, first)};
    greenAlpha = {_mm256_shuffle_epi8(colour.all, second)};
}

// A vertex's eight attributes: four floats, and four colour bytes.
inline Floats Attributes(const float* four, uint32_t rgba) {
    const __m128 colour = _mm_cvtepi32_ps(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(static_cast<int>(rgba))));
    return {_mm256_insertf128_ps(_mm256_castps128_ps256(_mm_loadu_ps(four)), colour, 1)};
}

inline Floats SpreadFirst(__m128 x) { return {_mm256_broadcastss_ps(x)}; }
inline Floats SpreadSecond(__m128 x) { return {_mm256_broadcastss_ps(_mm_movehdup_ps(x))}; }

// The lower or upper four of eight, twice; then one of them, eight times.
inline Floats LowerFourTwice(Floats x) { return {_mm256_permute2f128_ps(x.all, x.all, 0x00)}; }
inline Words UpperFourTwice(Words x) { return {_mm256_permute2x128_si256(x.all, x.all, 0x11)}; }
template <int kIndex>
inline Floats Spread(Floats fourTwice) {
    return {_mm256_shuffle_ps(fourTwice.all, fourTwice.all, kIndex * 0x55)};
}
inline Words RoundedFourTwice(const float* p) {
    return {_mm256_cvtps_epi32(_mm256_broadcast_ps(reinterpret_cast<const __m128*>(p)))};
}

#else

inline Words AsWords(Halves x) { return {x.low, x.high}; }
inline Halves AsHalves(Words x) { return {x.low, x.high}; }

inline Words LoadWords(const void* p) {
    return {_mm_loadu_si128(static_cast<const __m128i*>(p)), _mm_loadu_si128(static_cast<const __m128i*>(p) + 1)};
}
inline void Store(void* p, Words x) {
    _mm_storeu_si128(static_cast<__m128i*>(p), x.low);
    _mm_storeu_si128(static_cast<__m128i*>(p) + 1, x.high);
}
inline Floats LoadFloats(const void* p) {
    return {_mm_loadu_ps(static_cast<const float*>(p)), _mm_loadu_ps(static_cast<const float*>(p) + 4)};
}

inline Words LoadWords(const void* p, const void* q) {
    return {_mm_load_si128(static_cast<const __m128i*>(p)), _mm_load_si128(static_cast<const __m128i*>(q))};
}
inline void Store(void* p, void* q, Words x) {
    _mm_store_si128(static_cast<__m128i*>(p), x.low);
    _mm_store_si128(static_cast<__m128i*>(q), x.high);
}

inline bool AnyBit(Words x) {
    return _mm_movemask_epi8(_mm_cmpeq_epi8(_mm_or_si128(x.low, x.high), _mm_setzero_si128())) != 0xFFFF;
}
inline int First(Words x) { return _mm_cvtsi128_si32(x.low); }
inline bool AllNegative(Words x) { return _mm_movemask_ps(_mm_castsi128_ps(_mm_and_si128(x.low, x.high))) == 0xF; }

inline Words AtLeast(Floats x, Floats y) {
    return {_mm_castps_si128(_mm_cmpge_ps(x.low, y.low)), _mm_castps_si128(_mm_cmpge_ps(x.high, y.high))};
}
inline Floats JoinLow(Floats x, Floats y) { return {_mm_movelh_ps(x.low, y.low), _mm_movelh_ps(x.high, y.high)}; }
inline Floats JoinHigh(Floats x, Floats y) { return {_mm_movehl_ps(y.low, x.low), _mm_movehl_ps(y.high, x.high)}; }
inline int Signs(Words x) {
    return _mm_movemask_ps(_mm_castsi128_ps(x.low)) | _mm_movemask_ps(_mm_castsi128_ps(x.high)) << 4;
}

inline Halves JoinHalves(Halves upper, Halves lower) {
    const Words mask = AllWords(0xFFFF);
    return AsHalves((AsWords(lower) & mask) | WithoutBits(mask, AsWords(upper)));
}
inline Halves UpperTwice(Halves x) {
    const __m128i low = _mm_srli_epi32(x.low, 16), high = _mm_srli_epi32(x.high, 16);
    return {_mm_or_si128(low, _mm_slli_epi32(low, 16)), _mm_or_si128(high, _mm_slli_epi32(high, 16))};
}

inline Words Pixels(Halves redBlue, Halves greenAlpha) {
    const __m128i zero = _mm_setzero_si128(), most = _mm_set1_epi16(255);
    const auto cut = [&](__m128i x) { return _mm_max_epi16(_mm_min_epi16(x, most), zero); };
    return {_mm_or_si128(cut(redBlue.low), _mm_slli_epi16(cut(greenAlpha.low), 8)),
            _mm_or_si128(cut(redBlue.high), _mm_slli_epi16(cut(greenAlpha.high), 8))};
}

inline Words Gather(const uint32_t* texels, Words offset) {
    alignas(16) int32_t index[8];
    alignas(16) uint32_t pixel[8];
    Store(index, offset);
    for (int i = 0; i < 8; i++) pixel[i] = texels[index[i]];
    return LoadWords(pixel);
}
inline Words Pick(const uint32_t* texels, Words index) { return Gather(texels, index & AllWords(7)); }

inline void GatherPairs(const uint32_t* texels, int pitch, Words offset, Halves& redBlue, Halves& greenAlpha,
                        Halves& redBlueBelow, Halves& greenAlphaBelow) {
    alignas(16) int32_t index[8];
    Store(index, offset);
    const auto four = [&](const uint32_t* from, const int32_t* i, __m128i& evenPairs, __m128i& oddPairs) {
        const auto pair = [&](int k) { return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(from + i[k])); };
        const __m128 a = _mm_castsi128_ps(_mm_unpacklo_epi64(pair(0), pair(1)));
        const __m128 b = _mm_castsi128_ps(_mm_unpacklo_epi64(pair(2), pair(3)));
        const __m128i left = _mm_castps_si128(_mm_shuffle_ps(a, b, 0x88));
        const __m128i right = _mm_castps_si128(_mm_shuffle_ps(a, b, 0xDD));
        const __m128i even = _mm_set1_epi16(0x00FF);
        evenPairs = _mm_or_si128(_mm_and_si128(left, even), _mm_slli_epi16(right, 8));
        oddPairs = _mm_or_si128(_mm_srli_epi16(left, 8), _mm_andnot_si128(even, right));
    };
    four(texels, index, redBlue.low, greenAlpha.low);
    four(texels, index + 4, redBlue.high, greenAlpha.high);
    four(texels + pitch, index, redBlueBelow.low, greenAlphaBelow.low);
    four(texels + pitch, index + 4, redBlueBelow.high, greenAlphaBelow.high);
}

inline Halves Weigh(Halves pairs, Halves weights) {
    const Halves first = pairs & AllHalves(0xFF), second = pairs >> 8;
    return (first << 4) + (second - first) * (weights >> 8);
}

inline void Weights(Halves fraction, Halves& across, Halves& down) {
    const Words lower = AsWords(fraction) & AllWords(0xFFFF);
    const Halves f = AsHalves(lower | lower << 16);
    across = (f << 8) + (AllHalves(16) - f);
    down = UpperTwice(fraction);
}

inline void SpreadColour(Words colour, Halves& redBlue, Halves& greenAlpha) {
    const __m128i middle = _mm_and_si128(_mm_srli_epi32(colour.low, 8), _mm_set1_epi32(0xFFFF));  // r g b a
    const __m128i joined = _mm_or_si128(middle, _mm_slli_epi32(_mm_srli_si128(middle, 8), 16));   // r|b g|a
    redBlue.low = redBlue.high = _mm_shuffle_epi32(joined, 0x00);
    greenAlpha.low = greenAlpha.high = _mm_shuffle_epi32(joined, 0x55);
}

inline Floats Attributes(const float* four, uint32_t rgba) {
    const __m128i zero = _mm_setzero_si128();
    const __m128i halves = _mm_unpacklo_epi8(_mm_cvtsi32_si128(static_cast<int>(rgba)), zero);
    return {_mm_loadu_ps(four), _mm_cvtepi32_ps(_mm_unpacklo_epi16(halves, zero))};
}

inline Floats SpreadFirst(__m128 x) {
    const __m128 one = _mm_shuffle_ps(x, x, 0x00);
    return {one, one};
}
inline Floats SpreadSecond(__m128 x) {
    const __m128 one = _mm_shuffle_ps(x, x, 0x55);
    return {one, one};
}
inline Floats LowerFourTwice(Floats x) { return {x.low, x.low}; }
inline Words UpperFourTwice(Words x) { return {x.high, x.high}; }
template <int kIndex>
inline Floats Spread(Floats fourTwice) {
    const __m128 one = _mm_shuffle_ps(fourTwice.low, fourTwice.low, kIndex * 0x55);
    return {one, one};
}
inline Words RoundedFourTwice(const float* p) {
    const __m128i four = _mm_cvtps_epi32(_mm_load_ps(p));
    return {four, four};
}

#endif

inline Words Load(const Eight& x) { return LoadWords(x.lanes); }
inline Halves LoadHalves(const Eight& x) { return AsHalves(LoadWords(x.lanes)); }

inline void Store(float* p, Floats x) { Store(p, Bits(x)); }
inline Words Negative(Words x) { return Greater(AllWords(0), x); }

inline Words Choose(Words mask, Words yes, Words no) { return no ^ ((yes ^ no) & mask); }

}  // namespace
