/*
 * Reads PNG files into the layout of the disc and makes copies of half the size. Opacity is
 * brought to 0 to 128 on reading, and the averaging in HalfSize and the comparison in
 * NearestColour count on that scale. HalfSize takes blocks of four pixels through PixelAt, which
 * hides whether there is a palette. With one, it looks for the nearest existing entry instead of
 * adding colours, so that all sizes can share the same palette.
 */
#include "disc/picture.h"

#include <png.h>

#include <array>
#include <climits>

#include "disc/source.h"

// The game counts opaque as 128.
static uint8_t GameAlpha(uint8_t alpha) { return static_cast<uint8_t>((alpha * 128 + 127) / 255); }

DiscPicture ReadPng(const std::filesystem::path& file) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&png, file.c_str())) throw SourceError(file, png.message);

    DiscPicture picture{.width = static_cast<int>(png.width), .height = static_cast<int>(png.height)};
    // Must be asked before png.format is overwritten with the layout that is wanted.
    const bool hasPalette = png.format & PNG_FORMAT_FLAG_COLORMAP;
    // Without an opacity of their own, pictures have that of the moment: half, on models.
    picture.bytesPerPixel = hasPalette ? 1 : 4;
    png.format = hasPalette ? PNG_FORMAT_RGBA_COLORMAP : PNG_FORMAT_RGBA;

    // The size macros go by png.format, so both buffers can be measured only now.
    picture.pixels.resize(PNG_IMAGE_SIZE(png));
    std::vector<uint8_t> palette(hasPalette ? PNG_IMAGE_COLORMAP_SIZE(png) : 0);
    // A row stride of 0 means rows without gaps. No background is given, since the opacity is
    // kept.
    if (!png_image_finish_read(&png, nullptr, picture.pixels.data(), 0, palette.data())) {
        throw SourceError(file, png.message);
    }
    for (size_t i = 3; picture.bytesPerPixel == 4 && i < picture.pixels.size(); i += 4) {
        // 255 becomes (32640 + 127) / 255 = 128, and 1 stays 1, so what is barely visible doesn't
        // vanish.
        picture.pixels[i] = GameAlpha(picture.pixels[i]);
    }
    for (size_t i = 0; hasPalette && i < png.colormap_entries; i++) {
        const uint8_t* colour = &palette[i * 4];
        picture.colours.push_back(colour[0] | colour[1] << 8 | colour[2] << 16 |
                                  static_cast<uint32_t>(GameAlpha(colour[3])) << 24);
    }
    return picture;
}

// r, g, b, alpha.
using Channels = std::array<int, 4>;

static Channels PixelAt(const DiscPicture& picture, size_t index) {
    const size_t size = static_cast<size_t>(picture.bytesPerPixel);
    if (size == 1) {
        const uint32_t colour = picture.colours[picture.pixels[index]];
        return {static_cast<int>(colour & 255), static_cast<int>(colour >> 8 & 255),
                static_cast<int>(colour >> 16 & 255), static_cast<int>(colour >> 24)};
    }
    // Pixels of three bytes leave the last channel at 128, which is opaque.
    Channels channels{0, 0, 0, 128};
    for (size_t i = 0; i < size; i++) channels[i] = picture.pixels[index * size + i];
    return channels;
}

// By how it looks: the less opaque, the less its colour matters.
static uint8_t NearestColour(const DiscPicture& picture, const Channels& wanted) {
    int best = INT_MAX;
    size_t nearest = 0;
    for (size_t i = 0; i < picture.colours.size(); i++) {
        const int alpha = static_cast<int>(picture.colours[i] >> 24);
        // Opacity weighs four times as much as a colour channel. For a wanted opacity of 0, any
        // fully transparent entry has distance 0, whatever its colour.
        int distance = (alpha - wanted[3]) * (alpha - wanted[3]) * 4;
        for (size_t channel = 0; channel < 3; channel++) {
            const int value = static_cast<int>(picture.colours[i] >> (8 * channel) & 255);
            // Colours are compared after scaling by opacity: 200 counts as 200 at 128, but as 100
            // at 64.
            const int difference = (value * alpha - wanted[channel] * wanted[3]) / 128;
            distance += difference * difference;
        }
        // Of equally near entries the first one stays.
        if (distance >= best) continue;
        best = distance;
        nearest = i;
    }
    return static_cast<uint8_t>(nearest);
}

DiscPicture HalfSize(const DiscPicture& picture) {
    DiscPicture half{.width = picture.width / 2,
                     .height = picture.height / 2,
                     .bytesPerPixel = picture.bytesPerPixel,
                     .colours = picture.colours};
    const size_t width = static_cast<size_t>(picture.width);
    for (size_t y = 0; y + 1 < static_cast<size_t>(picture.height); y += 2) {
        for (size_t x = 0; x + 1 < width; x += 2) {
            // Transparent pixels don't lend their colour.
            Channels sum{};
            int weight = 0;
            for (const size_t index :
                 {y * width + x, y * width + x + 1, (y + 1) * width + x, (y + 1) * width + x + 1}) {
                const Channels pixel = PixelAt(picture, index);
                for (size_t i = 0; i < 3; i++) sum[i] += pixel[i] * pixel[3];
                weight += pixel[3];
            }
            // Two opaque pixels of 200 beside two transparent ones give (51200 + 128) / 256 = 200,
            // not 100, and an opacity of 258 / 4 = 64. If all four are transparent, the sums are 0
            // already and nothing may be divided.
            for (size_t i = 0; i < 3 && weight > 0; i++) sum[i] = (sum[i] + weight / 2) / weight;
            sum[3] = (weight + 2) / 4;
            if (half.bytesPerPixel == 1) {
                half.pixels.push_back(NearestColour(picture, sum));
            } else {
                for (int i = 0; i < half.bytesPerPixel; i++)
                    half.pixels.push_back(static_cast<uint8_t>(sum[static_cast<size_t>(i)]));
            }
        }
    }
    return half;
}
