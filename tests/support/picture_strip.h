// Pictures side by side, to look at how something moves.

#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "support/pictures.h"

class PictureStrip {
public:
    // Cuts so much out of the picture's middle, and puts it into rows of `perRow`.
    PictureStrip(int width, int height, int perRow) : width(width), height(height), perRow(perRow) { TakePictures(); }

    // The picture shown last.
    void Add() {
        EXPECT_TRUE(GsIsWatched());
        const auto shown = ShownPicture();
        const int left = (kFieldWidth - width) / 2, top = (kPictureHeight - height) / 2;
        const int column = count % perRow, row = count / perRow;
        count++;
        picture.resize(static_cast<size_t>((row + 1) * height * perRow * width));
        for (int y = 0; y < height; y++) {
            std::copy_n(&shown[static_cast<size_t>((top + y) * kFieldWidth + left)], width,
                        &picture[static_cast<size_t>(((row * height + y) * perRow + column) * width)]);
        }
    }
    void Save(const std::string& name) const { SavePicture(name, picture, width * perRow); }

private:
    int width, height, perRow;
    int count = 0;
    std::vector<uint32_t> picture;
};
