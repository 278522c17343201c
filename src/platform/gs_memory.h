// Graphics memory: where the pixel of a picture lies.
//
// A base counts blocks of 256 bytes, a buffer's width counts 64 pixels. 32-bit formats: a page of 8 KB holds 64 x 32
// pixels in 8 x 4 blocks of 8 x 8 words. 8-bit format: a page holds 128 x 64 pixels in 8 x 4 blocks of 16 x 16 bytes.
// The blocks of a page stand in the order of kBlockOrder, in both formats. One function a format serves uploads,
// copies, drawing, sampling and reading back alike, so that they always agree.

#pragma once

#include <cstddef>
#include <cstdint>

inline constexpr uint32_t kGsMemorySize = 4 * 1024 * 1024;
inline constexpr uint32_t kGsBlockSize = 256;

alignas(64) extern uint8_t gsMemory[kGsMemorySize];

extern const uint8_t kBlockOrder[4][8];

// Byte offset of a 32-bit word (CT32, CT24, Z32, Z24; the byte of T8H is its top one).
uint32_t GsWordAddress(int base, int bufferWidth, int x, int y);
// Byte offset of an 8-bit pixel.
uint32_t GsByteAddress(int base, int bufferWidth, int x, int y);
