/*
 * Keeps the table through which attacks meet their targets. Set fills the first free place,
 * CheckHitUser looks for a volume that meets someone, and Step frees the places whose time is up.
 * The place used last is remembered, so SetKickBack must follow its own Set before another one
 * comes.
 */
#include "battle/hit_volumes.h"

#include <algorithm>
#include <cmath>
#include <iterator>

constinit CCollisionData CColData;

void CCollisionData::Clear() { *this = CCollisionData(); }

int CCollisionData::Set(const HIT_VOLUME& hit) {
    const int* free = std::ranges::find(active, 0);
    last = free == std::end(active) ? -1 : static_cast<int>(free - active);
    // By now last is -1, which keeps a SetKickBack after this from changing somebody else's
    // volume.
    if (last < 0) return -1;
    active[last] = 1;
    volume[last] = hit;
    return last;
}

void CCollisionData::SetKickBack(const Vector& from, float push, float lift) {
    HIT_VOLUME* hit = Last();
    if (!hit) return;
    hit->kickFrom = {from.x, from.y, from.z, 1};
    hit->kickPush = push;
    hit->kickLift = lift;
}

// A volume is as tall as it is wide, and upright like its target.
static bool Meets(const HIT_VOLUME& hit, const Vector& foot, float height) {
    if (std::hypot(hit.pos.x - foot.x, hit.pos.z - foot.z) > hit.radius) return false;
    const float bottom = foot.y;
    const float top = foot.y + height;
    const float low = hit.pos.y - hit.radius;
    const float high = hit.pos.y + hit.radius;
    // Two spans overlap if either covers an end of the other or lies inside it. For someone from 0
    // to 10, a volume from 2 to 8 passes by the third test, one from -15 to 25 by the fourth.
    return (low < top && top <= high) || (low < bottom && bottom <= high) || (bottom < low && high <= top) ||
           (low < bottom && top <= high);
}

int CCollisionData::CheckHitUser(const Vector& foot, int mask, float height) const {
    for (int i = 0; i < kVolumes; i++) {
        const HIT_VOLUME& hit = volume[i];
        if (active[i] && (hit.mask & mask) && Meets(hit, foot, height)) return i;
    }
    return -1;
}

void CCollisionData::Step() {
    for (int i = 0; i < kVolumes; i++) {
        if (active[i] && --volume[i].time <= 0) active[i] = 0;
    }
}
