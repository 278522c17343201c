// What stands between the eye and whom one looks at. Things go as a whole, and walls as far as they reach: nothing is
// seen cut open.

#include <algorithm>
#include <cmath>

#include "platform/vu1_local.h"

// What one walks on, and what lies below it.
static bool IsGround(const VuSight& sight, const Vector* corners, const Vector& normal) {
    static constexpr float kUneven = 1;
    const bool looksDown = normal.y < -0.5f;
    return !looksDown && std::max({corners[0].y, corners[1].y, corners[2].y}) < sight.feet.y + kUneven;
}

// Seen from above: how far the line of sight misses the thing's box. Walls are thin and long, and whole rooms wide:
// they are no things.
static float DistanceFromLine(const VuSight& sight, const VuTexel& thing) {
    static constexpr float kNarrow = 12, kThin = 3, kLong = 16;  // half as wide
    static constexpr float kLine = 0.9f;                         // of the way to him
    static constexpr float kFar = 1e9f;
    const float wide = static_cast<float>(thing.maxX - thing.minX) / 2;
    const float deep = static_cast<float>(thing.maxZ - thing.minZ) / 2;
    const auto [least, most] = std::minmax(wide, deep);
    if (least > kNarrow || (least < kThin && most > kLong)) return kFar;
    const float lineX = (sight.feet.x - sight.eye.x) * kLine / 2, lineZ = (sight.feet.z - sight.eye.z) * kLine / 2;
    const float x = sight.eye.x + lineX - static_cast<float>(thing.minX) - wide;
    const float z = sight.eye.z + lineZ - static_cast<float>(thing.minZ) - deep;
    const float aside = std::abs(x * lineZ - z * lineX) - wide * std::abs(lineZ) - deep * std::abs(lineX);
    return std::max({std::abs(x) - wide - std::abs(lineX), std::abs(z) - deep - std::abs(lineZ),
                     aside / std::max(std::sqrt(lineX * lineX + lineZ * lineZ), 1.0f)});
}

// It belongs to a thing there, or to a wall that goes on round a corner.
static float SeenShare(const VuOpenWall& wall, const Vector* corners, const VuTexel& thing) {
    const float end = wall.x * static_cast<float>(wall.x > 0 ? thing.maxX : thing.minX) +
                      wall.z * static_cast<float>(wall.z > 0 ? thing.maxZ : thing.minZ);
    if (end > wall.face && end < wall.front) return wall.things;
    const auto isInWall = [&](float at) { return at > wall.back && at <= wall.face; };
    const bool isWall = isInWall(end) || std::all_of(corners, corners + 3, [&](const Vector& corner) {
                            return isInWall(wall.x * corner.x + wall.z * corner.z);
                        });
    return isWall ? wall.wall : 1;
}

float Vu1SeenShare(const VuSight& sight, const Vector* corners, const Vector& normal, const VuTexel& thing) {
    static constexpr float kHides = 1;  // so near to the line of sight a thing isn't seen
    if (IsGround(sight, corners, normal)) return 1;
    float share = std::clamp((DistanceFromLine(sight, thing) - kHides) / (VuSight::kBeside - kHides), 0.0f, 1.0f);
    for (int i = 0; i < sight.openWalls; i++) share = std::min(share, SeenShare(sight.openWall[i], corners, thing));
    return share;
}
