/*
 * Measures, with rays against wall polygons, how much of the way between the hero and the camera's
 * eye is open.
 */
#include "sight_lines.h"

#include <algorithm>
#include <cmath>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "graphics/vecmath.h"

Vector HeroEyes() {
    static constexpr float kEyes = 16;  // above his feet
    const Vector& feet = CharaMain.GetPosition();
    return {feet.x, feet.y + kEyes, feet.z, 1};
}

Vector EyeAt(const Vector& middle, float angle) {
    const float distance = MainCamera.GetDistance();
    return {middle.x + distance * std::sin(angle), middle.y + MainCamera.GetHeight(),
            middle.z + distance * std::cos(angle), 1};
}

float WallAhead(std::span<const CCPoly> walls, const Vector& from, const Vector& to) {
    static constexpr float kAside = 4;
    const Vector way = LevelDirection(from, to);
    float nearest = kNoWall;
    for (const float side : {0.0f, -kAside, kAside}) {
        // At right angles to the way: along z, (0, 0, 1), a side of 4 moves the ray by 4 in x.
        const float x = side * way.z, z = -side * way.x;
        const Vector start = {from.x + x, from.y, from.z + z, 1};
        Vector hit;
        if (CheckHit(hit, walls, start, {to.x + x, to.y, to.z + z, 1}, 1, 0) < 0) continue;
        nearest = std::min(nearest, DistVector(start, hit));
    }
    return nearest;
}

float FreeShare(std::span<const CCPoly> walls, const Vector& from, const Vector& to) {
    static constexpr float kOffWall = 4, kLeast = 2;
    // At least 1, as it divides below. With 20 to go and a wall at 14, 10 / 20 leaves a share of
    // 0.5; without a wall it is 1.
    const float length = std::max(DistVector(from, to), 1.0f);
    const float wall = std::max(WallAhead(walls, from, to) - kOffWall, kLeast);
    return std::min(wall, length) / length;
}
