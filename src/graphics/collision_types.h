// Boxes and collision triangles, as models, grounds and everything that moves share them.

#pragma once

#include <cstdint>
#include <span>

#include "platform/vu0.h"

// A box along the axes. The fourth components mean nothing.
struct CBoxVu0 {
    Vector max, min;
};

// The corner with x from the maximum when bit 0 of `index` is set, y by bit 1 and z by bit 2; w is 1.
inline Vector BoxCorner(const CBoxVu0& box, int index) {
    return {index & 1 ? box.max.x : box.min.x, index & 2 ? box.max.y : box.min.y, index & 4 ? box.max.z : box.min.z, 1};
}

// Whether two boxes share more than their border, or at least that.
inline bool BoxesOverlap(const CBoxVu0& a, const CBoxVu0& b) {
    return a.max.x > b.min.x && b.max.x > a.min.x && a.max.y > b.min.y && b.max.y > a.min.y && a.max.z > b.min.z &&
           b.max.z > a.min.z;
}
inline bool BoxesTouch(const CBoxVu0& a, const CBoxVu0& b) {
    return a.max.x >= b.min.x && b.max.x >= a.min.x && a.max.y >= b.min.y && b.max.y >= a.min.y && a.max.z >= b.min.z &&
           b.max.z >= a.min.z;
}

// The box around points; zero when there are none.
void CreateBBox(CBoxVu0& box, std::span<const Vector> points);
// The box around a box's corners after a transform.
void TransformBox(CBoxVu0& out, const Matrix& m, const CBoxVu0& box);

// One triangle that things stand on or run into.
//
// Whoever gathers triangles writes into a span, returns how many it wrote, and stops when the span is full. Several
// gatherers fill one list: n += PickUpNearPoly(list.subspan(n), box).
struct CCPoly {
    Vector vertex[3];
    Vector normal;       // (b - a) x (c - a), of any length
    int16_t event;       // event number; 0: none
    int16_t footSound;   // footstep sound number
    int16_t groundKind;  // for whoever moves on it
    int16_t flags;       // queries skip a triangle that shares a bit with their mask
    int32_t extra[2];
};
static_assert(sizeof(CCPoly) == 80);  // work buffers are counted in it: 5 units each
