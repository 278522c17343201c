#include "graphics/texture_layout.h"

#include "platform/gs_memory.h"

// An 8-bit block (16 x 16 bytes) and a 32-bit one (8 x 8 words) are the same 256 bytes of graphics memory, and pages
// count their blocks in the same order. So each block stays where it is in the picture, and only its bytes move.
bool Conv8to32(int width, int height, ConstBytes source, Bytes destination) {
    const size_t size = static_cast<size_t>(width) * static_cast<size_t>(height);
    if (!CanConvert8to32(width, height) || source.size() < size || destination.size() < size) return false;

    const int row = width * 2;  // bytes of a 32-bit row
    int target[16][16];
    for (int y = 0; y < 16; y++) {
        for (int x = 0; x < 16; x++) {
            const int offset = static_cast<int>(GsByteAddress(0, 2, x, y));
            target[y][x] = offset / 32 * row + offset % 32;
        }
    }
    const std::byte* pixel = source.data();
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x += 16) {
            std::byte* block = destination.data() + y / 16 * 8 * row + x * 2;
            for (const int place : target[y % 16]) block[place] = *pixel++;
        }
    }
    return true;
}
