// Vectors, matrices, angles and random numbers, beyond the console's own library (platform/vu0.h).
//
// Outputs come first and may be the same object as an input. Angles are radians, kept in -pi to pi. Functions on points
// and directions use x, y and z and leave the fourth component of their output alone, unless said otherwise.

#pragma once

#include <numbers>
#include <span>

#include "platform/vu0.h"

inline constexpr float kPi = std::numbers::pi_v<float>;

// The larger and the smaller of each component, all four, of two vectors or more.
template <typename... Vectors>
void VectorMax(Vector& out, const Vector& first, const Vectors&... others) {
    VectorLanes max = Lanes(first);
    ((max = max > Lanes(others) ? max : Lanes(others)), ...);
    Lanes(out) = max;
}
template <typename... Vectors>
void VectorMin(Vector& out, const Vector& first, const Vectors&... others) {
    VectorLanes min = Lanes(first);
    ((min = min < Lanes(others) ? min : Lanes(others)), ...);
    Lanes(out) = min;
}
// Both at once: the corners of the vectors' box.
template <typename... Vectors>
void VectorMaxMin(Vector& max, Vector& min, const Vector& first, const Vectors&... others) {
    Vector largest;
    VectorMax(largest, first, others...);
    VectorMin(min, first, others...);
    max = largest;
}

float DistVector(const Vector& v);
float DistVector(const Vector& a, const Vector& b);

// The normal of a triangle, not normalised; w becomes 0.
void PlaneNormal(Vector& out, const Vector& p0, const Vector& p1, const Vector& p2);
// The signed distance of `point` from the plane through `onPlane` with a unit normal.
float DistPlanePoint(const Vector& normal, const Vector& onPlane, const Vector& point);
// Where the endless line through a and b meets the triangle p0 p1 p2 with a normal of any length. False outside the
// triangle, and for a line along its plane, which leaves `out` alone. `out` is none of the inputs.
bool IntersectionPoint_line_poly3(Vector& out, const Vector& a, const Vector& b, const Vector& p0, const Vector& p1,
                                  const Vector& p2, const Vector& normal);
// Whether a point of the triangle's plane lies in the triangle or on its border; from elsewhere, whether the line along
// `normal` leads there.
bool Check_Point_Poly3_XYZ(const Vector& point, const Vector& p0, const Vector& p1, const Vector& p2,
                           const Vector& normal);

// The matrix that applies b first, then a.
inline void MulMatrix(Matrix& out, const Matrix& a, const Matrix& b) { sceVu0MulMatrix(out, a, b); }
// Transforms as many vectors as `in` has.
void ApplyMatrixN(std::span<Vector> out, const Matrix& m, std::span<const Vector> in);

// How a value nears its target: by `step` at a time, or by one `step`-th of the gap.
enum InterpolateMode { kBySteps = 0, kByFraction = 1 };
// The shorter way round. A target within reach is returned as it was passed.
float AngleInterpolate(float current, float target, float step, int mode);
// 1: a is ahead of b by more than the tolerance; -1: behind; else 0.
int AngleCmp(float a, float b, float tolerance);
// The same angle within -pi to pi.
float AngleLimit(float angle);
// The angles of a direction: 0 toward +Z, a quarter turn toward +X; and upward negative. A direction straight up or
// down has no heading of its own.
float DirectionHeading(const Vector& direction, float whenVertical);
float DirectionPitch(const Vector& direction);
// From one place to another as on a map: the unit vector, and its angle.
Vector LevelDirection(const Vector& from, const Vector& to);
float LevelHeading(const Vector& from, const Vector& to);

// Sine from a table of 1,024 steps a turn, for those who need very many. MGInit fills it.
void CreateSinTable();
float Sinf(float angle);

// Random numbers from the game's one generator: 0 up to, never, 1; and a bell curve of deviation 1 around 0.
float rnd();
float nrnd();
