/*
 * Packs the pixels into three bytes each and has libpng write them as an RGB file.
 */
#include "platform/picture_file.h"

#include <png.h>

#include <vector>

bool WritePng(const std::string& path, std::span<const uint32_t> pixels, int width, int height) {
    std::vector<uint8_t> colours;
    colours.reserve(pixels.size() * 3);
    for (const uint32_t pixel : pixels) {
        // Lowest byte first: 0x80402010 becomes 0x10, 0x20, 0x40.
        for (int shift = 0; shift < 24; shift += 8) colours.push_back(static_cast<uint8_t>(pixel >> shift));
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;  // who takes pictures of a whole run waits for each of them
    // A row stride of 0 means rows without gaps, so `pixels` must hold width * height words.
    return png_image_write_to_file(&image, path.c_str(), 0, colours.data(), 0, nullptr) != 0;
}
