// Four pixels at once, for the loops that go over whole pictures. Only the picture's own files use this.

#pragma once

#include <cstdint>
#include <cstring>

using Pixels = uint32_t __attribute__((vector_size(16)));
using Colours = uint8_t __attribute__((vector_size(16)));       // the same, by byte
using ColourPairs = uint16_t __attribute__((vector_size(16)));  // two bytes, with room for products

inline constexpr int kPixelsAtOnce = sizeof(Pixels) / sizeof(uint32_t);

inline Pixels LoadPixels(const uint32_t* pixels) {
    Pixels value;
    std::memcpy(&value, pixels, sizeof value);
    return value;
}
inline void StorePixels(uint32_t* pixels, Pixels value) { std::memcpy(pixels, &value, sizeof value); }

inline Pixels Least(Pixels a, Pixels b) {
    const Colours x = reinterpret_cast<Colours>(a), y = reinterpret_cast<Colours>(b);
    return reinterpret_cast<Pixels>(x < y ? x : y);
}
inline Pixels Most(Pixels a, Pixels b) {
    const Colours x = reinterpret_cast<Colours>(a), y = reinterpret_cast<Colours>(b);
    return reinterpret_cast<Pixels>(x > y ? x : y);
}
inline Pixels Mean(Pixels a, Pixels b) { return (a & b) + ((a ^ b) >> 1 & 0x7F7F7F7F); }

// How much b has in the mixture, 0 to 256, stands in both halves of a word.
inline Pixels Mix(Pixels a, Pixels b, Pixels halfShares) {
    const ColourPairs x = reinterpret_cast<ColourPairs>(a), y = reinterpret_cast<ColourPairs>(b);
    const ColourPairs share = reinterpret_cast<ColourPairs>(halfShares);
    const ColourPairs low = ((x & 0xFF) * (256 - share) + (y & 0xFF) * share) >> 8;
    const ColourPairs high = ((x >> 8) * (256 - share) + (y >> 8) * share) & 0xFF00;
    return reinterpret_cast<Pixels>(low | high);
}
