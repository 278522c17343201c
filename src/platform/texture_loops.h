// Decoding of textures that hold 32-bit words. Part of raster_loops.h.

#pragma once

#include "platform/raster_pixels.h"

namespace {

void DecodeWords(const GsPicture& picture, int y, int count, const TexelBits& bits, uint32_t* texels) {
    const Words keep = AllWords(static_cast<int>(bits.keep)), add = AllWords(static_cast<int>(bits.add));
    for (int x = 0; x < count; x += 8) {
        const Words word = LoadWords(&gsMemory[GsWordAddress(picture.base, picture.bufferWidth, x, y)]) & keep;
        const Words black = Greater(AllWords(1), word & Load(kLanes.depths));
        Store(texels + x, bits.blackIsClear ? WithoutBits(black, word | add) : word | add);
    }
}

}  // namespace
