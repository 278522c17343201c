// Points, directions and rotations, for the disc builder.

#pragma once

#include <cmath>

#include "platform/vu0.h"

// Radians in a degree: 90 degrees become about 1.5708.
inline constexpr float kDegree = 0.017453293f;

// The result has w = 1 whatever the operands had, and so has a difference; Cross and Normalized
// give w = 0.
inline Vector operator+(const Vector& a, const Vector& b) { return {a.x + b.x, a.y + b.y, a.z + b.z, 1}; }
inline Vector operator-(const Vector& a, const Vector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z, 1}; }
inline float Length(const Vector& v) { return std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z); }
// Exchanging a and b turns the result round.
inline Vector Cross(const Vector& a, const Vector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x, 0};
}
// Upward where there is no direction.
inline Vector Normalized(const Vector& v) {
    const float length = Length(v);
    return length > 0 ? Vector{v.x / length, v.y / length, v.z / length, 0} : Vector{0, 1, 0, 0};
}

// A quaternion.
struct Rotation {
    float w = 1, x = 0, y = 0, z = 0;

    // Degrees about the axes, x first.
    static Rotation Angles(float x, float y, float z) {
        // A quaternion holds the cosine and sine of half its angle.
        const float a = x * kDegree / 2, b = y * kDegree / 2, c = z * kDegree / 2;
        const Rotation aboutX{std::cos(a), std::sin(a), 0, 0};
        const Rotation aboutY{std::cos(b), 0, std::sin(b), 0};
        const Rotation aboutZ{std::cos(c), 0, 0, std::sin(c)};
        return aboutZ * aboutY * aboutX;
    }

    // Only the inverse of a quaternion of length 1, as Angles makes them; products of such keep
    // that length.
    Rotation Inverse() const { return {w, -x, -y, -z}; }

    // The other one first, then this.
    Rotation operator*(const Rotation& o) const {
        return {w * o.w - x * o.x - y * o.y - z * o.z, w * o.x + x * o.w + y * o.z - z * o.y,
                w * o.y - x * o.z + y * o.w + z * o.x, w * o.z + x * o.y - y * o.x + z * o.w};
    }
    // Puts the vector between the rotation and its inverse. Angles(0, 0, 90) turns (1, 0, 0) into
    // (0, 1, 0). The vector's own w is ignored.
    Vector operator*(const Vector& v) const {
        const Rotation turned = *this * Rotation{0, v.x, v.y, v.z} * Inverse();
        return {turned.x, turned.y, turned.z, 1};
    }
};
