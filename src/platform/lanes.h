// Eight pixels at a time: the vectors that the rasteriser's inner loops are written in.
//
// Words are eight 32-bit numbers, one a pixel. Halves are sixteen 16-bit numbers: two colour channels a pixel, red and
// blue in one vector, green and alpha in another. Floats are eight numbers with a fraction.
//
// Only raster_avx512.cpp, raster_avx2.cpp and raster_plain.cpp include this, each for its own processor: one AVX2
// register, or two of plain x86-64. Every function gives the same bits in all of them. No function of the standard
// library may be used here: the linker keeps one copy of those, and an AVX2 copy would stop a machine that has no AVX2.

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
LANES_SHIFT(operator>>, Words, _mm256_srli_epi32, _mm_srli_epi32)   // unsigned
LANES_SHIFT(SignedShift, Words, _mm256_srai_epi32, _mm_srai_epi32)  // divided and rounded down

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

inline Words operator*(Words x, Words y) { return {_mm256_mullo_epi32(x.all, y.all)}; }
inline Words Lower(Words x, Words y) { return {_mm256_min_epi32(x.all, y.all)}; }
inline Words Higher(Words x, Words y) { return {_mm256_max_epi32(x.all, y.all)}; }

// The first four of both, and the last four.
inline Floats FirstFours(Floats x, Floats y) { return {_mm256_permute2f128_ps(x.all, y.all, 0x20)}; }
inline Floats LastFours(Floats x, Floats y) { return {_mm256_permute2f128_ps(x.all, y.all, 0x31)}; }

// The first two words in each of eight places that lie `step` bytes apart.
inline void LoadPoints(const void* first, int step, Words& x, Words& y) {
    const auto two = [&](int i) {
        const auto* const p = static_cast<const char*>(first) + i * step;
        const __m128i one = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(p));
        return _mm_loadh_pi(_mm_castsi128_ps(one), reinterpret_cast<const __m64*>(p + step));
    };
    const __m256 a = _mm256_set_m128(two(4), two(0)), b = _mm256_set_m128(two(6), two(2));
    x = {_mm256_castps_si256(_mm256_shuffle_ps(a, b, 0x88))};
    y = {_mm256_castps_si256(_mm256_shuffle_ps(a, b, 0xDD))};
}

// Eight numbers that need more digits.
struct Doubles {
    __m256d low, high;
};
inline Doubles AllDoubles(double x) { return {_mm256_set1_pd(x), _mm256_set1_pd(x)}; }
inline Doubles ToDoubles(Words x) {
    return {_mm256_cvtepi32_pd(_mm256_castsi256_si128(x.all)), _mm256_cvtepi32_pd(_mm256_extracti128_si256(x.all, 1))};
}
inline Floats ToFloats(Doubles x) { return {_mm256_set_m128(_mm256_cvtpd_ps(x.high), _mm256_cvtpd_ps(x.low))}; }
inline Doubles operator+(Doubles x, Doubles y) { return {_mm256_add_pd(x.low, y.low), _mm256_add_pd(x.high, y.high)}; }
inline Doubles operator-(Doubles x, Doubles y) { return {_mm256_sub_pd(x.low, y.low), _mm256_sub_pd(x.high, y.high)}; }
inline Doubles operator*(Doubles x, Doubles y) { return {_mm256_mul_pd(x.low, y.low), _mm256_mul_pd(x.high, y.high)}; }
inline Doubles operator/(Doubles x, Doubles y) { return {_mm256_div_pd(x.low, y.low), _mm256_div_pd(x.high, y.high)}; }
// The even words of eight times 64 bits.
inline Words EvenWords(Doubles x) {
    const __m256 even = _mm256_shuffle_ps(_mm256_castpd_ps(x.low), _mm256_castpd_ps(x.high), 0x88);
    return {_mm256_permute4x64_epi64(_mm256_castps_si256(even), 0xD8)};
}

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

// For each pixel a texel and its right neighbour, both with the ones below them (see TextureLevel).
inline void GatherTexels(const uint64_t* texels, const uint32_t* index, Halves& redBlue, Halves& greenAlpha,
                         Halves& redBlueRight, Halves& greenAlphaRight) {
    const auto two = [&](int i) {
        const __m128i low = _mm_loadu_si128(reinterpret_cast<const __m128i*>(texels + index[i]));
        const __m128i high = _mm_loadu_si128(reinterpret_cast<const __m128i*>(texels + index[i + 4]));
        return _mm256_inserti128_si256(_mm256_castsi128_si256(low), high, 1);
    };
    const __m256i a = two(0), b = two(1), c = two(2), d = two(3);
    const __m256i ab = _mm256_unpacklo_epi32(a, b), abRight = _mm256_unpackhi_epi32(a, b);
    const __m256i cd = _mm256_unpacklo_epi32(c, d), cdRight = _mm256_unpackhi_epi32(c, d);
    redBlue = {_mm256_unpacklo_epi64(ab, cd)};
    greenAlpha = {_mm256_unpackhi_epi64(ab, cd)};
    redBlueRight = {_mm256_unpacklo_epi64(abRight, cdRight)};
    greenAlphaRight = {_mm256_unpackhi_epi64(abRight, cdRight)};
}

// Every second word of sixteen.
inline void SplitWords(Words x, Words y, Words& even, Words& odd) {
    const __m256 a = _mm256_castsi256_ps(x.all), b = _mm256_castsi256_ps(y.all);
    even = {_mm256_permute4x64_epi64(_mm256_castps_si256(_mm256_shuffle_ps(a, b, 0x88)), 0xD8)};
    odd = {_mm256_permute4x64_epi64(_mm256_castps_si256(_mm256_shuffle_ps(a, b, 0xDD)), 0xD8)};
}
// The other way round.
inline void MergeWords(Words even, Words odd, Words& x, Words& y) {
    const __m256i low = _mm256_unpacklo_epi32(even.all, odd.all), high = _mm256_unpackhi_epi32(even.all, odd.all);
    x = {_mm256_permute2x128_si256(low, high, 0x20)};
    y = {_mm256_permute2x128_si256(low, high, 0x31)};
}

// The mean of each pair: 16 - f parts of the first and f of the second, not yet divided by 16.
inline Halves Weigh(Halves pairs, Halves weights) { return {_mm256_maddubs_epi16(pairs.all, weights.all)}; }

// From fractions in sixteenths (across in the lower half of a word, down in the upper): the fraction across in both
// halves, and weights for Weigh() from that down.
inline void Weights(Halves fraction, Halves& across, Halves& down) {
    const __m256i lower = _mm256_setr_epi8(0, 1, 0, 1, 4, 5, 4, 5, 8, 9, 8, 9, 12, 13, 12, 13,  //
                                           0, 1, 0, 1, 4, 5, 4, 5, 8, 9, 8, 9, 12, 13, 12, 13);
    const __m256i upper = _mm256_setr_epi8(2, 2, 2, 2, 6, 6, 6, 6, 10, 10, 10, 10, 14, 14, 14, 14,  //
                                           2, 2, 2, 2, 6, 6, 6, 6, 10, 10, 10, 10, 14, 14, 14, 14);
    const __m256i f = _mm256_shuffle_epi8(fraction.all, upper);
    across = {_mm256_shuffle_epi8(fraction.all, lower)};
    down = {_mm256_add_epi8(_mm256_xor_si256(f, _mm256_set1_epi16(0x00FF)), _mm256_set1_epi16(17))};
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

inline Words Lower(Words x, Words y) {
    const Words greater = Greater(x, y);
    return (y & greater) | WithoutBits(greater, x);
}
inline Words Higher(Words x, Words y) {
    const Words greater = Greater(x, y);
    return (x & greater) | WithoutBits(greater, y);
}
inline Words operator*(Words x, Words y) {
    const auto times = [](__m128i a, __m128i b) {
        const __m128i even = _mm_mul_epu32(a, b), odd = _mm_mul_epu32(_mm_srli_epi64(a, 32), _mm_srli_epi64(b, 32));
        return _mm_unpacklo_epi32(_mm_shuffle_epi32(even, 0x08), _mm_shuffle_epi32(odd, 0x08));
    };
    return {times(x.low, y.low), times(x.high, y.high)};
}

inline Floats FirstFours(Floats x, Floats y) { return {x.low, y.low}; }
inline Floats LastFours(Floats x, Floats y) { return {x.high, y.high}; }

inline void LoadPoints(const void* first, int step, Words& x, Words& y) {
    const auto two = [&](int i) {
        const auto* const p = static_cast<const char*>(first) + i * step;
        const __m128i one = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(p));
        return _mm_loadh_pi(_mm_castsi128_ps(one), reinterpret_cast<const __m64*>(p + step));
    };
    const __m128 a = two(0), b = two(2), c = two(4), d = two(6);
    x = {_mm_castps_si128(_mm_shuffle_ps(a, b, 0x88)), _mm_castps_si128(_mm_shuffle_ps(c, d, 0x88))};
    y = {_mm_castps_si128(_mm_shuffle_ps(a, b, 0xDD)), _mm_castps_si128(_mm_shuffle_ps(c, d, 0xDD))};
}

struct Doubles {
    __m128d two[4];
};
template <typename Do>
inline Doubles ForEachTwo(Do act) {
    return {{act(0), act(1), act(2), act(3)}};
}
inline Doubles AllDoubles(double x) {
    return ForEachTwo([&](int) { return _mm_set1_pd(x); });
}
inline Doubles ToDoubles(Words x) {
    const auto upper = [](__m128i four) { return _mm_cvtepi32_pd(_mm_unpackhi_epi64(four, four)); };
    return {{_mm_cvtepi32_pd(x.low), upper(x.low), _mm_cvtepi32_pd(x.high), upper(x.high)}};
}
inline Floats ToFloats(Doubles x) {
    return {_mm_movelh_ps(_mm_cvtpd_ps(x.two[0]), _mm_cvtpd_ps(x.two[1])),
            _mm_movelh_ps(_mm_cvtpd_ps(x.two[2]), _mm_cvtpd_ps(x.two[3]))};
}
inline Doubles operator+(Doubles x, Doubles y) {
    return ForEachTwo([&](int i) { return _mm_add_pd(x.two[i], y.two[i]); });
}
inline Doubles operator-(Doubles x, Doubles y) {
    return ForEachTwo([&](int i) { return _mm_sub_pd(x.two[i], y.two[i]); });
}
inline Doubles operator*(Doubles x, Doubles y) {
    return ForEachTwo([&](int i) { return _mm_mul_pd(x.two[i], y.two[i]); });
}
inline Doubles operator/(Doubles x, Doubles y) {
    return ForEachTwo([&](int i) { return _mm_div_pd(x.two[i], y.two[i]); });
}
inline Words EvenWords(Doubles x) {
    const auto four = [&](int i) {
        return _mm_castps_si128(_mm_shuffle_ps(_mm_castpd_ps(x.two[i]), _mm_castpd_ps(x.two[i + 1]), 0x88));
    };
    return {four(0), four(2)};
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

inline Words Pick(const uint32_t* texels, Words index) {
    alignas(16) uint32_t place[8], picked[8];
    Store(place, index & AllWords(7));
    for (int i = 0; i < 8; i++) picked[i] = texels[place[i]];
    return LoadWords(picked);
}

inline void GatherTexels(const uint64_t* texels, const uint32_t* index, Halves& redBlue, Halves& greenAlpha,
                         Halves& redBlueRight, Halves& greenAlphaRight) {
    const auto one = [&](int i) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(texels + index[i])); };
    const auto four = [&](int i, __m128i& rb, __m128i& ga, __m128i& rbRight, __m128i& gaRight) {
        const __m128i a = one(i), b = one(i + 1), c = one(i + 2), d = one(i + 3);
        const __m128i ab = _mm_unpacklo_epi32(a, b), abRight = _mm_unpackhi_epi32(a, b);
        const __m128i cd = _mm_unpacklo_epi32(c, d), cdRight = _mm_unpackhi_epi32(c, d);
        rb = _mm_unpacklo_epi64(ab, cd);
        ga = _mm_unpackhi_epi64(ab, cd);
        rbRight = _mm_unpacklo_epi64(abRight, cdRight);
        gaRight = _mm_unpackhi_epi64(abRight, cdRight);
    };
    four(0, redBlue.low, greenAlpha.low, redBlueRight.low, greenAlphaRight.low);
    four(4, redBlue.high, greenAlpha.high, redBlueRight.high, greenAlphaRight.high);
}

inline void SplitWords(Words x, Words y, Words& even, Words& odd) {
    const auto pick = [](__m128i a, __m128i b, auto shuffle) {
        return _mm_castps_si128(shuffle(_mm_castsi128_ps(a), _mm_castsi128_ps(b)));
    };
    const auto evens = [](__m128 a, __m128 b) { return _mm_shuffle_ps(a, b, 0x88); };
    const auto odds = [](__m128 a, __m128 b) { return _mm_shuffle_ps(a, b, 0xDD); };
    even = {pick(x.low, x.high, evens), pick(y.low, y.high, evens)};
    odd = {pick(x.low, x.high, odds), pick(y.low, y.high, odds)};
}
inline void MergeWords(Words even, Words odd, Words& x, Words& y) {
    x = {_mm_unpacklo_epi32(even.low, odd.low), _mm_unpackhi_epi32(even.low, odd.low)};
    y = {_mm_unpacklo_epi32(even.high, odd.high), _mm_unpackhi_epi32(even.high, odd.high)};
}

inline Halves Weigh(Halves pairs, Halves weights) {
    const Halves first = pairs & AllHalves(0xFF), second = pairs >> 8;
    return (first << 4) + (second - first) * (weights >> 8);
}

inline void Weights(Halves fraction, Halves& across, Halves& down) {
    const Words lower = AsWords(fraction) & AllWords(0xFFFF);
    const Halves f = UpperTwice(fraction);
    across = AsHalves(lower | lower << 16);
    down = (f << 8) + (AllHalves(16) - f);
}

inline void SpreadColour(Words colour, Halves& redBlue, Halves& greenAlpha) {
    const __m128i middle = _mm_and_si128(_mm_srli_epi32(colour.low, 8), _mm_set1_epi32(0xFFFF));  // r g b a
    const __m128i joined = _mm_or_si128(middle, _mm_slli_epi32(_mm_srli_si128(middle, 8), 16));   // r|b g|a
    redBlue.low = redBlue.high = _mm_shuffle_epi32(joined, 0x00);
    greenAlpha.low = greenAlpha.high = _mm_shuffle_epi32(joined, 0x55);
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

// Rounded to whole numbers, of which the lower 32 bits are kept.
inline Words WholeNumbers(Doubles x) { return EvenWords(x + AllDoubles(6755399441055744.0)); }

// Turns four vectors of each half into their components, and back.
inline void Transpose(Floats& a, Floats& b, Floats& c, Floats& d) {
    const Floats ab = MixLow(a, b), abHigh = MixHigh(a, b), cd = MixLow(c, d), cdHigh = MixHigh(c, d);
    a = JoinLow(ab, cd);
    b = JoinHigh(ab, cd);
    c = JoinLow(abHigh, cdHigh);
    d = JoinHigh(abHigh, cdHigh);
}
// Rows into columns.
inline void Transpose(Floats (&rows)[8]) {
    Transpose(rows[0], rows[1], rows[2], rows[3]);
    Transpose(rows[4], rows[5], rows[6], rows[7]);
    for (int i = 0; i < 4; i++) {
        const Floats first = rows[i], second = rows[i + 4];
        rows[i] = FirstFours(first, second);
        rows[i + 4] = LastFours(first, second);
    }
}

inline Words Choose(Words mask, Words yes, Words no) { return no ^ ((yes ^ no) & mask); }

}  // namespace
