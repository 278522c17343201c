/*
 * Turns a mesh into vector unit data that draws its shadow. Preparation has a fixed order:
 * triangles are read, edges between neighbours in one plane are marked, and a plain triangle
 * stream is written, which can be rewritten later from the private copy. When a shadow is drawn
 * and that copy exists, a fresh stream of volume triangles is built instead, once adding colour
 * and once subtracting it, with caps where the near plane cuts a volume.
 */
#include "core/shadow_visual.h"

#include <algorithm>
#include <cstdio>

#include "core/dataset.h"
#include "core/numbers.h"
#include "core/vecmath.h"
#include "core/vu_stream.h"
#include "platform/stop.h"
#include "platform/vu1.h"

static constexpr int kMaxTriangles = 340;
static constexpr int kFastBatch = 10;  // triangles that fit the vector unit's buffers
static constexpr int kVolumeBatch = 12;

static constexpr uint32_t kShadowTag = 0x2022C000;  // untextured and flat
static constexpr uint32_t kShadowRegisters = 0x41;  // RGBAQ, XYZF2

// The GS computes (A - B) * C / 128 + D. FIX is 128, so this is destination plus source, and the
// next one destination minus source.
static constexpr sceGsAlpha kAddColour{
    .A = kBlendSource, .B = kBlendZero, .C = kBlendFix, .D = kBlendDestination, .FIX = 0x80};
static constexpr sceGsAlpha kSubtractColour{
    .A = kBlendZero, .B = kBlendSource, .C = kBlendFix, .D = kBlendDestination, .FIX = 0x80};

// Preparation.

void CVisualShadow::ReadTriangles(const MeshView& mesh, CDataAlloc2& arena) {
    // An upper limit from a first walk over the groups; the second walk may keep fewer.
    int room = 0;
    MeshGroup group;
    while (mesh.NextGroup(group)) room += group.count / 3;
    triangles = {arena.Make<Triangle>(room), static_cast<size_t>(room)};

    size_t count = 0;
    group = MeshGroup();
    while (mesh.NextGroup(group)) {
        for (int i = 0; i + 3 <= group.count; i += 3) {
            Triangle& triangle = triangles[count];
            for (int j = 0; j < 3; j++) triangle.position[j] = mesh.CornerPosition(group, i + j);
            // A triangle with a negative position isn't counted, so the next one overwrites it.
            if (std::ranges::min(triangle.position) >= 0) count++;
        }
    }
    triangles = triangles.first(count);
    // MarkInnerEdges() has room for three edges of each of kMaxTriangles, 1020 in all, so a larger
    // mesh mustn't reach it.
    if (count > kMaxTriangles) Stop("shadow initialize failed\n");
}

void CVisualShadow::MarkInnerEdges(const MeshView& mesh) {
    constexpr float kSamePlane = 0.0008f;  // distance between two unit normals
    struct Edge {
        int from, to;
        Vector normal;
        bool* inner;
    };
    Edge edges[kMaxTriangles * 3];
    size_t count = 0;
    for (Triangle& triangle : triangles) {
        Vector normal;
        PlaneNormal(normal, mesh.Vertex(triangle.position[0]), mesh.Vertex(triangle.position[1]),
                    mesh.Vertex(triangle.position[2]));
        sceVu0Normalize(normal, normal);
        for (int i = 0; i < 3; i++) {
            triangle.innerEdge[i] = false;
            // Edges follow the winding, so neighbours run through a shared edge in opposite
            // directions: triangles 0, 1, 2 and 2, 1, 3 have 1 to 2 and 2 to 1. The pointer lets
            // the pairing below mark the triangle itself.
            edges[count++] = {triangle.position[i], triangle.position[(i + 1) % 3], normal, &triangle.innerEdge[i]};
        }
    }
    // Each edge pairs with the first later one that runs the other way in the same plane.
    for (size_t i = 0; i < count; i++) {
        for (size_t j = i + 1; j < count && !*edges[i].inner; j++) {
            // An edge already paired is passed over, so where three or more triangles meet, each
            // edge still has one partner at most.
            if (*edges[j].inner || edges[j].from != edges[i].to || edges[j].to != edges[i].from) continue;
            if (DistVector(edges[i].normal, edges[j].normal) >= kSamePlane) continue;
            *edges[i].inner = *edges[j].inner = true;
        }
    }
}

void CVisualShadow::WriteTriangles(VuStream& stream, const MeshView& mesh) const {
    uint32_t start = kStartMesh;
    // 25 triangles make batches of 10, 10 and 5. Only the first starts the program at kStartMesh.
    for (size_t first = 0; first < triangles.size(); first += kFastBatch) {
        const auto batch = triangles.subspan(first, std::min<size_t>(kFastBatch, triangles.size() - first));
        stream.BeginBatch();
        stream.Put(0x8000 + static_cast<uint32_t>(batch.size()), kShadowTag, kShadowRegisters, 0);
        for (const Triangle& triangle : batch) {
            for (int i = 0; i < 3; i++) stream.PutObject(mgUnitVector);
            for (int position : triangle.position) stream.PutObject(mesh.Vertex(position));
        }
        stream.EndBatch(start);
        start = kStartNext;
    }
    stream.Put(VifCode(kVifFlush, 0), 0, 0, 0);
}

void CVisualShadow::CreateVUdataShadow(const MeshView& mesh, CDataAlloc2& arena) {
    ReadTriangles(mesh, arena);
    MarkInnerEdges(mesh);
    arena.Align64();
    // The stream is written into the arena's free rest and claimed afterwards, when its size is
    // known. Nothing else may allocate from the arena in between, which is why the triangles are
    // read first.
    VuStream stream(arena.Rest());
    WriteTriangles(stream, mesh);
    vuData = {arena.Alloc(stream.Units()), static_cast<size_t>(stream.Units()) * kUnitSize};
}

void CVisualShadow::RemakeData() {
    // Writes over the prepared stream in place. It fits because its length depends only on the
    // number of triangles, which hasn't changed.
    VuStream stream(vuData);
    if (!mdt.IsEmpty()) WriteTriangles(stream, mdt);
}

// The full pass.

// Where the near plane cuts the space between a triangle and its shadow: a polygon of three to five corners.
struct NearCut {
    float depth;
    int count = 0;
    Vector corner[9] = {};

    // A point exactly on the plane doesn't count as crossing. So p.z and q.z differ whenever Add()
    // divides by their difference: with depth 10, p.z 5 and q.z 25, t is 0.25.
    bool Crosses(const Vector& p, const Vector& q) const { return (p.z - depth) * (q.z - depth) < 0; }
    // The point between p and q, if the plane lies there.
    bool Add(const Vector& p, const Vector& q) {
        if (!Crosses(p, q)) return false;
        const float t = (depth - p.z) / (q.z - p.z);
        corner[count++] = {p.x + t * (q.x - p.x), p.y + t * (q.y - p.y), depth, 1};
        return true;
    }
};

// `a` is the triangle, `b` its shadow, in view space.
static NearCut CutByNearPlane(const Vector (&a)[3], const Vector (&b)[3], float depth) {
    // Triangle and shadow form a prism with nine edges: three sides that join them and three edges
    // on each. The number crossed decides how to collect the cuts so that they run round the
    // polygon.
    NearCut cut{depth};
    int sides = 0, edges = 0;
    for (int i = 0; i < 3; i++) {
        const int next = (i + 1) % 3;
        sides += cut.Crosses(a[i], b[i]);
        edges += cut.Crosses(a[i], a[next]) + cut.Crosses(b[i], b[next]);
    }
    switch (sides + edges) {
        case 0: break;
        case 3:
        case 4:
            if (sides == 0) {
                for (int i = 0; i < 3; i++) cut.Add(a[i], a[(i + 1) % 3]);
                // The shadow's edges are taken backwards, so that the four points go round the
                // polygon instead of crossing over.
                for (int i = 3; i > 0; i--) cut.Add(b[i % 3], b[i - 1]);
                break;
            }
            // This order suits three or four cuts. If sides 0 and 1 and the triangle's edges 1-2
            // and 2-0 are crossed, it gives them in just that sequence, each sharing a face of the
            // prism with the next.
            cut.Add(a[0], b[0]);
            cut.Add(a[0], a[1]);
            cut.Add(b[0], b[1]);
            cut.Add(a[1], b[1]);
            cut.Add(b[1], b[2]);
            cut.Add(a[1], a[2]);
            cut.Add(a[2], b[2]);
            cut.Add(a[2], a[0]);
            cut.Add(b[2], b[0]);
            break;
        // A triangle has at most two crossed edges, so five crossings include a side, and the
        // search for it ends.
        case 5: {
            // Round the prism from a crossed side, changing between triangle and shadow where an edge is crossed.
            int i = 0;
            while (!cut.Add(a[i], b[i])) i++;
            // If side 1, triangle edges 0-1 and 2-0 and shadow edges 1-2 and 2-0 are crossed, the
            // walk adds side 1, shadow 1-2, shadow 2-0, triangle 2-0 and triangle 0-1.
            bool onShadow = false;
            for (int step = 0; step < 3; step++, i = (i + 1) % 3) {
                const int next = (i + 1) % 3;
                const auto& near = onShadow ? b : a;
                const auto& far = onShadow ? a : b;
                cut.Add(near[i], near[next]);
                if (cut.Add(far[i], far[next])) onShadow = !onShadow;
            }
            break;
        }
        // Other numbers can come from corners that lie on the plane. The cut stays empty and no
        // cap is made.
        default: std::printf("%d*******\n", sides + edges);
    }
    return cut;
}

void CVisualShadow::WriteVolume(VuStream& stream, const Matrix& localToWorld, const RenderInfo& ri, int pass) const {
    // The first light as the mesh sees it; its length doesn't matter.
    Matrix worldToLocal;
    Vector light;
    // With the transpose, the product tested below equals that of the normal turned by
    // `localToWorld` and the light, so normals needn't be transformed.
    sceVu0TransposeMatrix(worldToLocal, localToWorld);
    sceVu0ApplyMatrix(light, worldToLocal, {ri.lightDir[0].x, ri.lightDir[1].x, ri.lightDir[2].x, 0});

    Matrix toView, shadowToView;
    sceVu0MulMatrix(toView, ri.view, localToWorld);
    sceVu0MulMatrix(shadowToView, ri.shadowMatrix, localToWorld);
    sceVu0MulMatrix(shadowToView, ri.view, shadowToView);

    stream.BeginRegisters(1);
    stream.AddRegister(kGsALPHA_1, pass == 0 ? kAddColour : kSubtractColour);

    uint32_t start = kStartMesh;
    VuShadowTriangle batch[kVolumeBatch];
    uint32_t count = 0;
    const auto sendBatch = [&] {
        // Makes the last call harmless when the loop has just sent a full batch, as with 24
        // triangles.
        if (count == 0) return;
        stream.BeginBatch();
        stream.Put(0x8000 + count, kShadowTag, kShadowRegisters, 0);
        stream.Put(static_cast<uint32_t>(pass), 0, 0, 0);
        for (uint32_t i = 0; i < count; i++) stream.PutObject(batch[i]);
        stream.EndBatch(start);
        start = kStartNext;
        count = 0;
    };
    for (const Triangle& triangle : triangles) {
        Vector corner[3], normal;
        for (int i = 0; i < 3; i++) corner[i] = mdt.Vertex(triangle.position[i]);
        PlaneNormal(normal, corner[0], corner[1], corner[2]);
        // Only triangles that face one way along the light get a volume; a product of exactly 0
        // still counts.
        if (sceVu0InnerProduct(normal, light) > 0) continue;

        VuShadowTriangle& out = batch[count++];
        out = {{triangle.innerEdge[0], triangle.innerEdge[1], triangle.innerEdge[2], 0},
               {corner[0], corner[1], corner[2], corner[2]},
               {0, 0, 0, 1},
               {}};
        // Caps belong to the adding pass; in the other one both cap counts stay 0.
        if (pass == 0) {
            Vector a[3], b[3];
            for (int i = 0; i < 3; i++) {
                sceVu0ApplyMatrix(a[i], toView, corner[i]);
                sceVu0ApplyMatrix(b[i], shadowToView, corner[i]);
            }
            const NearCut cut = CutByNearPlane(a, b, ri.clipMin.z);
            // Five corners are split into a piece of 4 and one of 3; fewer fit the first piece.
            out.cap[0] = std::min(cut.count, 4);
            out.cap[1] = cut.count >= 5 ? 3 : 0;
            // Corners are stored backwards and repeat to fill all five places: three of them give
            // 1, 0, 2, 1, 0 from capCorner[0] on. Without a cut the loop must not run, as the
            // remainder would divide by 0.
            for (int i = 0; i < 5 && cut.count > 0; i++) {
                sceVu0ApplyMatrix(out.capCorner[4 - i], ri.clipProj, cut.corner[i % cut.count]);
            }
        }
        if (count == kVolumeBatch) sendBatch();
    }
    sendBatch();
    stream.Put(0, 0, 0, VifCode(kVifFlush, 0));
}

void CVisualShadow::DrawVu1(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo* ri,
                            VU1_PROGRAM program) {
    if (ri->renderMode != kRenderShadow) {
        CVisualMDTVu1::DrawVu1(packet, localToWorld, ri, program);
        return;
    }
    if (mdt.IsEmpty()) {
        // Without the private copy there is only the prepared stream, and its program.
        sceVif1PkCall(packet, Vu_shadow, 0);
        CVisualMDTVu1::DrawVu1(packet, localToWorld, ri, program);
        sceVif1PkCall(packet, Vu_shadow2, 0);
        return;
    }
    ActiveData->Align64();
    VuStream stream(ActiveData->Rest());
    // Both passes share one stream, claimed from ActiveData only once it is complete.
    for (int pass = 0; pass < 2; pass++) WriteVolume(stream, localToWorld, *ri, pass);
    const ConstBytes volume(ActiveData->Alloc(stream.Units()), static_cast<size_t>(stream.Units()) * kUnitSize);
    DrawStream(packet, volume, localToWorld, ri, program);
}

void SetShadowData(sceVif1Packet* packet, const Matrix& localToWorld, const RenderInfo& ri) {
    // The four extra words are the first unit, whose last word is the unpack command for
    // everything after it.
    uint32_t* words = sceVif1PkReserve(packet, 4 + sizeof(VuShadow) / 4);
    VuStream stream(std::as_writable_bytes(std::span(words, 4 + sizeof(VuShadow) / 4)));
    constexpr uint32_t kRegisterTag[4] = {0x8001, 0x102E8000, kGifAD, 0};
    stream.Put(0, 0, 0, VifCode(kVifUnpack, kVuShadowAddress, sizeof(VuShadow) / kUnitSize));
    // From here on the data must fill VuShadow exactly and in its order, because the unpack
    // command has already announced that size.
    stream.PutObject(kRegisterTag);
    stream.AddRegister(kGsALPHA_1, kAddColour);
    stream.PutObject(kRegisterTag);
    stream.AddRegister(kGsALPHA_1, kSubtractColour);
    // Applied to a corner, this works from right to left: into the world, through the shadow
    // matrix, into view and then into clip space. It contains `localToWorld`, so it holds for one
    // placement of the mesh.
    Matrix toPlane;
    sceVu0MulMatrix(toPlane, ri.shadowMatrix, localToWorld);
    sceVu0MulMatrix(toPlane, ri.view, toPlane);
    sceVu0MulMatrix(toPlane, ri.clipProj, toPlane);
    stream.PutObject(toPlane);
}
