/*
 * Enlarges a picture in two steps: lines are widened to the window's width, then each window row
 * is copied or mixed from at most two widened lines. Draw keeps tables of places for both
 * directions and makes them anew only when the window's size changes. The work goes in groups of
 * kPixelsAtOnce, so tables and line buffers are rounded up to whole groups, and only the last copy
 * is cut to the true width.
 */
#include "platform/enlarger.h"

#include <algorithm>
#include <cstring>

#include "platform/display.h"
#include "platform/pixel_vectors.h"

static size_t RoundUp(int pixels) {
    return static_cast<size_t>((pixels + kPixelsAtOnce - 1) / kPixelsAtOnce * kPixelsAtOnce);
}

CEnlarger::Places CEnlarger::FindPlaces(int pictureSize, int windowSize) {
    // Entries beyond windowSize stay 0, so the surplus pixels of the last group just repeat the
    // picture's first one.
    Places places{std::vector<int>(RoundUp(windowSize)), std::vector<uint32_t>(RoundUp(windowSize))};
    // Window pixel i covers the picture from i to i + 1, times the sizes' ratio.
    for (int64_t i = 0; i < windowSize; i++) {
        const int64_t from = i * pictureSize / windowSize;
        const int64_t beyond = (i + 1) * pictureSize - (from + 1) * windowSize;
        const int64_t share = from + 1 < pictureSize ? std::clamp<int64_t>(beyond * 256 / pictureSize, 0, 256) : 0;
        places.from[i] = static_cast<int>(from);
        places.nextShare[i] = static_cast<uint32_t>(share) * 0x10001;
    }
    return places;
}

void CEnlarger::WidenLine(const uint32_t* line, uint32_t* wide) const {
    uint32_t turned[kFieldWidth + 1];  // red and blue exchanged; the last pixel has a next one too
    for (int x = 0; x < kFieldWidth; x++) {
        turned[x] = (line[x] & 0xFF00FF00) | (line[x] & 0xFF) << 16 | (line[x] >> 16 & 0xFF);
    }
    turned[kFieldWidth] = 0;
    const auto twoPairs = [&](const int* from) {
        uint32_t pairs[kPixelsAtOnce];
        std::memcpy(pairs, &turned[from[0]], 8);
        std::memcpy(pairs + 2, &turned[from[1]], 8);
        return LoadPixels(pairs);
    };
    for (size_t x = 0; x < columns.from.size(); x += kPixelsAtOnce) {
        const Pixels a = twoPairs(&columns.from[x]);
        const Pixels b = twoPairs(&columns.from[x + 2]);
        const Pixels own = __builtin_shufflevector(a, b, 0, 2, 4, 6);
        const Pixels next = __builtin_shufflevector(a, b, 1, 3, 5, 7);
        StorePixels(wide + x, Mix(own, next, LoadPixels(&columns.nextShare[x])));
    }
}

void CEnlarger::Draw(std::span<const uint32_t> picture, uint32_t* window, int newWidth, int newHeight, int pitch) {
    const size_t stride = RoundUp(newWidth);
    if (newWidth != width || newHeight != height) {
        width = newWidth;
        height = newHeight;
        columns = FindPlaces(kFieldWidth, width);
        rows = FindPlaces(kPictureHeight, height);
        for (std::vector<uint32_t>& line : wideLines) line.resize(stride);
        mixedLine.resize(stride);
    }

    int ready = -1;  // the last line of the picture that was widened; the one before is kept too
    for (int y = 0; y < height; y++) {
        const int from = rows.from[y];
        const uint32_t share = rows.nextShare[y];
        // Line n goes to buffer n & 1. Since from never decreases, ready is at most from + 1 here,
        // and the lines needed are still in the two buffers.
        while (ready < from + (share ? 1 : 0)) {
            ready++;
            WidenLine(&picture[ready * kFieldWidth], wideLines[ready & 1].data());
        }
        const uint32_t* line = wideLines[from & 1].data();
        if (share) {
            const uint32_t* const next = wideLines[1 - (from & 1)].data();
            for (size_t x = 0; x < stride; x += kPixelsAtOnce) {
                StorePixels(&mixedLine[x], Mix(LoadPixels(line + x), LoadPixels(next + x), Pixels{} + share));
            }
            line = mixedLine.data();
        }
        std::memcpy(window + static_cast<ptrdiff_t>(y) * pitch, line, static_cast<size_t>(width) * 4);
    }
}
