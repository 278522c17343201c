/*
 * Turns the triangles of a mesh into batches of bare corner positions for the vector unit.
 * CreateVUdataShadow writes them into an arena for the first time, and RemakeData writes them
 * again over the same memory from mdt. Both use WriteStream, so an unchanged set of triangles
 * gives a stream of the same size.
 */
#include "graphics/shadow_visual.h"

#include <algorithm>

#include "core/dataset.h"
#include "graphics/vu_stream.h"
#include "platform/stop.h"

static void PutBatch(VuStream& stream, std::span<const Vector> corners, uint32_t start) {
    stream.BeginBatch();
    stream.PutObject(sceGifTag{.NLOOP = corners.size() / 3 & 0x7FFF, .EOP = 1});
    for (const Vector& corner : corners) stream.PutObject(corner);
    stream.EndBatch(start);
}

// Returns how many triangles there are.
static int WriteStream(VuStream& stream, const MeshView& mesh) {
    int triangles = 0;
    Vector corners[kMaxVuShadows * 3];
    size_t count = 0;
    const auto sendBatch = [&] {
        // `triangles` still counts only the batches sent before, so 0 marks the first one of the
        // mesh.
        if (count > 0) PutBatch(stream, std::span(corners).first(count), triangles == 0 ? kStartMesh : kStartNext);
        triangles += static_cast<int>(count / 3);
        count = 0;
    };
    MeshGroup group;
    while (mesh.NextGroup(group)) {
        for (int i = 0; i + 3 <= group.count; i += 3) {
            const int positions[3] = {mesh.CornerPosition(group, i), mesh.CornerPosition(group, i + 1),
                                      mesh.CornerPosition(group, i + 2)};
            // A triangle with a negative position is left out, and not counted either.
            if (std::ranges::min(positions) < 0) continue;
            for (int position : positions) corners[count++] = mesh.Vertex(position);
            // The buffer holds a multiple of three corners, so it fills up exactly at the end of a
            // triangle.
            if (count == std::size(corners)) sendBatch();
        }
    }
    sendBatch();
    stream.Put(VifCode(kVifFlush, 0), 0, 0, 0);
    return triangles;
}

void CVisualShadow::CreateVUdataShadow(const MeshView& mesh, CDataAlloc2& arena) {
    arena.Align64();
    VuStream stream(arena.Rest());
    if (WriteStream(stream, mesh) > Mdt::kMaxShadowTriangles) Stop("shadow initialize failed\n");
    // The stream was written into the free rest of the arena; only now is the part it used
    // claimed.
    vuData = {arena.Alloc(stream.Units()), static_cast<size_t>(stream.Units()) * kUnitSize};
}

void CVisualShadow::RemakeData() {
    if (mdt.IsEmpty()) return;
    VuStream stream(vuData);
    WriteStream(stream, mdt);
    // In a damaged mesh, moving a vertex can change what counts as a triangle: then the shadow goes.
    if (static_cast<size_t>(stream.Units()) * kUnitSize != vuData.size()) vuData = {};
}
