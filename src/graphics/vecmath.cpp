/*
 * Works out boxes, distances, line hits, angles and random numbers on top of the sceVu0 calls.
 * Differences of points, with w = 0, feed the products from which distances, normals and hits are
 * made. Functions that compare two angles correct the difference by one turn at most, which is
 * enough for inputs within -pi to pi; AngleLimit brings other angles there. The sine table has to
 * be filled by CreateSinTable before Sinf is used, which reads zeros until then.
 */
#include "graphics/vecmath.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "core/numbers.h"
#include "graphics/collision_types.h"

static constexpr float kTwoPi = 2 * kPi;

static Vector Difference(const Vector& a, const Vector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z, 0}; }

void CreateBBox(CBoxVu0& box, std::span<const Vector> points) {
    box = {};
    if (points.empty()) return;
    // Starting from the first point, not from the zero box, keeps the origin out of a box that
    // doesn't reach it.
    box = {points[0], points[0]};
    for (const Vector& point : points) {
        VectorMax(box.max, box.max, point);
        VectorMin(box.min, box.min, point);
    }
}

void TransformBox(CBoxVu0& out, const Matrix& m, const CBoxVu0& box) {
    // The result encloses the turned box, not its contents, so it can grow: a square of side 1
    // turned by 45 degrees gets one of 1.41.
    Vector corner[8];
    for (int i = 0; i < 8; i++) sceVu0ApplyMatrix(corner[i], m, BoxCorner(box, i));
    CreateBBox(out, corner);
}

float DistVector(const Vector& v) { return std::sqrt(sceVu0InnerProduct(v, v)); }
float DistVector(const Vector& a, const Vector& b) { return DistVector(Difference(b, a)); }

void PlaneNormal(Vector& out, const Vector& p0, const Vector& p1, const Vector& p2) {
    sceVu0OuterProduct(out, Difference(p1, p0), Difference(p2, p0));
}

float DistPlanePoint(const Vector& normal, const Vector& onPlane, const Vector& point) {
    return sceVu0InnerProduct(normal, Difference(point, onPlane));
}

bool IntersectionPoint_line_poly3(Vector& out, const Vector& a, const Vector& b, const Vector& p0, const Vector& p1,
                                  const Vector& p2, const Vector& normal) {
    const Vector d = Difference(b, a);
    const float along = sceVu0InnerProduct(normal, d);
    // Besides the division by zero, this stops a case that the check below would accept: a line in
    // the triangle's plane gives 0 for each side.
    if (along == 0.0f) return false;
    // The normal's length cancels out. From height 10 to 6 above a level floor, t is -10 / -4 =
    // 2.5, beyond b.
    const float t = DistPlanePoint(normal, a, p0) / along;
    out = {a.x + t * d.x, a.y + t * d.y, a.z + t * d.z, 1};
    return Check_Point_Poly3_XYZ(a, p0, p1, p2, d);
}

bool Check_Point_Poly3_XYZ(const Vector& point, const Vector& p0, const Vector& p1, const Vector& p2,
                           const Vector& normal) {
    // On which side of each edge it is. Two triangles that share an edge get the same number for it, with another sign,
    // however it is rounded: nothing slips through between them. Either winding will do, and 0 counts for both sides.
    const Vector corner[3] = {Difference(p0, point), Difference(p1, point), Difference(p2, point)};
    float least = 0, most = 0;
    for (int i = 0; i < 3; i++) {
        Vector cross;
        sceVu0OuterProduct(cross, corner[i], corner[(i + 1) % 3]);
        const float side = sceVu0InnerProduct(cross, normal);
        least = std::min(least, side);
        most = std::max(most, side);
    }
    // Sides of 3, 5 and 0 leave least at 0: inside. 3, -1 and 2 move both: outside.
    return least == 0 || most == 0;
}

void ApplyMatrixN(std::span<Vector> out, const Matrix& m, std::span<const Vector> in) {
    for (size_t i = 0; i < in.size(); i++) sceVu0ApplyMatrix(out[i], m, in[i]);
}

float AngleInterpolate(float current, float target, float step, int mode) {
    float gap = target - current;
    // From 3.0 to -3.0 the gap of -6.0 becomes 0.28, across the seam at pi. Exactly half a turn
    // goes the positive way.
    if (gap > kPi) gap -= kTwoPi;
    if (gap <= -kPi) gap += kTwoPi;

    float change = 0;
    if (mode == kBySteps) {
        if (std::abs(gap) < step) return target;
        change = gap < 0 ? -step : step;
    } else if (mode == kByFraction) {
        change = SafeDivide(gap, step);
    }
    float angle = current + change;
    if (angle > kPi) angle -= kTwoPi;
    if (angle <= -kPi) angle += kTwoPi;
    return angle;
}

int AngleCmp(float a, float b, float tolerance) {
    float lead = a - b;
    if (lead == 0) return 0;
    if (lead > kPi) lead -= kTwoPi;
    if (lead < -kPi) lead += kTwoPi;
    if (lead > tolerance) return 1;
    return lead < -tolerance ? -1 : 0;
}

float AngleLimit(float angle) {
    if (-kPi < angle && angle < kPi) return angle;
    angle -= static_cast<float>(ToInt(angle / kTwoPi)) * kTwoPi;
    if (angle > kPi) angle -= kTwoPi;
    if (angle < -kPi) angle += kTwoPi;
    return angle;
}

float DirectionHeading(const Vector& direction, float whenVertical) {
    if (direction.x == 0 && direction.z == 0) return whenVertical;
    return std::atan2(direction.x, direction.z);
}

float DirectionPitch(const Vector& direction) {
    return -std::atan2(direction.y, std::sqrt(direction.x * direction.x + direction.z * direction.z));
}

Vector LevelDirection(const Vector& from, const Vector& to) {
    Vector direction;
    sceVu0Normalize(direction, {to.x - from.x, 0, to.z - from.z, 0});
    return direction;
}

float LevelHeading(const Vector& from, const Vector& to) { return std::atan2(to.x - from.x, to.z - from.z); }

static constexpr int kSinSteps = 1024;  // a power of two
static float SinTable[kSinSteps];

void CreateSinTable() {
    for (int i = 0; i < kSinSteps; i++) SinTable[i] = std::sin(kTwoPi * static_cast<float>(i) / kSinSteps);
}

float Sinf(float angle) {
    // The mask drops whole turns: step 1,280 becomes 256, a quarter turn. The sign comes back
    // below, as sin(-a) is -sin(a).
    const int step = ToInt(std::abs(angle) * (kSinSteps / kTwoPi)) & (kSinSteps - 1);
    return angle < 0 ? -SinTable[step] : SinTable[step];
}

float rnd() { return GameRandom.DrawFloat() / 2147483648.0f; }

float nrnd() {
    // Each draw has mean 1/2 and variance 1/12, so twelve have mean 6 and variance 1. No result
    // lies beyond -6 or 6.
    float sum = 0;
    for (int i = 0; i < 12; i++) sum += rnd();
    return sum - 6;
}
