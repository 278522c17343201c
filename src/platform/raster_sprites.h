// Sprites: upright rectangles, row by row. Part of raster_loops.h.

#pragma once

#include "platform/raster_pixels.h"

namespace {

// One side of a sprite: its pixels, and their texel coordinates in sixteenths with 16 bits of fraction.
struct SpriteSide {
    // The pixels run from `from` up to but not including `to`. If `from` >= `to` the side is
    // empty, and `start` and `step` stay 0.
    int from = 0, to = 0;
    int start = 0, step = 0;

    int At(int pixel) const {
        // Unsigned arithmetic may wrap, where int would overflow. Callers also ask for pixels left
        // of `from`, back to a multiple of eight; the wrapped difference still gives the right
        // texel.
        return static_cast<int>(static_cast<uint32_t>(start) +
                                static_cast<uint32_t>(step) * static_cast<uint32_t>(pixel - from));
    }
    // Whole texels for whole pixels: nothing to mix.
    bool Exact() const { return ((start | step) & 0xFFFFF) == 0; }
};

int Fixed(double value) {
    // Outside this range the product might not fit an int. NaN and infinity, as from a division by
    // a `q` of 0, fail the comparisons too and give 0.
    return value > -16384 && value < 32767 ? static_cast<int>(value * 65536 + (value < 0 ? -0.5 : 0.5)) : 0;
}

// Between the corners `a` and `b`, in sixteenths of a pixel, with the texels `ta` and `tb`.
SpriteSide Side(int a, int b, int least, int most, float ta, float tb, bool centred) {
    SpriteSide side;
    // Both ends round up, so a pixel belongs to the side if its whole coordinate lies in [a, b).
    // Corners at 8 and 40 give 23 >> 4 = 1 and 55 >> 4 = 3: pixels 1 and 2. Sprites that share an
    // edge neither overlap nor leave a gap.
    side.from = Most((Least(a, b) + 15) >> 4, least);
    side.to = Least((Most(a, b) + 15) >> 4, most);
    // This also catches a == b, before the division by b - a.
    if (side.from >= side.to) return side;
    const double perSixteenth = (static_cast<double>(tb) - ta) / (b - a);
    // The texel at pixel `from`, not at the corner, which may lie between pixels or be cut off.
    // Corners may come in either order, as the slope keeps its sign. Bilinear texels are counted
    // from their centres, hence half a texel less.
    side.start = Fixed(ta + perSixteenth * (side.from * 16 - a) - (centred ? 8 : 0));
    side.step = Fixed(perSixteenth * 16);
    return side;
}

int WrapTexel(int sixteenths, int size, bool clamp, bool centred) {
    // The mask needs a size that is a power of two. With 64 texels, -8 becomes 1016: texel 63 and
    // 8 sixteenths.
    if (!clamp) return sixteenths & (size * 16 - 1);
    // Bilinear stops at the start of the last texel, where the fraction is 0, so nothing beyond
    // the edge is mixed in.
    return Most(0, Least(sixteenths, size * 16 - (centred ? 16 : 1)));
}

inline Words RowLanes(int start, int step) {
    alignas(32) static constexpr int32_t right1[8] = {0, -1, 0, -1, 0, -1, 0, -1};
    alignas(32) static constexpr int32_t right2[8] = {0, 0, -1, -1, 0, 0, -1, -1};
    alignas(32) static constexpr int32_t right4[8] = {0, 0, 0, 0, -1, -1, -1, -1};
    // Each lane adds up the multiples that its number is made of: lane 5 takes 1 and 4 times the
    // step.
    const auto times = [&](uint32_t n) { return AllWords(static_cast<int>(static_cast<uint32_t>(step) * n)); };
    return AllWords(start) + (times(1) & LoadWords(right1)) + (times(2) & LoadWords(right2)) +
           (times(4) & LoadWords(right4));
}

constexpr int kWidestTexture = 1024, kWidestBuffer = 2048;

// How eight pixels of a row find their texels: the same in every row of a sprite.
struct Column {
    Words index;      // from the first texel on
    Halves fraction;  // twice
    int first;
};

// A sprite that is drawn as large as its picture or larger: the texels of eight pixels lie within eight in a row.
// Each row mixes two rows of texels, then mixes neighbours in that.
struct NearColumns {
    Column columns[kWidestBuffer / 8];
    // Room beyond the widest texture, since mixing reads on past its edge: from texel 1023 it may
    // go up to 1031, in group 128.
    Words redBlue[kWidestTexture / 8 + 3], greenAlpha[kWidestTexture / 8 + 3];
    // An empty range at first, which SetUp() widens and MixRows() then goes through.
    int firstTexel = kWidestTexture, lastTexel = 0;

    // False: the texels lie too far apart.
    bool SetUp(const RasterState& state, const SpriteSide& side, bool centred) {
        // The upper limit, two texels per pixel, keeps step * 7 below from overflowing. What
        // really decides is the test in the loop.
        if (side.step < 0 || side.step > 2 << 20) return false;
        const TextureLevel& level = state.levels[0];
        const int left = side.from & ~7;
        Words u = RowLanes(side.At(left), side.step);
        for (int x = left; x < side.to; x += 8, u = u + AllWords(side.step << 3)) {
            // The last of the eight pixels must stay less than eight texels from the start of the
            // first one's texel. At one texel per pixel that holds for any fraction: 7 and a
            // fraction is below 8.
            if ((side.At(x) & 0xFFFFF) + side.step * 7 >= 8 << 20) return false;
            Halves texel = AsHalves(u >> 16);
            if (state.clampS) {
                const int last = level.width * 16 - (centred ? 16 : 1);
                texel = Higher(Lower(texel, AllHalves(static_cast<int16_t>(last))), AllHalves(0));
            } else {
                texel = texel & AllHalves(static_cast<int16_t>(level.width * 16 - 1));
            }
            const Words whole = AsWords(texel >> 4);
            Column& column = columns[(x - left) / 8];
            column.first = First(whole);
            column.index = whole - AllWords(column.first);
            const Words fraction = AsWords(texel) & AllWords(15);
            // Both halves of a word get the same fraction, because each holds a colour channel of
            // the same pixel.
            column.fraction = AsHalves(fraction | fraction << 16);
            firstTexel = Least(firstTexel, column.first);
            // Mixed() reads the right neighbour as well, so the eighth texel after the first is
            // needed.
            lastTexel = Most(lastTexel, column.first + 8);
        }
        return true;
    }

    // `down` sixteenths between the row and the one below.
    void MixRows(const uint64_t* row, int down) {
        // The two weights, one in each byte, add up to 16: for `down` = 4 they are 12 and 4. The
        // sums therefore carry four bits of fraction.
        const Halves weights = AllHalves(static_cast<int16_t>(16 - down + (down << 8)));
        for (int i = firstTexel & ~7; i <= lastTexel; i += 8) {
            const Halves first = Weigh(AsHalves(LoadWords(row + i)), weights);
            const Halves second = Weigh(AsHalves(LoadWords(row + i + 4)), weights);
            SplitWords(AsWords(first), AsWords(second), redBlue[i / 8], greenAlpha[i / 8]);
        }
    }

    Colours Nearest(const Column& column) const {
        const auto pick = [&](const Words* texels) {
            // Four more bits of fraction, to match the scale of Mixed().
            return AsHalves(Pick(reinterpret_cast<const uint32_t*>(texels) + column.first, column.index)) << 4;
        };
        return {pick(redBlue), pick(greenAlpha)};
    }
    Colours Mixed(const Column& column) const {
        const auto mix = [&](const Words* texels) {
            const auto* const from = reinterpret_cast<const uint32_t*>(texels) + column.first;
            const Halves left = AsHalves(Pick(from, column.index)), right = AsHalves(Pick(from + 1, column.index));
            // This is left * (16 - fraction) + right * fraction, with eight bits of fraction. The
            // product may wrap in 16 bits, but the sum comes out right, since it is at most 255 *
            // 256.
            return (left << 4) + (right - left) * column.fraction;
        };
        return {mix(redBlue), mix(greenAlpha)};
    }
};

// Draws the sprite in groups of eight pixels that start at multiples of eight. Depth, fog and
// colour come from corner `b` alone; only texels change across the sprite.
template <TextureUse kUse>
void DrawSprite(const RasterState& state, DrawnArea& drawn, const GsVertex& a, const GsVertex& b) {
    constexpr bool kCentred = kUse == kBilinear, kHasTexels = kUse != kUntextured && kUse != kPixels;
    const float sScale = state.attributeScale[0], tScale = state.attributeScale[1];
    const SpriteSide across = Side((a.x & 0xFFFF) - state.offset[0], (b.x & 0xFFFF) - state.offset[0], state.left,
                                   state.right, a.s / a.q * sScale, b.s / b.q * sScale, kCentred);
    const SpriteSide down = Side((a.y & 0xFFFF) - state.offset[1], (b.y & 0xFFFF) - state.offset[1], state.top,
                                 state.bottom, a.t / a.q * tScale, b.t / b.q * tScale, kCentred);
    if (across.from >= across.to || down.from >= down.to) return;
    Include(drawn, across.from, down.from, across.to, down.to);

    const Words depth = AllWords(static_cast<int>(b.z & 0xFFFFFF)), fog = AllWords(static_cast<int>(b.fog));
    const Colours flat = Unpack(AllWords(static_cast<int>(b.rgba)));
    const Colours twice = {flat.redBlue << 1, flat.greenAlpha << 1};
    // 0x80 stands for a factor of 1, so the multiplication can be left out.
    const bool neutral = b.rgba == 0x80808080;
    // With the rare tests, depth must not be written before they are done; WritePixels() gets the
    // depth too.
    const bool writesDepth = state.writesDepth && !state.hasRareTests;
    const BlendUse blend = BlendingOf(state, state.isOpaque && b.rgba >> 24 == 0x80);
    const TextureLevel& level = state.levels[0];
    const int left = across.from & ~7;
    NearColumns columns;
    // If SetUp() fails, its columns may be half filled, and the loop finds the texels of each
    // group anew.
    const bool near = kHasTexels && columns.SetUp(state, across, kCentred);
    // Where a texture is clear, the usual blending leaves the colour as it is, and no alpha.
    const bool clears = blend == kBlendNormal && !state.hasRareTests;
    const Words clearedBits = Load(state.colourBits) & AllWords(static_cast<int>(0xFF000000));
    // With whole texels for whole pixels both fractions are 0, so mixing would give the same as
    // the nearest texel.
    const bool mixes = kCentred && !(across.Exact() && down.Exact());

    for (int y = down.from; y < down.to; y++) {
        const uint32_t rowPart = RowPart(state, y);
        int v = 0;
        if constexpr (kHasTexels) {
            v = WrapTexel(down.At(y) >> 16, level.height, state.clampT, kCentred);
            if (near) columns.MixRows(level.texels + (v >> 4) * level.pitch, mixes ? v & 15 : 0);
        }
        for (int x = left; x < across.to; x += 8) {
            Words visible = AllWords(-1);
            // Only groups at the edges need a mask. For pixels 3 to 19, the group at 0 keeps lanes
            // 3 to 7 and the one at 16 keeps lanes 0 to 3.
            if (x < across.from || x + 8 > across.to) {
                const Words column = RowLanes(x, 1);
                visible = Greater(column, AllWords(across.from - 1)) & Greater(AllWords(across.to), column);
            }
            const uint32_t part = rowPart + ColumnPart(x);
            if (state.testsDepth || writesDepth) {
                const Words there = Place<16>(state.depthBase, part).Load();
                if (state.testsDepth) visible = WithoutBits(Hidden(state, depth, there), visible);
                if (!AnyBit(visible)) continue;
                if (writesDepth) WriteDepth<16>(state, part, visible, depth, there);
            }
            Colours colour = flat;
            if constexpr (kUse != kUntextured) {
                const Column& column = columns.columns[(x - left) / 8];
                Colours texture;
                if constexpr (kUse == kPixels) {
                    // The picture is read at the same `part` as the pixels to be drawn, one for
                    // one; texture coordinates play no role.
                    const Words texels = ToTexels(state.pixelBits, Place<16>(state.pixelBase, part).Load());
                    if (clears && !AnyBit(texels >> 24)) {  // most of a picture of shadows
                        const Place<16> place(state.colourBase, part);
                        const Words there = place.Load();
                        // Only the alpha bits that may be written are cleared, and only in visible
                        // pixels. Depth has been dealt with above, so the rest can be skipped.
                        place.Write(WithoutBits(visible & clearedBits, there));
                        continue;
                    }
                    texture = Unpack(texels);
                    // Eight bits of fraction, as the other ways of reading a texture deliver.
                    texture = {texture.redBlue << 8, texture.greenAlpha << 8};
                } else if (near) {
                    texture = mixes ? columns.Mixed(column) : columns.Nearest(column);
                } else {
                    const Halves u = AsHalves(RowLanes(across.At(x), across.step) >> 16);
                    Halves texel = u & AllHalves(static_cast<int16_t>(level.width * 16 - 1));
                    if (state.clampS) {
                        const int last = level.width * 16 - (kCentred ? 16 : 1);
                        texel = Higher(Lower(u, AllHalves(static_cast<int16_t>(last))), AllHalves(0));
                    }
                    Texels texels;
                    texels.Find(level, JoinHalves(AllHalves(static_cast<int16_t>(v)), texel));
                    // Empty assembly that claims to read and change the places in memory: the
                    // compiler has to store them there first and load them again afterwards.
                    asm("" : "+m"(texels.places));
                    texture = ReadTexels(kUse, level, texels);
                }
                colour = neutral ? Colours{texture.redBlue >> 8, texture.greenAlpha >> 8} : Modulate(texture, twice);
            }
            if (state.fog) colour = Fog(state, colour, fog);
            WritePixels<16>(state, blend, part, visible, depth, colour);
        }
    }
}

}  // namespace
