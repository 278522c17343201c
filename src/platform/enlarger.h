// Pictures in the size of the window.
//
// Every pixel of the picture becomes a sharp rectangle, all of one size; only window pixels that lie across an edge
// are mixed, by how much of them lies on either side. This costs less than having a graphics card do it, and far less
// where there is none.

#pragma once

#include <cstdint>
#include <span>
#include <vector>

class CEnlarger {
public:
    // A picture of 640 x 448 with r in the low byte to window pixels with b in the low byte. `pitch` counts pixels from
    // one line of the window to the next.
    void Draw(std::span<const uint32_t> picture, uint32_t* window, int width, int height, int pitch);

private:
    // For each window pixel along one side: the picture's pixel that it shows, and how much it has of the next one.
    struct Places {
        std::vector<int> from;
        std::vector<uint32_t> nextShare;  // 0 to 256, in both halves
    };
    static Places FindPlaces(int pictureSize, int windowSize);
    void WidenLine(const uint32_t* line, uint32_t* wide) const;

    int width = 0;
    int height = 0;
    Places columns;
    Places rows;
    std::vector<uint32_t> wideLines[2];  // lines of the picture in the window's width
    std::vector<uint32_t> mixedLine;
};
