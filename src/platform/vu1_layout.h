// What display lists put into the vector unit's memory: one description for those who write it and for the programs.
//
// Quadwords 0x00 to 0x20 hold the header of the mesh being drawn, then come its material and, for shadows, the shadow
// block. Batches go to two buffers in turn. A batch starts with a GIF tag whose lowest 15 bits count what it holds.

#pragma once

#include <cstdint>

#include "platform/vu0.h"

enum VU1_PROGRAM { kProgramMesh = 6, kProgramWater = 15 };

struct VuHeader {
    int32_t program;      // VU1_PROGRAM, doubled
    int32_t eyeLighting;  // `eye` is valid
    int32_t clipFlags;    // 1: may leave the view; 2: comes near the eye; 4: the frame's own mark
    int32_t unused;
    Matrix toScreen;  // mesh to screen, to be divided by w. Water: mesh to view
    Vector axis[3];   // turn normals into the world
    Vector notWritten;
    Matrix lightDir;    // one light a column
    Matrix lightColor;  // one light a row
    Vector ambient;     // its fourth component scales opacity: 128 is opaque
    Vector screenScale;
    Vector screenOffset;
    Vector clipMax;  // w: the far distance
    Vector clipMin;  // w: the near distance
    float fogA;      // fog = fogA + fogB / depth, between the far and the near value
    float fogNearValue;
    float fogFarValue;
    float fogB;
    Vector eye;              // in the mesh's space
    Matrix toClip;           // mesh to clip space, where the window is -w to w
    Matrix clipToScreen;     // after the division
    uint32_t polygonTag[4];  // for polygons that were clipped
};
inline constexpr int kVuHeaderSize = 33;  // quadwords
static_assert(sizeof(VuHeader) == kVuHeaderSize * 16);

inline constexpr int kVuMaterialAddress = 0x25;
struct VuMaterial {
    Vector color[3];  // the first one scales light and opacity
    int32_t count[4];
};

inline constexpr int kVuShadowAddress = 0x29;
struct VuShadow {
    Matrix toPlane;  // mesh to clip space, moved along the light onto the receiving plane
};

inline constexpr int kVuBufferAddress = 0x3C;
inline constexpr int kVuBufferSize = 0xAA;  // of each of the two
inline constexpr int kMaxVuVertices = 54;   // of a batch: more than fill a buffer

// A mesh or cloth batch: a tag, the words below, then so many positions, normals, texture coordinates and, with
// kBatchColours, colours.
struct VuBatchInfo {
    int32_t count;
    int32_t kind;     // 4: a strip, else separate triangles
    int32_t colours;  // kBatchColours or 0
    int32_t unused;
};
inline constexpr int32_t kBatchColours = 0x100;

// A batch of a shadow mesh: a tag that counts its triangles, then these.
struct VuShadowTriangle {
    Vector corner[3];  // in the mesh's space, counterclockwise from outside
};
inline constexpr int kMaxVuShadows = 56;  // of a batch
static_assert(1 + kMaxVuShadows * 3 <= kVuBufferSize);
