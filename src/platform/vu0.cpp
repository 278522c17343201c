/*
 * Builds, turns and inverts the matrices that vu0.h describes. Rotate does the work for all three
 * axes, and the camera matrix is the inverse of the eye's own placement in the world. Inputs are
 * copied, or results gathered in locals, wherever an output could overwrite something still to be
 * read. Divisors are tested for zero first, and the scale is then 0.
 */
#include "platform/vu0.h"

#include <cmath>

namespace {

// Turns every vector of m in the plane of two axes, from the first towards the second.
void Rotate(Matrix& out, const Matrix& m, int from, int to, float angle) {
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    for (int i = 0; i < 4; i++) {
        Vector v = m[i];
        const float a = v[from];
        const float b = v[to];
        v[from] = a * c - b * s;
        v[to] = a * s + b * c;
        out[i] = v;
    }
}

}  // namespace

void sceVu0MulMatrix(Matrix& out, const Matrix& a, const Matrix& b) {
    // Only `a` needs a copy, as every step reads all of it. If `out` is `b`, each row is read
    // before it is replaced.
    const Matrix first = a;
    for (int i = 0; i < 4; i++) sceVu0ApplyMatrix(out[i], first, b[i]);
}

void sceVu0InversMatrix(Matrix& out, const Matrix& m) {
    // The rows of the inverse's upper part are the cross products of the axes over the determinant.
    Vector yz, zx, xy;
    sceVu0OuterProduct(yz, m[1], m[2]);
    sceVu0OuterProduct(zx, m[2], m[0]);
    sceVu0OuterProduct(xy, m[0], m[1]);
    const float determinant = sceVu0InnerProduct(m[0], yz);
    // Scaling by 2 and moving x by 6 has determinant 8 and yz = (4, 0, 0), so the inverse scales
    // by 0.5 and moves x by -3.
    const float scale = determinant == 0.0f ? 0.0f : 1.0f / determinant;
    const Vector move = m[3];
    for (int i = 0; i < 3; i++) out[i] = {yz[i] * scale, zx[i] * scale, xy[i] * scale, 0.0f};
    Vector back;
    // The translation is undone last, so it has to go through the inverted axes first.
    Lanes(back) = -(Lanes(out[0]) * move.x + Lanes(out[1]) * move.y + Lanes(out[2]) * move.z);
    back.w = 1.0f;
    out[3] = back;
}

void sceVu0TransposeMatrix(Matrix& out, const Matrix& m) {
    const Matrix in = m;
    for (int i = 0; i < 4; i++) out[i] = {in[0][i], in[1][i], in[2][i], in[3][i]};
}

void sceVu0RotMatrixX(Matrix& out, const Matrix& m, float angle) { Rotate(out, m, 1, 2, angle); }
// From Z towards X, not the reverse, which keeps this turn right-handed like the others.
void sceVu0RotMatrixY(Matrix& out, const Matrix& m, float angle) { Rotate(out, m, 2, 0, angle); }
void sceVu0RotMatrixZ(Matrix& out, const Matrix& m, float angle) { Rotate(out, m, 0, 1, angle); }

void sceVu0Normalize(Vector& out, const Vector& v) {
    const float length = std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z);
    const float scale = length > 0.0f ? 1.0f / length : 0.0f;
    out = {v.x * scale, v.y * scale, v.z * scale, 0.0f};
}

void sceVu0CameraMatrix(Matrix& out, const Vector& position, const Vector& direction, const Vector& up) {
    Vector x, y, z;
    sceVu0Normalize(z, direction);
    // `up` needn't be at right angles to the direction, since y is made anew from z and x. If the
    // two are parallel, x and y become zero, and so do the inverse's axes.
    sceVu0OuterProduct(x, up, z);
    sceVu0Normalize(x, x);
    sceVu0OuterProduct(y, z, x);
    const Matrix viewToWorld{{x, y, z, {position.x, position.y, position.z, 1.0f}}};
    sceVu0InversMatrix(out, viewToWorld);
}

void sceVu0DropShadowMatrix(Matrix& out, const Vector& light, const Vector& normal) {
    Vector l;
    sceVu0Normalize(l, light);
    const float c = sceVu0InnerProduct(normal, l);
    // The normal isn't normalised, because its length places the plane: (0, 0.5, 0) means y = 2.
    // With light (0, -1, 0), c is -0.5 and k is 2, and a point at y = 5 moves by 2 * (2.5 - 1) =
    // 3, down to 2.
    const float k = c == 0.0f ? 0.0f : -1.0f / c;
    for (int i = 0; i < 3; i++) {
        out[i] = {k * normal[i] * l.x, k * normal[i] * l.y, k * normal[i] * l.z, 0.0f};
        // k * c is -1, so this adds the point itself to its shift along the light.
        out[i][i] -= k * c;
    }
    out[3] = {-k * l.x, -k * l.y, -k * l.z, 1.0f};
}
