/*
 * Builds collision meshes from file data and answers queries on them. Creation works out a normal
 * and a box for each triangle once, and the queries then walk the whole list in file order, using
 * boxes to reject what is far off before any exact test. Results are copies, so a caller may
 * transform them without touching the mesh. The segment query hands each triangle to a CSegment,
 * which compares boxes, then sides of the plane, and only then computes the point.
 */
#include "graphics/collision.h"

#include <new>

#include "core/formats.h"
#include "core/numbers.h"
#include "graphics/mesh_view.h"

namespace {

// Writes the triangles that pass a test until there is no more room.
template <typename Test>
int Collect(std::span<CCPoly> out, std::span<const CCollisionMDT::Entry> entries, Test test) {
    // Never grows beyond out.size(), so callers can use it to cut the rest of the span. A result
    // equal to the size may mean that triangles were left out.
    size_t count = 0;
    for (const CCollisionMDT::Entry& entry : entries) {
        if (!test(entry)) continue;
        if (count == out.size()) break;
        out[count++] = entry.poly;
    }
    return static_cast<int>(count);
}

}  // namespace

int CCollisionMDT::PickUpNearPoly(std::span<CCPoly> out, const CBoxVu0& near) const {
    if (!BoxesTouch(near, box)) return 0;
    // Strict, unlike the test of the whole mesh: a flat floor at y = 5 isn't picked up by a box
    // from 5 to 7, but is by one from 4.9 to 7.
    return Collect(out, polys, [&](const Entry& entry) { return BoxesOverlap(near, entry.box); });
}

int CCollisionMDT::PickUpNearPoly(std::span<CCPoly> out, const Vector& point, float range) const {
    // A cube of twice the range, not a sphere, so triangles near its corners can be farther away
    // than `range`.
    const CBoxVu0 near{{point.x + range, point.y + range, point.z + range, 0},
                       {point.x - range, point.y - range, point.z - range, 0}};
    return Collect(out, polys, [&](const Entry& entry) { return BoxesTouch(near, entry.box); });
}

int CCollisionMDT::PickUpNearPoly(std::span<CCPoly> out) const {
    return Collect(out, polys, [](const Entry&) { return true; });
}

int CCollisionMDT::GetMaxY(Vector& point) const {
    // The two points only give an upright line through x and z; the height that comes in plays no
    // part.
    const Vector bottom{point.x, 0, point.z, 1};
    const Vector top{point.x, 1, point.z, 1};
    int found = 0;
    for (const Entry& entry : polys) {
        const CBoxVu0& b = entry.box;
        if (point.x < b.min.x || point.x > b.max.x || point.z < b.min.z || point.z > b.max.z) continue;
        const CCPoly& poly = entry.poly;
        Vector hit;
        if (!IntersectionPoint_line_poly3(hit, bottom, top, poly.vertex[0], poly.vertex[1], poly.vertex[2],
                                          poly.normal))
            continue;
        // The first hit replaces whatever y came in. With y = 50 and surfaces at 3 and 10 the
        // result is 10. Without a hit the point stays as it was.
        if (found == 0 || hit.y > point.y) point.y = hit.y;
        found = 1;
    }
    return found;
}

int CCollisionMDT::Intersection(Vector& hit, const Vector& from, const Vector& to) const {
    const CSegment segment(from, to);
    float nearest = 0;
    int found = 0;
    for (const Entry& entry : polys) {
        Vector point;
        if (!segment.Hits(point, entry.poly)) continue;
        const float distance = DistVector(from, point);
        // At equal distance the earlier triangle in the list wins. `hit` must not be the same
        // object as `from`, which is still measured from after a hit is stored.
        if (found != 0 && distance >= nearest) continue;
        nearest = distance;
        hit = point;
        found = 1;
    }
    return found;
}

CCollisionMDT* CreateCollisionMDT(ConstBytes block, CDataAlloc2& arena) {
    const MeshView source(block);
    const Reader in(source.Block());
    const size_t list = in.U32(Mdt::kPrimitives);
    const size_t attributes = in.U32(Mdt::kMaterials);
    const size_t count = in.U32(list + Mdt::kPolygonCount);
    // The whole list must lie within the block before its count is used to take memory. Nothing
    // has come from the arena yet when this fails.
    if (source.IsEmpty() || !in.Has(list + Mdt::kPolygons, count * Mdt::kPolygonSize)) return nullptr;

    auto* mesh = arena.Make<CCollisionMDT>();
    mesh->box = source.Box();
    constexpr int kEntryUnits = sizeof(CCollisionMDT::Entry) / kUnitSize;
    // Room for every record, counted in arena units. Dropped triangles leave the end unused: of 10
    // records with one bad corner, `polys` covers 9.
    auto* entries = reinterpret_cast<CCollisionMDT::Entry*>(arena.Alloc(kEntryUnits * static_cast<int>(count)));
    size_t kept = 0;
    for (size_t i = 0; i < count; i++) {
        const size_t record = list + Mdt::kPolygons + i * Mdt::kPolygonSize;
        CCPoly poly{};
        bool whole = true;
        for (size_t corner = 0; corner < 3; corner++) {
            const int index = in.S32(record + corner * 4);
            whole = whole && Within(index, source.VertexCount());
            poly.vertex[corner] = source.Vertex(index);
        }
        if (!whole) continue;
        PlaneNormal(poly.normal, poly.vertex[0], poly.vertex[1], poly.vertex[2]);

        const int attribute = in.S32(record + 12);
        // Without an attribute the fields keep the zeros of `poly{}`, and event 0 means none.
        if (attributes != 0 && attribute >= 0) {
            const size_t entry = attributes + static_cast<size_t>(attribute) * Mdt::kAttributeSize;
            poly.event = in.S16(entry);
            poly.footSound = in.S16(entry + 2);
            poly.groundKind = in.S16(entry + 4);
            poly.flags = in.S16(entry + 6);
            poly.extra[0] = in.S32(entry + 8);
            poly.extra[1] = in.S32(entry + 12);
        }
        CBoxVu0 box;
        CreateBBox(box, poly.vertex);
        new (&entries[kept++]) CCollisionMDT::Entry{poly, box};
    }
    mesh->polys = {entries, kept};
    return mesh;
}

bool CSegment::Crosses(Vector& hit, const CCPoly& poly) const {
    const Vector& a = poly.vertex[0];
    const float fromSide = DistPlanePoint(poly.normal, a, from);
    const float toSide = DistPlanePoint(poly.normal, a, to);
    // Only a segment with both ends strictly on one side is turned away. An end exactly on the
    // plane gives 0 and goes on to the test of the triangle, which takes a line and knows nothing
    // of the ends.
    if ((fromSide > 0 && toSide > 0) || (fromSide < 0 && toSide < 0)) return false;
    Vector point;
    if (!IntersectionPoint_line_poly3(point, from, to, a, poly.vertex[1], poly.vertex[2], poly.normal)) return false;
    hit = point;
    return true;
}
