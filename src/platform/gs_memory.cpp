#include "platform/gs_memory.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "platform/gs_registers.h"

alignas(64) uint8_t gsMemory[kGsMemorySize];

uint32_t gsPageWritten[kGsPages];
uint32_t gsWriteClock = 1;

static constexpr uint32_t kMask = kGsMemorySize - 1;

uint32_t GsWordAddress(int base, int bufferWidth, int x, int y) {
    const uint32_t column = static_cast<uint32_t>(x), row = static_cast<uint32_t>(y);
    const uint32_t pagesAcross = static_cast<uint32_t>(std::max(bufferWidth, 1));
    const uint32_t page = row / 32 * pagesAcross + column / 64;
    const uint32_t block = static_cast<uint32_t>(base) + page * 32 + kBlockOrder[row / 8 % 4][column / 8 % 8];
    return (block * kGsBlockSize + row % 8 * 32 + column % 8 * 4) & kMask;
}

// The 16 x 16 bytes of a block, in groups of four rows. A word holds pixels that lie eight apart and two rows apart;
// the two halves of a group's rows change places from group to group.
static constexpr auto kByteInBlock = [] {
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

uint32_t GsByteAddress(int base, int bufferWidth, int x, int y) {
    const uint32_t column = static_cast<uint32_t>(x), row = static_cast<uint32_t>(y);
    const uint32_t pagesAcross = static_cast<uint32_t>(std::max(bufferWidth / 2, 1));
    const uint32_t page = row / 64 * pagesAcross + column / 128;
    const uint32_t block = static_cast<uint32_t>(base) + page * 32 + kBlockOrder[row / 16 % 4][column / 16 % 8];
    return (block * kGsBlockSize + kByteInBlock[row % 16][column % 16]) & kMask;
}

static uint32_t FormatMask(int format) {
    switch (format) {
        case kPSMCT24:
        case kPSMZ24: return 0x00FFFFFF;
        case kPSMT8H: return 0xFF000000;
        default: return 0xFFFFFFFF;
    }
}

// Calls `use` with each run of words that lie side by side: address, index of the first pixel, count.
template <typename Use>
static void ForEachRun(const GsPicture& picture, int x, int y, int count, Use use) {
    const uint32_t row = GsWordAddress(picture.base, picture.bufferWidth, 0, y);
    for (int done = 0; done < count;) {
        const uint32_t column = static_cast<uint32_t>(x + done);
        const uint32_t part =
            column / 64 * kGsPageSize + kBlockOrder[0][column / 8 % 8] * kGsBlockSize + column % 8 * 4;
        const int run = std::min(8 - static_cast<int>(column % 8), count - done);
        use((row + part) & kMask, done, run);
        done += run;
    }
}

void GsReadPixels(const GsPicture& picture, int x, int y, std::span<uint32_t> pixels) {
    const int count = static_cast<int>(pixels.size());
    if (picture.format == kPSMT8) {
        const auto& offsets = kByteInBlock[y & 15];
        for (int i = 0; i < count;) {  // a block at a time
            const int column = (x + i) & 15, end = std::min(count, i + 16 - column);
            const uint8_t* const block =
                &gsMemory[GsByteAddress(picture.base, picture.bufferWidth, x + i, y) & ~(kGsBlockSize - 1)];
            for (int next = column; i < end; i++) pixels[i] = block[offsets[next++]];
        }
        return;
    }
    ForEachRun(picture, x, y, count, [&](uint32_t address, int first, int run) {
        constexpr size_t kWholeRun = 32;
        if (run == 8) {
            std::memcpy(&pixels[first], &gsMemory[address], kWholeRun);
        } else {
            std::memcpy(&pixels[first], &gsMemory[address], static_cast<size_t>(run) * 4);
        }
    });
    if (picture.format == kPSMT8H) {
        for (uint32_t& pixel : pixels) pixel >>= 24;
    } else if (const uint32_t mask = FormatMask(picture.format); mask != 0xFFFFFFFF) {
        for (uint32_t& pixel : pixels) pixel &= mask;
    }
}

void GsWritePixels(const GsPicture& picture, int x, int y, std::span<const uint32_t> pixels) {
    const int count = static_cast<int>(pixels.size());
    if (picture.format == kPSMT8) {
        for (int i = 0; i < count; i++) {
            const uint32_t address = GsByteAddress(picture.base, picture.bufferWidth, x + i, y);
            gsMemory[address] = static_cast<uint8_t>(pixels[i]);
            GsMarkWritten(address);
        }
        return;
    }
    const uint32_t mask = FormatMask(picture.format);
    const int shift = picture.format == kPSMT8H ? 24 : 0;
    ForEachRun(picture, x, y, count, [&](uint32_t address, int first, int run) {
        GsMarkWritten(address);
        if (mask == 0xFFFFFFFF) {
            std::memcpy(&gsMemory[address], &pixels[first], static_cast<size_t>(run) * 4);
            return;
        }
        for (int i = 0; i < run; i++) {
            uint32_t word;
            std::memcpy(&word, &gsMemory[address + static_cast<uint32_t>(i) * 4], 4);
            word = (word & ~mask) | (pixels[first + i] << shift & mask);
            std::memcpy(&gsMemory[address + static_cast<uint32_t>(i) * 4], &word, 4);
        }
    });
}

int GsBlocksOf(const GsPicture& picture, int width, int height) {
    const bool bytes = picture.format == kPSMT8;
    const int side = bytes ? 16 : 8;
    uint32_t last = 0;
    for (int y = 0; y < height; y += side) {
        for (int x = 0; x < width; x += side) {
            last = std::max(last, bytes ? GsByteAddress(0, picture.bufferWidth, x, y)
                                        : GsWordAddress(0, picture.bufferWidth, x, y));
        }
    }
    return static_cast<int>(last / kGsBlockSize) + 1;
}
