// The rasteriser's inner loops. raster_avx2.cpp and raster_plain.cpp compile them, each for its own processor.
//
// Triangles go through tiles of 4 x 2 pixels, which small triangles fill better than long rows do; sprites through rows
// of 8. Both lie in one cache line of graphics memory. What doesn't change within a primitive is tested by branches,
// which the processor foresees; what costs registers (how a texture is read) is a template's argument.
//
// Pixel centres have whole coordinates. A pixel on an edge belongs to the primitive to its right or below it.

#pragma once

#include "platform/gs_memory.h"
#include "platform/lanes.h"
#include "platform/raster.h"

namespace {

constexpr uint32_t kMemoryMask = kGsMemorySize - 1;

int Least(int a, int b) { return a < b ? a : b; }
int Most(int a, int b) { return a > b ? a : b; }
int CeilPixel(int sixteenths) { return (sixteenths + 15) >> 4; }

// A pixel's address is the buffer's base plus one part for its row and one for its column.
uint32_t RowPart(const RasterState& state, int y) {
    const uint32_t row = static_cast<uint32_t>(y);
    return row / 32 * state.pageRow + kBlockOrder[row / 8 % 4][0] * kGsBlockSize + row % 8 * 32;
}
uint32_t ColumnPart(int x) {
    const uint32_t column = static_cast<uint32_t>(x);
    return column / 64 * kGsPageSize + kBlockOrder[0][column / 8 % 8] * kGsBlockSize + column % 8 * 4;
}

// Colours of eight pixels, 0 to 255 in each half.
struct Colours {
    Halves redBlue, greenAlpha;
};

inline Colours Unpack(Words pixels) { return {AsHalves(pixels) & AllHalves(0xFF), AsHalves(pixels) >> 8}; }

// Texel coordinates in sixteenths, across in the lower half of each word, down in the upper.
inline Colours ReadTexels(TextureUse use, const TextureLevel& level, Halves coordinates) {
    const Words offset = PairSum(coordinates >> 4, AsHalves(AllWords(1 | level.pitch << 16)));
    if (use == kNearestTexel) return Unpack(Gather(level.texels, offset));
    Halves upperRedBlue, upperGreenAlpha, lowerRedBlue, lowerGreenAlpha, across, down;
    GatherPairs(level.texels, offset, upperRedBlue, upperGreenAlpha);
    GatherPairs(level.texels + level.pitch, offset, lowerRedBlue, lowerGreenAlpha);
    Weights(coordinates & AllHalves(15), across, down);
    const auto mean = [&](Halves upperPairs, Halves lowerPairs) {
        const Halves upper = Weigh(upperPairs, across), lower = Weigh(lowerPairs, across);
        return ((upper << 4) + (lower - upper) * down) >> 8;
    };
    return {mean(upperRedBlue, lowerRedBlue), mean(upperGreenAlpha, lowerGreenAlpha)};
}

// The same where all eight lie in one row, within eight texels from the first pixel's on. They may begin again there.
inline Colours ReadRow(TextureUse use, const TextureLevel& level, const uint32_t* row, Halves coordinates) {
    const Words column = AsWords((coordinates >> 4) & AsHalves(AllWords(0xFFFF)));
    const int first = First(column);
    const Words index = column - AllWords(first);
    const uint32_t* const texels = row + first;
    if (use == kNearestTexel) return Unpack(Pick(texels, index));
    Halves across, down;
    Weights(coordinates & AllHalves(15), across, down);
    const uint32_t* const below = texels + level.pitch;
    const Colours a = Unpack(Pick(texels, index)), b = Unpack(Pick(texels + 1, index));
    const Colours c = Unpack(Pick(below, index)), d = Unpack(Pick(below + 1, index));
    const auto mean = [&](Halves upper1, Halves upper2, Halves lower1, Halves lower2) {
        const Halves upper = Weigh(upper1 | upper2 << 8, across), lower = Weigh(lower1 | lower2 << 8, across);
        return ((upper << 4) + (lower - upper) * down) >> 8;
    };
    return {mean(a.redBlue, b.redBlue, c.redBlue, d.redBlue),
            mean(a.greenAlpha, b.greenAlpha, c.greenAlpha, d.greenAlpha)};
}

// `s` and `t` in sixteenths of a texel of this level.
inline Colours ReadTexture(const RasterState& state, TextureUse use, const TextureLevel& level, Floats s, Floats t) {
    const float half = use == kNearestTexel ? 0.0f : 8.0f, last = use == kNearestTexel ? 1.0f : 8.0f;
    if (state.clampS) s = Lower(Higher(s, AllFloats(half)), AllFloats(static_cast<float>(level.width) * 16 - last));
    if (state.clampT) t = Lower(Higher(t, AllFloats(half)), AllFloats(static_cast<float>(level.height) * 16 - last));
    const Halves rounded = JoinHalves(AsHalves(Rounded(t) << 16), AsHalves(Rounded(s)));
    const int wrap = (level.width * 16 - 1) | (level.height * 16 - 1) << 16;  // clamped ones lie within
    return ReadTexels(use, level, (rounded - AllHalves(static_cast<int16_t>(half))) & AsHalves(AllWords(wrap)));
}

// Texture times colour; 128 is neutral.
inline Colours Modulate(const Colours& texture, const Colours& colour) {
    const Halves most = AllHalves(255);
    return {Lower((texture.redBlue * colour.redBlue) >> 7, most),
            Lower((texture.greenAlpha * colour.greenAlpha) >> 7, most)};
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

inline Words Blend(const RasterState& state, const Colours& source, Words there) {
    if (state.blend == kOpaque) return Pixels(source.redBlue, source.greenAlpha);
    if (state.blend == kBlendNormal) {
        const Colours old = Unpack(there);
        const Halves alpha = UpperTwice(source.greenAlpha) << 2;
        const Halves greenAlpha = BlendChannels(source.greenAlpha, old.greenAlpha, alpha, old.greenAlpha);
        return Pixels(BlendChannels(source.redBlue, old.redBlue, alpha, old.redBlue),
                      JoinHalves(source.greenAlpha, greenAlpha));
    }
    if (state.destinationAlpha) {
        there = (there & AllWords(0xFFFFFF)) | AllWords(static_cast<int>(state.destinationAlpha << 24));
    }
    const Colours old = Unpack(there), nothing = {AllHalves(0), AllHalves(0)};
    const auto choose = [&](uint64_t which) -> const Colours& {
        return which == kBlendSource ? source : which == kBlendDestination ? old : nothing;
    };
    const Colours &a = choose(state.formula.A), &b = choose(state.formula.B), &d = choose(state.formula.D);
    const Halves alpha = state.formula.C == kBlendSourceAlpha ? UpperTwice(source.greenAlpha)
                         : state.formula.C == kBlendDestinationAlpha
                             ? UpperTwice(old.greenAlpha)
                             : AllHalves(static_cast<int16_t>(state.formula.FIX));
    const Halves share = alpha << 2;
    return Pixels(BlendChannels(a.redBlue, b.redBlue, share, d.redBlue),
                  JoinHalves(source.greenAlpha, BlendChannels(a.greenAlpha, b.greenAlpha, share, d.greenAlpha)));
}

// Eight pixels in graphics memory: two rows of four (kSecondHalf 32) or one row (16).
template <int kSecondHalf>
struct Place {
    uint8_t* first;
    Words Load() const { return kSecondHalf == 16 ? LoadWords(first) : LoadWords(first, first + kSecondHalf); }
    void Write(Words pixels) const {
        if (kSecondHalf == 16) return Store(first, pixels);
        Store(first, first + kSecondHalf, pixels);
    }
};

// Which of the pixels lie in front.
template <int kSecondHalf>
inline Words InFront(const RasterState& state, Place<kSecondHalf> depths, Words depth) {
    return Greater(depth + AllWords(state.depthSlack), depths.Load() & AllWords(0xFFFFFF));
}

template <int kSecondHalf>
inline void WritePixels(const RasterState& state, Place<kSecondHalf> colours, Place<kSecondHalf> depths, Words visible,
                        Words depth, const Colours& colour) {
    if (state.alphaReference) {
        const Words alpha = AsWords(colour.greenAlpha) >> 16;
        visible = visible & Greater(alpha, AllWords(state.alphaReference - 1));
    }
    const Words there = colours.Load();
    if (state.testsDestination) {
        const Words wrong = there ^ AllWords(static_cast<int>(state.destinationBit));
        visible = WithoutBits(Negative(wrong), visible);
    }
    const Words bits = visible & AllWords(static_cast<int>(state.colourBits));
    colours.Write(Choose(bits, Blend(state, colour, there), there));
    if (state.depthBits) {
        depths.Write(Choose(visible & AllWords(static_cast<int>(state.depthBits)), depth, depths.Load()));
    }
}

// Distance of a pixel's mip level from the first, in sixteenths.
int MipLevel(const RasterState& state, int qBits) {
    const int64_t log2 = (static_cast<int64_t>(qBits) - 0x3F800000) >> 19;  // near enough, q is positive
    const int64_t level = state.levelBias - log2 * (1 << state.levelShift);
    return qBits <= 0 || level > state.lastLevel * 16 ? state.lastLevel * 16 : level < 0 ? 0 : static_cast<int>(level);
}

// Where the lanes of a tile lie.
alignas(32) constexpr int32_t kLaneRight1[8] = {0, -1, 0, -1, 0, -1, 0, -1};
alignas(32) constexpr int32_t kLaneRight2[8] = {0, 0, -1, -1, 0, 0, -1, -1};
alignas(32) constexpr int32_t kLaneDown[8] = {0, 0, 0, 0, -1, -1, -1, -1};
alignas(32) constexpr float kLaneX[8] = {0, 1, 2, 3, 0, 1, 2, 3};
alignas(32) constexpr float kLaneY[8] = {0, 0, 0, 0, 1, 1, 1, 1};
alignas(32) constexpr uint32_t kLaneXTwice[8] = {0, 0x10001, 0x20002, 0x30003, 0, 0x10001, 0x20002, 0x30003};
alignas(32) constexpr uint32_t kLaneYTwice[8] = {0, 0, 0, 0, 0x10001, 0x10001, 0x10001, 0x10001};

// A number that grows evenly over the screen: its values in a tile's lanes.
inline Words Lanes(int start, int right, int down) {
    const Words twoRight = AllWords(static_cast<int>(static_cast<uint32_t>(right) * 2));
    return AllWords(start) + (AllWords(right) & LoadWords(kLaneRight1)) + (twoRight & LoadWords(kLaneRight2)) +
           (AllWords(down) & LoadWords(kLaneDown));
}

// The same for eight pixels of a row.
inline Words RowLanes(int start, int right) {
    const int four = static_cast<int>(static_cast<uint32_t>(right) * 4);
    return Lanes(start, right, four);
}

struct Plane {
    Words row;        // values in the tile where the current row of tiles starts
    int right, down;  // steps to the next tiles
};

struct FloatPlane {
    Floats row, right, down;
};

template <int kIndex>
inline FloatPlane AttributePlane(Floats start, Floats right, Floats down) {
    const Floats r = Spread<kIndex>(right), d = Spread<kIndex>(down);
    return {Spread<kIndex>(start) + r * LoadFloats(kLaneX) + d * LoadFloats(kLaneY), r * AllFloats(4), d + d};
}

template <TextureUse kUse>
void DrawTriangle(const RasterState& state, DrawnArea& drawn, const GsVertex& a, const GsVertex* b, const GsVertex* c) {
    const uint32_t lastColour = c->rgba;
    const int ax = (a.x & 0xFFFF) - state.offsetX, ay = (a.y & 0xFFFF) - state.offsetY;
    int x1 = (b->x & 0xFFFF) - state.offsetX - ax, y1 = (b->y & 0xFFFF) - state.offsetY - ay;
    int x2 = (c->x & 0xFFFF) - state.offsetX - ax, y2 = (c->y & 0xFFFF) - state.offsetY - ay;
    const int left = Most(CeilPixel(ax + Least(0, Least(x1, x2))), state.left);
    const int right = Least(CeilPixel(ax + Most(0, Most(x1, x2))), state.right);
    const int top = Most(CeilPixel(ay + Least(0, Least(y1, y2))), state.top);
    const int bottom = Least(CeilPixel(ay + Most(0, Most(y1, y2))), state.bottom);
    if (left >= right || top >= bottom) return;
    int64_t area = static_cast<int64_t>(x1) * y2 - static_cast<int64_t>(x2) * y1;
    if (area == 0) return;
    if (area < 0) {
        const GsVertex* const other = b;
        b = c;
        c = other;
        const int x = x1, y = y1;
        x1 = x2, y1 = y2;
        x2 = x, y2 = y;
        area = -area;
    }
    const int tileX = left & ~3, tileY = top & ~1;
    const int fromX = tileX * 16 - ax, fromY = tileY * 16 - ay;  // the first tile, seen from a

    // An edge's number is 0 or more on its inner side.
    const auto edge = [&](int px, int py, int qx, int qy) {
        const int right = py - qy, down = qx - px;
        const bool owns = right > 0 || (right == 0 && down > 0);  // pixels that lie on a left or upper edge
        const int64_t start = static_cast<int64_t>(right) * (fromX - px) + static_cast<int64_t>(down) * (fromY - py);
        return Plane{Lanes(static_cast<int>((start - (owns ? 0 : 1)) >> 4), right, down), right * 4, down * 2};
    };
    Plane edges[3] = {edge(0, 0, x1, y1), edge(x1, y1, x2, y2), edge(x2, y2, 0, 0)};

    // Attributes change by this much from pixel to pixel. Needles, whose numbers would be wild, have a's everywhere.
    const float fx1 = static_cast<float>(x1), fy1 = static_cast<float>(y1);
    const float fx2 = static_cast<float>(x2), fy2 = static_cast<float>(y2);
    const bool needle = static_cast<float>(area) * 8192 < fx1 * fx1 + fy1 * fy1 + fx2 * fx2 + fy2 * fy2;
    const float perPixel = needle ? 0.0f : 16.0f / static_cast<float>(area);
    const Floats scale = LoadFloats(state.attributeScale);
    const Floats start = Attributes(&a.s, state.flatColour ? lastColour : a.rgba) * scale;
    const Floats toB = Attributes(&b->s, state.flatColour ? lastColour : b->rgba) * scale - start;
    const Floats toC = Attributes(&c->s, state.flatColour ? lastColour : c->rgba) * scale - start;
    const Floats perRight = (toB * AllFloats(fy2) - toC * AllFloats(fy1)) * AllFloats(perPixel);
    const Floats perDown = (toC * AllFloats(fx1) - toB * AllFloats(fx2)) * AllFloats(perPixel);
    const Floats first = start + perRight * AllFloats(static_cast<float>(fromX) / 16) +
                         perDown * AllFloats(static_cast<float>(fromY) / 16);
    FloatPlane s, t, q, fog;
    if constexpr (kUse != kUntextured) {
        s = AttributePlane<0>(first, perRight, perDown);
        t = AttributePlane<1>(first, perRight, perDown);
        q = AttributePlane<2>(first, perRight, perDown);
    }
    if (state.fog) fog = AttributePlane<3>(first, perRight, perDown);

    // The colour has 16 bits of fraction, of which the lanes see eight.
    const Words colourRight = UpperFourTwice(Rounded(perRight)), colourDown = UpperFourTwice(Rounded(perDown));
    Words colourRow = UpperFourTwice(Rounded(first)) + AllWords(0x8000);
    Halves redBlueRight, greenAlphaRight, redBlueDown, greenAlphaDown;
    SpreadColour(colourRight, redBlueRight, greenAlphaRight);
    SpreadColour(colourDown, redBlueDown, greenAlphaDown);
    const Halves laneX = AsHalves(LoadWords(kLaneXTwice)), laneY = AsHalves(LoadWords(kLaneYTwice));
    const Halves redBlueLanes = redBlueRight * laneX + redBlueDown * laneY;
    const Halves greenAlphaLanes = greenAlphaRight * laneX + greenAlphaDown * laneY;

    // Depth has eight bits of fraction.
    const double depthPerPixel = needle ? 0.0 : 16.0 * 256.0 / static_cast<double>(area);
    const int az = a.z & 0xFFFFFF;
    const double depthToB = static_cast<int>(b->z & 0xFFFFFF) - az, depthToC = static_cast<int>(c->z & 0xFFFFFF) - az;
    const double depthRight = (depthToB * y2 - depthToC * y1) * depthPerPixel;
    const double depthDown = (depthToC * x1 - depthToB * x2) * depthPerPixel;
    const double depthFirst = az * 256.0 + 128.0 + (depthRight * fromX + depthDown * fromY) / 16.0;
    const auto whole = [](double value) { return static_cast<int>(static_cast<int64_t>(value)); };
    Plane depth = {Lanes(whole(depthFirst), whole(depthRight), whole(depthDown)), whole(depthRight * 4),
                   whole(depthDown * 2)};

    drawn.left = Least(drawn.left, left);
    drawn.top = Least(drawn.top, top);
    drawn.right = Most(drawn.right, right);
    drawn.bottom = Most(drawn.bottom, bottom);
    // Tiles that reach over the edge of what may be drawn.
    const bool clips = (left == state.left && left & 3) || (right == state.right && right & 3) ||
                       (top == state.top && top & 1) || (bottom == state.bottom && bottom & 1);

    for (int y = tileY; y < bottom; y += 2) {
        const uint32_t rowPart = RowPart(state, y);
        Words edge0 = edges[0].row, edge1 = edges[1].row, edge2 = edges[2].row;
        Words depthNow = depth.row, colourNow = colourRow;
        Floats sNow, tNow, qNow, fogNow;
        if constexpr (kUse != kUntextured) sNow = s.row, tNow = t.row, qNow = q.row;
        if (state.fog) fogNow = fog.row;
        for (int x = tileX; x < right; x += 4) {
            Words outside = edge0 | edge1 | edge2;  // where negative
            if (clips) {
                const Words column = Lanes(x, 1, 0), row = Lanes(y, 0, 1);
                outside = outside | (column - AllWords(state.left)) | (AllWords(state.right - 1) - column) |
                          (row - AllWords(state.top)) | (AllWords(state.bottom - 1) - row);
            }
            const uint32_t part = rowPart + ColumnPart(x);
            const Place<32> colours = {&gsMemory[(state.colourBase + part) & kMemoryMask]};
            const Place<32> depths = {&gsMemory[(state.depthBase + part) & kMemoryMask]};
            if (!AllNegative(outside)) {
                Words visible = WithoutBits(Negative(outside), AllWords(-1));
                const Words newDepth = depthNow >> 8;
                if (state.usesDepth) visible = visible & InFront(state, depths, newDepth);
                if (!state.usesDepth || AnyBit(visible)) {
                    Halves redBlue, greenAlpha;
                    SpreadColour(colourNow, redBlue, greenAlpha);
                    Colours colour = {(redBlue + redBlueLanes) >> 8, (greenAlpha + greenAlphaLanes) >> 8};
                    if constexpr (kUse != kUntextured) {
                        const Floats near = AllFloats(1) / qNow;
                        const Floats sTexel = sNow * near, tTexel = tNow * near;
                        if constexpr (kUse == kMipmapped) {
                            const int mip = MipLevel(state, First(Bits(qNow)));
                            const float size = 1.0f / static_cast<float>(1 << (mip >> 4));
                            const Floats sLevel = sTexel * AllFloats(size), tLevel = tTexel * AllFloats(size);
                            Colours texture = ReadTexture(state, kBilinear, state.levels[mip >> 4], sLevel, tLevel);
                            if (mip & 15) {
                                const Colours next = ReadTexture(state, kBilinear, state.levels[(mip >> 4) + 1],
                                                                 sLevel * AllFloats(0.5f), tLevel * AllFloats(0.5f));
                                const Halves share = AllHalves(static_cast<int16_t>(mip & 15));
                                const auto mix = [&](Halves from, Halves to) {
                                    return ((from << 4) + (to - from) * share) >> 4;
                                };
                                texture = {mix(texture.redBlue, next.redBlue),
                                           mix(texture.greenAlpha, next.greenAlpha)};
                            }
                            colour = Modulate(texture, colour);
                        } else {
                            colour = Modulate(ReadTexture(state, kUse, state.levels[0], sTexel, tTexel), colour);
                        }
                    }
                    if (state.fog) colour = Fog(state, colour, Rounded(fogNow));
                    WritePixels(state, colours, depths, visible, newDepth, colour);
                }
            }
            edge0 = edge0 + AllWords(edges[0].right);
            edge1 = edge1 + AllWords(edges[1].right);
            edge2 = edge2 + AllWords(edges[2].right);
            depthNow = depthNow + AllWords(depth.right);
            colourNow = colourNow + (colourRight << 2);
            if constexpr (kUse != kUntextured) sNow = sNow + s.right, tNow = tNow + t.right, qNow = qNow + q.right;
            if (state.fog) fogNow = fogNow + fog.right;
        }
        for (Plane& plane : edges) plane.row = plane.row + AllWords(plane.down);
        depth.row = depth.row + AllWords(depth.down);
        colourRow = colourRow + (colourDown << 1);
        if constexpr (kUse != kUntextured) s.row = s.row + s.down, t.row = t.row + t.down, q.row = q.row + q.down;
        if (state.fog) fog.row = fog.row + fog.down;
    }
}

template <TextureUse kUse>
void DrawTriangles(const RasterState& state, DrawnArea& drawn, GsPrimitive primitive, const GsVertex* vertices,
                   int count) {
    const int step = primitive == kPrimTriangle ? 3 : 1;
    for (int i = 0; i + 2 < count; i += step) {
        const GsVertex& a = vertices[primitive == kPrimTriangleFan ? 0 : i];
        const GsVertex &b = vertices[i + 1], &c = vertices[i + 2];
        if constexpr (kUse == kMipmapped) {
            const float farthest = a.q < b.q ? (a.q < c.q ? a.q : c.q) : (b.q < c.q ? b.q : c.q);
            if (MipLevel(state, __builtin_bit_cast(int, farthest)) == 0) {
                DrawTriangle<kBilinear>(state, drawn, a, &b, &c);
                continue;
            }
        }
        DrawTriangle<kUse>(state, drawn, a, &b, &c);
    }
}

// Texel coordinates along one side of a sprite: sixteenths with 16 bits of fraction.
struct SpriteAxis {
    int from = 0, to = 0;  // pixels
    int start = 0, step = 0;

    // The side lies between two vertices, `a` and `b` in sixteenths of a pixel, with texels `ta` and `tb`.
    SpriteAxis(int a, int b, int least, int most, float ta, float tb, bool centred) {
        from = Most(CeilPixel(Least(a, b)), least);
        to = Least(CeilPixel(Most(a, b)), most);
        if (from >= to) return;
        const double perSixteenth = (static_cast<double>(tb) - ta) / (b - a);
        const double first = ta + perSixteenth * (from * 16 - a) - (centred ? 8 : 0);
        start = Fixed(first);
        step = Fixed(perSixteenth * 16);
    }
    int At(int pixel) const {
        return static_cast<int>(static_cast<uint32_t>(start) +
                                static_cast<uint32_t>(step) * static_cast<uint32_t>(pixel - from));
    }
    static int Fixed(double value) {
        return value > -16384 && value < 32767 ? static_cast<int>(value * 65536 + (value < 0 ? -0.5 : 0.5)) : 0;
    }
};

int WrapTexel(int sixteenths, int size, bool clamp, bool centred) {
    if (!clamp) return sixteenths & (size * 16 - 1);
    return Most(0, Least(sixteenths, size * 16 - (centred ? 16 : 1)));
}

template <TextureUse kUse>
void DrawSprite(const RasterState& state, DrawnArea& drawn, const GsVertex& a, const GsVertex& b) {
    constexpr bool kCentred = kUse == kBilinear;
    const float sScale = state.attributeScale[0], tScale = state.attributeScale[1];
    const SpriteAxis across((a.x & 0xFFFF) - state.offsetX, (b.x & 0xFFFF) - state.offsetX, state.left, state.right,
                            a.s / a.q * sScale, b.s / b.q * sScale, kCentred);
    const SpriteAxis down((a.y & 0xFFFF) - state.offsetY, (b.y & 0xFFFF) - state.offsetY, state.top, state.bottom,
                          a.t / a.q * tScale, b.t / b.q * tScale, kCentred);
    if (across.from >= across.to || down.from >= down.to) return;
    drawn.left = Least(drawn.left, across.from);
    drawn.top = Least(drawn.top, down.from);
    drawn.right = Most(drawn.right, across.to);
    drawn.bottom = Most(drawn.bottom, down.to);

    const Words depth = AllWords(static_cast<int>(b.z & 0xFFFFFF)), fog = AllWords(static_cast<int>(b.fog));
    const Colours flat = Unpack(AllWords(static_cast<int>(b.rgba)));
    const TextureLevel& level = state.levels[0];
    const int firstX = across.from & ~7;
    const int lastTexel = level.width * 16 - (kCentred ? 16 : 1);
    // Where the picture isn't shrunk or mirrored, the texels of eight pixels mostly lie within eight in a row.
    const bool maybeNear = across.step >= 0 && across.step <= 2 << 20;

    for (int y = down.from; y < down.to; y++) {
        const uint32_t rowPart = RowPart(state, y);
        const int v = WrapTexel(down.At(y) >> 16, level.height, state.clampT, kCentred);
        const uint32_t* const row = level.texels + (v >> 4) * level.pitch;
        Words u = RowLanes(across.At(firstX), across.step);
        for (int x = firstX; x < across.to; x += 8, u = u + AllWords(across.step << 3)) {
            Words visible = AllWords(-1);
            if (x < across.from || x + 8 > across.to) {
                const Words column = RowLanes(x, 1);
                visible = Greater(column, AllWords(across.from - 1)) & Greater(AllWords(across.to), column);
            }
            const uint32_t part = rowPart + ColumnPart(x);
            const Place<16> colours = {&gsMemory[(state.colourBase + part) & kMemoryMask]};
            const Place<16> depths = {&gsMemory[(state.depthBase + part) & kMemoryMask]};
            if (state.usesDepth) {
                visible = visible & InFront(state, depths, depth);
                if (!AnyBit(visible)) continue;
            }
            Colours colour = flat;
            if constexpr (kUse != kUntextured) {
                Halves texel = AsHalves(u >> 16);
                if (state.clampS) {
                    texel = Higher(Lower(texel, AllHalves(static_cast<int16_t>(lastTexel))), AllHalves(0));
                } else {
                    texel = texel & AllHalves(static_cast<int16_t>(level.width * 16 - 1));
                }
                texel = JoinHalves(AllHalves(static_cast<int16_t>(v)), texel);
                const uint32_t first = static_cast<uint32_t>(across.At(x)) & 0xFFFFF;
                const bool near = maybeNear && first + static_cast<uint32_t>(across.step) * 7 < 8 << 20;
                const Colours texture = near ? ReadRow(kUse, level, row, texel) : ReadTexels(kUse, level, texel);
                colour = Modulate(texture, colour);
            }
            if (state.fog) colour = Fog(state, colour, fog);
            WritePixels(state, colours, depths, visible, depth, colour);
        }
    }
}

void DrawTriangles(const RasterState& state, DrawnArea& drawn, GsPrimitive primitive, const GsVertex* vertices,
                   int count) {
    switch (state.texture) {
        case kNearestTexel: return DrawTriangles<kNearestTexel>(state, drawn, primitive, vertices, count);
        case kBilinear: return DrawTriangles<kBilinear>(state, drawn, primitive, vertices, count);
        case kMipmapped: return DrawTriangles<kMipmapped>(state, drawn, primitive, vertices, count);
        default: return DrawTriangles<kUntextured>(state, drawn, primitive, vertices, count);
    }
}

void DrawSprite(const RasterState& state, DrawnArea& drawn, const GsVertex& a, const GsVertex& b) {
    switch (state.texture) {
        case kNearestTexel: return DrawSprite<kNearestTexel>(state, drawn, a, b);
        case kBilinear:
        case kMipmapped: return DrawSprite<kBilinear>(state, drawn, a, b);
        default: return DrawSprite<kUntextured>(state, drawn, a, b);
    }
}

}  // namespace
