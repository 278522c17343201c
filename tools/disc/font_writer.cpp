/*
 * Reads a font's settings and draws a range of character codes into one RGB picture, row by row.
 * FontFace places each letter within its cell; the callback here moves the cell's pixels to their
 * place in the grid.
 */
#include "disc/font_writer.h"

#include <algorithm>

#include "disc/font_face.h"
#include "disc/settings.h"
#include "disc/source.h"

DiscPicture DrawFont(const std::filesystem::path& source) {
    std::string name;
    int size = 0, cellWidth = 0, cellHeight = 0, baseline = 0, firstLetter = 0, lastLetter = 0, columns = 0;
    ReadSettings(source, {.names = {{"font", &name}},
                          .numbers = {{"size", {&size}},
                                      {"cell", {&cellWidth, &cellHeight}},
                                      {"baseline", {&baseline}},
                                      {"letters", {&firstLetter, &lastLetter}},
                                      {"columns", {&columns}}}});
    if (lastLetter < firstLetter) throw SourceError(source, "ends its letters before they begin");

    const FontFace font(source, name, size);
    // Rounds up to whole rows: letters 33 to 126 in 16 columns give 93 / 16 + 1 = 6.
    const int rows = (lastLetter - firstLetter) / columns + 1;
    DiscPicture picture{.width = columns * cellWidth, .height = rows * cellHeight, .bytesPerPixel = 3};
    picture.pixels.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height) * 3);
    for (int letter = firstLetter; letter <= lastLetter; letter++) {
        // With the same settings and cells of 8 x 16, letter 65 is number 32, so its cell begins
        // at 0, 32.
        const int left = (letter - firstLetter) % columns * cellWidth;
        const int top = (letter - firstLetter) / columns * cellHeight;
        font.Draw(static_cast<char32_t>(letter), cellWidth, cellHeight, baseline, [&](int x, int y, uint8_t coverage) {
            const int pixel = (top + y) * picture.width + left + x;
            // The same coverage in all three channels makes a grey.
            std::fill_n(&picture.pixels[static_cast<size_t>(pixel) * 3], 3, coverage);
        });
    }
    return picture;
}
