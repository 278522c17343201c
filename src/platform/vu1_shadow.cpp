// The programs for shadows.
//
// A triangle turned away from the light throws a shadow: the space between it and the receiving plane. Each is handed
// to the Graphics Synthesizer as a volume, which colours the pixels whose visible point lies inside. So the shadow lies
// on whatever is there, and it doesn't matter whether the eye stands in it: caps and inner edges aren't needed.

#include <algorithm>
#include <cmath>

#include "platform/vu1_local.h"

namespace {

constexpr uint32_t kShadowColour = 0xFFFFFFFF;  // whoever reads the result looks for black and not black

// What is the same for all triangles of a mesh. Planes are vectors (x, y, z, w) with x*px + y*py + z*pz + w >= 0
// inside.
struct Caster {
    Vector light;        // towards it, in the mesh's space
    Vector floor;        // the receiving plane in the mesh's space: how many times `light` a point lies above it
    Vector screenLight;  // `light` on the screen
    Matrix toScreen;
    Matrix planeToScreen;  // takes planes along
    float nearest;
};
Caster caster;

// The inverse of any matrix, one cofactor at a time. Zero when there is none.
Matrix Inverse(const Matrix& m) {
    const auto at = [&](int i, int j) { return static_cast<double>(m[i & 3][j & 3]); };
    double cofactor[4][4];
    for (int i = 0; i < 4; i++) {
        for (int j = 0; j < 4; j++) {
            const auto minor = [&](int a, int b, int c) {
                return at(i + 1, j + a) * (at(i + 2, j + b) * at(i + 3, j + c) - at(i + 2, j + c) * at(i + 3, j + b));
            };
            cofactor[i][j] = (minor(1, 2, 3) + minor(2, 3, 1) + minor(3, 1, 2)) * ((i + j) & 1 ? -1 : 1);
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
    const VuHeader& header = Vu1Header();
    const auto& toPlane = Vu1At<VuShadow>(kVuShadowAddress).toPlane;
    const Vector sun{header.lightDir[0].x, header.lightDir[1].x, header.lightDir[2].x, 0};
    caster.light = {sceVu0InnerProduct(header.axis[0], sun), sceVu0InnerProduct(header.axis[1], sun),
                    sceVu0InnerProduct(header.axis[2], sun), 0};
    caster.toScreen = header.toScreen;
    caster.nearest = header.clipMin.w;
    sceVu0ApplyMatrix(caster.screenLight, caster.toScreen, caster.light);
    sceVu0TransposeMatrix(caster.planeToScreen, Inverse(caster.toScreen));

    // Points move to the plane by so many times the light; any component tells how many, the largest best.
    Vector clipLight;
    sceVu0ApplyMatrix(clipLight, header.toClip, caster.light);
    int largest = 0;
    for (int i = 1; i < 4; i++) {
        if (std::abs(clipLight[i]) > std::abs(clipLight[largest])) largest = i;
    }
    for (int i = 0; i < 4; i++) {
        caster.floor[i] =
            clipLight[largest] == 0 ? 0 : (header.toClip[i][largest] - toPlane[i][largest]) / clipLight[largest];
    }
}

// The box on the screen around a triangle and its shadow. False: all of it is nearer than what can be seen.
bool FindBox(const Vector (&corner)[6], GsVolume& volume) {
    constexpr float kFar = 1e9f;
    VectorLanes from = {kFar, kFar, kFar, kFar}, to = -from;
    const auto add = [&](const Vector& point) {
        const VectorLanes place = Lanes(point) / point.w;
        from = place < from ? place : from;
        to = place > to ? place : to;
    };
    bool cuts = false;
    for (const Vector& point : corner) {
        if (point.w >= caster.nearest) {
            add(point);
        } else {
            cuts = true;
        }
    }
    if (cuts) {
        static constexpr int kEdges[9][2] = {{0, 1}, {1, 2}, {2, 0}, {3, 4}, {4, 5}, {5, 3}, {0, 3}, {1, 4}, {2, 5}};
        for (const auto& [a, b] : kEdges) {
            const float aDepth = corner[a].w - caster.nearest, bDepth = corner[b].w - caster.nearest;
            if ((aDepth < 0) == (bDepth < 0)) continue;
            Vector point;
            Lanes(point) = Lanes(corner[a]) + (Lanes(corner[b]) - Lanes(corner[a])) * (aDepth / (aDepth - bDepth));
            add(point);
        }
    }
    for (int i = 0; i < 3; i++) {
        volume.from[i] = from[i];
        volume.to[i] = to[i];
    }
    return from[0] <= to[0];
}

void CastShadow(const Vector* triangle) {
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
    }
    GsVolume volume;
    if (!FindBox(corner, volume)) return;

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
    for (int i = 0; i < GsVolume::kPlanes; i++) {
        Vector plane;
        sceVu0ApplyMatrix(plane, caster.planeToScreen, planes[i]);
        std::memcpy(volume.plane[i], &plane, sizeof plane);
    }
    GsFillVolume(kShadowColour, volume);
}

int TriangleCount(int address) { return static_cast<int>(Vu1At<uint32_t[4]>(address)[0] & 0x7FFF); }

}  // namespace

void Vu1ShadowFast(int address, bool newMesh) {
    struct Triangle {
        Vector colour[3];
        Vector corner[3];
    };
    constexpr int kMost = kVuBufferSize * 16 / sizeof(Triangle);
    if (newMesh) PrepareCaster();
    const auto& triangles = Vu1At<Triangle[kMost]>(address + 1);
    for (int i = 0; i < std::min(TriangleCount(address), kMost); i++) CastShadow(triangles[i].corner);
}

void Vu1ShadowClip(int address, bool newMesh) {
    constexpr int kMost = kVuBufferSize * 16 / sizeof(VuShadowTriangle);
    if (newMesh) PrepareCaster();
    if (Vu1At<int32_t[4]>(address + 1)[0] != 0) return;  // the second pass brings the same triangles
    const auto& triangles = Vu1At<VuShadowTriangle[kMost]>(address + 2);
    for (int i = 0; i < std::min(TriangleCount(address), kMost); i++) CastShadow(triangles[i].corner);
}
