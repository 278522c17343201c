/*
 * Enlarges a picture of light and dark columns to several window sizes and checks single pixels of
 * the result.
 */
#include "platform/enlarger.h"

#include <gtest/gtest.h>

#include "platform/display.h"

TEST(Enlarger, PixelsStaySharpAndEquallyLarge) {
    std::vector<uint32_t> picture(kFieldWidth * kPictureHeight);
    // The width is even, so every line begins with a light pixel and the columns stand upright.
    for (size_t i = 0; i < picture.size(); i++) picture[i] = i % 2 ? 0xFF000000 : 0xFFC08040;
    std::vector<uint32_t> window;
    CEnlarger enlarger;
    const auto draw = [&](int width, int height) {
        window.assign(static_cast<size_t>(width) * height, 0);
        enlarger.Draw(picture, window.data(), width, height, width);
        return window.data();
    };
    constexpr uint32_t kLight = 0xFF4080C0, kMixed = 0xFF204060, kDark = 0xFF000000;  // red and blue exchanged

    const uint32_t* pixels = draw(2 * kFieldWidth, 2 * kPictureHeight);
    for (const int line : {0, 1, 2 * kPictureHeight - 1}) {
        const uint32_t* start = pixels + line * 2 * kFieldWidth;
        EXPECT_EQ(std::vector(start, start + 5), (std::vector<uint32_t>{kLight, kLight, kDark, kDark, kLight}));
    }
    // Three window pixels for two of the picture.
    pixels = draw(kFieldWidth * 3 / 2, kPictureHeight * 3 / 2);
    // The middle one of three window pixels lies half on a light and half on a dark one, so it
    // gets their mean: C0 becomes 60.
    EXPECT_EQ(std::vector(pixels, pixels + 4), (std::vector<uint32_t>{kLight, kMixed, kDark, kLight}));
    EXPECT_EQ(window.back(), kDark);

    // Whatever a window manager makes of the window.
    for (const int size : {1, 3, 447, 1001}) EXPECT_NE(draw(size, size)[size * size - 1], 0u);
}
