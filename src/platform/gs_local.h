// What the files of the Graphics Synthesizer share: gs.cpp takes register writes, gs_transfer.cpp moves pictures,
// gs_draw.cpp draws, with textures from gs_texture.cpp and the inner loops in raster.h.

#pragma once

#include <cstdint>

#include "platform/gs_memory.h"
#include "platform/gs_registers.h"
#include "platform/raster.h"

// The registers in force.
struct GsRegisters {
    uint32_t prim = 0;
    uint32_t prmode = 0;
    bool attributesFromPrim = true;  // PRMODECONT; else from PRMODE. The kind of primitive always comes from PRIM

    // What the next vertex takes with it.
    uint32_t rgba = 0;
    float s = 0, t = 0, q = 1;
    uint32_t uv = 0;

    sceGsTex0 tex0;
    sceGsTex1 tex1;
    sceGsTexa texa;
    uint64_t clamp = 0;
    uint32_t fogColour = 0;
    sceGsScissor scissor;
    sceGsXyoffset xyoffset;
    sceGsAlpha alpha;
    sceGsTest test;
    sceGsFrame frame;
    sceGsZbuf zbuf;

    sceGsBitbltbuf bitbltbuf;
    sceGsTrxpos trxpos;
    sceGsTrxreg trxreg;
};
extern GsRegisters gs;

// TRXDIR: starts an upload or copies inside the memory.
void GsStartTransfer(int direction);

// A register that drawing depends on was written.
void GsStateChanged();
// PRIM was written: the next vertex begins a new primitive.
void GsRestartPrimitive();
// A vertex register was written. `draws`: it may complete a primitive.
void GsAddVertex(uint64_t xyz, bool withFog, bool draws);

// How words, and colours of a table, become texels.
TexelBits GsTexelBits(const sceGsTex0& tex0, const sceGsTexa& texa);
// The picture that TEX0 names, with its mip levels.
const TextureLevel* GsTexture(const sceGsTex0& tex0, const sceGsTexa& texa, int levels);
// Decodes these rows of it, if they aren't yet. Returns whether all that is decoded is opaque. It stays as it is until
// GsTexture is called again, whatever is written.
bool GsDecodeTexture(int from, int to);
