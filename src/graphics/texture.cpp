/*
 * Keeps the records of named textures, gives them places in graphics memory and builds the lists
 * that send them there. A picture passes through TakeRecord, which checks it and claims a record,
 * then Place, which sets its addresses, and CopyToBuffer unless it stays where it is. Every block
 * starts at mgTopVRAM and grows upwards, so blocks overlap, while fixed textures grow down from
 * the limit. ReloadTexture therefore notes in `overwritten` how far each sending has reached into
 * the other blocks. A block is begun, filled, ended and reloaded before it is drawn.
 */
#include "graphics/texture.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <functional>

#include "core/dataset.h"
#include "core/numbers.h"
#include "graphics/texture_layout.h"
#include "platform/gs_memory.h"
#include "platform/stop.h"

constinit CTextureManager TexManager;

static constexpr int kPageBlocks = 32;
// 256 colours of 4 bytes are 1024 bytes, four blocks of 256.
static constexpr int kClutBlocks = 4;
static constexpr int kMaxSide = 1024;
static constexpr int kEnteredLevels = 3;  // mip levels beyond aren't kept

static int RoundUp(int value, int step) { return (value + step - 1) / step * step; }

// Names are kept and compared by their first 31 characters.
static std::string_view Shortened(std::string_view name) { return name.substr(0, sizeof CTexture::name - 1); }

static int PixelFormat(int bytesPerPixel) {
    switch (bytesPerPixel) {
        case 4: return kPSMCT32;
        case 3: return kPSMCT24;
        case 2: return kPSMCT16;
        case 1: return kPSMT8;
        default: return kPSMT4;
    }
}

sceGsTex0 PictureTex0(int base, int format, int width, int height) {
    const bool indexed = format == kPSMT8 || format == kPSMT4 || format == kPSMT8H;
    int bufferWidth = std::max(1, (width + 63) / 64);
    // Pages of these formats are 128 pixels wide, two units of 64, so a wider buffer needs an even
    // count: 8-bit and 192 wide gives 3, made 4.
    if ((format == kPSMT8 || format == kPSMT4) && bufferWidth > 1) bufferWidth = RoundUp(bufferWidth, 2);
    // Rounds up to the next power of two: 100 gives the bit width of 99, which is 7, for 128. An
    // exact power stays: 128 gives 7 too.
    const auto log2 = [](int size) { return static_cast<uint64_t>(std::bit_width(static_cast<unsigned>(size - 1))); };
    return {.TBP0 = static_cast<uint64_t>(base) & 0x3FFF,
            .TBW = static_cast<uint64_t>(bufferWidth) & 0x3F,
            .PSM = static_cast<uint64_t>(format) & 0x3F,
            .TW = log2(width) & 0xF,
            .TH = log2(height) & 0xF,
            .TCC = 1,
            .CLD = indexed};
}

void CTexture::Describe(std::string_view newName, const TEXTURE_IMAGE& image) {
    newName = Shortened(newName);
    // copy() writes no terminator but returns the length, which is where the 0 goes. Shortened()
    // keeps that index at 31 or below, inside the array.
    name[newName.copy(name, newName.size())] = 0;
    width = static_cast<int16_t>(image.width);
    height = static_cast<int16_t>(image.height);
    bytesPerPixel = static_cast<int16_t>(image.bytesPerPixel);
    tex0 = PictureTex0(0, PixelFormat(image.bytesPerPixel), image.width, image.height);
    std::copy(std::begin(image.level), std::end(image.level), levelData);
    clutData = image.clut;
    layout32 = image.layout32;
}

void CTexture::ForgetPicture() {
    std::fill(std::begin(levelData), std::end(levelData), ConstBytes());
    clutData = {};
}

namespace {
// One level of a texture as it lies in graphics memory.
struct Level {
    GsPicture place;
    int width, height;
};
}  // namespace

static Level FirstLevel(const CTexture& texture) {
    const sceGsTex0& tex0 = texture.tex0;
    return {{static_cast<int>(tex0.TBP0), static_cast<int>(tex0.TBW), static_cast<int>(tex0.PSM)},
            texture.width,
            texture.height};
}

// Each level starts right where the one before it ends, at half its width and height. Place and
// LoadTexture both step through this function, so what is sent lands where space was set aside.
static Level NextLevel(const Level& level) {
    const GsPicture& place = level.place;
    return {
        {place.base + GsBlocksOf(place, level.width, level.height), std::max(1, place.bufferWidth / 2), place.format},
        level.width / 2,
        level.height / 2};
}

// Puts the texture at `base`: its levels, and behind them its colour table. Returns where it ends.
static int Place(CTexture& texture, int base) {
    texture.tex0.TBP0 = static_cast<uint64_t>(base) & 0x3FFF;
    Level level = NextLevel(FirstLevel(texture));
    // `level` is the place behind the levels counted so far. The first is counted even without
    // data, so that a render target gets its space too.
    for (int i = 1; i < kEnteredLevels && !texture.levelData[i].empty(); i++) level = NextLevel(level);
    const int end = level.place.base;
    if (texture.bytesPerPixel != 1) return end;
    texture.tex0.CBP = static_cast<uint64_t>(end) & 0x3FFF;
    return end + kClutBlocks;
}

static void LoadImage(sceVif1Packet* packet, const GsPicture& place, ConstBytes data, int width, int height) {
    const int quadwords = static_cast<int>((data.size() + 15) / 16);
    sceVif1PkRefLoadImage(packet, place.base, place.format, place.bufferWidth, data.data(), quadwords, 0, 0, width,
                          height);
}

// Appends the sending of a texture's colour table and levels to a list.
static void LoadTexture(sceVif1Packet* packet, const CTexture& texture) {
    const GsPicture clut{static_cast<int>(texture.tex0.CBP), 1, kPSMCT32};
    // The length tells the shape: 64 bytes are 16 colours, sent as 8 x 2, and 1024 bytes are 256,
    // sent as 16 x 16. An empty table matches neither and sends nothing.
    if (texture.clutData.size() == 16 * 4) LoadImage(packet, clut, texture.clutData, 8, 2);
    if (texture.clutData.size() == 256 * 4) LoadImage(packet, clut, texture.clutData, 16, 16);

    Level level = FirstLevel(texture);
    for (const ConstBytes& data : texture.levelData) {
        if (data.empty()) return;
        if (texture.layout32) {
            // The same bytes seen as 32-bit pixels: 128 x 64 at 8 bits is 8192 bytes, as is 64 x
            // 32 at 32 bits. The buffer width halves with them, from 2 to 1.
            const GsPicture asWords{level.place.base, std::max(1, level.place.bufferWidth / 2), kPSMCT32};
            LoadImage(packet, asWords, data, level.width / 2, level.height / 2);
        } else {
            LoadImage(packet, level.place, data, level.width, level.height);
        }
        level = NextLevel(level);
    }
}

void UploadTexture(const CTexture& texture) {
    alignas(16) uint32_t list[1600];
    sceVif1Packet packet;
    sceVif1PkInit(&packet, list);
    LoadTexture(&packet, texture);
    sceVif1PkEnd(&packet, 0);
    sceVif1PkTerminate(&packet);
    sceDmaSend(list);
}

void CTextureManager::Initialize(int vramTop) {
    *this = CTextureManager();
    vramLimit = fixedTop = vramTop;
    // The arena must be emptied first, so that what SetBuffer gets is the whole of it.
    TextureData.Clear();
    SetBuffer(TextureData.Rest());

    textures[0].Describe("work", {.width = 640, .height = 256, .bytesPerPixel = 4});
    // A block number that ReloadTexture never accepts, so this record is never sent. It has no
    // picture, only the address where the shared area starts.
    textures[0].block = kFixedTexture;
    textures[0].tex0.TBP0 = mgTopVRAM;
}

void CTextureManager::SetBuffer(Bytes memory) {
    buffer = memory;
    bufferUsed = 0;
}

int CTextureManager::TrimBuffer() {
    // Nothing is left behind the last picture, so entering another one with data stops the program
    // until SetBuffer provides new memory.
    buffer = buffer.first(bufferUsed);
    return static_cast<int>(bufferUsed / kUnitSize);
}

int CTextureManager::SearchTextureName(std::string_view name, int block) const {
    name = Shortened(name);
    if (name.empty()) return -1;
    int found = -1;
    for (int i = 0; i < kTextureRecords; i++) {
        const CTexture& texture = textures[i];
        // The first letter and the block are cheap tests that spare most string comparisons.
        // kFixedTexture is negative too, so asking for it searches all blocks rather than the
        // fixed textures alone.
        if (texture.name[0] != name[0] || (block >= 0 && texture.block != block)) continue;
        if (found >= 0 && texture.entered < textures[found].entered) continue;
        if (name == texture.name) found = i;
    }
    return found;
}

CTexture* CTextureManager::GetTexture(std::string_view name, int block) {
    const int index = SearchTextureName(name, block);
    return index < 0 ? nullptr : &textures[index];
}

CTexture* CTextureManager::GetTexture(int index) { return &textures[Within(index, kTextureRecords) ? index : 0]; }

void CTextureManager::BeginEnterTextureBlock(int block) {
    // Without this, a block that is resident would pass ReloadTexture's early return and its new
    // pictures would not be sent.
    if (Within(block, kTextureBlocks)) blocks[block].uploaded = false;
}

void CTextureManager::EndEnterTextureBlock(int block) {
    // EnterIntoBlock checks only against the limit of the whole area; here the block must also end
    // below the fixed textures.
    if (Within(block, kTextureBlocks) && fixedTop < blocks[block].vramEnd) Stop("fix texture over!!\n");
}

void CTextureManager::EnterTexture(int block, std::string_view name, const TEXTURE_IMAGE& image) {
    if (CTexture* texture = EnterIntoBlock(block, name, image)) CopyToBuffer(*texture);
}

void CTextureManager::EnterTextureEX(int block, std::string_view name, const TEXTURE_IMAGE& image) {
    EnterIntoBlock(block, name, image);
}

void CTextureManager::EnterFixTexture(std::string_view name, const TEXTURE_IMAGE& image) {
    CTexture* texture = image.level[0].empty() ? nullptr : TakeRecord(kFixedTexture, name, image);
    if (!texture) return;
    // Placing at 0 only measures, as the end is then the size. Levels of 256 blocks with a colour
    // table make 260, rounded up to 288, and the top moves down by that. The second Place sets the
    // real addresses.
    fixedTop -= RoundUp(Place(*texture, 0), kPageBlocks);
    if (fixedTop < mgTopVRAM) Stop("fix texture over!!\n");
    Place(*texture, fixedTop);
    UploadTexture(*texture);
    // Only after the sending, which reads the picture through these spans. The caller may then
    // reuse its memory as far as this record is concerned.
    texture->ForgetPicture();
}

// Null: nothing to enter.
CTexture* CTextureManager::TakeRecord(int block, std::string_view name, const TEXTURE_IMAGE& image) {
    const bool known = image.bytesPerPixel == 4 || image.bytesPerPixel == 3 || image.bytesPerPixel == 1;
    const bool sizeFits = image.width > 0 && image.width <= kMaxSide && image.height > 0 && image.height <= kMaxSide;
    // Refused before a record is claimed, so a bad picture changes nothing and the caller just
    // gets null.
    if (name.empty() || !known || !sizeFits) return nullptr;

    // The search starts behind record 0, which stays reserved for the work texture.
    const auto texture = std::ranges::find_if(textures + 1, std::end(textures), &CTexture::IsFree);
    if (texture == std::end(textures)) Stop("Texture Over!!\n");
    texture->Initialize();
    texture->Describe(name, image);
    texture->block = static_cast<int16_t>(block);
    texture->entered = ++enteredCount;

    // The console finds the smaller levels by the size of the first, which it knows as powers of two.
    const bool mipmap = std::has_single_bit(static_cast<unsigned>(image.width)) &&
                        std::has_single_bit(static_cast<unsigned>(image.height));
    // Clears what won't be used: levels from the fourth on, or all but the first if a side isn't a
    // power of two. A 256 x 100 picture keeps one level.
    std::fill(texture->levelData + (mipmap ? kEnteredLevels : 1), std::end(texture->levelData), ConstBytes());
    const auto levels = std::ranges::count_if(texture->levelData, [](ConstBytes level) { return !level.empty(); });
    if (levels > 1) {
        // MTBA lets the console work out the addresses of the smaller levels itself, which is why
        // they must follow one another without gaps, as NextLevel puts them.
        texture->tex1 = {.MXL = static_cast<uint64_t>(levels - 1) & 7, .MMAG = 1, .MMIN = 5, .MTBA = 1, .K = 0xF88};
        if (image.tex1) {
            const sceGsTex1 given = sceGsTex1::From(image.tex1);
            texture->tex1.L = given.L;
            texture->tex1.K = given.K;
        }
    }
    return texture;
}

CTexture* CTextureManager::EnterIntoBlock(int block, std::string_view name, const TEXTURE_IMAGE& image) {
    CTexture* texture = Within(block, kTextureBlocks) ? TakeRecord(block, name, image) : nullptr;
    if (!texture) return nullptr;
    CTextureBlock& place = blocks[block];
    const int end = Place(*texture, place.vramEnd);
    // Render targets have to be entered before the block's pictures, as everything below targetEnd
    // is taken to be theirs in ReloadTexture.
    if (image.level[0].empty()) place.targetEnd = end;
    place.vramEnd = RoundUp(end, kPageBlocks);
    if (place.vramEnd > vramLimit) Stop("VRAM is not enough\n%s %d\n", texture->name, place.vramEnd);
    return texture;
}

Bytes CTextureManager::TakeBuffer(size_t size) {
    const size_t whole = (size + kUnitSize - 1) / kUnitSize * kUnitSize;
    // bufferUsed never exceeds the buffer's size, so the subtraction can't wrap. The space is
    // taken in whole units, but the span returned has the exact size.
    if (whole > buffer.size() - bufferUsed) Stop("texture buffer over!!\n");
    const Bytes place = buffer.subspan(bufferUsed, size);
    bufferUsed += whole;
    return place;
}

void CTextureManager::CopyToBuffer(CTexture& texture) {
    if (texture.levelData[0].empty()) return;
    // layout32 holds for the whole texture, so the levels are converted together or not at all:
    // one that can't be converted keeps the others as they are.
    bool convert = texture.bytesPerPixel == 1 && !texture.layout32;
    for (int i = 0; i < kEnteredLevels && !texture.levelData[i].empty(); i++) {
        convert = convert && CanConvert8to32(texture.width >> i, texture.height >> i);
    }
    for (int i = 0; i < kEnteredLevels; i++) {
        const ConstBytes data = texture.levelData[i];
        const Bytes copy = TakeBuffer(data.size());
        if (convert) {
            Conv8to32(texture.width >> i, texture.height >> i, data, copy);
        } else {
            std::copy(data.begin(), data.end(), copy.begin());
        }
        texture.levelData[i] = copy;
    }
    const Bytes clut = TakeBuffer(texture.clutData.size());
    std::copy(texture.clutData.begin(), texture.clutData.end(), clut.begin());
    texture.clutData = clut;
    texture.layout32 = texture.layout32 || convert;
}

void CTextureManager::ReloadTexture(sceVif1Packet* packet, int block) {
    if (!Within(block, kTextureBlocks)) {
        residentBlock = -1;
        return;
    }
    CTextureBlock& place = blocks[block];
    // Both tests are needed: a block that was deleted, refilled or moved in the buffer is still
    // the resident one by number, but no longer uploaded.
    if (block == residentBlock && place.uploaded) return;
    residentBlock = block;

    // Pictures from `intact` on are still there from the last time. With no other block in between, or only render
    // targets overwritten, the caller wants it all again.
    const bool partly = place.uploaded && place.overwritten > place.targetEnd && place.overwritten <= place.vramEnd;
    // If the block ends at 5000 and others have written up to 4000, a picture at 3900 is sent
    // again and one at 4500 is left alone. One number is enough because all blocks start at the
    // same address.
    const int intact = partly ? place.overwritten : place.vramEnd;
    for (const CTexture& texture : textures) {
        if (texture.block != block || static_cast<int>(texture.tex0.TBP0) >= intact) continue;
        LoadTexture(packet, texture);
    }
    // The console's texture cache may still hold texels of what lay at these addresses before.
    GsRegisterWriter(packet).Add(kGsTEXFLUSH, 0);

    // This marks the block itself as well, so its own mark must be cleared afterwards.
    for (CTextureBlock& other : blocks) other.overwritten = std::max(other.overwritten, place.vramEnd);
    place.overwritten = 0;
    place.uploaded = true;
}

int CTextureManager::DeleteTextureBlock(int block) {
    if (block >= kTextureBlocks) return 0;
    // The block is empty again and starts at mgTopVRAM. No other block has to move, as they share
    // the area anyway.
    if (block >= 0) blocks[block] = CTextureBlock();
    for (CTexture& texture : textures) {
        if (block < 0 || texture.block == block) texture.Initialize();
    }
    return 1;
}

int CTextureManager::CleanUpBuffer() {
    // Every part of a picture that lies in the buffer, in the order of addresses.
    ConstBytes* parts[kTextureRecords * (kEnteredLevels + 1)];
    int count = 0;
    const auto add = [&](ConstBytes& part) {
        // Pictures entered in place lie outside the buffer, and only std::less is sure to order
        // pointers into different arrays.
        const std::less<const std::byte*> before;
        const bool inBuffer = !before(part.data(), buffer.data()) && before(part.data(), buffer.data() + bufferUsed);
        if (!part.empty() && inBuffer) parts[count++] = &part;
    };
    for (CTexture& texture : textures) {
        for (int i = 0; i < kEnteredLevels; i++) add(texture.levelData[i]);
        add(texture.clutData);
    }
    // In rising order, each part moves down or stays, so it can't cover one that is still waiting
    // to be moved.
    std::sort(parts, parts + count, [](const ConstBytes* a, const ConstBytes* b) { return a->data() < b->data(); });

    bufferUsed = 0;
    for (ConstBytes* part : std::span(parts, static_cast<size_t>(count))) {
        const Bytes place = TakeBuffer(part->size());
        // Old and new place may overlap: behind a part of 100 bytes, which takes 112, a second one
        // of 100 bytes moves from 160 to 112 and runs into its old start.
        std::memmove(place.data(), part->data(), part->size());
        *part = place;
    }
    // The frame's list may still refer to the old places: whatever it sends is sent again.
    for (CTextureBlock& block : blocks) block.uploaded = false;
    return 1;
}
