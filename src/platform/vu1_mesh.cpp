// The program for meshes and cloth: vertices are transformed, lit and fogged; triangles that leave the view are cut.

#include <algorithm>

#include "platform/raster.h"
#include "platform/vu1_local.h"

namespace {

// Kept from batch to batch: PrepareMesh fills this and screenTurn when a new mesh begins, and
// Vu1DrawMesh replaces only the material for each batch, so a mesh's first batch must come with
// newMesh set. The vertices made from it go to MeshBatch, which draws them in runs or one triangle
// at a time. If the batch is flagged as reaching outside, DrawPartly hands them to Vu1DrawInView,
// with ToVertex for the new corners.
VertexSetup setup;

// How corners run on the screen that run counterclockwise around what is turned to the eye: clockwise (1) or not (-1).
// 0: the eye is in the mesh.
int screenTurn;

// The sign of the determinant of x, y and w tells whether the way to the screen mirrors the mesh.
// With x (1, 0, 0), y (0, -1, 0) and w (0, 0, -1) the cross product is (0, 0, -1), its product
// with w is 1, and screenTurn becomes -1.
void FindTurn(const VuHeader& header) {
    const Matrix& m = header.toScreen;
    Vector x{m[0].x, m[1].x, m[2].x, 0}, y{m[0].y, m[1].y, m[2].y, 0}, w{m[0].w, m[1].w, m[2].w, 0}, across;
    sceVu0OuterProduct(across, x, y);
    screenTurn = !header.eyeOutside ? 0 : sceVu0InnerProduct(across, w) > 0 ? -1 : 1;
}

// The light that a normal catches is worked out in the mesh's space, where the normals are.
void PrepareLights(const VuHeader& header) {
    Matrix arriving;  // for each axis of the mesh, from each light
    for (int axis = 0; axis < 3; axis++) sceVu0ApplyMatrix(arriving[axis], header.lightDir, header.axis[axis]);
    setup.ambient = header.ambient;
    setup.lights = 0;
    for (int i = 0; i < kMaxLights; i++) {
        const Vector direction{arriving[0][i], arriving[1][i], arriving[2][i], 0};
        const Vector& colour = header.lightColor[i];
        // Lights that add nothing are left out and the rest close up: if light 0 is black, light 1
        // takes place 0. The count rises only after direction and colour are both stored, which
        // keeps them paired.
        if (direction == Vector{} || (colour.x == 0 && colour.y == 0 && colour.z == 0)) continue;
        setup.lightDir[setup.lights] = direction;
        setup.lightColour[setup.lights++] = colour;
    }
}

void PrepareMesh() {
    const auto& header = Vu1At<VuHeader>(0);
    setup.toScreen = header.toScreen;
    setup.isPlain = header.isPlain;
    PrepareLights(header);
    FindTurn(header);
    setup.fogA = header.fogA;
    setup.fogB = header.fogB;
    setup.fogNear = header.fogNearValue;
    setup.fogFar = header.fogFarValue;
    setup.nearest = header.clipMin.w;
    setup.farthest = header.clipMax.w;
    // One limit serves both ways: DrawPartly uses it as right and as bottom.
    setup.range = header.clipMax.x;
}

// Needs a w other than 0. Places become sixteenths of a pixel: x 200 at w 2 gives 1600, which is
// pixel 100. Dividing s and t by w as well keeps the texture in perspective, since s / q gives
// back the texel. Colours aren't clamped here: 256 would spill into the next channel.
GsVertex ToVertex(const VuCorner& corner) {
    const float near = 1 / corner.position.w;
    const auto byte = [](float value) { return static_cast<uint32_t>(value + 0.5f); };
    const Vector& colour = corner.colour;
    return {.x = static_cast<int>(corner.position.x * near * 16),
            .y = static_cast<int>(corner.position.y * near * 16),
            .z = static_cast<uint32_t>(corner.position.z * near),
            .rgba = byte(colour.x) | byte(colour.y) << 8 | byte(colour.z) << 16 | byte(colour.w) << 24,
            .s = corner.s * near,
            .t = corner.t * near,
            .q = near,
            .fog = std::min(std::max(setup.fogA + setup.fogB * near, setup.fogFar), setup.fogNear)};
}

// Cutting needs positions from before the division by w, so they are transformed again. Colours
// come from the finished vertices, which keeps the opacity that DrawFaint has lowered.
void DrawPartly(uint32_t primitive, const Vector* positions, const VuTexel* texels,
                std::span<const GsVertex> vertices) {
    VuCorner corners[kMaxVuVertices];
    for (size_t i = 0; i < vertices.size(); i++) {
        const auto channel = [&](int shift) { return static_cast<float>(vertices[i].rgba >> shift & 0xFF); };
        VuCorner& corner = corners[i];
        sceVu0ApplyMatrix(corner.position, setup.toScreen, {positions[i].x, positions[i].y, positions[i].z, 1});
        corner.colour = {channel(0), channel(8), channel(16), channel(24)};
        corner.s = texels[i].s;
        corner.t = texels[i].t;
        corner.ready = &vertices[i];
    }
    Vu1DrawInView({setup.nearest, setup.farthest, 0, 0, setup.range, setup.range}, primitive,
                  {corners, vertices.size()}, ToVertex);
}

// A batch whose vertices are ready.
struct MeshBatch {
    uint32_t primitive;
    int count;
    const Vector *positions, *normals;
    const VuTexel* texels;
    const GsVertex* vertices;
    int flags;  // VertexFlags
    int turn;   // of the first triangle

    bool IsStrip() const { return (primitive & 7) == kPrimTriangleStrip; }
    int Step() const { return IsStrip() ? 1 : 3; }  // from a triangle's first corner to the next one's
    float SeenShare(const VuSight& sight, int first) const {
        return Vu1SeenShare(sight, positions + first, normals[first], texels[first]);
    }
    void Draw(int first, int end) const;
    void DrawSeen(const VuSight& sight) const;
    void DrawFading(const VuSight& sight) const;
    void DrawFaint(int first, float share) const;
};

// The triangles that begin with these corners.
void MeshBatch::Draw(int first, int end) const {
    if (first >= end) return;
    // A strip has two corners more than triangles: first 2 and end 5 mean three triangles with the
    // five corners 2 to 6.
    const std::span drawn(vertices + first, static_cast<size_t>(end - first + (IsStrip() ? 2 : 0)));
    if (flags & kVerticesOutside) return DrawPartly(primitive, positions + first, texels + first, drawn);
    // In a strip every other triangle runs the opposite way, so a run that begins at an odd corner
    // begins with the opposite turn.
    const int firstTurn = IsStrip() && first % 2 ? -turn : turn;
    GsDraw(primitive, drawn, flags & kVerticesTranslucent ? 0 : firstTurn);
}

// One triangle, less of it than its share: one sees a wall's sides and posts through each other, and together they
// would darken the picture.
void MeshBatch::DrawFaint(int first, float share) const {
    GsVertex corners[3];
    std::copy_n(vertices + first, 3, corners);
    for (GsVertex& corner : corners) {
        // Opacity 128 at a share of 0.5 becomes 32.
        const float alpha = static_cast<float>(corner.rgba >> 24) * share * share;
        corner.rgba = (corner.rgba & 0xFFFFFF) | static_cast<uint32_t>(alpha) << 24;
    }
    if (flags & kVerticesOutside) return DrawPartly(primitive, positions + first, texels + first, corners);
    GsDraw(primitive, corners, IsStrip() && first % 2 ? -turn : turn);
}

// Gathers neighbouring triangles that are fully seen into one Draw. If the second of four separate
// triangles isn't, Draw gets 0 to 3, then 6 to 12.
void MeshBatch::DrawSeen(const VuSight& sight) const {
    int first = 0, i = 0;
    for (; i + 3 <= count; i += Step()) {
        if (SeenShare(sight, i) == 1) continue;
        Draw(first, i);
        first = i + Step();
    }
    Draw(first, i);
}

// Each triangle has its own share, so each is drawn alone. Those with share 0 appear neither here
// nor in DrawSeen.
void MeshBatch::DrawFading(const VuSight& sight) const {
    for (int i = 0; i + 3 <= count; i += Step()) {
        const float share = SeenShare(sight, i);
        if (share > 0 && share < 1) DrawFaint(i, share);
    }
}

}  // namespace

void Vu1DrawMesh(const VuBatch& batch, bool newMesh) {
    if (newMesh) PrepareMesh();
    setup.material = Vu1At<VuMaterial>(kVuMaterialAddress).color[0];

    const auto& info = *batch.At<VuBatchInfo>(1);
    const int arrays = info.colours ? 4 : 3;
    // Tag and info take two quadwords, then each array takes one per vertex: 10 vertices with
    // colours need 42. The limit also keeps the local array from overflowing.
    if (info.count < 3 || info.count > kMaxVuVertices || !batch.Has(2 + arrays * info.count)) return;
    const auto* const positions = batch.At<Vector>(2);
    GsVertex vertices[kMaxVuVertices];
    const int flags = rasterLoops->vertices(setup, positions, info.count, info.colours != 0, vertices);
    const MeshBatch mesh = {batch.Primitive(),
                            info.count,
                            positions,
                            positions + info.count,
                            batch.At<VuTexel>(2 + 2 * info.count),
                            vertices,
                            flags,
                            info.turn * screenTurn};
    // Triangles are named by their first corner, so a strip's end lies two before its count.
    if (!Vu1At<VuHeader>(0).hasSight) return mesh.Draw(0, mesh.IsStrip() ? info.count - 2 : info.count);
    const auto& sight = Vu1At<VuSight>(kVuSightAddress);
    if (sight.drawsFaint) {
        mesh.DrawFading(sight);
    } else {
        mesh.DrawSeen(sight);
    }
}
