// Where triangles lie and how everything changes over them, found for eight at a time. Part of raster_loops.h.

#pragma once

#include "platform/raster_pixels.h"

namespace {

// Four whole numbers grow evenly over the screen. Those of the edges are 0 or more on the inner side; depth has eight
// bits of fraction. They may overflow: they are right wherever the triangle is.
enum { kEdgeAB, kEdgeBC, kEdgeCA, kDepth, kNumbers };

struct alignas(32) Triangle {
    int first[kNumbers];    // of the first pixel in the first tile
    int right[kNumbers];    // to the next pixel
    int nextRow[kNumbers];  // to the next row of tiles
    int depthNextTile, depthDown;
    int tilesAcross, tilesDown;
    int left, top;                      // pixels of the first tile
    uint32_t column, rowInPage, pages;  // parts of its address
    int isOpaque, isInFog;              // 0: not
    int unused;
    // s t q fog and the colour: of the first pixel, and to the next one.
    float attributes[8], attributesRight[8], attributesDown[8];
};

constexpr int kBatch = 8;
alignas(32) constexpr int32_t kEverySecond[kBatch] = {0, -1, 0, -1, 0, -1, 0, -1};

inline Words Position(const RasterState& state, Words number, int axis) {
    return (number & AllWords(0xFFFF)) - AllWords(state.offset[axis]);
}
// The first pixel at or after a position in sixteenths.
inline Words PixelFrom(Words position) { return SignedShift(position + AllWords(15), 4); }

// Gives a bit for each of eight triangles, separate ones or those of a strip, that may show a pixel. `turn` is that of
// the first one (see RasterState).
inline int FindInView(const RasterState& state, const GsVertex* first, bool isStrip, int turn) {
    const int step = static_cast<int>(sizeof(GsVertex)) * (isStrip ? 1 : 3);
    Words ax, ay, bx, by, cx, cy;
    LoadPoints(first, step, ax, ay);
    LoadPoints(first + 1, step, bx, by);
    LoadPoints(first + 2, step, cx, cy);
    Words inView = AllWords(-1), size = AllWords(0);
    const auto test = [&](Words a, Words b, Words c, int axis, int least, int most) {
        a = Position(state, a, axis), b = Position(state, b, axis), c = Position(state, c, axis);
        const Words low = Lower(a, Lower(b, c)), high = Higher(a, Higher(b, c));
        const Words from = Higher(PixelFrom(low), AllWords(least)), to = Lower(PixelFrom(high), AllWords(most));
        inView = inView & Greater(to, from);
        size = size | (high - low);
    };
    test(ax, bx, cx, 0, state.left, state.right);
    test(ay, by, cy, 1, state.top, state.bottom);

    // Twice the area, positive if the corners run clockwise. Triangles of 2048 pixels or more don't fit into
    // halves: they are kept.
    const auto halves = [](Words upper, Words lower) { return JoinHalves(AsHalves(upper << 16), AsHalves(lower)); };
    const Words area = PairSum(halves(bx - ax, cx - ax), halves(cy - ay, ay - by));
    const Words other = isStrip ? LoadWords(kEverySecond) : AllWords(0);  // these run the other way round
    const Words along = (area ^ other) - other, none = AllWords(0);
    const Words shown = (turn >= 0 ? Greater(along, none) : none) | (turn <= 0 ? Negative(along) : none);
    return Signs(inView & (shown | Greater(size, AllWords(0x7FFF))));
}

// Eight vertices: x y z rgba s t q fog.
struct Vertices {
    Floats column[8];

    Vertices(const GsVertex* const* first, int corner) {
        for (int i = 0; i < kBatch; i++) column[i] = LoadFloats(first[i] + corner);
        Transpose(column);
    }
    Words Depth() const { return Bits(column[2]) & Load(kLanes.depths); }
    Words Colour() const { return Bits(column[3]); }
    Floats Attribute(int i, Words colour) const {
        return i < 4 ? column[i + 4] : ToFloats((colour >> (i * 8 - 32)) & AllWords(255));
    }
};

// Parts of addresses (see raster_pixels.h), of even rows and of columns that are multiples of four.
inline Words RowInPage(Words y) { return (y & AllWords(6)) << 5 | (y & AllWords(8)) << 6 | (y & AllWords(16)) << 7; }
inline Words ColumnPart(Words x) {
    return (x & AllWords(4)) << 2 | (x & AllWords(8)) << 5 | (x & AllWords(16)) << 6 | (x & AllWords(32)) << 7 |
           (x >> 6) << 13;
}

// All bits set where pixels on an edge belong to the triangle: on left and upper edges.
inline Words Owns(Words right, Words down) {
    return Greater(right, AllWords(0)) | WithoutBits(Negative(right), Greater(down, AllWords(0)));
}

// `first` are the triangles' first corners; the others follow them. Gives a bit for each triangle of which something
// may be seen; only those are filled in.
inline int SetUp(const RasterState& state, DrawnArea& drawn, const GsVertex* const* first, Triangle* triangles) {
    const Vertices a(first, 0), b(first, 1), c(first, 2);
    const Words ax = Position(state, Bits(a.column[0]), 0), bx = Position(state, Bits(b.column[0]), 0),
                cx = Position(state, Bits(c.column[0]), 0);
    const Words ay = Position(state, Bits(a.column[1]), 1), by = Position(state, Bits(b.column[1]), 1),
                cy = Position(state, Bits(c.column[1]), 1);
    const Words lowX = Lower(ax, Lower(bx, cx)), highX = Higher(ax, Higher(bx, cx));
    const Words lowY = Lower(ay, Lower(by, cy)), highY = Higher(ay, Higher(by, cy));
    const Words left = Higher(PixelFrom(lowX), AllWords(state.left)),
                right = Lower(PixelFrom(highX), AllWords(state.right));
    const Words top = Higher(PixelFrom(lowY), AllWords(state.top)),
                bottom = Lower(PixelFrom(highY), AllWords(state.bottom));
    const Words inView = Greater(right, left) & Greater(bottom, top);
    if (!AnyBit(inView)) return 0;

    // The numbers of two edges grow by this much to the right and down. What they grow by also says how every attribute
    // changes: (to b * edge ca + to c * edge ab) / area.
    const Words abRight = ay - by, abDown = bx - ax, caRight = cy - ay, caDown = ax - cx;
    const Doubles abRightD = ToDoubles(abRight), abDownD = ToDoubles(abDown);
    const Doubles caRightD = ToDoubles(caRight), caDownD = ToDoubles(caDown);
    const Doubles area = abDownD * caRightD - caDownD * abRightD;
    const Floats areaF = ToFloats(area), width = ToFloats(highX - lowX), height = ToFloats(highY - lowY);
    const Words size = Bits(areaF) & AllWords(0x7FFFFFFF);
    const int visible = Signs(inView & Greater(size, AllWords(0)));
    if (!visible) return 0;
    Include(drawn, inView, left | top << 16, right | bottom << 16);

    // In needles those numbers would be wild: they have a's attributes everywhere.
    const Words isSound = AtLeast(AsFloats(size) * AllFloats(8192), width * width + height * height);
    const Doubles perPixel = ToDoubles(isSound & AllWords(16)) / area;

    // From a to the first tile. An edge's number is turned so that it is positive inside.
    const Words tileX = WithoutBits(AllWords(3), left), tileY = WithoutBits(AllWords(1), top);
    const Words toTileX = (tileX << 4) - ax, toTileY = (tileY << 4) - ay;
    const Doubles x = ToDoubles(toTileX), y = ToDoubles(toTileY);
    const Words turned = Negative(Bits(areaF));
    const Doubles turn = ToDoubles(turned | AllWords(1));
    const Doubles ab = (abRightD * x + abDownD * y) * turn, ca = (caRightD * x + caDownD * y) * turn;
    const auto inwards = [&](Words growth) { return (growth ^ turned) - turned; };
    Floats numbers[8], more[8], place[8];
    const auto edge = [&](int i, Doubles number, Words growsRight, Words growsDown) {
        // A pixel on the edge has 0, which must become negative unless the edge owns it. Then sixteenths are cut off.
        const Doubles kept = number - ToDoubles(Owns(growsRight, growsDown));
        numbers[i] = AsFloats(WholeNumbers(kept * AllDoubles(1.0 / 16) - AllDoubles(17.0 / 32)));
        numbers[i + 4] = AsFloats(growsRight);
        more[i] = AsFloats(growsDown + growsDown);
    };
    const Words abRightIn = inwards(abRight), abDownIn = inwards(abDown);
    const Words caRightIn = inwards(caRight), caDownIn = inwards(caDown);
    edge(kEdgeAB, ab, abRightIn, abDownIn);
    edge(kEdgeCA, ca, caRightIn, caDownIn);
    edge(kEdgeBC, area * turn - ab - ca, AllWords(0) - abRightIn - caRightIn, AllWords(0) - abDownIn - caDownIn);

    const Words az = a.Depth();
    const Doubles toB = ToDoubles(b.Depth() - az), toC = ToDoubles(c.Depth() - az);
    const Doubles perPixelDepth = perPixel * AllDoubles(256);
    const Doubles depthRight = (toB * caRightD + toC * abRightD) * perPixelDepth;
    const Doubles depthDown = (toB * caDownD + toC * abDownD) * perPixelDepth;
    const Doubles depth = ToDoubles((az << 8) + AllWords(128));
    numbers[kDepth] = AsFloats(WholeNumbers(depth + (depthRight * x + depthDown * y) * AllDoubles(1.0 / 16)));
    numbers[kDepth + 4] = AsFloats(WholeNumbers(depthRight));
    more[kDepth] = AsFloats(WholeNumbers(depthDown + depthDown));
    more[4] = AsFloats(WholeNumbers(depthRight * AllDoubles(4)));
    more[5] = AsFloats(WholeNumbers(depthDown));
    more[6] = AsFloats((right + AllWords(3) - tileX) >> 2);
    more[7] = AsFloats((bottom + AllWords(1) - tileY) >> 1);
    place[0] = AsFloats(tileX);
    place[1] = AsFloats(tileY);
    place[2] = AsFloats(ColumnPart(tileX));
    place[3] = AsFloats(RowInPage(tileY));
    place[4] = AsFloats((tileY >> 5) * AllWords(static_cast<int>(state.pageRow)));

    const Floats share = ToFloats(perPixel), sixteenth = AllFloats(1.0f / 16);
    const Floats bRight = ToFloats(caRight) * share, cRight = ToFloats(abRight) * share;
    const Floats bDown = ToFloats(caDown) * share, cDown = ToFloats(abDown) * share;
    const Floats firstX = ToFloats(toTileX) * sixteenth, firstY = ToFloats(toTileY) * sixteenth;
    const Words colourC = c.Colour();
    const Words colourA = state.flatColour ? colourC : a.Colour(), colourB = state.flatColour ? colourC : b.Colour();
    const auto notOne = [](Words colour) { return (colour >> 24) ^ AllWords(0x80); };
    const Words otherAlphas = notOne(colourA) | notOne(colourB) | notOne(colourC);
    const Words withoutFog = AtLeast(Lower(a.column[7], Lower(b.column[7], c.column[7])), AllFloats(255));
    place[5] = AsFloats(Greater(AllWords(state.isOpaque), otherAlphas));
    place[6] = AsFloats(withoutFog ^ AllWords(-1));
    place[7] = AllFloats(0);
    Floats attributes[8], rights[8], downs[8];
    for (int i = 0; i < 8; i++) {
        const Floats scale = AllFloats(state.attributeScale[i]);
        const Floats start = a.Attribute(i, colourA) * scale;
        const Floats toB = b.Attribute(i, colourB) * scale - start, toC = c.Attribute(i, colourC) * scale - start;
        rights[i] = toB * bRight + toC * cRight;
        downs[i] = toB * bDown + toC * cDown;
        attributes[i] = start + rights[i] * firstX + downs[i] * firstY + AllFloats(kLanes.colourSlack[i]);
    }

    Transpose(numbers);
    Transpose(more);
    Transpose(place);
    Transpose(attributes);
    Transpose(rights);
    Transpose(downs);
    for (int i = 0; i < kBatch; i++) {
        Triangle& triangle = triangles[i];
        Store(&triangle.first, Bits(numbers[i]));
        Store(&triangle.nextRow, Bits(more[i]));
        Store(&triangle.left, Bits(place[i]));
        Store(triangle.attributes, attributes[i]);
        Store(triangle.attributesRight, rights[i]);
        Store(triangle.attributesDown, downs[i]);
    }
    return visible;
}

}  // namespace
