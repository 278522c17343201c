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

// Seen from above, the line of sight meets the thing's box, and the thing isn't a whole room.
static bool IsInLine(const VuSight& sight, const VuTexel& thing) {
    static constexpr float kNarrow = 12, kBeside = 1;  // half as wide, and how far one sees past it
    static constexpr float kLine = 0.9f;               // of the way to him
    const float wide = static_cast<float>(thing.maxX - thing.minX) / 2;
    const float deep = static_cast<float>(thing.maxZ - thing.minZ) / 2;
    if (std::min(wide, deep) > kNarrow) return false;
    const float lineX = (sight.feet.x - sight.eye.x) * kLine / 2, lineZ = (sight.feet.z - sight.eye.z) * kLine / 2;
    const float x = sight.eye.x + lineX - static_cast<float>(thing.minX) - wide;
    const float z = sight.eye.z + lineZ - static_cast<float>(thing.minZ) - deep;
    const float halfX = wide + kBeside, halfZ = deep + kBeside;
    return std::abs(x) < halfX + std::abs(lineX) && std::abs(z) < halfZ + std::abs(lineZ) &&
           std::abs(x * lineZ - z * lineX) < halfX * std::abs(lineZ) + halfZ * std::abs(lineX);
}

// It belongs to a thing there, or to a wall that goes on round a corner.
static bool IsInOpenWall(const VuOpenWall& wall, const Vector* corners, const VuTexel& thing) {
    const float end = wall.x * static_cast<float>(wall.x > 0 ? thing.maxX : thing.minX) +
                      wall.z * static_cast<float>(wall.z > 0 ? thing.maxZ : thing.minZ);
    if (end > wall.back && end < wall.front) return true;
    return std::all_of(corners, corners + 3, [&](const Vector& corner) {
        const float at = wall.x * corner.x + wall.z * corner.z;
        return at > wall.back && at < wall.face;
    });
}

bool Vu1IsInTheWay(const VuSight& sight, const Vector* corners, const Vector& normal, const VuTexel& thing) {
    if (IsGround(sight, corners, normal)) return false;
    return IsInLine(sight, thing) ||
           std::any_of(sight.openWall, sight.openWall + sight.openWalls,
                       [&](const VuOpenWall& wall) { return IsInOpenWall(wall, corners, thing); });
}
