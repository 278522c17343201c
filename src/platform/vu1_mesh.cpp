// The program for meshes and cloth: vertices are transformed, lit and fogged; triangles that leave the view are cut.

#include <algorithm>

#include "platform/raster.h"
#include "platform/vu1_local.h"

namespace {

VertexSetup setup;

// The light that a normal catches is worked out in the mesh's space, where the normals are.
void PrepareLights(const VuHeader& header) {
    Matrix arriving;  // for each axis of the mesh, from each light
    for (int axis = 0; axis < 3; axis++) sceVu0ApplyMatrix(arriving[axis], header.lightDir, header.axis[axis]);
    setup.ambient = header.ambient;
    setup.lights = 0;
    for (int i = 0; i < kMaxLights; i++) {
        const Vector direction{arriving[0][i], arriving[1][i], arriving[2][i], 0};
        const Vector& colour = header.lightColor[i];
        if (direction == Vector{} || (colour.x == 0 && colour.y == 0 && colour.z == 0)) continue;
        setup.lightDir[setup.lights] = direction;
        setup.lightColour[setup.lights++] = colour;
    }
}

void PrepareMesh() {
    const VuHeader& header = Vu1Header();
    setup.toScreen = header.toScreen;
    setup.isPlain = !(TagPrimitive(header.polygonTag) & kPrimGouraud);
    PrepareLights(header);
    setup.fogA = header.fogA;
    setup.fogB = header.fogB;
    setup.fogNear = header.fogNearValue;
    setup.fogFar = header.fogFarValue;
    setup.nearest = header.clipMin.w;
    setup.farthest = header.clipMax.w;
    setup.range = header.clipMax.x;
}

struct Batch {
    const Vector* positions;
    const Vector* texels;
    int count;
    const GsVertex* vertices;
};

GsVertex OnScreen(const VuCorner& corner) {
    const float near = 1 / corner.position.w;
    const auto byte = [](float value) { return static_cast<uint32_t>(value + 0.5f); };
    const Vector& colour = corner.colour;
    GsVertex vertex;
    vertex.x = static_cast<int>(corner.position.x * near * 16);
    vertex.y = static_cast<int>(corner.position.y * near * 16);
    vertex.z = static_cast<uint32_t>(corner.position.z * near);
    vertex.rgba = byte(colour.x) | byte(colour.y) << 8 | byte(colour.z) << 16 | byte(colour.w) << 24;
    vertex.s = corner.s * near;
    vertex.t = corner.t * near;
    vertex.q = near;
    vertex.fog = std::min(std::max(setup.fogA + setup.fogB * near, setup.fogFar), setup.fogNear);
    return vertex;
}

void DrawCut(const Batch& batch, const Vector* positions, int first) {
    VuCorner triangle[3], polygon[kMaxClipped];
    for (int i = 0; i < 3; i++) {
        const GsVertex& vertex = batch.vertices[first + i];
        const auto channel = [&](int shift) { return static_cast<float>(vertex.rgba >> shift & 0xFF); };
        const Vector& texel = batch.texels[first + i];
        triangle[i] = {
            positions[first + i], {channel(0), channel(8), channel(16), channel(24)}, texel.x, texel.y, &vertex};
    }
    const int count = Vu1Clip({setup.nearest, setup.farthest, setup.range}, triangle, polygon);
    GsVertex fan[kMaxClipped];
    for (int i = 0; i < count; i++) fan[i] = polygon[i].ready ? *polygon[i].ready : OnScreen(polygon[i]);
    GsDraw(TagPrimitive(Vu1Header().polygonTag), {fan, static_cast<size_t>(count)});
}

// Triangles stay in their order: blending depends on it.
void DrawPartly(const Batch& batch, uint32_t primitive) {
    const VuView view = {setup.nearest, setup.farthest, setup.range};
    Vector positions[kMaxVuVertices];
    int outside[kMaxVuVertices];
    for (int i = 0; i < batch.count; i++) {
        const Vector& p = batch.positions[i];
        sceVu0ApplyMatrix(positions[i], setup.toScreen, {p.x, p.y, p.z, 1});
        outside[i] = view.Outside(positions[i]);
    }
    const int step = (primitive & 7) == kPrimTriangleStrip ? 1 : 3;
    int whole = 0;  // triangles before the current one that needn't be cut
    const auto drawWhole = [&](int end) {
        if (whole > 0) {
            const int count = (whole - 1) * step + 3;
            GsDraw(primitive, {batch.vertices + end - whole * step, static_cast<size_t>(count)});
        }
        whole = 0;
    };
    int i = 0;
    for (; i + 3 <= batch.count; i += step) {
        const int any = outside[i] | outside[i + 1] | outside[i + 2];
        if (!any) {
            whole++;
            continue;
        }
        drawWhole(i);
        if (!(outside[i] & outside[i + 1] & outside[i + 2])) DrawCut(batch, positions, i);
    }
    drawWhole(i);
}

}  // namespace

void Vu1DrawMesh(int address, bool newMesh) {
    if (newMesh) PrepareMesh();
    setup.material = Vu1At<VuMaterial>(kVuMaterialAddress).color[0];

    const auto& tag = Vu1At<uint32_t[4]>(address);
    const auto& info = Vu1At<VuBatchInfo>(address + 1);
    const int count = std::clamp(info.count, 0, kMaxVuVertices);
    const Vector* const positions = &Vu1At<Vector>(address + 2);
    GsVertex vertices[(kMaxVuVertices + 7) / 8 * 8];
    const bool inside = rasterLoops->vertices(setup, positions, count, info.colours != 0, vertices);
    if (inside) {
        GsDraw(TagPrimitive(tag), {vertices, static_cast<size_t>(count)});
    } else {
        DrawPartly({positions, positions + 2 * count, count, vertices}, TagPrimitive(tag));
    }
}
