/*
 * Moves noise into graphics memory and back through the transfer registers and compares bytes, so
 * that a wrong address or a lost byte shows. Upload sets up and feeds a transfer, GsReadImage
 * takes a rectangle out again, and the copy test writes the registers for its move itself. Memory
 * and registers are shared by the tests, so each starts with GsReset.
 */
#include "platform/gs_memory.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "graphics/texture_layout.h"
#include "platform/gs.h"

// The write to TRXDIR starts the transfer with what the other three registers hold, so it comes
// after them and before the data.
static void Upload(const GsPicture& picture, int x, int y, int width, int height, std::span<const std::byte> data) {
    GsWriteRegister(kGsBITBLTBUF, sceGsBitbltbuf{.DBP = static_cast<uint64_t>(picture.base),
                                                 .DBW = static_cast<uint64_t>(picture.bufferWidth),
                                                 .DPSM = static_cast<uint64_t>(picture.format)});
    GsWriteRegister(kGsTRXPOS, sceGsTrxpos{.DSAX = static_cast<uint64_t>(x), .DSAY = static_cast<uint64_t>(y)});
    GsWriteRegister(kGsTRXREG, sceGsTrxreg{.RRW = static_cast<uint64_t>(width), .RRH = static_cast<uint64_t>(height)});
    GsWriteRegister(kGsTRXDIR, kHostToLocal);
    GsWriteImage(data);
}

// The size is also the seed, so equal sizes give equal bytes. Bits 16 to 23 are taken because the
// lowest bits of such a generator repeat quickly.
static std::vector<std::byte> Noise(size_t size) {
    std::vector<std::byte> bytes(size);
    uint32_t state = static_cast<uint32_t>(size);
    for (std::byte& byte : bytes) byte = static_cast<std::byte>((state = state * 1103515245 + 12345) >> 16);
    return bytes;
}

TEST(GsMemory, An8BitPictureUploadedAsA32BitOneIsTheSamePicture) {
    const struct {
        int width, height;
    } sizes[] = {{16, 16}, {32, 64}, {64, 64}, {128, 32}, {128, 128}, {256, 256}, {512, 448}, {640, 224}};
    for (const auto& [width, height] : sizes) {
        SCOPED_TRACE(testing::Message() << width << " x " << height);
        GsReset();
        const std::vector<std::byte> picture = Noise(static_cast<size_t>(width * height));
        // Up to a width of 64, bufferWidth / 2 comes to 0 for the 32-bit upload. Those pictures
        // fit into a single page, where the buffer width doesn't matter.
        const int base = 6720, bufferWidth = std::max(width / 64, 1);
        Upload({base, bufferWidth, kPSMT8}, 0, 0, width, height, picture);
        // All of memory is kept, so that a write outside the picture counts as a difference too.
        const std::vector<uint8_t> plain(gsMemory, gsMemory + kGsMemorySize);

        GsReset();
        std::vector<std::byte> words(picture.size());
        Conv8to32(width, height, picture, words);
        Upload({base, bufferWidth / 2, kPSMCT32}, 0, 0, width / 2, height / 2, words);
        EXPECT_EQ(std::memcmp(plain.data(), gsMemory, kGsMemorySize), 0);

        std::vector<std::byte> read(picture.size());
        GsReadImage(base, bufferWidth, kPSMT8, 0, 0, width, height, read);
        EXPECT_EQ(read, picture);
    }
}

TEST(GsMemory, ColourDepthAndTopBytePicturesShareWordsAndKeepEachOther) {
    GsReset();
    const int width = 37, height = 21, x = 27, y = 13;
    const size_t pixels = static_cast<size_t>(width * height);
    const std::vector<std::byte> depth = Noise(pixels * 3), top = Noise(pixels);
    // The top bytes go in first: the 24-bit upload into the same words has to leave them alone.
    // Its first 16 bytes are five pixels and one byte.
    Upload({4480, 10, kPSMT8H}, x, y, width, height, top);
    // The data arrives in pieces that cut pixels in two.
    Upload({4480, 10, kPSMZ24}, x, y, width, height, std::span(depth).first(16));
    GsWriteImage(std::span(depth).subspan(16, 1024));
    GsWriteImage(std::span(depth).subspan(1040));

    std::vector<uint32_t> words(pixels);
    GsReadImage(4480, 10, kPSMZ32, x, y, width, height, std::as_writable_bytes(std::span(words)));
    for (size_t i = 0; i < pixels; i++) {
        const uint32_t expected =
            std::to_integer<uint32_t>(depth[i * 3]) | std::to_integer<uint32_t>(depth[i * 3 + 1]) << 8 |
            std::to_integer<uint32_t>(depth[i * 3 + 2]) << 16 | std::to_integer<uint32_t>(top[i]) << 24;
        ASSERT_EQ(words[i], expected) << "pixel " << i;
    }
}

TEST(GsMemory, CopiesInsideMayOverlap) {
    GsReset();
    const int width = 100, height = 60;
    const std::vector<std::byte> picture = Noise(static_cast<size_t>(width * height * 4));
    Upload({0, 10, kPSMCT32}, 0, 0, width, height, picture);
    GsWriteRegister(kGsBITBLTBUF, sceGsBitbltbuf{.SBW = 10, .DBW = 10});
    // DIR 1 goes through the rows from the bottom up. The target lies five rows lower, so from the
    // top down row 0 would overwrite row 5 before that is read.
    GsWriteRegister(kGsTRXPOS, sceGsTrxpos{.DSAX = 3, .DSAY = 5, .DIR = 1});
    GsWriteRegister(kGsTRXREG, sceGsTrxreg{.RRW = width, .RRH = height});
    GsWriteRegister(kGsTRXDIR, kLocalToLocal);
    std::vector<std::byte> read(picture.size());
    GsReadImage(0, 10, kPSMCT32, 3, 5, width, height, read);
    EXPECT_EQ(read, picture);
}
