// What the vector unit's programs share. vu1.cpp selects the program; each has a file of its own.

#pragma once

#include <cstring>
#include <span>

#include "platform/gs.h"
#include "platform/vu1.h"
#include "platform/vu1_layout.h"

// What was unpacked for one start of a program. Places count quadwords.
class VuBatch {
public:
    explicit VuBatch(std::span<const std::byte> data) : data(data) {}
    bool Has(int quadwords) const { return data.size() >= static_cast<size_t>(quadwords) * 16; }
    template <typename T>
    const T* At(int place) const {
        return reinterpret_cast<const T*>(data.data() + place * 16);
    }
    // The attributes of primitives in the tag that it begins with.
    uint32_t Primitive() const { return At<uint32_t>(0)[1] >> 15 & 0x7FF; }

private:
    std::span<const std::byte> data;
};

// The programs. `newMesh` is that of Vu1Run.
void Vu1DrawMesh(const VuBatch& batch, bool newMesh);
void Vu1DrawWater(const VuBatch& batch);
void Vu1CastShadows(const VuBatch& batch, bool newMesh);

// How much one sees of a triangle, from 0 to 1: less than all if it belongs to what would hide somebody.
float Vu1SeenShare(const VuSight& sight, const Vector* corners, const Vector& normal, const VuTexel& thing);

// What lies at an address of the unit's memory.
template <typename T>
const T& Vu1At(int address) {
    return *reinterpret_cast<const T*>(vu1Memory + address * 16);
}

// A corner before it is divided by its w, with what changes over a triangle.
struct VuCorner {
    Vector position;
    Vector colour;  // 0 to 255
    float s, t;
    const GsVertex* ready;  // what it is on the screen; null: it came about by clipping
};

// The part of space that is drawn: between two distances from the eye, and between two points on the screen, in pixels.
struct VuView {
    float nearest, farthest;
    float left, top, right, bottom;
};

// Draws a batch that may lie partly outside the view. Triangles stay in their order, since blending depends on it; only
// those that leave the view are cut. Neighbours get the same new corners on a shared edge. The corners' vertices lie
// side by side; `toVertex` makes those of new ones.
void Vu1DrawInView(const VuView& view, uint32_t primitive, std::span<const VuCorner> corners,
                   GsVertex (*toVertex)(const VuCorner&));
