/*
 * Holds graphics memory as one byte array and moves rows of pixels between it and arrays with one
 * word a pixel. Both directions cut a row at the block borders, look up an address once for each
 * piece and find the rest of the piece by the fixed layout inside a block. Writing also stamps the
 * page with the current gsWriteClock, by which the texture decoder notices that what it decoded
 * may be stale.
 */
#include "platform/gs_memory.h"

#include <algorithm>
#include <cstring>

#include "platform/gs_registers.h"

alignas(64) uint8_t gsMemory[kGsMemorySize];

// Stamps begin at 0 and the clock at 1, so a written page differs from an untouched one, and 0
// stays free to mark an unused texture slot.
uint64_t gsPageWritten[kGsPages];
uint64_t gsWriteClock = 1;

static uint32_t FormatMask(int format) {
    switch (format) {
        case kPSMCT24:
        case kPSMZ24: return 0x00FFFFFF;
        case kPSMT8H: return 0xFF000000;
        default: return 0xFFFFFFFF;
    }
}

// Calls `use` with each piece of a row that lies in one block: address, index of the first pixel, count. The address is
// that of the first word, or of the block when pixels are bytes.
template <typename Use>
static void ForEachPiece(const GsPicture& picture, int x, int y, int count, Use use) {
    const bool bytes = picture.format == kPSMT8;
    const int side = bytes ? 16 : 8;
    for (int done = 0; done < count;) {
        // Only the first piece can begin inside a block: for words, x = 5 and count = 20 give
        // pieces of 3, 8, 8 and 1.
        const int piece = std::min(side - ((x + done) & (side - 1)), count - done);
        use(bytes ? GsByteBlock(picture.base, picture.bufferWidth, x + done, y)
                  : GsWordAddress(picture.base, picture.bufferWidth, x + done, y),
            done, piece);
        done += piece;
    }
}

static void CopyWords(void* to, const void* from, int count) {
    if (count == 8) {
        std::memcpy(to, from, 32);  // a size that the compiler knows
    } else {
        std::memcpy(to, from, static_cast<size_t>(count) * 4);
    }
}

void GsReadPixels(const GsPicture& picture, int x, int y, std::span<uint32_t> pixels) {
    const int count = static_cast<int>(pixels.size());
    if (picture.format == kPSMT8) {
        ForEachPiece(picture, x, y, count, [&](uint32_t block, int first, int piece) {
            const uint8_t* const offsets = &kByteInBlock[y & 15][(x + first) & 15];
            for (int i = 0; i < piece; i++) pixels[first + i] = gsMemory[block + offsets[i]];
        });
        return;
    }
    ForEachPiece(picture, x, y, count,
                 [&](uint32_t address, int first, int piece) { CopyWords(&pixels[first], &gsMemory[address], piece); });
    if (picture.format == kPSMT8H) {
        for (uint32_t& pixel : pixels) pixel >>= 24;
    } else if (const uint32_t mask = FormatMask(picture.format); mask != 0xFFFFFFFF) {
        for (uint32_t& pixel : pixels) pixel &= mask;
    }
}

void GsWritePixels(const GsPicture& picture, int x, int y, std::span<const uint32_t> pixels) {
    const int count = static_cast<int>(pixels.size());
    const uint32_t mask = FormatMask(picture.format);
    const int shift = picture.format == kPSMT8H ? 24 : 0;
    ForEachPiece(picture, x, y, count, [&](uint32_t address, int first, int piece) {
        GsMarkWritten(address);
        if (picture.format == kPSMT8) {
            const uint8_t* const offsets = &kByteInBlock[y & 15][(x + first) & 15];
            for (int i = 0; i < piece; i++) gsMemory[address + offsets[i]] = static_cast<uint8_t>(pixels[first + i]);
            return;
        }
        if (mask == 0xFFFFFFFF) return CopyWords(&gsMemory[address], &pixels[first], piece);
        for (int i = 0; i < piece; i++) {
            uint32_t word;
            std::memcpy(&word, &gsMemory[address + static_cast<uint32_t>(i) * 4], 4);
            // Bits outside the mask come from the old word: a 24-bit write of 0x445566 over
            // 0x80112233 leaves 0x80445566.
            word = (word & ~mask) | (pixels[first + i] << shift & mask);
            std::memcpy(&gsMemory[address + static_cast<uint32_t>(i) * 4], &word, 4);
        }
    });
}

// Block numbers don't rise steadily along rows and columns, so the highest is sought among all. A
// 32-bit picture of 8 x 32 uses blocks 0, 2, 8 and 10 and counts as 11; an empty one counts as 1.
int GsBlocksOf(const GsPicture& picture, int width, int height) {
    const bool bytes = picture.format == kPSMT8;
    const int side = bytes ? 16 : 8;
    uint32_t last = 0;
    for (int y = 0; y < height; y += side) {
        for (int x = 0; x < width; x += side) {
            last = std::max(
                last, bytes ? GsByteBlock(0, picture.bufferWidth, x, y) : GsWordAddress(0, picture.bufferWidth, x, y));
        }
    }
    return static_cast<int>(last / kGsBlockSize) + 1;
}
