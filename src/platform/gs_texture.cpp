// Textures, decoded to 32-bit pixels for drawing and kept until their place in graphics memory is written.

#include <algorithm>
#include <bit>
#include <cstring>

#include "platform/gs_local.h"

// A ring of texels: the oldest textures make room for new ones.
static constexpr uint32_t kPoolSize = 4 * 1024 * 1024;
static constexpr uint32_t kPoolSlack = 64;  // the last row may be read a little beyond its end
static uint64_t pool[kPoolSize + kPoolSlack];
static uint32_t poolNext = 0;

struct DecodedTexture {
    uint64_t tex0 = 0, options = 0;  // what it was decoded from
    uint64_t decodedAt = 0;          // 0: free
    uint32_t poolStart = 0, poolEnd = 0;
    uint32_t firstPage = 0, pages = 0;
    uint64_t content = 0;  // a number that stands for what lay there
    uint64_t bands = 0;    // a bit for every sixteen rows that are decoded
    TexelBits bits;
    TextureLevel levels[kTextureLevels];
    GsPicture places[kTextureLevels];
};
static constexpr uint32_t kSlots = 1024, kProbes = 8;
static DecodedTexture textures[kSlots];
static DecodedTexture* inForce = nullptr;  // the one that GsTexture found last

static bool Indexed(const sceGsTex0& tex0) { return tex0.PSM == kPSMT8 || tex0.PSM == kPSMT8H; }

static bool WrittenSince(uint64_t time, uint32_t firstPage, uint32_t pages) {
    for (uint32_t i = 0; i < pages; i++) {
        if (gsPageWritten[(firstPage + i) % kGsPages] > time) return true;
    }
    return false;
}

// A number that stands for everything in some pages: four runs of words, each well mixed.
static uint64_t Content(uint32_t firstPage, uint32_t pages) {
    uint64_t sums[4] = {1, 2, 3, 4};
    for (uint32_t page = 0; page < pages; page++) {
        const uint8_t* const from = &gsMemory[(firstPage + page) % kGsPages * kGsPageSize];
        for (uint32_t i = 0; i < kGsPageSize; i += sizeof sums) {
            uint64_t words[4];
            std::memcpy(words, from + i, sizeof words);
            for (int k = 0; k < 4; k++) sums[k] = std::rotl((sums[k] ^ words[k]) * 0x9E3779B97F4A7C15, 29);
        }
    }
    return ((sums[0] * 3 + sums[1]) * 5 + sums[2]) * 7 + sums[3];
}

// Blocks of textures take turns in the same memory, so what was written is often what was there before.
static uint64_t Content(const DecodedTexture& texture) {
    const sceGsTex0 tex0 = sceGsTex0::From(texture.tex0);
    if (tex0.PSM != kPSMT8) return 0;
    return Content(texture.firstPage, texture.pages) ^ Content(static_cast<uint32_t>(tex0.CBP) / 32, 2) * 3;
}

// What was decoded of a texture doesn't count any more when something else lies there.
static void ForgetIfChanged(DecodedTexture& texture) {
    const sceGsTex0 tex0 = sceGsTex0::From(texture.tex0);
    const bool isWritten = WrittenSince(texture.decodedAt, texture.firstPage, texture.pages) ||
                           (Indexed(tex0) && WrittenSince(texture.decodedAt, static_cast<uint32_t>(tex0.CBP) / 32, 2));
    if (!isWritten) return;
    const uint64_t content = Content(texture);
    if (content == 0 || content != texture.content) {
        texture.bands = 0;
        for (TextureLevel& level : texture.levels) level.isOpaque = true;
    }
    texture.content = content;
    texture.decodedAt = gsWriteClock++;
}

// 256 colours lie as a picture of 16 x 16, where the second and third eight of each 32 have changed places.
static void ReadPalette(const sceGsTex0& tex0, uint32_t (&palette)[256]) {
    const GsPicture picture = {static_cast<int>(tex0.CBP), 1, kPSMCT32};
    uint32_t row[16];
    for (int y = 0; y < 16; y++) {
        GsReadPixels(picture, 0, y, row);
        for (int x = 0; x < 16; x++) {
            const int place = y * 16 + x;
            palette[(place & ~0x18) | (place & 8) << 1 | (place & 16) >> 1] = row[x];
        }
    }
}

TexelBits GsTexelBits(const sceGsTex0& tex0, const sceGsTexa& texa) {
    if (!tex0.TCC) return {0xFFFFFF, 0x80000000, false};  // the vertex's alpha counts alone
    if (tex0.PSM != kPSMCT24 && tex0.PSM != kPSMZ24) return {};
    return {0xFFFFFF, static_cast<uint32_t>(texa.TA0) << 24, texa.AEM != 0};
}

static void DecodeRows(const GsPicture& picture, const TexelBits& bits, const uint32_t* palette, TextureLevel& level,
                       int from, int to) {
    // Frame buffers are textures wider than themselves; nothing lies there.
    const int columns =
        picture.format == kPSMT8 ? level.width : std::min(level.width, std::max(picture.bufferWidth, 1) * 64);
    const auto decode = [&](int y, uint32_t* row) {
        if (!palette) return rasterLoops->words(picture, y, columns, bits, row);
        GsReadPixels(picture, 0, y, {row, static_cast<size_t>(columns)});
        for (int x = 0; x < columns; x++) row[x] = palette[row[x]];
    };
    alignas(32) uint32_t rows[2][1024 + 8];
    decode(from, rows[from % 2]);
    if (columns < level.width) level.isOpaque = false;
    for (int y = from; y < to; y++) {
        uint64_t* const texels = &pool[level.texels - pool + y * level.pitch];
        uint32_t* const below = rows[(y + 1) % 2];
        decode((y + 1) % level.height, below);
        if (!rasterLoops->texels(rows[y % 2], below, columns, texels)) level.isOpaque = false;
        for (int i = 0; i < kTexturePadding; i++) texels[level.width + i] = texels[i % level.width];
    }
}

static constexpr int kBand = 16;  // rows
static int Bands(const DecodedTexture& texture) { return std::max(texture.levels[0].height / kBand, 1); }

static void DecodeBands(DecodedTexture& texture, uint64_t needed) {
    const sceGsTex0 tex0 = sceGsTex0::From(texture.tex0);
    uint32_t palette[256];
    if (Indexed(tex0)) {
        ReadPalette(tex0, palette);
        for (uint32_t& colour : palette) colour = (colour & texture.bits.keep) | texture.bits.add;
    }
    const uint32_t* const colours = Indexed(tex0) ? palette : nullptr;
    TextureLevel& first = texture.levels[0];
    for (int band = 0; band < Bands(texture); band++) {
        const int begin = band;
        while (band < Bands(texture) && needed >> band & 1) band++;
        const int end = std::min(band * kBand, first.height);
        if (begin < band) DecodeRows(texture.places[0], texture.bits, colours, first, begin * kBand, end);
    }
    for (int i = 1; i < kTextureLevels && texture.levels[i].texels; i++) {
        DecodeRows(texture.places[i], texture.bits, colours, texture.levels[i], 0, texture.levels[i].height);
    }
    texture.bands |= needed;
}

bool GsDecodeTexture(int from, int to) {
    DecodedTexture& texture = *inForce;
    // What can be drawn into is decoded whole, before that happens.
    const bool whole = !Indexed(sceGsTex0::From(texture.tex0)) || texture.levels[1].texels;
    if (whole) from = 0, to = texture.levels[0].height;
    const int bands = Bands(texture), firstBand = from >> 4, lastBand = (to - 1) >> 4;  // also where it repeats
    uint64_t needed = 0;
    for (int i = firstBand; i <= lastBand && i < firstBand + bands; i++) needed |= uint64_t{1} << (i & (bands - 1));
    if (needed & ~texture.bands) DecodeBands(texture, needed & ~texture.bands);
    return std::ranges::all_of(texture.levels, [](const TextureLevel& each) { return !each.texels || each.isOpaque; });
}

static void TakeFromPool(DecodedTexture& texture, uint32_t size) {
    if (poolNext + size > kPoolSize) poolNext = 0;
    texture.poolStart = poolNext;
    texture.poolEnd = poolNext += size;
    for (DecodedTexture& other : textures) {
        if (other.poolStart < texture.poolEnd && other.poolEnd > texture.poolStart && &other != &texture) other = {};
    }
}

// Gives a texture its place. The levels lie one after the other in graphics memory, each half as wide and high as the
// last.
static void LayOut(DecodedTexture& texture, const sceGsTex0& tex0, int levels) {
    const int width = 1 << std::min<int>(tex0.TW, 10), height = 1 << std::min<int>(tex0.TH, 10);
    GsPicture place = {static_cast<int>(tex0.TBP0), static_cast<int>(tex0.TBW), static_cast<int>(tex0.PSM)};
    uint32_t size = 0;
    for (int i = 0; i < levels; i++) {
        TextureLevel& level = texture.levels[i];
        level.width = std::max(width >> i, 1);
        level.height = std::max(height >> i, 1);
        level.pitch = level.width + kTexturePadding;
        size += static_cast<uint32_t>(level.pitch * level.height);
        texture.places[i] = place;
        place.base += GsBlocksOf(place, level.width, level.height);
        place.bufferWidth = std::max(place.bufferWidth / 2, 1);
    }
    TakeFromPool(texture, size);
    uint32_t start = texture.poolStart;
    std::fill_n(pool + start, size, 0);
    for (int i = 0; i < levels; i++) {
        TextureLevel& level = texture.levels[i];
        level.texels = pool + start;
        start += static_cast<uint32_t>(level.pitch * level.height);
    }
    texture.firstPage = static_cast<uint32_t>(tex0.TBP0) / 32;
    texture.pages = static_cast<uint32_t>(place.base + 31) / 32 - texture.firstPage;
}

const TextureLevel* GsTexture(const sceGsTex0& tex0, const sceGsTexa& texa, int levels) {
    sceGsTex0 from = tex0;
    from.TFX = from.CLD = 0;
    if (!Indexed(tex0)) from.CBP = from.CPSM = from.CSM = from.CSA = 0;
    const bool usesTexa = tex0.PSM == kPSMCT24 || tex0.PSM == kPSMZ24;
    const uint64_t options = static_cast<uint64_t>(levels) | (usesTexa ? texa.TA0 << 8 | texa.AEM << 16 : 0);

    const auto hash = static_cast<uint32_t>((from ^ options << 20) * 0x9E3779B97F4A7C15 >> 40);
    DecodedTexture* oldest = nullptr;
    for (uint32_t i = 0; i < kProbes; i++) {
        DecodedTexture& texture = textures[(hash + i) % kSlots];
        if (texture.decodedAt && texture.tex0 == from && texture.options == options) {
            inForce = &texture;
            ForgetIfChanged(texture);
            return texture.levels;
        }
        if (!oldest || texture.decodedAt < oldest->decodedAt) oldest = &texture;
    }
    *oldest = {};
    oldest->tex0 = from;
    oldest->options = options;
    oldest->bits = GsTexelBits(tex0, texa);
    LayOut(*oldest, tex0, levels);
    ForgetIfChanged(*oldest);
    inForce = oldest;
    return oldest->levels;
}
