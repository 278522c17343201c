// Graphics memory: where the pixel of a picture lies.
//
// A base counts blocks of 256 bytes, a buffer's width counts 64 pixels. 32-bit formats: a page of 8 KB holds 64 x 32
// pixels in 8 x 4 blocks of 8 x 8 words. 8-bit format: a page holds 128 x 64 pixels in 8 x 4 blocks of 16 x 16 bytes.
// The blocks of a page stand in the order of kBlockOrder, in both formats. One function a format serves uploads,
// copies, drawing, sampling and reading back alike, so that they always agree.
//
// Every address wraps inside the memory, whatever the numbers are: nothing here can be called wrongly.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

inline constexpr uint32_t kGsMemorySize = 4 * 1024 * 1024;
inline constexpr uint32_t kGsBlockSize = 256;
inline constexpr uint32_t kGsPageSize = 8192;
inline constexpr uint32_t kGsPages = kGsMemorySize / kGsPageSize;

alignas(64) extern uint8_t gsMemory[kGsMemorySize];

inline constexpr uint8_t kBlockOrder[4][8] = {
    {0, 1, 4, 5, 16, 17, 20, 21},
    {2, 3, 6, 7, 18, 19, 22, 23},
    {8, 9, 12, 13, 24, 25, 28, 29},
    {10, 11, 14, 15, 26, 27, 30, 31},
};

// Byte offset of a 32-bit word (CT32, CT24, Z32, Z24; the byte of T8H is its top one). Eight words from an x that is
// a multiple of eight lie side by side.
inline uint32_t GsWordAddress(int base, int bufferWidth, int x, int y) {
    const uint32_t column = static_cast<uint32_t>(x), row = static_cast<uint32_t>(y);
    const uint32_t pagesAcross = static_cast<uint32_t>(bufferWidth > 1 ? bufferWidth : 1);
    const uint32_t page = row / 32 * pagesAcross + column / 64;
    const uint32_t block = static_cast<uint32_t>(base) + page * 32 + kBlockOrder[row / 8 % 4][column / 8 % 8];
    return (block * kGsBlockSize + row % 8 * 32 + column % 8 * 4) % kGsMemorySize;
}

// Byte offset of the block that holds an 8-bit pixel, and of the pixel itself.
inline uint32_t GsByteBlock(int base, int bufferWidth, int x, int y) {
    const uint32_t column = static_cast<uint32_t>(x), row = static_cast<uint32_t>(y);
    const uint32_t pagesAcross = static_cast<uint32_t>(bufferWidth > 3 ? bufferWidth / 2 : 1);
    const uint32_t page = row / 64 * pagesAcross + column / 128;
    const uint32_t block = static_cast<uint32_t>(base) + page * 32 + kBlockOrder[row / 16 % 4][column / 16 % 8];
    return block * kGsBlockSize % kGsMemorySize;
}
// The 16 x 16 bytes of a block lie in groups of four rows. A word holds pixels that are eight apart and two rows apart;
// the two halves of a group's rows change places from group to group.
inline constexpr auto kByteInBlock = [] {
    std::array<std::array<uint8_t, 16>, 16> offsets{};
    for (int y = 0; y < 16; y++) {
        for (int x = 0; x < 16; x++) {
            const int lowerPair = y / 2 % 2, oddGroup = y / 4 % 2;
            const int word = x % 4 + 4 * ((x / 4 % 2) ^ lowerPair ^ oddGroup);
            offsets[y][x] = static_cast<uint8_t>(y / 4 * 64 + y % 2 * 32 + word * 4 + x / 8 * 2 + lowerPair);
        }
    }
    return offsets;
}();

inline uint32_t GsByteAddress(int base, int bufferWidth, int x, int y) {
    return GsByteBlock(base, bufferWidth, x, y) +
           kByteInBlock[static_cast<size_t>(y & 15)][static_cast<size_t>(x & 15)];
}

// A picture in memory.
struct GsPicture {
    int base = 0;
    int bufferWidth = 0;
    int format = 0;  // GsFormat
};

// Pixels of one row, one word each: 32-bit formats whole, 24-bit ones without the top byte, 8-bit ones in the low byte.
// Writing leaves alone what isn't the format's own: the top byte of 24-bit pixels, the three others of T8H.
void GsReadPixels(const GsPicture& picture, int x, int y, std::span<uint32_t> pixels);
void GsWritePixels(const GsPicture& picture, int x, int y, std::span<const uint32_t> pixels);

// How many blocks a picture of this size reaches from its base on; small and narrow ones leave out some on the way.
// The mip levels of a texture lie one behind the other by this count.
int GsBlocksOf(const GsPicture& picture, int width, int height);

// When a page was last written, in steps of a clock that ticks when somebody asks. Decoded textures live by it.
extern uint64_t gsPageWritten[kGsPages];
extern uint64_t gsWriteClock;
inline void GsMarkWritten(uint32_t address) { gsPageWritten[address / kGsPageSize % kGsPages] = gsWriteClock; }
