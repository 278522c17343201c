// What happens to eight pixels: texture, colour, fog, tests and blending. Part of raster_loops.h.

#pragma once

#include "platform/gs_memory.h"
#include "platform/lanes.h"
#include "platform/raster.h"

namespace {

constexpr uint32_t kMemoryMask = kGsMemorySize - 1;

int Least(int a, int b) { return a < b ? a : b; }
int Most(int a, int b) { return a > b ? a : b; }

// A pixel's address is the buffer's base plus one part for its row and one for its column.
inline uint32_t RowInPage(int y) {
    const uint32_t row = static_cast<uint32_t>(y);
    return (row / 8 % 2 * 2 + row / 16 % 2 * 8) * kGsBlockSize + row % 8 * 32;
}
inline uint32_t RowPart(const RasterState& state, int y) {
    return static_cast<uint32_t>(y) / 32 * state.pageRow + RowInPage(y);
}
inline uint32_t ColumnPart(int x) {
    const uint32_t column = static_cast<uint32_t>(x);
    return column / 64 * kGsPageSize + kBlockOrder[0][column / 8 % 8] * kGsBlockSize + column % 8 * 4;
}

// The row part two pixels further down, from an even row; the column part four pixels further on. The bits of a
// coordinate stand apart there, and a one is carried from each to the next.
inline void NextRows(const RasterState& state, uint32_t& inPage, uint32_t& pages) {
    constexpr uint32_t kBits = 64 | 128 | (2 | 8) * kGsBlockSize;
    inPage = (inPage - kBits) & kBits;
    pages += inPage == 0 ? state.pageRow : 0;
}
inline uint32_t NextColumn(uint32_t part) {
    constexpr uint32_t kBits = ~uint32_t{kGsPageSize - 1} | 16 | (1 | 4 | 16) * kGsBlockSize;
    return (part - kBits) & kBits;
}

// Colours of eight pixels, 0 to 255 in each half. Those of textures have eight bits of fraction behind them.
struct Colours {
    Halves redBlue, greenAlpha;
};

inline Colours Unpack(Words pixels) { return {AsHalves(pixels) & LoadHalves(kLanes.bytes), AsHalves(pixels) >> 8}; }

inline Words ToTexels(const TexelBits& bits, Words pixels) {
    const Words word = pixels & AllWords(static_cast<int>(bits.keep));
    const Words texels = word | AllWords(static_cast<int>(bits.add));
    return bits.blackIsClear ? WithoutBits(Greater(AllWords(1), word & Load(kLanes.depths)), texels) : texels;
}

// Where eight pixels find their texels. The places go by way of memory: that is faster than taking each out of a
// vector.
struct Texels {
    alignas(32) uint32_t places[8];
    Halves coordinates;

    // In sixteenths, across in the lower half of each word, down in the upper.
    void Find(const TextureLevel& level, Halves all) {
        coordinates = all;
        Store(places, PairSum(all >> 4, LoadHalves(level.steps)));
    }
};

inline Colours ReadTexels(TextureUse use, const TextureLevel& level, const Texels& texels) {
    Halves redBlue, greenAlpha, redBlueRight, greenAlphaRight, across, down;
    GatherTexels(level.texels, texels.places, redBlue, greenAlpha, redBlueRight, greenAlphaRight);
    if (use == kNearestTexel) return {redBlue << 8, greenAlpha << 8};  // without the ones below
    Weights(texels.coordinates & LoadHalves(kLanes.fractions), across, down);
    const auto mean = [&](Halves leftPairs, Halves rightPairs) {
        const Halves left = Weigh(leftPairs, down), right = Weigh(rightPairs, down);
        return (left << 4) + (right - left) * across;
    };
    return {mean(redBlue, redBlueRight), mean(greenAlpha, greenAlphaRight)};
}

// `s` and `t` in sixteenths of a texel of this level.
inline Halves FindTexels(const RasterState& state, TextureUse use, const TextureLevel& level, Floats s, Floats t) {
    if (state.clamps) {
        const Floats first = AllFloats(use == kNearestTexel ? 0.0f : 8.0f);
        if (state.clampS) s = Lower(Higher(s, first), AllFloats(level.lastS));
        if (state.clampT) t = Lower(Higher(t, first), AllFloats(level.lastT));
    }
    const Floats whole = LoadFloats(use == kNearestTexel ? kLanes.wholeTexels.lanes : kLanes.wholeCentred.lanes);
    const Halves coordinates = JoinHalves(AsHalves(Bits(t + whole) << 16), AsHalves(Bits(s + whole)));
    return coordinates & LoadHalves(level.wrap);
}

// Distance of a pixel's mip level from the first, in sixteenths.
inline int MipLevel(const RasterState& state, float q) {
    const int bits = __builtin_bit_cast(int, q);
    if (bits <= 0) return state.lastLevel * 16;
    const int log2 = (bits - 0x3F800000) >> 19;  // near enough
    const int level = state.levelBias - log2 * (1 << state.levelShift);
    return Least(Most(level, 0), state.lastLevel * 16);
}

// The coordinates in the two levels that are mixed. `s` and `t` are those of the first level of all.
inline void FindMipTexels(const RasterState& state, int mip, Floats s, Floats t, Texels& inLarger, Texels& inSmaller) {
    static constexpr float kSizes[] = {1, 0.5f, 0.25f, 0.125f};
    const int level = mip >> 4;
    const Floats size = AllFloats(kSizes[level]), half = AllFloats(kSizes[level + 1]);
    const TextureLevel* const levels = &state.levels[level];
    inLarger.Find(levels[0], FindTexels(state, kBilinear, levels[0], s * size, t * size));
    if (mip & 15) inSmaller.Find(levels[1], FindTexels(state, kBilinear, levels[1], s * half, t * half));
}

inline Colours ReadMipTexels(const RasterState& state, int mip, const Texels& inLarger, const Texels& inSmaller) {
    const TextureLevel* const level = &state.levels[mip >> 4];
    const Colours near = ReadTexels(kBilinear, level[0], inLarger);
    if (!(mip & 15)) return near;
    const Colours far = ReadTexels(kBilinear, level[1], inSmaller);
    const Halves share = AllHalves(static_cast<int16_t>(mip & 15));
    const auto mix = [&](Halves from, Halves to) { return from + ((to >> 4) - (from >> 4)) * share; };
    return {mix(near.redBlue, far.redBlue), mix(near.greenAlpha, far.greenAlpha)};
}

// Texture times colour; 128 is neutral. The colour comes times 2.
inline Colours Modulate(const Colours& texture, const Colours& colour) {
    const Halves most = LoadHalves(kLanes.bytes);
    return {Lower(UnsignedTimesHigh(texture.redBlue, colour.redBlue), most),
            Lower(UnsignedTimesHigh(texture.greenAlpha, colour.greenAlpha), most)};
}

// `strength` 255: none.
inline Colours Fog(const RasterState& state, const Colours& colour, Words strength) {
    const Words most = strength + (strength >> 7);  // 0 to 256
    const Halves share = AsHalves(most | most << 16);
    const Colours fog = Unpack(AllWords(static_cast<int>(state.fogColour)));
    const auto mix = [&](Halves from, Halves to) { return ((to << 8) + (from - to) * share) >> 8; };
    return {mix(colour.redBlue, fog.redBlue), JoinHalves(colour.greenAlpha, mix(colour.greenAlpha, fog.greenAlpha))};
}

// (A - B) * C / 128 + D, rounded down. C comes times 4.
inline Halves BlendChannels(Halves a, Halves b, Halves c, Halves d) { return TimesHigh((a - b) << 7, c) + d; }

// Stands apart: what it needs would crowd out the usual blending.
__attribute__((noinline)) Words BlendByFormula(const RasterState& state, Halves redBlue, Halves greenAlpha,
                                               Words there) {
    if (state.destinationAlpha) {
        there = (there & Load(kLanes.depths)) | AllWords(static_cast<int>(state.destinationAlpha << 24));
    }
    const Colours source = {redBlue, greenAlpha}, old = Unpack(there), nothing = {AllHalves(0), AllHalves(0)};
    const auto choose = [&](uint64_t which) {
        return which == kBlendSource ? source : which == kBlendDestination ? old : nothing;
    };
    const Colours a = choose(state.formula.A), b = choose(state.formula.B), d = choose(state.formula.D);
    const Halves share = state.formula.C == kBlendSourceAlpha ? UpperTwice(source.greenAlpha)
                         : state.formula.C == kBlendDestinationAlpha
                             ? UpperTwice(old.greenAlpha)
                             : AllHalves(static_cast<int16_t>(state.formula.FIX));
    return Pixels(BlendChannels(a.redBlue, b.redBlue, share << 2, d.redBlue),
                  JoinHalves(source.greenAlpha, BlendChannels(a.greenAlpha, b.greenAlpha, share << 2, d.greenAlpha)));
}

inline Words Blend(const RasterState& state, BlendUse use, const Colours& source, Words there) {
    if (use == kOpaque) return Pixels(source.redBlue, source.greenAlpha);
    if (use == kBlendFormula) return BlendByFormula(state, source.redBlue, source.greenAlpha, there);
    const Colours old = Unpack(there);
    const Halves alpha = UpperTwice(source.greenAlpha) << 2;
    const Colours less = use == kBlendNormal ? old : Colours{AllHalves(0), AllHalves(0)};
    const Halves greenAlpha = BlendChannels(source.greenAlpha, less.greenAlpha, alpha, old.greenAlpha);
    return Pixels(BlendChannels(source.redBlue, less.redBlue, alpha, old.redBlue),
                  JoinHalves(source.greenAlpha, greenAlpha));
}

// Where everything is opaque, the usual blending changes nothing.
inline BlendUse BlendingOf(const RasterState& state, bool isOpaque) {
    return state.blend == kBlendNormal && isOpaque ? kOpaque : state.blend;
}

// Eight pixels in graphics memory: two rows of four (kSecondHalf 32) or one row (16).
template <int kSecondHalf>
struct Place {
    uint8_t* first;

    Place(uint32_t base, uint32_t part) : first(&gsMemory[(base + part) & kMemoryMask]) {}
    Words Load() const { return kSecondHalf == 16 ? LoadWords(first) : LoadWords(first, first + kSecondHalf); }
    void Write(Words pixels) const {
        if (kSecondHalf == 16) return Store(first, pixels);
        Store(first, first + kSecondHalf, pixels);
    }
};

// Which pixels lie behind what is there.
inline Words Hidden(const RasterState& state, Words depth, Words there) {
    return Greater(there & Load(kLanes.depths), depth + Load(state.depthSlack));
}

template <int kSecondHalf>
inline void WriteDepth(const RasterState& state, uint32_t part, Words visible, Words depth, Words there) {
    Place<kSecondHalf>(state.depthBase, part).Write(Choose(visible & Load(state.depthBits), depth, there));
}

// The last steps for pixels that passed the depth test: the other tests, blending, writing. Depth is written here only
// if those tests decide about it too.
template <int kSecondHalf>
inline void WritePixels(const RasterState& state, BlendUse use, uint32_t part, Words visible, Words depth,
                        const Colours& colour) {
    const Place<kSecondHalf> colours(state.colourBase, part);
    const Words there = colours.Load();
    if (state.hasRareTests) {
        const Words alpha = AsWords(colour.greenAlpha) >> 16;
        visible = visible & Greater(alpha, AllWords(state.alphaReference - 1));
        const Words wrong = there ^ AllWords(static_cast<int>(state.destinationBit));
        if (state.testsDestination) visible = WithoutBits(Negative(wrong), visible);
        const Place<kSecondHalf> depths(state.depthBase, part);
        if (state.writesDepth) WriteDepth<kSecondHalf>(state, part, visible, depth, depths.Load());
    }
    colours.Write(Choose(visible & Load(state.colourBits), Blend(state, use, colour, there), there));
}

// Notes what will have been drawn, of up to eight primitives.
inline void Include(DrawnArea& drawn, Words which, Words leftTop, Words rightBottom) {
    const Words first = Choose(which, leftTop, Load(drawn.leftTop)), last = which & rightBottom;
    Store(drawn.leftTop.lanes, AsWords(Lower(LoadHalves(drawn.leftTop), AsHalves(first))));
    Store(drawn.rightBottom.lanes, AsWords(Higher(LoadHalves(drawn.rightBottom), AsHalves(last))));
}
inline void Include(DrawnArea& drawn, int left, int top, int right, int bottom) {
    Include(drawn, AllWords(-1), AllWords(left | top << 16), AllWords(right | bottom << 16));
}

}  // namespace
