#include "disc/picture.h"

#include <png.h>

#include "disc/source.h"

// The game counts opaque as 128.
static uint8_t GameAlpha(uint8_t alpha) { return static_cast<uint8_t>((alpha * 128 + 127) / 255); }

DiscPicture ReadPng(const std::filesystem::path& file) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&png, file.c_str())) throw SourceError(file, png.message);

    DiscPicture picture{.width = static_cast<int>(png.width), .height = static_cast<int>(png.height)};
    const bool hasPalette = png.format & PNG_FORMAT_FLAG_COLORMAP;
    // Without an opacity of their own, pictures have that of the moment: half, on models.
    picture.bytesPerPixel = hasPalette ? 1 : 4;
    png.format = hasPalette ? PNG_FORMAT_RGBA_COLORMAP : PNG_FORMAT_RGBA;

    picture.pixels.resize(PNG_IMAGE_SIZE(png));
    std::vector<uint8_t> palette(hasPalette ? PNG_IMAGE_COLORMAP_SIZE(png) : 0);
    if (!png_image_finish_read(&png, nullptr, picture.pixels.data(), 0, palette.data())) {
        throw SourceError(file, png.message);
    }
    for (size_t i = 3; picture.bytesPerPixel == 4 && i < picture.pixels.size(); i += 4) {
        picture.pixels[i] = GameAlpha(picture.pixels[i]);
    }
    for (size_t i = 0; hasPalette && i < png.colormap_entries; i++) {
        const uint8_t* colour = &palette[i * 4];
        picture.colours.push_back(colour[0] | colour[1] << 8 | colour[2] << 16 |
                                  static_cast<uint32_t>(GameAlpha(colour[3])) << 24);
    }
    return picture;
}
