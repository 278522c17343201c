/*
 * Builds a small collision file in memory, loads it into an arena and asks the mesh for near
 * triangles, heights and crossings. The same block is then cut short at each length up to the end
 * of its polygons, and loading has to give null.
 */
#include "graphics/collision.h"

#include <gtest/gtest.h>

#include "core/formats.h"
#include "disc/writer.h"

// A floor at 3, a roof at 10, and between them a triangle that points at a vertex that isn't there.
static ByteVector MakeBlock() {
    const float vertices[][4] = {{0, 3, 0, 1}, {8, 3, 0, 1}, {0, 3, 8, 1}, {0, 10, 0, 1}, {8, 10, 0, 1}, {0, 10, 8, 1}};
    const int polygons[][5] = {{0, 1, 2, 1, 0}, {3, 4, 99, 0, 0}, {3, 4, 5, -1, 0}};
    Writer out;
    out.Zeros(Mdt::kHeaderSize);
    out.Set(Mdt::kVertexCount, 6);
    // Offsets are noted just before their data is appended, so they count from the start of the
    // block.
    out.Set(Mdt::kVertices, static_cast<int>(out.Size()));
    out.PutBytes(std::as_bytes(std::span(vertices)));
    out.Set(Mdt::kPrimitives, static_cast<int>(out.Size()));
    out.Zeros(Mdt::kPolygons);
    // The polygon header was just appended, so it starts kPolygons bytes before the end.
    out.Set(out.Size() - Mdt::kPolygons + Mdt::kPolygonCount, 3);
    out.PutBytes(std::as_bytes(std::span(polygons)));
    out.Align(16);
    out.Set(Mdt::kMaterials, static_cast<int>(out.Size()));
    // Record 0 stays blank and record 1 holds 5 to 8. The floor's event 5 and flags 8 therefore
    // show that the 1 in its polygon is used as an index.
    out.Zeros(Mdt::kAttributeSize);
    for (const int16_t attribute : {5, 6, 7, 8}) out.Put(attribute);
    out.Zeros(8);
    out.Set(Mdt::kBlockSize, static_cast<int>(out.Size()));
    return out.Take();
}

TEST(CollisionMesh, AnswersFromTheTrianglesOfAFile) {
    alignas(16) static std::byte storage[4096];
    CDataAlloc2 arena{Bytes(storage)};
    const ByteVector block = MakeBlock();
    const CCollisionMDT* mesh = CreateCollisionMDT(block, arena);
    ASSERT_NE(mesh, nullptr);
    EXPECT_EQ(mesh->box.max, Vector(8, 10, 8, 1));

    CCPoly near[4];
    EXPECT_EQ(mesh->PickUpNearPoly(near), 2);  // without the damaged one
    EXPECT_EQ(mesh->PickUpNearPoly(std::span(near).first(1)), 1);
    // A box is given with its upper corner first. This one spans y 2 to 4 and so holds the floor
    // at 3.
    EXPECT_EQ(mesh->PickUpNearPoly(near, CBoxVu0{{2, 4, 2, 1}, {1, 2, 1, 1}}), 1);
    EXPECT_EQ(near[0].event, 5);
    EXPECT_EQ(near[0].flags, 8);
    EXPECT_EQ(mesh->PickUpNearPoly(near, CBoxVu0{{2, 3, 2, 1}, {1, 2, 1, 1}}), 0);  // only touches it

    Vector point{1, -50, 1, 1};
    // The height passed in doesn't matter: from -50 the answer is still the roof.
    EXPECT_EQ(mesh->GetMaxY(point), 1);
    EXPECT_EQ(point.y, 10);
    point = {7, 0, 7, 1};
    // The slanted edge runs along x + z = 8, and 7 + 7 lies beyond it.
    EXPECT_EQ(mesh->GetMaxY(point), 0);

    Vector hit{};
    // The line crosses the roof at 10 and the floor at 3; the hit nearer its start counts.
    EXPECT_EQ(mesh->Intersection(hit, {1, 20, 1, 1}, {1, 0, 1, 1}), 1);
    EXPECT_EQ(hit.y, 10);
    EXPECT_EQ(mesh->Intersection(hit, {1, 9, 1, 1}, {1, 4, 1, 1}), 0);
}

TEST(CollisionMesh, RefusesDamagedFiles) {
    alignas(16) static std::byte storage[4096];
    CDataAlloc2 arena{Bytes(storage)};
    const ByteVector block = MakeBlock();
    const size_t end = Mdt::kHeaderSize + 6 * sizeof(Vector) + Mdt::kPolygons + 3 * Mdt::kPolygonSize;
    for (size_t size = 0; size < end; size++) {
        EXPECT_EQ(CreateCollisionMDT(ConstBytes(block).first(size), arena), nullptr) << size << " bytes";
    }
}
