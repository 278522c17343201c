/*
 * Packs generated pictures into image archives, has TexManager take them in, and reads graphics
 * memory back to compare the colours with the source. MakePicture and MakeArchive make the input,
 * Reload sends a block through a VIF1 packet, and ExpectShown sets Colours, what a picture should
 * show, against ColoursInMemory, what a drawing would find. The manager, the read buffer and
 * graphics memory are global, so SetUp starts the manager afresh for each test, and a block loaded
 * from a list has to be sent by Reload before its pictures can be compared.
 */
#include "graphics/texture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>

#include "core/dataset.h"
#include "core/formats.h"
#include "disc/image_writer.h"
#include "graphics/memory_layout.h"
#include "platform/gs.h"
#include "platform/gs_local.h"
#include "platform/gs_memory.h"

namespace {

// Every picture has other texels.
DiscPicture MakePicture(int width, int height, int bytesPerPixel, unsigned seed) {
    DiscPicture picture{.width = width, .height = height, .bytesPerPixel = bytesPerPixel};
    // Each byte is the top byte of the next state: from seed 0 the first state is 1013904223,
    // which gives 60. The lambda advances this function's own copy of `seed`.
    const auto next = [&seed] { return static_cast<uint8_t>((seed = seed * 1664525 + 1013904223) >> 24); };
    picture.pixels.resize(static_cast<size_t>(width * height * bytesPerPixel));
    std::generate(picture.pixels.begin(), picture.pixels.end(), next);
    if (bytesPerPixel == 1) {
        // The palette is made of multiples of the state left after the last pixel, so it depends
        // on the picture's size as well as on its seed.
        for (int i = 0; i < 256; i++) picture.colours.push_back(seed * static_cast<unsigned>(i + 1));
    }
    return picture;
}

// The colours that a picture shows, as 32-bit words; 24-bit ones have no alpha.
std::vector<uint32_t> Colours(const DiscPicture& picture) {
    std::vector<uint32_t> colours;
    const size_t size = static_cast<size_t>(picture.bytesPerPixel);
    for (size_t i = 0; i < picture.pixels.size(); i += size) {
        uint32_t pixel = 0;
        // Fills the low bytes of a zeroed word on a little-endian machine: three bytes leave the
        // top one 0, and a single byte is an index into the palette.
        std::memcpy(&pixel, &picture.pixels[i], size);
        colours.push_back(size == 1 ? picture.colours[pixel] : pixel);
    }
    return colours;
}

// The same as a drawing finds them in graphics memory.
std::vector<uint32_t> ColoursInMemory(const CTexture& texture) {
    const int base = static_cast<int>(texture.tex0.TBP0), bufferWidth = static_cast<int>(texture.tex0.TBW);
    std::vector<uint32_t> colours(static_cast<size_t>(texture.width * texture.height));
    for (int y = 0; y < texture.height; y++) {
        const auto row = std::span(colours).subspan(static_cast<size_t>(y * texture.width)).first(texture.width);
        GsReadPixels({base, bufferWidth, static_cast<int>(texture.tex0.PSM)}, 0, y, row);
    }
    if (texture.bytesPerPixel != 1) return colours;
    for (uint32_t& colour : colours) {
        // Palettes lie as 16 by 16 colours with bits 3 and 4 of the index exchanged: index 8
        // becomes 16, column 0 of row 1, and index 16 becomes 8, column 8 of row 0. This is worked
        // out before the read, which puts the colour where the index was.
        const uint32_t place = (colour & 0xE7) | (colour & 0x08) << 1 | (colour & 0x10) >> 1;
        GsReadPixels({static_cast<int>(texture.tex0.CBP), 1, kPSMCT32}, place % 16, place / 16, {&colour, 1});
    }
    return colours;
}

class TextureTest : public testing::Test {
protected:
    void SetUp() override {
        SetMenuDataBuffer();
        TexManager.Initialize();
    }

    // Archives lie in the read buffer, at any multiple of 4 as in packs.
    ConstBytes ToMemory(const ByteVector& file) {
        // `used` only grows during a test, so no archive is laid over an earlier one that the
        // manager may still read.
        const Bytes place = read_buffer.subspan(used, file.size());
        std::copy(file.begin(), file.end(), place.begin());
        used += (file.size() + 3) / 4 * 4;
        return place;
    }

    // Numbered pictures: "first", "first + 1" and so on.
    ConstBytes MakeArchive(int first, const std::vector<DiscPicture>& pictures, PixelOrder order = PixelOrder::Plain) {
        std::vector<ArchivePicture> entries;
        for (const DiscPicture& picture : pictures) {
            entries.push_back({std::to_string(first++), MakeTim2(picture, order)});
        }
        return ToMemory(MakeImageArchive(entries, order));
    }

    void Reload(int block) {
        // DMA needs the list on a 16-byte boundary. Each call writes it from the start again, and
        // the tests read graphics memory right after Reload, so sceDmaSend has to be done with it
        // on return.
        alignas(16) static uint32_t list[8192];
        sceVif1Packet packet;
        sceVif1PkInit(&packet, list);
        TexManager.ReloadTexture(&packet, block);
        sceVif1PkEnd(&packet, 0);
        sceVif1PkTerminate(&packet);
        sceDmaSend(list);
    }

    void ExpectShown(int block, int first, const std::vector<DiscPicture>& pictures) {
        for (const DiscPicture& picture : pictures) {
            const std::string name = std::to_string(first++);
            const CTexture* texture = TexManager.GetTexture(name, block);
            // A missing texture ends this helper but not the calling test; the pictures after it
            // go unchecked.
            ASSERT_TRUE(texture) << name;
            EXPECT_TRUE(ColoursInMemory(*texture) == Colours(picture))
                << name << ": " << picture.width << " x " << picture.height << " x " << picture.bytesPerPixel;
        }
    }

private:
    // Starting at 4 keeps the first archive from lying at a multiple of 16 within the buffer.
    size_t used = 4;
};

}  // namespace

// Sizes that fill pages, that leave blocks out between their own, and that no whole number of buffers fits.
TEST_F(TextureTest, PicturesOfEverySizeArriveSideBySide) {
    std::vector<DiscPicture> plain, convertible;
    for (const auto& [width, height] : {std::pair{16, 16}, {64, 64}, {128, 32}, {32, 64}, {192, 96}, {256, 224}}) {
        // The number of pictures so far serves as the seed, so no two in `plain` share one. The
        // 1-byte picture goes into both archives; in the end `plain` has 21 pictures and
        // `convertible` 6.
        convertible.push_back(MakePicture(width, height, 1, plain.size()));
        plain.push_back(convertible.back());
        plain.push_back(MakePicture(width, height, 3, plain.size()));
    }
    for (const auto& [width, height] : {std::pair{8, 8}, {100, 50}, {7, 3}}) {
        for (const int bytes : {1, 3, 4}) plain.push_back(MakePicture(width, height, bytes, plain.size()));
    }
    const ConstBytes plainArchive = MakeArchive(0, plain);
    const ConstBytes convertedArchive = MakeArchive(100, convertible, PixelOrder::Converted);

    // The fixed textures go in first and are compared last, after blocks 1 and 2 have been loaded,
    // sent and deleted, so that anything laid over them shows.
    TexManager.EnterIMGFile(convertedArchive, kFixedTexture, 0, false);
    TexManager.EnterIMGFile(plainArchive, kFixedTexture, 0, false);
    const LOADTEXTURE_INFO2 copied[] = {{"#target#64#64#1", 1}, {plainArchive, 1}, {convertedArchive, 1}};
    const LOADTEXTURE_INFO2 inPlace[] = {{convertedArchive, 2}, {plainArchive, 2}};
    // With -1 the entries of the list are loaded whatever their block; a block's number loads just
    // its own, as the packing test does.
    TexManager.LoadTextureBlock(-1, copied);
    TexManager.LoadTextureBlockEX(-1, inPlace);
    for (const int block : {1, 2}) {
        Reload(block);
        ExpectShown(block, 0, plain);
        ExpectShown(block, 100, convertible);
        TexManager.DeleteTextureBlock(block);
    }
    ExpectShown(kFixedTexture, 0, plain);
    ExpectShown(kFixedTexture, 100, convertible);
}

TEST_F(TextureTest, DrawingFindsTheMipLevels) {
    for (const auto& [width, height, bytes] : {std::array{128, 64, 1}, {128, 128, 1}, {128, 32, 3}, {64, 64, 4}}) {
        std::vector<DiscPicture> levels;
        for (int i = 0; i < 3; i++) {
            levels.push_back(MakePicture(width >> i, height >> i, bytes, 0));
            // The levels share one palette, but MakePicture gives each size another, so the first
            // level's replaces it.
            levels.back().colours = levels.front().colours;
        }
        const ArchivePicture entry{"levels", MakeTim2(levels)};
        const LOADTEXTURE_INFO2 list[] = {{ToMemory(MakeImageArchive({&entry, 1})), 1, 1}};
        TexManager.Initialize();
        TexManager.LoadTextureBlock(-1, list);
        Reload(1);
        const CTexture* texture = TexManager.GetTexture("levels", 1);
        // MXL is the number of the last level, so 2 means three of them: 128 x 64, 64 x 32 and 32
        // x 16 in the first case.
        ASSERT_EQ(texture->tex1.MXL, 2);
        const TextureLevel* found = GsTexture(texture->tex0, {}, 3);
        GsDecodeTexture(0, height);
        for (int i = 0; i < 3; i++) {
            const std::vector<uint32_t> colours = Colours(levels[static_cast<size_t>(i)]);
            for (int y = 0; y < height >> i; y++) {
                const uint64_t* const row = found[i].texels + y * found[i].pitch;
                ASSERT_TRUE(std::equal(row, row + (width >> i), colours.begin() + y * (width >> i),
                                       [](uint64_t texel, uint32_t colour) { return Texel(texel) == colour; }))
                    << width << " x " << height << " x " << bytes << ", level " << i << ", row " << y;
            }
        }
    }
}

TEST_F(TextureTest, ASwitchSendsWhatTheOtherBlockOverwrote) {
    // The first large picture takes 256 * 64 * 4 bytes, 64 KB, and the small one 16 KB. Block 8
    // can therefore overwrite the beginning of block 7 without getting as far as picture "1",
    // whose first pixel carries the mark. Whether the mark survives tells whether that picture was
    // sent again.
    const std::vector<DiscPicture> large{MakePicture(256, 64, 4, 1), MakePicture(64, 64, 4, 2)};
    const std::vector<DiscPicture> small{MakePicture(64, 64, 4, 3)};
    const LOADTEXTURE_INFO2 list[] = {{"#target#64#32#4", 7}, {MakeArchive(0, large), 7}, {MakeArchive(0, small), 8}};
    TexManager.LoadTextureBlock(-1, list);
    const CTexture* last = TexManager.GetTexture("1", 7);
    const auto mark = [last](uint32_t colour) {
        GsWritePixels({static_cast<int>(last->tex0.TBP0), 1, kPSMCT32}, 0, 0, {&colour, 1});
    };
    const auto isMarked = [last] { return ColoursInMemory(*last)[0] == 0x12345678; };

    Reload(7);
    ExpectShown(7, 0, large);
    mark(0x12345678);
    Reload(7);
    EXPECT_TRUE(isMarked()) << "nothing is sent while the block is there";
    Reload(8);
    ExpectShown(8, 0, small);
    Reload(7);
    EXPECT_TRUE(isMarked()) << "the small block doesn't reach the last picture";
    // After this nothing of block 7 counts as being there, so the next Reload sends all of it and
    // the mark disappears.
    Reload(-1);
    Reload(7);
    ExpectShown(7, 0, large);
}

TEST_F(TextureTest, PackingMakesRoomAndKeepsEveryPicture) {
    const auto pictures = [](unsigned seed) {
        return std::vector{MakePicture(64, 48, 1, seed), MakePicture(50, 30, 3, seed + 1)};
    };
    const LOADTEXTURE_INFO2 list[] = {{MakeArchive(0, pictures(0)), 0},
                                      {MakeArchive(0, pictures(3)), 3},
                                      {MakeArchive(0, pictures(5)), 5},
                                      {MakeArchive(10, pictures(6)), 0}};
    const LOADTEXTURE_INFO2 inPlace[] = {{MakeArchive(0, pictures(9)), 9}};
    // Block 5 is loaded first and deleted later, while blocks 3, 0 and 9, which came after it,
    // have to stay whole when the buffer is packed.
    TexManager.LoadTextureBlock(5, list);  // not in the order of the numbers
    TexManager.LoadTextureBlock(3, list);
    TexManager.LoadTextureBlock(0, list);
    TexManager.LoadTextureBlockEX(-1, inPlace);
    TexManager.TrimBuffer();
    Reload(5);

    const CTexture* const kept = TexManager.GetTexture("0", 3);
    TexManager.DeleteTextureBlock(5);
    TexManager.CleanUpBuffer();
    // This fits only into the space that came back.
    const LOADTEXTURE_INFO2 next[] = {{MakeArchive(0, pictures(4)), 4}};
    TexManager.LoadTextureBlock(-1, next);
    EXPECT_EQ(TexManager.GetTexture("0", 3), kept) << "whoever holds a texture goes on with it";
    for (const int block : {0, 3, 4, 9}) {
        Reload(block);
        // The archives that begin with name "0" were made with their block number as seed, so the
        // number is enough to make the expected pictures again.
        ExpectShown(block, 0, pictures(static_cast<unsigned>(block)));
    }
    Reload(0);
    ExpectShown(0, 10, pictures(6));
}

TEST_F(TextureTest, DamagedArchivesEnterNothing) {
    const DiscPicture picture = MakePicture(16, 16, 1, 0);
    const ArchivePicture entry{"picture", MakeTim2(picture)};
    const ByteVector whole = MakeImageArchive({&entry, 1});
    const auto enter = [](const ByteVector& file) {
        const ByteVector exact(file);  // the sanitizer watches its end
        TexManager.Initialize();
        TexManager.BeginEnterTextureBlock(1);
        TexManager.EnterIMGFile(exact, 1, 1, false);
        CTexture described;
        // SetTextureInfo has to judge a file just as EnterIMGFile does: it succeeds exactly when
        // the picture was entered.
        EXPECT_EQ(SetTextureInfo(&described, exact, 0), TexManager.GetTexture("picture", 1) != nullptr);
        return TexManager.GetTexture("picture", 1) != nullptr;
    };
    ASSERT_TRUE(enter(whole));
    for (size_t size = 0; size < whole.size(); size++) {
        ASSERT_FALSE(enter(ByteVector(whole.begin(), whole.begin() + static_cast<ptrdiff_t>(size)))) << size;
    }

    // With a single entry the picture file follows the entry table directly, and its picture
    // header comes kPictureHeader bytes into it.
    const size_t header = ImageArchive::kEntries + ImageArchive::kEntrySize + Tim2::kPictureHeader;
    // Each fault overwrites four bytes of an intact archive. Values near the top of the range also
    // catch sums that wrap: 0xFFFFFFF0 + 16 is 0 in 32 bits, which would pass for an offset within
    // the file.
    const struct {
        const char* what;
        size_t offset;
        uint32_t value;
    } faults[] = {
        {"no entries", ImageArchive::kCount, 0},
        {"picture outside", ImageArchive::kEntries + ImageArchive::kEntryPicture, 0xFFFFFFF0},
        {"picture in the last bytes", ImageArchive::kEntries + ImageArchive::kEntryPicture,
         static_cast<uint32_t>(whole.size() - 40)},
        {"colours outside", header + Tim2::kImageSize, 0xFFFFFFFF},
        {"pixels outside", header + Tim2::kHeaderSize, 0xFFFF},
        {"too large", header + Tim2::kWidth, 0xFFFFFFFF},
        {"no size", header + Tim2::kWidth, 0},
    };
    for (const auto& fault : faults) {
        ByteVector damaged = whole;
        std::memcpy(&damaged[fault.offset], &fault.value, sizeof fault.value);
        EXPECT_FALSE(enter(damaged)) << fault.what;
    }
    ByteVector manyEntries = whole;
    // Sets the top byte of the 32-bit count, which then claims far more entries than the file
    // holds. The one that is there must still be entered.
    manyEntries[ImageArchive::kCount + 3] = std::byte{0xFF};
    EXPECT_TRUE(enter(manyEntries));
}

TEST_F(TextureTest, RenderTargetsAreMadeFromTheirNames) {
    const LOADTEXTURE_INFO2 list[] = {
        {"#fontbase#512#256#1", 26}, {"#fuki256#128#128#1", 26}, {"#x", 26}, {}, {"#y", 26}};
    TexManager.LoadTextureBlock(-1, list);
    const CTexture* font = TexManager.GetTexture("fontbase", 26);
    const CTexture* window = TexManager.GetTexture("fuki256", 26);
    const CTexture* plain = TexManager.GetTexture("x", 26);
    ASSERT_TRUE(font && window && plain);
    EXPECT_FALSE(TexManager.GetTexture("y", 26)) << "behind the end of the list";
    EXPECT_EQ(font->tex0.TBP0, mgTopVRAM);
    // Addresses count blocks of 256 bytes: 512 * 256 texels of one byte fill 512 blocks, and the
    // palette comes right behind. Its 1024 bytes take 4 blocks, but the next target starts on a
    // new page of 32, at 512 + 32. The window's 128 * 128 bytes are 64 blocks.
    EXPECT_EQ(font->tex0.CBP, mgTopVRAM + 512);
    EXPECT_EQ(window->tex0.TBP0, mgTopVRAM + 512 + 32) << "the next page";
    EXPECT_EQ(window->tex0.CBP, window->tex0.TBP0 + 64);
    EXPECT_EQ(plain->width, 32);
    EXPECT_EQ(plain->height, 32);
    EXPECT_EQ(plain->tex0.PSM, kPSMCT32);
}

TEST_F(TextureTest, APictureLivesBesideTheDepthValues) {
    // Depth values use the low 24 bits of each word, so an 8-bit picture has room in the top byte.
    // Entering it must leave 0x00ABCDEF in every pixel of the field, which the last loop reads
    // back.
    std::vector<uint32_t> depth(kFieldWidth, 0x00ABCDEF);
    for (int y = 0; y < kFieldHeight; y++) GsWritePixels({mgZBufferAdr, 10, kPSMZ24}, 0, y, depth);
    TexManager.EnterFixTextureZ(MakeArchive(0, {MakePicture(640, 448, 1, 0)}));
    EXPECT_FALSE(TexManager.GetTexture("0", -1)) << "too high";

    const std::vector<DiscPicture> picture{MakePicture(kFieldWidth, 200, 1, 0)};
    TexManager.EnterFixTextureZ(MakeArchive(0, picture));
    ExpectShown(kDepthBufferBlock, 0, picture);
    for (int y = 0; y < kFieldHeight; y++) {
        GsReadPixels({mgZBufferAdr, 10, kPSMZ24}, 0, y, depth);
        ASSERT_EQ(std::count(depth.begin(), depth.end(), 0x00ABCDEFu), kFieldWidth) << y;
    }
}
