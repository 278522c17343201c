// What display lists put into the vector unit's memory: one description for those who write it and for the programs.
//
// First comes the header of the mesh being drawn, then whom it may not hide, if there is somebody, then its material
// and, for shadows, the shadow block. Batches go to two buffers in turn. A batch starts with a GIF tag whose lowest 15
// bits count what it holds.

#pragma once

#include <cstdint>

#include "platform/vu0.h"

enum VU1_PROGRAM { kProgramMesh = 6, kProgramWater = 15 };

struct VuHeader {
    int32_t program;     // VU1_PROGRAM
    int32_t isPlain;     // white, whatever light there is
    int32_t eyeOutside;  // the eye isn't in the mesh
    int32_t hasSight;    // a VuSight follows
    Matrix toScreen;     // mesh to screen, to be divided by w, the distance from the eye
    Vector axis[3];      // turn normals into the world
    Matrix lightDir;     // one light a column
    Matrix lightColor;   // one light a row
    Vector ambient;      // its fourth component scales opacity: 128 is opaque
    Vector clipMax;      // x and y: the last place on the screen; w: the far distance
    Vector clipMin;      // w: the near distance
    float fogA;          // fog = fogA + fogB / distance, between the far and the near value
    float fogNearValue;
    float fogFarValue;
    float fogB;
};
inline constexpr int kVuHeaderSize = sizeof(VuHeader) / 16;  // quadwords

// A wall that one looks through, with what hangs on it or stands at it. Distances count along a level direction of
// length 1, toward whom one looks at.
struct VuOpenWall {
    float x, z;
    float back, face;    // between them stands the wall,
    float front;         // and the things before it end here
    float wall, things;  // how much of both one still sees: 0 nothing, 1 all
};
inline constexpr int kMaxOpenWalls = 5;  // also some that come back

// Somebody whom nothing may hide, in the mesh's space, which stands upright.
inline constexpr int kVuSightAddress = kVuHeaderSize;
struct VuSight {
    static constexpr float kBeside = 5;  // a thing so far from the line of sight is seen fully

    Vector eye{}, feet{};
    VuOpenWall openWall[kMaxOpenWalls]{};
    int32_t openWalls = 0;   // how many
    int32_t drawsFaint = 0;  // what one sees in part, and nothing else; 0: what one sees fully
};

inline constexpr int kVuMaterialAddress = 0x25;
static_assert(kVuSightAddress + sizeof(VuSight) / 16 <= kVuMaterialAddress);
struct VuMaterial {
    Vector color[3];  // the first one scales light and opacity
    int32_t count[4];
};

inline constexpr int kVuShadowAddress = 0x29;
struct VuShadow {
    Matrix toScreen;  // as in the header, but moved along the light onto the receiving plane
};

inline constexpr int kVuBufferAddress = 0x3C;
inline constexpr int kVuBufferSize = 0xAA;  // of each of the two
inline constexpr int kMaxVuVertices = 54;   // of a batch: more than fill a buffer

// A mesh or cloth batch: a tag, the words below, then so many positions, normals, texels and, with kBatchColours,
// colours.
struct VuBatchInfo {
    int32_t count;
    int32_t kind;     // 4: a strip, else separate triangles
    int32_t colours;  // kBatchColours or 0
    // Of a closed surface only one side can be seen from outside: triangles whose corners then run counterclockwise (1)
    // or clockwise (-1); in a strip, the first one's. 0: both sides.
    int32_t turn;
};
inline constexpr int32_t kBatchColours = 0x100;

struct VuTexel {
    float s, t;
    int16_t minX, minZ, maxX, maxZ;  // around the thing that the corner belongs to
};

// A batch of a shadow mesh: a tag that counts its triangles, then these.
struct VuShadowTriangle {
    Vector corner[3];  // in the mesh's space, counterclockwise from outside
};
inline constexpr int kMaxVuShadows = 56;  // of a batch
static_assert(1 + kMaxVuShadows * 3 <= kVuBufferSize);
