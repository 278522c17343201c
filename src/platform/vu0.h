// The console's vector library.
//
// A matrix m takes a point p to p.x*m[0] + p.y*m[1] + p.z*m[2] + p.w*m[3]: m[0] to m[2] hold the images of the axes,
// m[3] the translation. Outputs come first and may be the same object as an input. There is no not-a-number and no
// infinity: a zero vector normalises to zero, a singular matrix inverts to zero.

#pragma once

struct alignas(16) Vector {
    float x, y, z, w;

    float& operator[](int axis) { return reinterpret_cast<float*>(this)[axis]; }
    float operator[](int axis) const { return reinterpret_cast<const float*>(this)[axis]; }
    bool operator==(const Vector&) const = default;
};

// The four components for arithmetic on all of them at once.
typedef float VectorLanes __attribute__((vector_size(16), may_alias));
inline VectorLanes& Lanes(Vector& v) { return reinterpret_cast<VectorLanes&>(v); }
inline const VectorLanes& Lanes(const Vector& v) { return reinterpret_cast<const VectorLanes&>(v); }

struct Matrix {
    Vector row[4];

    Vector& operator[](int index) { return row[index]; }
    const Vector& operator[](int index) const { return row[index]; }
    bool operator==(const Matrix&) const = default;
};

inline constexpr Matrix kUnitMatrix{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

// All four components.
inline void sceVu0ApplyMatrix(Vector& out, const Matrix& m, const Vector& v) {
    Lanes(out) = Lanes(m[0]) * v.x + Lanes(m[1]) * v.y + Lanes(m[2]) * v.z + Lanes(m[3]) * v.w;
}
// The matrix that applies b first, then a.
void sceVu0MulMatrix(Matrix& out, const Matrix& a, const Matrix& b);
// The true inverse of an affine matrix, scale included.
void sceVu0InversMatrix(Matrix& out, const Matrix& m);
void sceVu0TransposeMatrix(Matrix& out, const Matrix& m);

// The matrix turned about an axis: the rotation is applied after m, to all four vectors. A turn about Y by a takes
// +Z to (sin a, 0, cos a); the others are right-handed too.
void sceVu0RotMatrixX(Matrix& out, const Matrix& m, float angle);
void sceVu0RotMatrixY(Matrix& out, const Matrix& m, float angle);
void sceVu0RotMatrixZ(Matrix& out, const Matrix& m, float angle);

// x, y and z; the fourth component becomes 0 in vector results.
void sceVu0Normalize(Vector& out, const Vector& v);
inline void sceVu0OuterProduct(Vector& out, const Vector& a, const Vector& b) {
    out = {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x, 0.0f};
}
inline float sceVu0InnerProduct(const Vector& a, const Vector& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// World to view for an eye at `position` that looks along `direction`, with `up` telling where the top is.
void sceVu0CameraMatrix(Matrix& out, const Vector& position, const Vector& direction, const Vector& up);

// Moves points along a parallel light onto the plane normal * x = 1. The light and the plane must not be parallel.
void sceVu0DropShadowMatrix(Matrix& out, const Vector& light, const Vector& normal);
