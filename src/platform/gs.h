// The Graphics Synthesizer.
//
// One state of registers, one 4 MB memory. Everything acts at once and in order; there is nothing to wait for.
// Pictures, frame buffers, the depth buffer and colour tables share the memory and alias each other on purpose: a
// thing is where its address says, in the order of pages, blocks and bytes that its pixel format has (gs_memory.h).

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/gs_registers.h"

// Registers to their start values, memory to zero.
void GsReset();

// A register write as display lists send it. A vertex register may draw; TRXDIR may start or do a transfer.
void GsWriteRegister(uint8_t address, uint64_t value);

// Whether anybody looks at the picture. Until somebody does again nothing is drawn, which is most of a frame's work.
void GsWatch(bool watched);
bool GsIsWatched();

// Picture data for the transfer that TRXDIR started: whole quadwords. What the transfer doesn't need is ignored.
void GsWriteImage(std::span<const std::byte> data);

// A vertex as the vector unit gives it, ready for drawing.
struct GsVertex {
    int32_t x, y;     // primitive coordinates in sixteenths, 0 to 65535; XYOFFSET not yet taken off
    uint32_t z;       // 24 bits
    uint32_t rgba;    // r in the low byte; 128 is neutral
    float s, t;       // perspective: the texel is s/q and t/q times the texture's size. With kPrimUV: texels
    float q = 1;      // 1 / distance from the eye, which chooses mip levels too. With kPrimUV: 1
    float fog = 255;  // 0 to 255: none
};

// Draws triangles (kPrimTriangle, kPrimTriangleStrip or kPrimTriangleFan) with the registers in force. `primitive`
// names the kind, and the attributes if PRMODECONT takes them from PRIM; it becomes the value of PRIM.
//
// `turn` isn't 0 for opaque pieces of closed surfaces: triangles whose corners run clockwise on the screen (1) or
// counterclockwise (-1) hide the others; in a strip, the first triangle's. Where nothing shines through, only they are
// drawn.
//
// The last triangles may wait for others, since many at a time are drawn faster. Whatever else is declared here
// finishes them first where it matters, and so does the end of a display list. Who uses gsMemory in other ways calls
// GsFinishDrawing() before.
void GsDraw(uint32_t primitive, std::span<const GsVertex> vertices, int turn = 0);
void GsFinishDrawing();

// A space between planes. The point that a pixel shows lies inside where
//     plane[i][0] * x + plane[i][1] * y + plane[i][2] * depth + plane[i][3] >= 0
// for every plane; x and y are primitive coordinates in pixels.
struct GsVolume {
    static constexpr int kPlanes = 5;
    float plane[kPlanes][4];
};
// A box on the screen, depth included.
struct GsBox {
    float from[3], to[3];
};

// Colours the pixels whose visible point, by the depth buffer, lies inside any of the volumes. Nothing is tested or
// blended. `around` and `box` hold all of them: the closer they do, the faster it goes.
void GsFillVolumes(uint32_t rgba, std::span<const GsVolume> volumes, const GsVolume& around, const GsBox& box);

// A rectangle of pixels out of memory, row after row in the format's own size (CT24 and Z24: 4 bytes, the top one 0).
void GsReadImage(int base, int bufferWidth, int format, int x, int y, int width, int height, std::span<std::byte> out);
