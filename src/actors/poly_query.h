// Collision queries on a list of triangles, and the step of everything that walks.
//
// Whoever moves first gathers the triangles around into a list, then asks. Y points up. Queries pass over triangles
// that share a flag with `mask`. Walls are triangles steeper than 60 degrees. Nothing here keeps a state.

#pragma once

#include <span>

#include "graphics/collision_types.h"

// What a walker stands on.
struct MoveCheckInfo {
    int onGround;     // 1: the ground carries the walker
    CCPoly footPoly;  // the ground below, with a unit normal and the attributes of all layers there
    int footFound;    // 1: there is ground below, even if too deep to stand on
    Vector footPos;   // where; w: its distance from the probe's top
};

// The triangles of a list whose box overlaps a box; touching isn't enough.
int PickUpNearPoly(std::span<CCPoly> out, const CBoxVu0& box, std::span<const CCPoly> polys);

// The triangle that the segment meets: the first in the list, or the nearest to `from`. Its index, or -1.
int CheckHit(Vector& hit, std::span<const CCPoly> polys, const Vector& from, const Vector& to, int nearest, int mask);
// The nearest surface right above (dy > 0) or below (dy < 0) a point, however far. Its index, or -1.
int CheckHitVertical(Vector& hit, std::span<const CCPoly> polys, const Vector& point, float dy, int mask);

struct PolyHit {
    int index;   // in the list
    Vector pos;  // w: its distance from the segment's start
};
// All triangles that the segment meets, until `hits` is full. order: 1 nearest first, -1 farthest first, 0 as in the
// list. How many.
int CheckHits(std::span<PolyHit> hits, std::span<const CCPoly> polys, const Vector& from, const Vector& to, int order,
              int mask);

// The ground below a point, at most `depth` down. Its event, sound and kind are each the first that any layer there
// has.
int GetFootPoly(CCPoly& foot, Vector& footPos, std::span<const CCPoly> polys, const Vector& point, float depth,
                int mask);
// The event number of what lies on the way from a point along `move`; 0: none. index: -1 when nothing lies there.
int GetEventPoly(CCPoly& poly, int& index, Vector& hit, std::span<const CCPoly> polys, const Vector& point,
                 const Vector& move, int mask);

// One step of a body whose feet are at `pos`: climbs up to 4 units, falls when the ground is more than 2 below, slides
// along walls. Clears x and z of `move` when the way is barred. 1: something stood in the way.
int MoveCheck(Vector& out, MoveCheckInfo& info, Vector& move, std::span<const CCPoly> polys, const Vector& pos,
              int mask);

// Keeps a body, or a camera, of some radius away from walls. A camera passes walls that it sees from behind.
// 1: a wall was near.
int CheckWidth(Vector& out, std::span<const CCPoly> polys, const Vector& point, float radius, int mask);
int CheckCameraWidth(Vector& out, std::span<const CCPoly> polys, const Vector& point, float radius, int mask);
