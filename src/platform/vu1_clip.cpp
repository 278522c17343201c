#include <algorithm>

#include "platform/vu1_local.h"

namespace {

constexpr int kSides = 6;
constexpr int kMostCorners = 3 + kSides;

// How far a point lies inside each side of the view; below 0: outside. The near side comes first: what it leaves lies
// in front of the eye.
struct Distances {
    float side[kSides];
    Distances(const VuView& view, const Vector& p)
        : side{p.w - view.nearest,     view.farthest - p.w,  p.x - view.left * p.w,
               view.right * p.w - p.x, p.y - view.top * p.w, view.bottom * p.w - p.y} {}

    // A bit for each side; what isn't a number is outside.
    int Outside() const {
        int sides = 0;
        for (int i = 0; i < kSides; i++) sides |= !(side[i] >= 0) << i;
        return sides;
    }
};

// Where an edge leaves the view: always counted from its inner end, so that both neighbours find the same point.
VuCorner Between(const VuCorner& inner, const VuCorner& outer, float share) {
    VuCorner corner;
    Lanes(corner.position) = Lanes(inner.position) + (Lanes(outer.position) - Lanes(inner.position)) * share;
    Lanes(corner.colour) = Lanes(inner.colour) + (Lanes(outer.colour) - Lanes(inner.colour)) * share;
    corner.s = inner.s + (outer.s - inner.s) * share;
    corner.t = inner.t + (outer.t - inner.t) * share;
    corner.ready = nullptr;
    return corner;
}

struct Polygon {
    VuCorner corner[kMostCorners];
    int count = 0;
    // A side adds one corner at most, but rounding may bend a sliver that lies along it.
    void Add(const VuCorner& added) {
        if (count < kMostCorners) corner[count++] = added;
    }
};

void Cut(const VuView& view, int side, Polygon& polygon) {
    const Polygon whole = polygon;
    polygon.count = 0;
    for (int i = 0; i < whole.count; i++) {
        const VuCorner &corner = whole.corner[i], &next = whole.corner[i + 1 < whole.count ? i + 1 : 0];
        const float here = Distances(view, corner.position).side[side];
        const float there = Distances(view, next.position).side[side];
        if (here >= 0) polygon.Add(corner);
        if (here >= 0 && there < 0) polygon.Add(Between(corner, next, here / (here - there)));
        if (here < 0 && there >= 0) polygon.Add(Between(next, corner, there / (there - here)));
    }
}

}  // namespace

void Vu1DrawInView(const VuView& view, uint32_t primitive, std::span<const VuCorner> corners,
                   GsVertex (*toVertex)(const VuCorner&)) {
    const size_t step = (primitive & 7) == kPrimTriangleStrip ? 1 : 3;
    size_t whole = 0;  // triangles before the current one that needn't be cut
    const auto drawWhole = [&](size_t end) {
        if (whole > 0) GsDraw(primitive, {corners[end - whole * step].ready, (whole - 1) * step + 3});
        whole = 0;
    };
    const auto outside = [&](size_t i) { return Distances(view, corners[i].position).Outside(); };
    size_t i = 0;
    int sides[3] = {};
    for (; i + 3 <= corners.size(); i += step) {
        if (i == 0 || step == 3) {
            for (size_t j = 0; j < 3; j++) sides[j] = outside(i + j);
        } else {
            sides[0] = sides[1], sides[1] = sides[2], sides[2] = outside(i + 2);
        }
        const int any = sides[0] | sides[1] | sides[2];
        if (!any) {
            whole++;
            continue;
        }
        drawWhole(i);
        if (sides[0] & sides[1] & sides[2]) continue;

        Polygon polygon{{corners[i], corners[i + 1], corners[i + 2]}, 3};
        for (int side = 0; side < kSides; side++) {
            if (any & 1 << side) Cut(view, side, polygon);
        }
        GsVertex fan[kMostCorners];
        for (int j = 0; j < polygon.count; j++) {
            const VuCorner& corner = polygon.corner[j];
            fan[j] = corner.ready ? *corner.ready : toVertex(corner);
        }
        GsDraw((primitive & ~7u) | kPrimTriangleFan, {fan, static_cast<size_t>(polygon.count)});
    }
    drawWhole(i);
}
