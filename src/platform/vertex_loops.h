// The inner loop of the vector unit's mesh program (vertices.h): transform, light, fog.

#pragma once

#include "platform/raster_pixels.h"
#include "platform/vertices.h"

namespace {

// Four numbers for each of eight vertices.
struct Vectors {
    // One component of all eight vertices in each member, so that the same arithmetic serves them
    // all at once.
    Floats x, y, z, w;
};

// Always reads eight vectors. Numbers i and i + 4 share a register, so one transposition of four
// by four turns both halves into components.
inline Vectors Read(const Vector* from) {
    const auto pair = [&](int i) { return AsFloats(LoadWords(from + i, from + i + 4)); };
    Vectors v = {pair(0), pair(1), pair(2), pair(3)};
    Transpose(v.x, v.y, v.z, v.w);
    return v;
}

// The way back from Read: `first` fills bytes 0 to 15 of each vertex, `second` bytes 16 to 31.
// Both are passed by value because they are transposed in place.
inline void Write(GsVertex* to, Vectors first, Vectors second) {
    const auto write = [&](Vectors& v, int offset) {
        Transpose(v.x, v.y, v.z, v.w);
        const auto pair = [&](int i, Floats value) {
            Store(reinterpret_cast<char*>(to + i) + offset, reinterpret_cast<char*>(to + i + 4) + offset, Bits(value));
        };
        pair(0, v.x);
        pair(1, v.y);
        pair(2, v.z);
        pair(3, v.w);
    };
    write(first, 0);
    write(second, 16);
}

inline Floats Dot(const Vectors& v, const Vector& by) {
    return v.x * AllFloats(by.x) + v.y * AllFloats(by.y) + v.z * AllFloats(by.z);
}

// A component of transformed points.
inline Floats Row(const Matrix& m, int component, const Vectors& point) {
    // The point's own w is ignored and counts as 1, so the translation in m[3] is added whole.
    return point.x * AllFloats(m[0][component]) + point.y * AllFloats(m[1][component]) +
           point.z * AllFloats(m[2][component]) + AllFloats(m[3][component]);
}

// Lights that shine from behind count as 0 instead of darkening. The sum is capped at 255 before
// the material scales it: ambient 60 and a light of 200 at a share of 0.5 give 160. Opacity comes
// from the ambient's w alone.
inline Vectors Light(const VertexSetup& setup, const Vectors& normal) {
    const Vector& ambient = setup.ambient;
    Vectors sum = {AllFloats(ambient.x), AllFloats(ambient.y), AllFloats(ambient.z), AllFloats(ambient.w)};
    for (int i = 0; i < setup.lights; i++) {
        const Vector& colour = setup.lightColour[i];
        const Floats share = Higher(Dot(normal, setup.lightDir[i]), AllFloats(0));
        sum.x = sum.x + share * AllFloats(colour.x);
        sum.y = sum.y + share * AllFloats(colour.y);
        sum.z = sum.z + share * AllFloats(colour.z);
    }
    const Floats most = AllFloats(255);
    return {Lower(sum.x, most), Lower(sum.y, most), Lower(sum.z, most), Lower(sum.w, most)};
}

// The limits keep a colour from spilling into its neighbours when the four are packed into a word:
// 300 becomes 255, and -3 becomes 0.
inline Words Byte(Floats value) { return Truncated(Lower(Higher(value, AllFloats(0)), AllFloats(255))); }

// Eight vertices or more.
int TransformMany(const VertexSetup& setup, const Vector* positions, int count, bool hasColours, GsVertex* out) {
    // The arrays lie end to end, each `count` long: for 20 vertices the normals begin at 20, the
    // texture coordinates at 40 and the colours at 60.
    const Vector* const normals = positions + count;
    const Vector* const texels = normals + count;
    const Vector* const colours = texels + count;
    const Vector& material = setup.material;
    Words outside = AllWords(0), translucent = AllWords(0);
    for (int done = 0; done < count; done += 8) {
        // For 20 vertices i is 0, 8 and 12; 12 to 15 are computed twice, with the same result.
        // Fewer than eight would make i negative.
        const int i = Least(done, count - 8);  // the last eight may begin among those before
        const Vectors point = Read(positions + i);
        const Floats x = Row(setup.toScreen, 0, point), y = Row(setup.toScreen, 1, point);
        const Floats z = Row(setup.toScreen, 2, point), w = Row(setup.toScreen, 3, point);
        const Floats near = AllFloats(1) / w;
        const Floats xPixel = x * near, yPixel = y * near;

        const Floats first = AllFloats(0), last = AllFloats(setup.range);
        // A lane keeps all its bits only if every one of the six tests holds. The XOR turns that
        // round, so that `outside` gathers failures over the whole batch.
        const Words inside = AtLeast(w, AllFloats(setup.nearest)) & AtLeast(AllFloats(setup.farthest), w) &
                             AtLeast(xPixel, first) & AtLeast(last, xPixel) & AtLeast(yPixel, first) &
                             AtLeast(last, yPixel);
        outside = outside | (inside ^ AllWords(-1));

        // White with an alpha of 128. Plain vertices skip the lighting, and so never count as
        // translucent.
        Words rgba = AllWords(static_cast<int>(0x80FFFFFF));
        if (!setup.isPlain) {
            Vectors colour = Light(setup, Read(normals + i));
            colour.x = colour.x * AllFloats(material.x);
            colour.y = colour.y * AllFloats(material.y);
            colour.z = colour.z * AllFloats(material.z);
            colour.w = colour.w * AllFloats(material.w);
            if (hasColours) {
                const Vectors own = Read(colours + i);
                colour = {colour.x * own.x, colour.y * own.y, colour.z * own.z, colour.w * own.w};
            }
            const Words alpha = Byte(colour.w);
            // Zero only for an alpha of exactly 128, so higher ones raise the flag as well.
            translucent = translucent | (alpha ^ AllWords(128));
            rgba = Byte(colour.x) | Byte(colour.y) << 8 | Byte(colour.z) << 16 | alpha << 24;
        }

        const Vectors texel = Read(texels + i);
        // `near` is 1 / w, which makes this fogA + fogB / distance. With the defaults of
        // VertexSetup it is 255 everywhere.
        const Floats fog = Lower(Higher(AllFloats(setup.fogA) + AllFloats(setup.fogB) * near, AllFloats(setup.fogFar)),
                                 AllFloats(setup.fogNear));
        const Floats sixteen = AllFloats(16);
        // Positions are in sixteenths of a pixel: 100.5 becomes 1608. Texture coordinates go out
        // divided by w with 1 / w beside them, as interpolation in perspective needs them.
        Write(out + i,
              {AsFloats(Truncated(xPixel * sixteen)), AsFloats(Truncated(yPixel * sixteen)),
               AsFloats(Truncated(z * near)), AsFloats(rgba)},
              {texel.x * near, texel.y * near, near, fog});
    }
    return (AnyBit(outside) ? kVerticesOutside : 0) | (AnyBit(translucent) ? kVerticesTranslucent : 0);
}

// Brings batches of one to seven vertices up to the eight that TransformMany needs. There must be
// at least one, since the last is repeated to fill up; the copies raise no flag that it doesn't
// raise itself.
int Transform(const VertexSetup& setup, const Vector* positions, int count, bool hasColours, GsVertex* out) {
    if (count >= 8) return TransformMany(setup, positions, count, hasColours, out);
    Vector eight[4 * 8];
    GsVertex vertices[8];
    for (int i = 0; i < 4 * 8; i++) {
        const int array = i / 8, index = Least(i % 8, count - 1);
        // With three vertices, i = 13 is place 5 of the normals, held at 2, and so reads
        // positions[5]. Without colours there is no fourth array to read, hence the zeros.
        eight[i] = array < 3 || hasColours ? positions[array * count + index] : Vector{};
    }
    const int flags = TransformMany(setup, eight, 8, hasColours, vertices);
    for (int i = 0; i < count; i++) out[i] = vertices[i];
    return flags;
}

}  // namespace
