// What the vector unit's programs share. vu1.cpp selects the program; each has a file of its own.

#pragma once

#include <cstring>
#include <span>

#include "platform/gs.h"
#include "platform/vu1.h"

// The programs. `batch` and `newMesh` are those of Vu1Run.
void Vu1DrawMesh(int batch, bool newMesh);
void Vu1ShadowFast(int batch, bool newMesh);
void Vu1ShadowClip(int batch, bool newMesh);

// What lies at an address of the unit's memory.
template <typename T>
const T& Vu1At(int address) {
    return *reinterpret_cast<const T*>(vu1Memory + address * 16);
}
inline const VuHeader& Vu1Header() { return Vu1At<VuHeader>(0); }

// Clipping. A corner before it is divided by its w, with what changes over the polygon.
struct VuCorner {
    Vector position;  // to be divided by w
    Vector colour;
    float s, t;
    const GsVertex* ready = nullptr;  // what it is on the screen; null: the corner came about by clipping
};

// The part of space that can be drawn: depth from `nearest` to `farthest`, pixels from 0 to `range`.
struct VuView {
    float nearest, farthest, range;

    // A bit for each side on which a point lies outside.
    int Outside(const Vector& position) const;
};

// Cuts a triangle that lies partly outside. Returns how many corners are left: 0, or 3 to kMaxClipped. Triangles that
// share an edge get the same new corners on it.
inline constexpr int kMaxClipped = 9;
int Vu1Clip(const VuView& view, const VuCorner (&triangle)[3], VuCorner (&out)[kMaxClipped]);

// The attributes of primitives in a GIF tag.
inline uint32_t TagPrimitive(const uint32_t* tag) { return tag[1] >> 15 & 0x7FF; }
