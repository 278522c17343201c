#include <algorithm>

#include "platform/vu1_local.h"

// How far a point lies inside each of the view's six sides; below 0: outside.
static void Distances(const VuView& view, const Vector& p, float (&out)[6]) {
    out[0] = p.w - view.nearest;  // the first to be cut: what is left lies in front of the eye
    out[1] = view.farthest - p.w;
    out[2] = p.x;
    out[3] = view.range * p.w - p.x;
    out[4] = p.y;
    out[5] = view.range * p.w - p.y;
}

int VuView::Outside(const Vector& position) const {
    float distance[6];
    Distances(*this, position, distance);
    int sides = 0;
    for (int i = 0; i < 6; i++) sides |= !(distance[i] >= 0) << i;  // what isn't a number is outside
    return sides;
}

// Where an edge leaves the view: always counted from its inner end, so that both neighbours find the same point.
static VuCorner Between(const VuCorner& inner, const VuCorner& outer, float share) {
    VuCorner corner;
    Lanes(corner.position) = Lanes(inner.position) + (Lanes(outer.position) - Lanes(inner.position)) * share;
    Lanes(corner.colour) = Lanes(inner.colour) + (Lanes(outer.colour) - Lanes(inner.colour)) * share;
    corner.s = inner.s + (outer.s - inner.s) * share;
    corner.t = inner.t + (outer.t - inner.t) * share;
    corner.ready = nullptr;
    return corner;
}

int Vu1Clip(const VuView& view, const VuCorner (&triangle)[3], VuCorner (&out)[kMaxClipped]) {
    int count = 3;
    std::copy_n(triangle, 3, out);
    for (int side = 0; side < 6 && count > 0; side++) {
        VuCorner in[kMaxClipped];
        float distance[kMaxClipped];
        bool cuts = false;
        for (int i = 0; i < count; i++) {
            float distances[6];
            Distances(view, out[i].position, distances);
            distance[i] = distances[side];
            cuts = cuts || !(distance[i] >= 0);
        }
        if (!cuts) continue;
        std::copy_n(out, count, in);
        const int before = count;
        count = 0;
        for (int i = 0; i < before; i++) {
            const int next = i + 1 < before ? i + 1 : 0;
            const float here = distance[i], there = distance[next];
            if (here >= 0) out[count++] = in[i];
            if (here >= 0 && there < 0) out[count++] = Between(in[i], in[next], here / (here - there));
            if (here < 0 && there >= 0) out[count++] = Between(in[next], in[i], there / (there - here));
        }
    }
    return count >= 3 ? count : 0;
}
