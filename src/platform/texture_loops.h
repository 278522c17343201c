// Decoding of textures.

#pragma once

#include "platform/raster_pixels.h"

namespace {

// Works in steps of eight: a count of 20 writes 24 texels, so `row` needs that room.
void DecodeWords(const GsPicture& picture, int y, int count, const TexelBits& bits, uint32_t* row) {
    for (int x = 0; x < count; x += 8) {
        const uint32_t place = GsWordAddress(picture.base, picture.bufferWidth, x, y);
        Store(row + x, ToTexels(bits, LoadWords(&gsMemory[place])));
    }
}

// Puts the bytes of each texel beside those of the texel below it, channel by channel, and tells
// whether every alpha in `row` is 0x80. The alphas of `below` take no part.
bool PairRows(const uint32_t* row, const uint32_t* below, int count, uint64_t* texels) {
    const Words opaque = AllWords(static_cast<int>(0x80000000));
    const Words evenBytes = Load(kLanes.bytes), oddBytes = Load(kLanes.upperBytes);
    Words otherAlphas = AllWords(0);
    for (int x = 0; x < count; x += 8) {
        const Words upper = LoadWords(row + x), lower = LoadWords(below + x);
        // An alpha of 0x80 leaves a top byte of zero, while 0x7F leaves 0xFF. Colour bits gather
        // here too, until the last shift drops them.
        otherAlphas = otherAlphas | (upper ^ opaque);
        const Words redBlue = (upper & evenBytes) | ((lower & evenBytes) << 8);
        const Words greenAlpha = ((upper & oddBytes) >> 8) | (lower & oddBytes);
        Words first, second;
        MergeWords(redBlue, greenAlpha, first, second);
        Store(texels + x, first);
        Store(texels + x + 4, second);
    }
    return !AnyBit(otherAlphas >> 24);
}

}  // namespace
