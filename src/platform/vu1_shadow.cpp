// The program for shadows.
//
// A triangle turned away from the light throws a shadow: the space between it and the receiving plane. The Graphics
// Synthesizer gets these spaces as volumes and colours the pixels whose visible point lies inside one. So the shadow
// lies on whatever is there, and it doesn't matter whether the eye stands in it: caps and inner edges aren't needed.

#include <algorithm>
#include <cmath>

#include "platform/vu1_local.h"

namespace {

constexpr uint32_t kShadowColour = 0xFFFFFFFF;  // whoever reads the result looks for black and not black

// What is the same for all triangles of a mesh. A plane is a vector whose product with a point (and 1) is 0 or more
// inside.
struct Caster {
    Vector light;          // towards it, in the mesh's space
    Vector across[2];      // two directions at right angles to it
    Vector floor;          // the receiving plane: a point lies so many times `light` above it
    Matrix toScreen;       // for points
    Vector screenLight;    // `light` on the screen
    Matrix planeToScreen;  // for planes
    float nearest;
};
Caster caster;

// The inverse of any matrix. Zero when there is none.
Matrix Inverse(const Matrix& m) {
    const auto at = [&](int i, int j) { return static_cast<double>(m[i & 3][j & 3]); };
    double cofactor[4][4];
    for (int i = 0; i < 4; i++) {
        for (int j = 0; j < 4; j++) {
            const auto term = [&](int a, int b, int c) {
                return at(i + 1, j + a) * (at(i + 2, j + b) * at(i + 3, j + c) - at(i + 2, j + c) * at(i + 3, j + b));
            };
            cofactor[i][j] = (term(1, 2, 3) + term(2, 3, 1) + term(3, 1, 2)) * ((i + j) & 1 ? -1 : 1);
        }
    }
    double determinant = 0;
    for (int j = 0; j < 4; j++) determinant += at(0, j) * cofactor[0][j];
    const double scale = determinant == 0 ? 0 : 1 / determinant;
    Matrix inverse;
    for (int i = 0; i < 4; i++) {
        for (int j = 0; j < 4; j++) inverse[i][j] = static_cast<float>(cofactor[j][i] * scale);
    }
    return inverse;
}

void PrepareCaster() {
    const auto& header = Vu1At<VuHeader>(0);
    const Matrix& onPlane = Vu1At<VuShadow>(kVuShadowAddress).toScreen;
    const Vector sun{header.lightDir[0].x, header.lightDir[1].x, header.lightDir[2].x, 0};
    Vector& light = caster.light;
    light = {sceVu0InnerProduct(header.axis[0], sun), sceVu0InnerProduct(header.axis[1], sun),
             sceVu0InnerProduct(header.axis[2], sun), 0};
    const bool upright = std::abs(light.y) > std::abs(light.x);
    sceVu0OuterProduct(caster.across[0], light, upright ? Vector{1, 0, 0, 0} : Vector{0, 1, 0, 0});
    sceVu0OuterProduct(caster.across[1], light, caster.across[0]);
    caster.toScreen = header.toScreen;
    caster.nearest = header.clipMin.w;
    sceVu0ApplyMatrix(caster.screenLight, caster.toScreen, light);
    sceVu0TransposeMatrix(caster.planeToScreen, Inverse(caster.toScreen));
    if (caster.planeToScreen == Matrix{}) light = {};  // pressed flat, it has no inside: no shadow

    // Points move to the plane by so many times the light. Any component tells how many, the largest one best.
    const Vector& screenLight = caster.screenLight;
    int largest = 0;
    for (int i = 1; i < 4; i++) {
        if (std::abs(screenLight[i]) > std::abs(screenLight[largest])) largest = i;
    }
    for (int i = 0; i < 4; i++) {
        const float moves = header.toScreen[i][largest] - onPlane[i][largest];
        caster.floor[i] = screenLight[largest] == 0 ? 0 : moves / screenLight[largest];
    }
}

// The smallest and the largest of several vectors, component by component.
struct Range {
    Vector from{1e9f, 1e9f, 1e9f, 1e9f}, to{-1e9f, -1e9f, -1e9f, -1e9f};
    void Add(const Vector& v) {
        Lanes(from) = Lanes(v) < Lanes(from) ? Lanes(v) : Lanes(from);
        Lanes(to) = Lanes(v) > Lanes(to) ? Lanes(v) : Lanes(to);
    }
};

// The shadows of a batch.
struct Shadows {
    GsVolume volumes[kMaxVuShadows];
    int count = 0;
    Range screen;  // x, y and depth on the screen
    Range across;  // x and y: along the directions of Caster::across
};

void AddToScreen(const Vector& corner, Range& screen) {
    Vector place;
    Lanes(place) = Lanes(corner) / corner.w;
    screen.Add(place);
}

// Adds a triangle's corners and their places on the floor: as much as lies in front of the eye.
void MeasureOnScreen(const Vector (&corner)[6], Range& screen) {
    bool cuts = false;
    for (const Vector& point : corner) {
        if (point.w >= caster.nearest) {
            AddToScreen(point, screen);
        } else {
            cuts = true;
        }
    }
    if (!cuts) return;
    static constexpr int kEdges[9][2] = {{0, 1}, {1, 2}, {2, 0}, {3, 4}, {4, 5}, {5, 3}, {0, 3}, {1, 4}, {2, 5}};
    for (const auto& [a, b] : kEdges) {
        const float aDepth = corner[a].w - caster.nearest, bDepth = corner[b].w - caster.nearest;
        if ((aDepth < 0) == (bDepth < 0)) continue;
        Vector point;
        Lanes(point) = Lanes(corner[a]) + (Lanes(corner[b]) - Lanes(corner[a])) * (aDepth / (aDepth - bDepth));
        AddToScreen(point, screen);
    }
}

void MakeVolume(const Vector (&planes)[GsVolume::kPlanes], GsVolume& volume) {
    for (int i = 0; i < GsVolume::kPlanes; i++) {
        Vector plane;
        sceVu0ApplyMatrix(plane, caster.planeToScreen, planes[i]);
        std::memcpy(volume.plane[i], &plane, sizeof plane);
    }
}

void AddShadow(const VuShadowTriangle& shape, Shadows& shadows) {
    const auto& triangle = shape.corner;
    Vector side[3], normal;
    for (int i = 0; i < 3; i++) Lanes(side[i]) = Lanes(triangle[(i + 1) % 3]) - Lanes(triangle[i]);
    sceVu0OuterProduct(normal, side[2], side[0]);
    if (!(sceVu0InnerProduct(normal, caster.light) < 0)) return;

    Vector corner[6];
    for (int i = 0; i < 3; i++) {
        const Vector point{triangle[i].x, triangle[i].y, triangle[i].z, 1};
        const float height = sceVu0InnerProduct(caster.floor, point) + caster.floor.w;
        sceVu0ApplyMatrix(corner[i], caster.toScreen, point);
        Lanes(corner[i + 3]) = Lanes(corner[i]) - Lanes(caster.screenLight) * height;
        shadows.across.Add(
            {sceVu0InnerProduct(caster.across[0], point), sceVu0InnerProduct(caster.across[1], point), 0, 0});
    }
    MeasureOnScreen(corner, shadows.screen);

    Vector planes[GsVolume::kPlanes];
    for (int i = 0; i < 3; i++) {
        Vector middle;
        Lanes(middle) = (Lanes(triangle[i]) + Lanes(triangle[(i + 1) % 3])) * 0.5f;
        sceVu0OuterProduct(planes[i], side[i], caster.light);
        planes[i].w = -sceVu0InnerProduct(planes[i], middle);
    }
    planes[3] = normal;
    planes[3].w = -sceVu0InnerProduct(normal, triangle[0]);
    planes[4] = caster.floor;
    MakeVolume(planes, shadows.volumes[shadows.count++]);
}

void Draw(const Shadows& shadows) {
    if (shadows.count == 0) return;
    const auto& [u, v] = caster.across;
    const Vector &from = shadows.across.from, &to = shadows.across.to;
    GsVolume around;
    MakeVolume({{u.x, u.y, u.z, -from.x},
                {-u.x, -u.y, -u.z, to.x},
                {v.x, v.y, v.z, -from.y},
                {-v.x, -v.y, -v.z, to.y},
                caster.floor},
               around);
    GsBox box;
    for (int i = 0; i < 3; i++) {
        box.from[i] = shadows.screen.from[i];
        box.to[i] = shadows.screen.to[i];
    }
    GsFillVolumes(kShadowColour, {shadows.volumes, static_cast<size_t>(shadows.count)}, around, box);
}

}  // namespace

void Vu1CastShadows(const VuBatch& batch, bool newMesh) {
    if (newMesh) PrepareCaster();
    const auto count = static_cast<int>(*batch.At<uint32_t>(0) & 0x7FFF);
    if (count > kMaxVuShadows || !batch.Has(1 + 3 * count)) return;
    const auto* const triangles = batch.At<VuShadowTriangle>(1);
    Shadows shadows;
    for (int i = 0; i < count; i++) AddShadow(triangles[i], shadows);
    Draw(shadows);
}
