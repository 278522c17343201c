// Collision meshes: the triangles that a model frame carries for things to stand on and run into.
//
// A mesh lies in the arena that it was loaded into. The query by box is cheap, since boxes and normals are made once,
// when the mesh is loaded; the others look at every triangle.

#pragma once

#include <span>

#include "core/dataset.h"
#include "graphics/collision_types.h"
#include "graphics/vecmath.h"

// The base is a mesh without triangles.
class CCollision {
public:
    CBoxVu0 box{};

    // The triangles near a box or a point, or all; how many were written.
    virtual int PickUpNearPoly(std::span<CCPoly>, const CBoxVu0&) const { return 0; }
    virtual int PickUpNearPoly(std::span<CCPoly>, const Vector&, float) const { return 0; }
    virtual int PickUpNearPoly(std::span<CCPoly>) const { return 0; }
    // The highest surface over or under a point, into its y. 0: there is none.
    virtual int GetMaxY(Vector&) const { return 0; }
    // Where a segment first meets the mesh. 0: nowhere.
    virtual int Intersection(Vector&, const Vector&, const Vector&) const { return 0; }

protected:
    ~CCollision() = default;
};

class CCollisionMDT final : public CCollision {
public:
    struct Entry {
        CCPoly poly;
        CBoxVu0 box;
    };
    static_assert(sizeof(Entry) == 112);  // 7 units each

    std::span<const Entry> polys;

    int PickUpNearPoly(std::span<CCPoly> out, const CBoxVu0& near) const override;
    int PickUpNearPoly(std::span<CCPoly> out, const Vector& point, float range) const override;
    int PickUpNearPoly(std::span<CCPoly> out) const override;
    int GetMaxY(Vector& point) const override;
    int Intersection(Vector& hit, const Vector& from, const Vector& to) const override;
};

// Makes a mesh from the collision block of a file (formats.h, Mdt). Triangles with a corner that doesn't exist are left
// out. Null: the block is damaged.
CCollisionMDT* CreateCollisionMDT(ConstBytes block, CDataAlloc2& arena);

// A way from one point to another, ready to be tried against many triangles.
class CSegment {
public:
    CSegment(const Vector& start, const Vector& end) : from(start), to(end) {
        VectorMaxMin(box.max, box.min, from, to);
    }

    // Whether it meets the triangle, border included, and where.
    bool Hits(Vector& hit, const CCPoly& poly) const { return IsNear(poly) && Crosses(hit, poly); }

private:
    // Most triangles of a list are far away.
    bool IsNear(const CCPoly& poly) const {
        CBoxVu0 polyBox;
        VectorMaxMin(polyBox.max, polyBox.min, poly.vertex[0], poly.vertex[1], poly.vertex[2]);
        return BoxesTouch(box, polyBox);
    }
    bool Crosses(Vector& hit, const CCPoly& poly) const;

    Vector from, to;
    CBoxVu0 box;
};
