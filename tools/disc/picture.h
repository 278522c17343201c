// Pictures for the disc.

#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

struct DiscPicture {
    int width = 0;
    int height = 0;
    int bytesPerPixel = 4;               // 4: r, g, b, a; 3: r, g, b; 1: an index into `colours`
    std::vector<uint8_t> pixels = {};    // row by row from the top
    std::vector<uint32_t> colours = {};  // r in the low byte, up to 256; alpha 128 is opaque
};

// A PNG file with a palette gives 8 bits a pixel, one with transparency 32, any other 24. Throws SourceError.
DiscPicture ReadPng(const std::filesystem::path& file);

// Half as wide and high, with the same colours if it has a palette. Sizes must be even.
DiscPicture HalfSize(const DiscPicture& picture);
