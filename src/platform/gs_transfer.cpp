// Pictures into, out of and inside graphics memory.

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/gs.h"
#include "platform/gs_local.h"

// RRW has 12 bits, so a transfer's row is at most 4095 pixels and fits a buffer of this size;
// GsReadImage clamps its width to it.
static constexpr int kLongestRow = 4096;
static constexpr int kBlockSide = 8;       // of 32-bit pixels
static constexpr int kByteBlockSide = 16;  // of 8-bit ones

// The upload that TRXDIR started. Its data may come in pieces that end anywhere, also inside a 24-bit pixel.
static struct Upload {
    GsPicture picture;
    int left = 0, top = 0, width = 0, height = 0;
    int column = 0, row = 0;  // next pixel; finished when row reaches height
    uint8_t begun[4] = {};    // bytes of a pixel that isn't complete
    int begunSize = 0;
} upload;

static GsPicture Picture(uint64_t base, uint64_t bufferWidth, uint64_t format) {
    return {static_cast<int>(base), static_cast<int>(bufferWidth), static_cast<int>(format)};
}

// Bytes a pixel takes in uploaded data, not in memory: 24-bit pixels come packed in three bytes
// but lie in words of four.
static int PixelSize(int format) {
    switch (format) {
        case kPSMT8:
        case kPSMT8H: return 1;
        case kPSMCT24:
        case kPSMZ24: return 3;
        default: return 4;
    }
}

// The pixels must not reach past the end of the current row, since only one row is written and the
// column then restarts at 0.
static void WriteUpload(std::span<const uint32_t> pixels) {
    GsWritePixels(upload.picture, upload.left + upload.column, upload.top + upload.row, pixels);
    upload.column += static_cast<int>(pixels.size());
    if (upload.column < upload.width) return;
    upload.column = 0;
    upload.row++;
}

// A block of 8-bit pixels: each word takes two from a row and two from the second row below (kByteInBlock).
static void WriteByteBlock(uint8_t* to, const uint8_t* from, int pitch) {
    // Visits rows 0, 1, 4, 5, 8, 9, 12 and 13, the upper two of each group of four; `below`
    // supplies the lower two.
    for (int y = 0; y < kByteBlockSide; y += y % 2 ? 3 : 1) {
        const uint8_t *const row = from + y * pitch, *const below = row + 2 * pitch;
        const int first = y / 4 % 2 * 4;  // the halves change places from group to group
        uint32_t words[8];
        for (int i = 0; i < 4; i++) {
            // In the first group, word 0 takes x = 0 and 8 of row 0 as bytes 0 and 2, and x = 4
            // and 12 of row 2 as bytes 1 and 3. Word 4 has the halves the other way round.
            const auto word = [&](int here, int there) {
                return row[here + i] | below[there + i] << 8 | row[here + 8 + i] << 16 |
                       static_cast<uint32_t>(below[there + 8 + i]) << 24;
            };
            words[first + i] = word(0, 4);
            words[(first ^ 4) + i] = word(4, 0);
        }
        std::memcpy(to + y / 4 * 64 + y % 2 * 32, words, sizeof words);
    }
}

// Nearly all uploads are whole blocks and come in one piece. False: this one isn't.
static bool WriteBlocks(std::span<const std::byte> data) {
    const GsPicture& picture = upload.picture;
    const bool bytes = picture.format == kPSMT8;
    const int side = bytes ? kByteBlockSide : kBlockSide, pixelSize = bytes ? 1 : 4;
    const int pitch = upload.width * pixelSize;
    // Sides are powers of two, so the OR of several numbers divides by one only if each number
    // does: 16 | 8 is 24, which fails for 16. An upload that has already begun, even by a single
    // byte, must go on pixel by pixel.
    const bool isWhole = (upload.left | upload.top | upload.width | upload.height) % side == 0 &&
                         (upload.column | upload.row | upload.begunSize) == 0 &&
                         (bytes || picture.format == kPSMCT32) &&
                         data.size() >= static_cast<size_t>(pitch * upload.height);
    if (!isWhole) return false;
    const auto* const pixels = reinterpret_cast<const uint8_t*>(data.data());
    for (int y = 0; y < upload.height; y += side) {
        for (int x = 0; x < upload.width; x += side) {
            const uint8_t* const from = pixels + y * pitch + x * pixelSize;
            const uint32_t block = (bytes ? GsByteBlock : GsWordAddress)(picture.base, picture.bufferWidth,
                                                                         upload.left + x, upload.top + y);
            GsMarkWritten(block);
            if (bytes) {
                WriteByteBlock(&gsMemory[block], from, pitch);
            } else {
                for (int row = 0; row < side; row++) std::memcpy(&gsMemory[block + row * 32], from + row * pitch, 32);
            }
        }
    }
    // Marks the upload as finished, so that further data is dropped.
    upload.row = upload.height;
    return true;
}

void GsWriteImage(std::span<const std::byte> data) {
    GsFinishDrawing();
    if (WriteBlocks(data)) return;
    const int pixelSize = PixelSize(upload.picture.format);
    uint32_t pixels[kLongestRow];
    while (upload.row < upload.height && !data.empty()) {
        // A pixel cut off by the end of the data is gathered byte by byte across calls. Seven
        // bytes of 24-bit data give two pixels and leave one byte in `begun`; the next call adds
        // two more and writes the third pixel.
        if (upload.begunSize > 0 || data.size() < static_cast<size_t>(pixelSize)) {
            upload.begun[upload.begunSize++] = static_cast<uint8_t>(data.front());
            data = data.subspan(1);
            if (upload.begunSize < pixelSize) continue;
            // Three bytes or one don't fill the word, so the rest of it has to be cleared first.
            pixels[0] = 0;
            std::memcpy(pixels, upload.begun, static_cast<size_t>(pixelSize));
            upload.begunSize = 0;
            WriteUpload({pixels, 1});
            continue;
        }
        // Stops at the row's end, as WriteUpload needs. It is at least 1 here, because a whole
        // pixel is at hand and the column is below the width; otherwise the loop wouldn't advance.
        const int count = std::min(static_cast<int>(data.size()) / pixelSize, upload.width - upload.column);
        const size_t size = static_cast<size_t>(count) * static_cast<size_t>(pixelSize);
        const auto* bytes = reinterpret_cast<const uint8_t*>(data.data());
        if (pixelSize == 4) {
            std::memcpy(pixels, data.data(), size);
        } else if (pixelSize == 1) {
            std::copy_n(bytes, count, pixels);
        } else {
            for (int i = 0; i < count; i++, bytes += 3) pixels[i] = bytes[0] | bytes[1] << 8 | bytes[2] << 16;
        }
        WriteUpload({pixels, static_cast<size_t>(count)});
        data = data.subspan(size);
    }
}

// The same from one picture to another. False: these aren't whole blocks, or the two may overlap.
static bool CopyBlocks(const GsPicture& from, const GsPicture& to, int width, int height) {
    const int fromX = gs.trxpos.SSAX, fromY = gs.trxpos.SSAY, toX = gs.trxpos.DSAX, toY = gs.trxpos.DSAY;
    // Blocks from the base to the end of the last row of pages touched: bottom = 448 with a buffer
    // width of 10 gives 14 * 32 * 10 = 4480.
    const auto size = [](const GsPicture& picture, int bottom) {
        return (bottom + 31) / 32 * 32 * picture.bufferWidth;
    };
    const bool isWhole = (fromX | fromY | toX | toY | width | height) % kBlockSide == 0 && from.format == kPSMCT32 &&
                         to.format == kPSMCT32 &&
                         std::abs(from.base - to.base) >= std::max(size(from, fromY + height), size(to, toY + height));
    for (int y = 0; isWhole && y < height; y += kBlockSide) {
        for (int x = 0; x < width; x += kBlockSide) {
            const uint32_t block = GsWordAddress(to.base, to.bufferWidth, toX + x, toY + y);
            GsMarkWritten(block);
            // Both addresses are corners of blocks, and the inside of a block is laid out alike
            // everywhere, so its 256 bytes move as they are.
            std::memcpy(&gsMemory[block], &gsMemory[GsWordAddress(from.base, from.bufferWidth, fromX + x, fromY + y)],
                        kGsBlockSize);
        }
    }
    return isWhole;
}

// Right also where the two rectangles overlap, as long as DIR says from which end to start.
static void CopyInside() {
    const GsPicture from = Picture(gs.bitbltbuf.SBP, gs.bitbltbuf.SBW, gs.bitbltbuf.SPSM);
    const GsPicture to = Picture(gs.bitbltbuf.DBP, gs.bitbltbuf.DBW, gs.bitbltbuf.DPSM);
    const int width = gs.trxreg.RRW, height = gs.trxreg.RRH;
    if (CopyBlocks(from, to, width, height)) return;
    // Going upwards keeps a copy to lower rows from overwriting source rows that are still to be
    // read. The other bit of DIR isn't needed: a row is read whole before it is written, so shifts
    // to the left or right can't spoil it.
    const bool upwards = gs.trxpos.DIR & 1;
    uint32_t pixels[kLongestRow];
    for (int i = 0; i < height; i++) {
        const int row = upwards ? height - 1 - i : i;
        GsReadPixels(from, gs.trxpos.SSAX, gs.trxpos.SSAY + row, {pixels, static_cast<size_t>(width)});
        GsWritePixels(to, gs.trxpos.DSAX, gs.trxpos.DSAY + row, {pixels, static_cast<size_t>(width)});
    }
}

void GsStartTransfer(int direction) {
    GsFinishDrawing();
    // Whatever the direction, an unfinished upload is given up here, with any partial pixel; its
    // height of 0 makes GsWriteImage ignore data until the next upload starts.
    upload = {};
    if (direction == kLocalToLocal) CopyInside();
    if (direction != kHostToLocal) return;
    upload.picture = Picture(gs.bitbltbuf.DBP, gs.bitbltbuf.DBW, gs.bitbltbuf.DPSM);
    upload.left = gs.trxpos.DSAX;
    upload.top = gs.trxpos.DSAY;
    upload.width = gs.trxreg.RRW;
    // Without columns no pixel could ever be taken from the data and GsWriteImage would loop for
    // ever, so a width of 0 counts as finished at once.
    upload.height = upload.width > 0 ? static_cast<int>(gs.trxreg.RRH) : 0;
}

void GsReadImage(int base, int bufferWidth, int format, int x, int y, int width, int height, std::span<std::byte> out) {
    GsFinishDrawing();
    const GsPicture picture = {base, bufferWidth, format};
    // Unlike in uploads, 24-bit pixels leave as four bytes, the top one 0.
    const size_t pixelSize = PixelSize(format) == 1 ? 1 : 4;
    uint32_t pixels[kLongestRow];
    width = std::clamp(width, 0, kLongestRow);
    for (int row = 0; row < height; row++) {
        // Rows are packed without gaps, and the last may be cut short where `out` ends: 10 bytes
        // hold two 32-bit pixels, and the two bytes left over stay untouched.
        const size_t count = std::min(static_cast<size_t>(width), out.size() / pixelSize);
        if (count == 0) return;
        GsReadPixels(picture, x, y + row, {pixels, count});
        if (pixelSize == 4) std::memcpy(out.data(), pixels, count * 4);
        for (size_t i = 0; pixelSize == 1 && i < count; i++) out[i] = static_cast<std::byte>(pixels[i]);
        out = out.subspan(count * pixelSize);
    }
}
