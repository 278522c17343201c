/*
 * Recolours pictures in place. Tint and Dye fetch a list of colours, change it and put it back, so
 * that a palette and plain pixels go the same way; with a palette, the pixels keep their indices.
 * DyeStripes can't do that, since one entry may be needed both dyed and undyed. It therefore
 * shrinks the palette first and appends a dyed twin of each colour. Dyeing measures each colour
 * against the mean lightness of the picture, which has to be taken before anything changes.
 */
#include "disc/picture_changes.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using Colour = uint32_t;  // r in the low byte, then g, b and the opacity

float Channel(Colour colour, int channel) { return static_cast<float>(colour >> (8 * channel) & 255); }

// Only the top byte of `opacity` is used, so callers pass the whole old colour. Without the clamp,
// a channel above 255 would spill into the next one.
Colour MakeColour(const Vector& rgb, Colour opacity) {
    Colour colour = opacity & 0xFF000000;
    for (int i = 0; i < 3; i++) colour |= static_cast<Colour>(std::lround(std::clamp(rgb[i], 0.0f, 255.0f))) << (8 * i);
    return colour;
}

// The weights add up to 1, so a grey of 100 has lightness 100.
float Lightness(Colour colour) {
    return 0.3f * Channel(colour, 0) + 0.59f * Channel(colour, 1) + 0.11f * Channel(colour, 2);
}

// All pixels of a picture without a palette, or the palette.
std::vector<Colour> Colours(const DiscPicture& picture) {
    if (picture.bytesPerPixel == 1) return picture.colours;
    std::vector<Colour> colours;
    for (size_t i = 0; i + 3 < picture.pixels.size(); i += 4) {
        const uint8_t* const p = &picture.pixels[i];
        colours.push_back(p[0] | static_cast<Colour>(p[1]) << 8 | static_cast<Colour>(p[2]) << 16 |
                          static_cast<Colour>(p[3]) << 24);
    }
    return colours;
}

void SetColours(DiscPicture& picture, const std::vector<Colour>& colours) {
    if (picture.bytesPerPixel == 1) {
        picture.colours = colours;
        return;
    }
    // Four bytes share one colour: byte 6 is channel 2, blue, of colour 1.
    for (size_t i = 0; i < picture.pixels.size(); i++)
        picture.pixels[i] = static_cast<uint8_t>(colours[i / 4] >> (8 * (i % 4)));
}

// How light the picture is on the whole. What can't be seen doesn't count.
float MeanLightness(const DiscPicture& picture) {
    const std::vector<Colour> colours = Colours(picture);
    float sum = 0, weight = 0;
    const auto add = [&](Colour colour) {
        sum += Lightness(colour) * Channel(colour, 3);
        weight += Channel(colour, 3);
    };
    if (picture.bytesPerPixel == 1) {
        // Goes by pixels, not entries, so that a palette colour counts as often as it is seen.
        for (const uint8_t pixel : picture.pixels) add(colours[pixel]);
    } else {
        std::ranges::for_each(colours, add);
    }
    // Never below 1, because Dyed divides by it: pictures that are black or wholly transparent
    // would otherwise give a division by 0.
    return weight > 0 ? std::max(1.0f, sum / weight) : 1;
}

Colour Dyed(Colour colour, const Vector& dye, float mean) {
    // A colour as light as the mean becomes the dye itself. With a mean of 100, a colour of
    // lightness 150 turns the dye 120, 60, 40 into 180, 90, 60.
    const float light = Lightness(colour) / mean;
    return MakeColour({dye.x * light, dye.y * light, dye.z * light, 0}, colour);
}

// Leaves room for as many colours again: of each two that are alike, the one that fewer pixels have goes.
void HalvePalette(DiscPicture& picture) {
    // Twice this is 256, as many as an index of one byte can tell apart.
    constexpr size_t kHalf = 128;
    std::vector<int> uses(picture.colours.size());
    for (const uint8_t pixel : picture.pixels) uses[pixel]++;
    std::vector<size_t> order(uses.size());
    std::iota(order.begin(), order.end(), size_t{0});
    // Most used first. The sort is stable, so colours with equal use stay in the palette's order
    // and the result is the same each time.
    std::ranges::stable_sort(order, [&](size_t a, size_t b) { return uses[a] > uses[b]; });
    std::vector<Colour> kept;
    // A palette of 128 or fewer keeps all its colours, though in a new order.
    for (size_t i = 0; i < std::min(kHalf, order.size()); i++) kept.push_back(picture.colours[order[i]]);
    const auto nearest = [&](Colour wanted) {
        const auto distance = [&](Colour colour) {
            float sum = 0;
            for (int i = 0; i < 4; i++) sum += std::pow(Channel(colour, i) - Channel(wanted, i), 2.0f);
            return sum;
        };
        return static_cast<uint8_t>(std::ranges::min_element(kept, {}, distance) - kept.begin());
    };
    std::vector<uint8_t> places;
    // The search runs once for each old entry; pixels then only look up their new index. This has
    // to happen while picture.colours is still the old palette.
    for (const Colour colour : picture.colours) places.push_back(nearest(colour));
    for (uint8_t& pixel : picture.pixels) pixel = places[pixel];
    picture.colours = kept;
}

}  // namespace

void Tint(DiscPicture& picture, const Vector& factors) {
    std::vector<Colour> colours = Colours(picture);
    for (Colour& colour : colours) {
        colour = MakeColour(
            {Channel(colour, 0) * factors.x, Channel(colour, 1) * factors.y, Channel(colour, 2) * factors.z, 0},
            colour);
    }
    SetColours(picture, colours);
}

void Dye(DiscPicture& picture, const Vector& colour) {
    const float mean = MeanLightness(picture);
    std::vector<Colour> colours = Colours(picture);
    for (Colour& c : colours) c = Dyed(c, colour, mean);
    SetColours(picture, colours);
}

// The width must be at least 1, as it is a divisor. With 8, pixels 0 to 7 stay, 8 to 15 are dyed,
// and 16 to 23 stay again.
void DyeStripes(DiscPicture& picture, int width, bool areLevel, const Vector& colour) {
    const float mean = MeanLightness(picture);
    const auto isDyed = [&](size_t pixel) {
        const int across = static_cast<int>(pixel) % picture.width, down = static_cast<int>(pixel) / picture.width;
        return (areLevel ? down : across) / width % 2 == 1;
    };
    if (picture.bytesPerPixel == 1) {
        HalvePalette(picture);
        // Fixed before the loop, which makes the palette grow.
        const size_t count = picture.colours.size();
        for (size_t i = 0; i < count; i++) picture.colours.push_back(Dyed(picture.colours[i], colour, mean));
        for (size_t i = 0; i < picture.pixels.size(); i++) {
            // The dyed twin lies `count` entries further on: with 100 colours, index 5 becomes
            // 105.
            if (isDyed(i)) picture.pixels[i] = static_cast<uint8_t>(picture.pixels[i] + count);
        }
        return;
    }
    std::vector<Colour> colours = Colours(picture);
    for (size_t i = 0; i < colours.size(); i++) {
        if (isDyed(i)) colours[i] = Dyed(colours[i], colour, mean);
    }
    SetColours(picture, colours);
}
