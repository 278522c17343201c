// For tests that look at what the game draws: frames on the virtual clock, read back from graphics memory.

#pragma once

#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "core/dataset.h"
#include "graphics/memory_layout.h"
#include "graphics/mglib.h"
#include "graphics/texture.h"
#include "platform/display.h"
#include "platform/gs.h"
#include "support/pictures.h"

class Drawing : public testing::Test {
protected:
    // 64 x 64 texels: red and green above blue and white.
    CTexture* quarters = nullptr;

    void SetUp() override {
        DevInit();
        MGInit();
        SetMenuDataBuffer();
        TexManager.Initialize();
        alignas(16) static std::array<uint32_t, 64 * 64> texels;
        for (size_t i = 0; i < texels.size(); i++) {
            const bool right = i % 64 >= 32, below = i / 64 >= 32;
            texels[i] = below ? (right ? 0x80FFFFFF : 0x80FF0000) : (right ? 0x8000FF00 : 0x800000FF);
        }
        TexManager.EnterFixTexture(
            "quarters", {.width = 64, .height = 64, .bytesPerPixel = 4, .level = {std::as_bytes(std::span(texels))}});
        quarters = TexManager.GetTexture("quarters", -1);
    }

    // One frame of the game; its buffer can be looked at until the next one.
    template <typename Draw>
    void Frame(Draw draw) {
        MGBeginFrame();
        GsRegisterWriter(GetVif1Packet()).Add(kGsCLAMP_1, kClampBoth);
        draw(GetVif1Packet());
        const int base = static_cast<int>(mgDBuff.draw[DBuffID].frame.FBP) * 32;
        MGEndFrame();
        if (GsIsWatched()) Read(base, kFieldWidth, kFieldHeight);
    }

    void Read(int base, int width, int height) {
        pictureWidth = width;
        picture.resize(static_cast<size_t>(width * height));
        GsReadImage(base, width / 64, kPSMCT32, 0, 0, width, height, std::as_writable_bytes(std::span(picture)));
    }

    // Red, green and blue as one number, 0xRRGGBB, so that failures can be read.
    uint32_t At(int x, int y) const {
        const uint32_t pixel = picture[static_cast<size_t>(y * pictureWidth + x)];
        return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
    }

    // For people: with the lines of a field doubled.
    void Save(const std::string& name) const {
        std::vector<uint32_t> lines;
        const auto width = static_cast<size_t>(pictureWidth);
        const int copies = picture.size() / width == kFieldHeight ? 2 : 1;
        for (size_t start = 0; start < picture.size(); start += width) {
            for (int i = 0; i < copies; i++) {
                lines.insert(lines.end(), picture.begin() + static_cast<ptrdiff_t>(start),
                             picture.begin() + static_cast<ptrdiff_t>(start + width));
            }
        }
        SavePicture(name, lines, pictureWidth);
    }

    std::vector<uint32_t> picture;
    int pictureWidth = 0;
};

// Each component within 2 of the expected one: blending and filtering round.
inline testing::AssertionResult IsColour(uint32_t actual, uint32_t expected) {
    for (int shift = 0; shift < 24; shift += 8) {
        const int difference = static_cast<int>(actual >> shift & 0xFF) - static_cast<int>(expected >> shift & 0xFF);
        if (difference < -2 || difference > 2) {
            char text[64];
            snprintf(text, sizeof text, "#%06X instead of #%06X", actual, expected);
            return testing::AssertionFailure() << text;
        }
    }
    return testing::AssertionSuccess();
}
