/*
 * Finds where segments and vertical lines meet triangles, and moves a walking body by the answers.
 * The basic queries go through the list in turn and skip triangles that have a flag of the mask;
 * those for ground and events gather several hits, so that layers lying on each other can share
 * their attributes. MoveCheck() joins them: it tests the way, looks for ground, then keeps the
 * body clear of walls. Indices refer to the list passed in and mean nothing for another, such as
 * one cut down by PickUpNearPoly().
 */
#include "actors/poly_query.h"

#include <algorithm>
#include <numbers>

#include "graphics/collision.h"
#include "graphics/vecmath.h"

namespace {

constexpr float kStepHeight = 4;   // what a walker climbs
constexpr float kHeadHeight = 17;  // what a walker needs above the ground
constexpr float kStickHeight = 2;  // ground this much lower still carries
constexpr float kProbeDepth = 15;  // how far down ground is looked for
constexpr float kBodyRadius = 5;
constexpr float kRising = 0.1f;  // going up faster than this leaves the ground

// Steeper than 60 degrees.
bool IsWall(const CCPoly& poly) {
    // Compares squares, so the normal needn't have unit length: the cosine of 60 degrees is 0.5,
    // its square 0.25. The normal (4, 2, 0) is a wall, as 4 is less than 5; (0, 3, 4) isn't, as 9
    // is more than 6.25. The sign of y doesn't matter.
    const Vector& n = poly.normal;
    return n.y * n.y < 0.25f * sceVu0InnerProduct(n, n);
}

// The event, the sound and the kind of ground are each the first that any hit has, in order.
void MergeAttributes(CCPoly& poly, std::span<const PolyHit> hits, std::span<const CCPoly> polys) {
    // The triangle may be a copy of the nearest hit, so its own values go first. Without hits all
    // three stay 0.
    poly.event = poly.footSound = poly.groundKind = 0;
    for (const PolyHit& hit : hits) {
        const CCPoly& layer = polys[static_cast<size_t>(hit.index)];
        if (poly.event == 0) poly.event = layer.event;
        if (poly.footSound == 0) poly.footSound = layer.footSound;
        if (poly.groundKind == 0) poly.groundKind = layer.groundKind;
    }
}

// The nearest triangle on a segment, with the attributes of all that lie there. Its index; -1: there is none, and only
// the attributes are written.
int NearestWithAttributes(CCPoly& poly, Vector& hitPos, std::span<const CCPoly> polys, const Vector& from,
                          const Vector& to, int mask) {
    PolyHit hits[32];
    const int count = CheckHits(hits, polys, from, to, 1, mask);
    if (count > 0) {
        poly = polys[static_cast<size_t>(hits[0].index)];
        hitPos = hits[0].pos;
    }
    MergeAttributes(poly, std::span(hits).first(static_cast<size_t>(count)), polys);
    return count > 0 ? hits[0].index : -1;
}

// Looks for walls in eight directions, two opposite ones at a time, and moves away from them, or midway between two.
int KeepWidth(Vector& out, std::span<const CCPoly> polys, const Vector& point, float radius, int mask, bool frontOnly) {
    // Makes the diagonal probes as long as the straight ones: a radius of 5 gives about 3.54 in x
    // and in z.
    const float d = radius / std::numbers::sqrt2_v<float>;
    const Vector directions[] = {{d, 0, d, 0}, {d, 0, -d, 0}, {radius, 0, 0, 0}, {0, 0, radius, 0}};
    int moved = 0;
    // Each pair of probes starts from where the pair before has moved the point.
    Vector center = point;
    for (const Vector& direction : directions) {
        Vector sum{};
        int walls = 0;
        for (const float side : {1.0f, -1.0f}) {
            const float x = side * direction.x;
            const float z = side * direction.z;
            Vector hit;
            const int index = CheckHit(hit, polys, center, {center.x + x, center.y, center.z + z, 1}, 1, mask);
            if (index < 0) continue;
            const CCPoly& poly = polys[static_cast<size_t>(index)];
            // A normal that points along the probe means the wall is met from behind.
            if (!IsWall(poly) || (frontOnly && poly.normal.x * x + poly.normal.z * z >= 0)) continue;
            // Where the body would just touch this wall; between two walls the distances cancel out.
            sum.x += hit.x - x;
            sum.z += hit.z - z;
            walls++;
        }
        if (walls == 0) continue;
        // With radius 5, a wall at 3 alone moves the centre from 0 to -2. Walls at 3 and -4 give
        // -2 and 1, whose mean of -0.5 is midway between them.
        center.x = sum.x / static_cast<float>(walls);
        center.z = sum.z / static_cast<float>(walls);
        moved = 1;
    }
    // Written even if nothing was near; the height never changes.
    out = center;
    return moved;
}

}  // namespace

// Compares bounding boxes, so a triangle that only comes near the box may be among them. When the
// output is full the rest are left out.
int PickUpNearPoly(std::span<CCPoly> out, const CBoxVu0& box, std::span<const CCPoly> polys) {
    size_t count = 0;
    for (const CCPoly& poly : polys) {
        CBoxVu0 polyBox;
        VectorMaxMin(polyBox.max, polyBox.min, poly.vertex[0], poly.vertex[1], poly.vertex[2]);
        if (!BoxesOverlap(box, polyBox)) continue;
        if (count == out.size()) break;
        out[count++] = poly;
    }
    return static_cast<int>(count);
}

int CheckHit(Vector& hit, std::span<const CCPoly> polys, const Vector& from, const Vector& to, int nearest, int mask) {
    const CSegment segment(from, to);
    int found = -1;
    float distance = 0;
    for (size_t i = 0; i < polys.size(); i++) {
        Vector point;
        if ((polys[i].flags & mask) != 0 || !segment.Hits(point, polys[i])) continue;
        const float pointDistance = DistVector(from, point);
        // Of two at the same distance the earlier in the list stays.
        if (found >= 0 && pointDistance >= distance) continue;
        found = static_cast<int>(i);
        distance = pointDistance;
        hit = point;
        // Enough to learn whether anything is in the way; the hit is then the first in the list,
        // not the nearest.
        if (nearest == 0) break;
    }
    return found;
}

// Only the sign of dy counts, not its size: the search has no limit in height. From height 10
// downward, surfaces at 2 and 7 give 7. One at exactly the point's height doesn't count.
int CheckHitVertical(Vector& hit, std::span<const CCPoly> polys, const Vector& point, float dy, int mask) {
    if (dy == 0) return -1;
    const Vector above{point.x, point.y + 1, point.z, 1};
    int found = -1;
    float height = 0;
    for (size_t i = 0; i < polys.size(); i++) {
        const CCPoly& poly = polys[i];
        if ((poly.flags & mask) != 0) continue;
        Vector p;
        if (!IntersectionPoint_line_poly3(p, point, above, poly.vertex[0], poly.vertex[1], poly.vertex[2], poly.normal))
            continue;
        if (dy < 0 ? p.y >= point.y : p.y <= point.y) continue;
        if (found >= 0 && (dy < 0 ? p.y < height : p.y > height)) continue;
        found = static_cast<int>(i);
        height = p.y;
    }
    if (found >= 0) hit = {point.x, height, point.z, 1};
    return found;
}

// Above 0 the order is nearest first, below 0 farthest first, and 0 keeps that of the list. The
// search ends when the buffer is full, so only the hits gathered until then are sorted.
int CheckHits(std::span<PolyHit> hits, std::span<const CCPoly> polys, const Vector& from, const Vector& to, int order,
              int mask) {
    const CSegment segment(from, to);
    size_t count = 0;
    for (size_t i = 0; i < polys.size() && count < hits.size(); i++) {
        Vector point;
        if ((polys[i].flags & mask) != 0 || !segment.Hits(point, polys[i])) continue;
        // The w of a hit carries its distance, for the sorting below; it isn't a coordinate.
        point.w = DistVector(from, point);
        hits[count++] = {static_cast<int>(i), point};
    }
    for (size_t a = 0; order != 0 && a < count; a++) {
        for (size_t b = a + 1; b < count; b++) {
            const bool nearer = hits[b].pos.w < hits[a].pos.w;
            const bool farther = hits[b].pos.w > hits[a].pos.w;
            if (order > 0 ? nearer : farther) std::swap(hits[a], hits[b]);
        }
    }
    return static_cast<int>(count);
}

// The attributes are written even when no ground is found, and are 0 then.
int GetFootPoly(CCPoly& foot, Vector& footPos, std::span<const CCPoly> polys, const Vector& point, float depth,
                int mask) {
    return NearestWithAttributes(foot, footPos, polys, point, {point.x, point.y - depth, point.z, 1}, mask) >= 0;
}

int GetEventPoly(CCPoly& poly, int& index, Vector& hit, std::span<const CCPoly> polys, const Vector& point,
                 const Vector& move, int mask) {
    const Vector end{point.x + move.x, point.y + move.y, point.z + move.z, 1};
    index = NearestWithAttributes(poly, hit, polys, point, end, mask);
    // 0 may mean no triangle or one without an event; the index tells them apart.
    return poly.event;
}

// Returns 1 if anything was met at knee height, be it a wall or a slope that can be walked up. The
// caller's move is changed too: its x and z become 0 when the destination is blocked.
int MoveCheck(Vector& out, MoveCheckInfo& info, Vector& move, std::span<const CCPoly> polys, const Vector& pos,
              int mask) {
    const Vector start = pos;
    Vector hit;

    // Something between knee and head at the destination: a step too high, or a low ceiling.
    const Vector head{start.x + move.x, start.y + kHeadHeight, start.z + move.z, 1};
    const Vector knee{head.x, start.y + kStepHeight + move.y, head.z, 1};
    // The vertical part stays, so a blocked body can still fall or rise.
    if (CheckHit(hit, polys, head, knee, 0, mask) >= 0) move.x = move.z = 0;

    // The way there at knee height: free, up a slope, or against a wall.
    const Vector from{start.x, start.y + kStepHeight, start.z, 1};
    const Vector to{from.x + move.x, from.y + move.y, from.z + move.z, 1};
    const int barrier = CheckHit(hit, polys, from, to, 0, mask);
    Vector probe = to;
    if (barrier >= 0 && IsWall(polys[static_cast<size_t>(barrier)])) {
        // Against a wall the ground is looked for where the body already stands.
        probe = from;
    } else if (barrier >= 0) {
        // On a slope the probe starts a step above the point that was met.
        probe = {hit.x, hit.y + kStepHeight, hit.z, 1};
    }
    const Vector inAir{probe.x, probe.y - kStepHeight, probe.z, 1};

    info.onGround = 0;
    info.footFound = 0;
    // The second try is for a probe that falls between two triangles.
    Vector top = probe;
    for (int attempt = 0; attempt < 2 && info.footFound == 0; attempt++) {
        // A fresh one for each try, so a miss doesn't touch the ground polygon in the caller's
        // info.
        CCPoly foot{};
        if (GetFootPoly(foot, info.footPos, polys, top, kProbeDepth, mask) != 0) {
            sceVu0Normalize(foot.normal, foot.normal);
            info.footPoly = foot;
            info.footFound = 1;
            const float reach = move.y <= kRising ? kStickHeight : 0;
            // Standing still at height 10 the probe is at 14, and ground above 8 carries: at 8.5
            // the body is set down on it, at 7.5 it is in the air though the foot was found. While
            // rising there is no such reach, or a jump would be pulled back down.
            info.onGround = info.footPos.y > top.y + move.y - kStepHeight - reach;
        }
        top.x += 0.01f;
        top.z += 0.001f;
    }
    const Vector& place = info.onGround != 0 ? info.footPos : inAir;
    // The w is left out, because that of the foot position is a distance.
    for (int i = 0; i < 3; i++) out[i] = place[i];

    Vector kept;
    // Tested at knee height, so low steps don't push the body aside.
    if (CheckWidth(kept, polys, {out.x, out.y + kStepHeight, out.z, 1}, kBodyRadius, mask) != 0) {
        out.x = kept.x;
        out.z = kept.z;
    }
    return barrier >= 0;
}

int CheckWidth(Vector& out, std::span<const CCPoly> polys, const Vector& point, float radius, int mask) {
    return KeepWidth(out, polys, point, radius, mask, false);
}

int CheckCameraWidth(Vector& out, std::span<const CCPoly> polys, const Vector& point, float radius, int mask) {
    // Walls met from behind are passed over, unlike in CheckWidth().
    return KeepWidth(out, polys, point, radius, mask, true);
}
