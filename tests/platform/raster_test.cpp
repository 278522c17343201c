// Primitives on the screen: where they lie, what they show, and that both builds of the inner loops agree.

#include "platform/raster.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <vector>

#include "core/numbers.h"
#include "platform/display.h"
#include "platform/gs_memory.h"
#include "support/pictures.h"

// Coordinates have 16 bits and so cover 4096 pixels. Pixel 0, 0 lies 320 columns and 112 rows
// before the middle at 2048, which leaves room to draw far outside the screen on every side.
static constexpr int kLeft = 1728 * 16, kTop = 1936 * 16;  // primitive coordinates of pixel 0, 0
// Bases count blocks of 64 words, while FRAME and ZBUF count pages of 32 blocks. kPalette is 256
// blocks after kTexture, but a 256 x 256 texture takes 1024, so only small textures leave the
// palette alone.
static constexpr int kDepthBase = 4480, kTexture = 6720, kPalette = 6976;

// Writes row by row, one word for each pixel whatever the format. pixels may be longer than width
// * height, but not shorter. The flush keeps old texels from being used afterwards.
static void Upload(int base, int bufferWidth, int format, int width, int height, std::span<const uint32_t> pixels) {
    for (int y = 0; y < height; y++) {
        GsWritePixels({base, bufferWidth, format}, 0, y,
                      pixels.subspan(static_cast<size_t>(y * width), static_cast<size_t>(width)));
    }
    GsWriteRegister(kGsTEXFLUSH, 0);
}

// The state the tests start from: colour at 0, depth at kDepthBase, and a depth test that lets
// everything pass but still writes depths. The PSM field of ZBUF has four bits, hence the mask.
static void PrepareScreen() {
    GsReset();
    GsWriteRegister(kGsFRAME_1, sceGsFrame{.FBW = 10});
    GsWriteRegister(kGsZBUF_1, sceGsZbuf{.ZBP = kDepthBase / 32, .PSM = kPSMZ24 & 15});
    GsWriteRegister(kGsXYOFFSET_1, sceGsXyoffset{.OFX = kLeft, .OFY = kTop});
    GsWriteRegister(kGsSCISSOR_1, sceGsScissor{.SCAX1 = kFieldWidth - 1, .SCAY1 = kFieldHeight - 1});
    GsWriteRegister(kGsTEST_1, sceGsTest{.ZTE = 1, .ZTST = kDepthAlways});
    // LCM 1 takes the mip level from K, 0 here, instead of from q, so distance doesn't change how
    // a texture is sampled.
    GsWriteRegister(kGsTEX1_1, sceGsTex1{.LCM = 1});
    GsWriteRegister(kGsPRMODECONT, 1);
}

static std::vector<uint32_t> Read(int base, int format, int x, int y, int width, int height) {
    std::vector<uint32_t> pixels(static_cast<size_t>(width * height));
    GsReadImage(base, 10, format, x, y, width, height, std::as_writable_bytes(std::span(pixels)));
    return pixels;
}
static std::vector<uint32_t> ReadScreen() { return Read(0, kPSMCT32, 0, 0, kFieldWidth, kFieldHeight); }

// A rectangle between two corners in sixteenths of a pixel, in one colour and depth.
static void Fill(int left, int top, int right, int bottom, uint32_t rgba, uint32_t depth = 0) {
    // PRIM must already say sprite: the first corner waits, the second draws. Pixels on the right
    // and bottom edges aren't covered, so a fill from 0 to 64 * 16 paints columns 0 to 63.
    GsWriteRegister(kGsRGBAQ, rgba);
    GsWriteRegister(kGsXYZF2, GsXyzf(kLeft + left, kTop + top, depth));
    GsWriteRegister(kGsXYZF2, GsXyzf(kLeft + right, kTop + bottom, depth));
}
static void FillScreen(uint32_t rgba, uint32_t depth = 0) {
    GsWriteRegister(kGsPRIM, kPrimSprite);
    Fill(0, 0, kFieldWidth * 16, kFieldHeight * 16, rgba, depth);
}

static float Random(float from, float to) {
    return from + (to - from) * static_cast<float>(GameRand()) / 2147483648.0f;
}

// Red counts columns, green counts rows: what a pixel shows says where it was taken from.
static void UseTextureOfPlaces() {
    // Texel x, y is word y * 256 + x, so column 3 of row 2 is 0x80000203. The alpha of 0x80 keeps
    // even texel 0, 0 from looking like the cleared screen.
    std::vector<uint32_t> texels(256 * 256);
    for (uint32_t i = 0; i < texels.size(); i++) texels[i] = i | 0x80000000;
    Upload(kTexture, 4, kPSMCT32, 256, 256, texels);
    GsWriteRegister(kGsTEX0_1, sceGsTex0{.TBP0 = kTexture, .TBW = 4, .TW = 8, .TH = 8, .TCC = 1});
}

// Measures around a circle of 256, as the texture repeats: 255 and 256.2 are 1 apart, not 255.
static int Distance(uint32_t a, double b) {
    const int d = std::abs(static_cast<int>(a) - static_cast<int>(std::floor(b)) % 256);
    return std::min(d, 256 - d);
}

// Against the definition, pixel by pixel: an edge owns the pixels on it if the triangle lies to its right or below it.
TEST(Raster, TrianglesCoverTheirPixelsAndShowTheRightTexelsAndDepths) {
    const struct {
        const char* name;
        int spread;  // of the corners, in pixels
        int count;
    } cases[] = {{"small", 7, 1000}, {"middling", 100, 50}, {"large", 900, 10}, {"far beyond the screen", 4000, 20}};
    PrepareScreen();
    UseTextureOfPlaces();
    for (const auto& [name, spread, count] : cases) {
        int wrongPixels = 0, wrongTexels = 0, wrongDepths = 0, drawn = 0;
        for (int n = 0; n < count; n++) {
            std::array<GsVertex, 3> v;
            const int x = RandomBelow(kFieldWidth * 16), y = RandomBelow(kFieldHeight * 16);
            for (GsVertex& corner : v) {
                // Each corner lies within spread / 2 pixels of x, y. The widest case would leave
                // the 16 bits without the clamp: 1728 - 2000 is below 0.
                corner.x = std::clamp(kLeft + x + RandomBelow(spread * 16) - spread * 8, 0, 65535);
                corner.y = std::clamp(kTop + y + RandomBelow(spread * 16) - spread * 8, 0, 65535);
                corner.z = static_cast<uint32_t>(RandomBelow(0x1000000));
                corner.rgba = 0x80808080;
                // s and t are sent multiplied by q, as the rasterizer divides by q at each pixel.
                // s / q starts below 0.9 at the corners, so no texel wraps around.
                corner.q = Random(0.5f, 1);
                corner.s = Random(0, 0.9f) * corner.q;
                corner.t = Random(0, 0.9f) * corner.q;
            }
            FillScreen(0);
            GsDraw(kPrimTriangle | kPrimTextured | kPrimGouraud, v);

            // Twice the area. Its sign tells which way round the corners go, and with 0 nothing
            // may be drawn. The products can go past 32 bits, hence double.
            const double area = static_cast<double>(v[1].x - v[0].x) * (v[2].y - v[0].y) -
                                static_cast<double>(v[2].x - v[0].x) * (v[1].y - v[0].y);
            // Tiles that reach over a triangle's edge must not show outside it.
            const int reach = spread / 2 + 10;
            const int left = std::max(x / 16 - reach, 0), width = std::min(x / 16 + reach, kFieldWidth) - left;
            const int top = std::max(y / 16 - reach, 0), height = std::min(y / 16 + reach, kFieldHeight) - top;
            const std::vector<uint32_t> colours = Read(0, kPSMCT32, left, top, width, height);
            const std::vector<uint32_t> depths = Read(kDepthBase, kPSMZ24, left, top, width, height);
            for (int i = 0; i < width * height; i++) {
                // A pixel is judged at the point of its whole coordinates, not half a pixel
                // further on.
                const int px = kLeft + (left + i % width) * 16, py = kTop + (top + i / width) * 16;
                bool inside = area != 0;
                double share[3];  // of the corner opposite to each edge
                for (int k = 0; k < 3; k++) {
                    const GsVertex &a = v[(k + 1) % 3], &b = v[(k + 2) % 3];
                    const int64_t dx = b.x - a.x, dy = b.y - a.y;
                    // Positive on the inner side of the edge from a to b, whichever way round the
                    // corners go. At the opposite corner it equals the size of area, so their
                    // quotient is that corner's share.
                    const int64_t side = (dx * (py - a.y) - dy * (px - a.x)) * (area < 0 ? -1 : 1);
                    // How side changes with a step to the right and a step down. If it grows to
                    // the right, the triangle lies to the right of the edge; a level edge counts
                    // if side grows downwards. So a pixel on an edge between two triangles belongs
                    // to just one of them.
                    const int64_t right = area < 0 ? dy : -dy, down = area < 0 ? -dx : dx;
                    const bool owns = right > 0 || (right == 0 && down > 0);
                    inside = inside && (owns ? side >= 0 : side > 0);
                    share[k] = static_cast<double>(side) / std::abs(area);
                }
                const uint32_t shown = colours[static_cast<size_t>(i)];
                // A missing pixel and one too many count alike; texels and depths are compared
                // only where a pixel is both due and shown.
                wrongPixels += inside != (shown != 0);
                if (!inside || shown == 0) continue;
                drawn++;
                // s, t and q are linear across the screen, but the texture coordinates aren't, so
                // the division comes after the mixing.
                const double q = share[0] * v[0].q + share[1] * v[1].q + share[2] * v[2].q;
                const double s = (share[0] * v[0].s + share[1] * v[1].s + share[2] * v[2].s) / q;
                const double t = (share[0] * v[0].t + share[1] * v[1].t + share[2] * v[2].t) / q;
                const double depth = share[0] * v[0].z + share[1] * v[1].z + share[2] * v[2].z;
                // Rounding may move a texel by one and a depth by two.
                wrongTexels += Distance(shown & 255, s * 256) > 1 || Distance(shown >> 8 & 255, t * 256) > 1;
                wrongDepths += std::abs(depths[static_cast<size_t>(i)] - depth) > 2;
            }
        }
        EXPECT_GT(drawn, 1000) << name;
        EXPECT_EQ(wrongPixels, 0) << name;
        EXPECT_EQ(wrongTexels, 0) << name;
        EXPECT_EQ(wrongDepths, 0) << name;
    }
}

TEST(Raster, AdjoiningPrimitivesCoverEveryPixelOnce) {
    PrepareScreen();
    // Adds the source, times 128 / 128, to what is there. The net adds 1 to red, the two large
    // triangles 1 to green, the sprites 1 to blue: a gap leaves 0 in its byte, a pixel drawn twice
    // gives 2.
    GsWriteRegister(kGsALPHA_1, sceGsAlpha{.B = kBlendZero, .C = kBlendFix, .D = kBlendDestination, .FIX = 128});
    FillScreen(0);

    // A net of triangles around the screen, its corners moved at will.
    constexpr int kAcross = 40, kDown = 20, kStep = 40 * 16;
    std::array<std::array<GsVertex, kAcross>, kDown> net;
    for (int y = 0; y < kDown; y++) {
        for (int x = 0; x < kAcross; x++) {
            // A corner moves by less than half a step, so no cell folds over itself.
            net[y][x].x = kLeft + (x - kAcross / 2) * kStep + kFieldWidth * 8 + RandomBelow(kStep / 2);
            net[y][x].y = kTop + (y - kDown / 2) * kStep + kFieldHeight * 8 + RandomBelow(kStep / 2);
            net[y][x].rgba = 1;
        }
    }
    for (int y = 0; y + 1 < kDown; y++) {
        for (int x = 0; x + 1 < kAcross; x++) {
            const GsVertex &a = net[y][x], &b = net[y][x + 1], &c = net[y + 1][x], &d = net[y + 1][x + 1];
            // Both orders cut the cell from a to d: the fan into a b d and a d c, the strip into b
            // a d and a d c. Neighbouring cells alternate, so fans and strips meet at their edges.
            const std::array<GsVertex, 4> fan = {a, b, d, c}, strip = {b, a, d, c};
            GsDraw((x + y) % 2 ? kPrimTriangleFan | kPrimBlend : kPrimTriangleStrip | kPrimBlend,
                   (x + y) % 2 ? fan : strip);
        }
    }
    // Two triangles as large as they can be, and rows of sprites.
    std::array<GsVertex, 4> whole;
    // The edge that the two triangles share, from top right to bottom left, runs across the middle
    // of the screen.
    for (int i = 0; i < 4; i++) {
        whole[i].x = i % 2 ? 65535 : 0;
        whole[i].y = i / 2 ? 65000 : 3;
        whole[i].rgba = 0x100;
    }
    GsDraw(kPrimTriangleStrip | kPrimBlend, whole);
    GsWriteRegister(kGsPRIM, kPrimSprite | kPrimBlend);
    for (int y = 0; y < kFieldHeight * 16;) {
        // Sizes from 1 to 600 sixteenths put edges between pixels, and each sprite starts exactly
        // where the last one ended.
        const int bottom = y + 1 + RandomBelow(600);
        for (int x = 0; x < kFieldWidth * 16;) {
            const int right = x + 1 + RandomBelow(600);
            Fill(x, y, right, bottom, 0x10000);
            x = right;
        }
        y = bottom;
    }
    int wrong = 0;
    for (const uint32_t pixel : ReadScreen()) wrong += (pixel & 0xFFFFFF) != 0x010101;
    EXPECT_EQ(wrong, 0);
}

// The same memory is first the target, then the texture, with no TEXFLUSH between. The second
// round has another colour, so texels kept from the first would show. Fill sends no UV; any texel
// will do, as they all have one colour.
TEST(Raster, WhatIsDrawnCanBeSampledAtOnce) {
    PrepareScreen();
    FillScreen(0);
    const sceGsTex0 target = {.TBP0 = kTexture, .TBW = 1, .TW = 6, .TH = 6, .TCC = 1};
    for (uint32_t colour : {0x80112233u, 0x80445566u}) {
        GsWriteRegister(kGsFRAME_1, sceGsFrame{.FBP = kTexture / 32, .FBW = 1});
        GsWriteRegister(kGsPRIM, kPrimSprite);
        Fill(0, 0, 64 * 16, 64 * 16, colour);
        GsWriteRegister(kGsFRAME_1, sceGsFrame{.FBW = 10});
        GsWriteRegister(kGsTEX0_1, target);
        GsWriteRegister(kGsPRIM, kPrimSprite | kPrimTextured | kPrimUV);
        Fill(0, 0, 16 * 16, 16 * 16, 0x80808080);
        EXPECT_EQ(Read(0, kPSMCT32, 5, 5, 1, 1)[0], colour);
    }
}

TEST(Raster, DrawingIn24BitsKeepsTheTopByte) {
    PrepareScreen();
    // PSMT8H lies in the top byte of the 32-bit words, so 0x5A has to outlast a fill whose colour
    // has 0xFF there.
    for (const int base : {0, kDepthBase}) {
        GsWritePixels({base, 10, kPSMT8H}, 8, 8, std::vector<uint32_t>(8, 0x5A));
    }
    GsWriteRegister(kGsFRAME_1, sceGsFrame{.FBW = 10, .PSM = kPSMCT24});
    FillScreen(0xFF112233, 0x445566);
    EXPECT_EQ(Read(0, kPSMCT32, 8, 8, 1, 1)[0], 0x5A112233);
    EXPECT_EQ(Read(kDepthBase, kPSMZ32, 8, 8, 1, 1)[0], 0x5A445566);
}

// One pixel after one sprite, in 0xAABBGGRR.
TEST(Raster, APixelPassesItsTestsAndIsMixedAsTheRegistersSay) {
    constexpr uint64_t kPlain = kPrimSprite, kMixed = kPrimSprite | kPrimBlend;
    constexpr uint64_t kTexel = kPrimSprite | kPrimTextured | kPrimUV;
    constexpr uint32_t kOld = 0x80402010;
    // A blend gives (A - B) * C / 128 + D; fields left at 0 mean the sprite's colour and alpha.
    // "half over" in red: (0x90 - 0x10) * 0x40 / 128 + 0x10 = 0x50. Results stop at 0 and 0xFF, as
    // for 0x10 - 0x30 in the red of "taken off". The alpha written is the sprite's own.
    const uint64_t normal = sceGsAlpha{.B = kBlendDestination, .D = kBlendDestination};
    const uint64_t add = sceGsAlpha{.B = kBlendZero, .D = kBlendDestination};
    const uint64_t subtract = sceGsAlpha{.A = kBlendZero, .D = kBlendDestination};
    const uint64_t dim =
        sceGsAlpha{.A = kBlendDestination, .B = kBlendZero, .C = kBlendFix, .D = kBlendZero, .FIX = 64};
    const uint64_t keep = sceGsAlpha{.A = kBlendZero, .B = kBlendZero, .C = kBlendFix, .D = kBlendDestination};
    const sceGsTest always = {.ZTE = 1, .ZTST = kDepthAlways}, nearer = {.ZTE = 1, .ZTST = kDepthGreaterEqual};
    const uint64_t opaque = sceGsTest{.ATE = 1, .ATST = kAlphaGreaterEqual, .AREF = 0x40, .ZTE = 1, .ZTST = 1};
    // DATM is the value that the top bit of the pixel there must have. kOld has 1, so DATM 1 draws
    // and DATM 0 doesn't.
    const uint64_t overTopBit = sceGsTest{.DATE = 1, .DATM = 1, .ZTE = 1, .ZTST = 1};
    const uint64_t underTopBit = sceGsTest{.DATE = 1, .DATM = 0, .ZTE = 1, .ZTST = 1};
    const sceGsTex0 texture = {.TBP0 = kTexture, .TBW = 1, .TW = 3, .TH = 3, .TCC = 1};
    sceGsTex0 vertexAlpha = texture, bits24 = texture, indexed = texture;
    // With TCC 0 the alpha comes from the vertex. A 24-bit texel has none and gets TA0 from TEXA,
    // 0x77. The PSMT8H index is the top byte of the texel's word, 0x60.
    vertexAlpha.TCC = 0;
    bits24.PSM = kPSMCT24;
    indexed.PSM = kPSMT8H;
    indexed.CBP = kPalette;

    struct Case {
        const char* name;
        uint64_t primitive;
        // The low 24 bits of depth are the depth, the top byte is the fog value.
        uint32_t rgba, depth;  // the depth there is 100
        uint8_t gsRegister;
        uint64_t value;
        uint32_t expected;
    };
    // Set bits in FBMSK keep the old pixel: 0x80002010 stays of kOld, and the free bits add
    // 0x00FF000F. Texels are multiplied by the colour over 128: 0x20 * 0x40 / 128 = 0x10. Fog 0x3F
    // gives the colour 63 parts of 256 and FOGCOL 193, so red is (63 * 0x80 + 193 * 0xFF) / 256 =
    // 0xDF.
    const Case cases[] = {
        {"plain", kPlain, 0x01020304, 0, kGsTEST_1, always, 0x01020304},
        {"half over", kMixed, 0x40C0A090, 0, kGsALPHA_1, normal, 0x40806050},
        {"added", kMixed, 0x80FF0030, 0, kGsALPHA_1, add, 0x80FF2040},
        {"taken off", kMixed, 0x80100030, 0, kGsALPHA_1, subtract, 0x80302000},
        {"half of what is there", kMixed, 0x11FFFFFF, 0, kGsALPHA_1, dim, 0x11201008},
        {"alpha alone", kMixed, 0x22FFFFFF, 0, kGsALPHA_1, keep, 0x22402010},
        {"some bits", kPlain, 0xFFFFFFFF, 0, kGsFRAME_1, sceGsFrame{.FBW = 10, .FBMSK = 0xFF00FFF0}, 0x80FF201F},
        {"as near", kPlain, 1, 100, kGsTEST_1, nearer, 1},
        {"behind", kPlain, 1, 99, kGsTEST_1, nearer, kOld},
        {"opaque enough", kPlain, 0x40000001, 0, kGsTEST_1, opaque, 0x40000001},
        {"too transparent", kPlain, 0x3F000001, 0, kGsTEST_1, opaque, kOld},
        {"over the top bit", kPlain, 1, 0, kGsTEST_1, overTopBit, 1},
        {"not over the top bit", kPlain, 1, 0, kGsTEST_1, underTopBit, kOld},
        {"texel as it is", kTexel, 0x80808080, 0, kGsTEX0_1, texture, 0x60402010},
        {"texel in a colour", kTexel, 0x40FF4080, 0, kGsTEX0_1, texture, 0x307F1010},
        {"alpha of the vertex", kTexel, 0x33808080, 0, kGsTEX0_1, vertexAlpha, 0x33402010},
        {"24 bits", kTexel, 0x80808080, 0, kGsTEX0_1, bits24, 0x77402010},
        {"colour 0x60 of the table", kTexel, 0x80808080, 0, kGsTEX0_1, indexed, 0x01020360},
        {"in fog", kPlain | kPrimFog, 0x80FF0080, 0x3F000000, kGsFOGCOL, 0x0080FF, 0x803E60DF},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        PrepareScreen();
        GsWriteRegister(kGsTEXA, sceGsTexa{.TA0 = 0x77, .AEM = 1});
        Upload(kTexture, 1, kPSMCT32, 8, 8, std::vector<uint32_t>(64, 0x60402010));
        std::array<uint32_t, 256> palette;
        // Bits 3 and 4 of the index are swapped in a stored palette: colour 8 lies at 16 and
        // colour 16 at 8. Each colour has its index in red.
        for (uint32_t i = 0; i < 256; i++) palette[(i & ~0x18u) | (i & 8) << 1 | (i & 16) >> 1] = 0x01020300 | i;
        Upload(kPalette, 1, kPSMCT32, 16, 16, palette);
        // The fill goes before the case's register, or a mask or test there would change the
        // background too. It also sets PRIM, so the case's primitive has to follow.
        FillScreen(kOld, 100);
        GsWriteRegister(c.gsRegister, c.value);
        GsWriteRegister(kGsPRIM, c.primitive);
        GsWriteRegister(kGsRGBAQ, c.rgba);
        // UV equals the place in pixels, so pixel 3, 3 shows texel 3, 3. XYZF2 takes up the UV set
        // at that moment, so UV goes first.
        for (const int corner : {0, 8 * 16}) {
            GsWriteRegister(kGsUV, GsUv(corner, corner));
            GsWriteRegister(kGsXYZF2, GsXyzf(kLeft + corner, kTop + corner, c.depth & 0xFFFFFF,
                                             static_cast<uint8_t>(c.depth >> 24)));
        }
        EXPECT_EQ(Read(0, kPSMCT32, 3, 3, 1, 1)[0], c.expected) << std::hex << Read(0, kPSMCT32, 3, 3, 1, 1)[0];
    }
}

// A floor from the eye to the horizon, whose mip levels are red, green and blue.
TEST(Raster, MipLevelsFollowTheDistance) {
    PrepareScreen();
    FillScreen(0x80804020);
    std::vector<uint32_t> levels;
    for (int level = 0; level < 3; level++) {
        const int size = 64 >> level;
        for (int i = 0; i < size * size; i++) {
            // Four by four squares on every level. Even a dark one, 0x60, mixed half and half with
            // another level still gives 0x30, above the limit of 0x20 below.
            const bool dark = (i / size / (size / 4) + i % size / (size / 4)) % 2;
            levels.push_back(0x80000000 | (dark ? 0x60u : 0xFFu) << level * 8);
        }
    }
    const std::span<const uint32_t> texels = levels;
    Upload(kTexture, 1, kPSMCT32, 64, 64, texels);
    // The levels lie directly behind each other, as MTBA 1 expects: 64 x 64 words are 64 blocks
    // and 32 x 32 are 16, so the third starts at 80.
    Upload(kTexture + 64, 1, kPSMCT32, 32, 32, texels.subspan(64 * 64));
    Upload(kTexture + 80, 1, kPSMCT32, 16, 16, texels.subspan(64 * 64 + 32 * 32));
    // The level is log2 of 1 / q plus K, which counts sixteenths: -56 / 16 = -3.5. 1 / q is the
    // distance, so 16 gives 4 - 3.5 = 0.5. MMIN 5 mixes the two nearest levels.
    GsWriteRegister(kGsTEX0_1, sceGsTex0{.TBP0 = kTexture, .TBW = 1, .TW = 6, .TH = 6, .TCC = 1});
    // Half way from the first level to the second at a distance of 16.
    GsWriteRegister(kGsTEX1_1, sceGsTex1{.MXL = 2, .MMAG = 1, .MMIN = 5, .MTBA = 1, .K = 0x1000 - 56});
    std::array<GsVertex, 4> floor;
    for (int i = 0; i < 4; i++) {
        const float distance = i / 2 ? 2 : 200;
        GsVertex& corner = floor[i];
        corner.q = 1 / distance;
        corner.x = kLeft + kFieldWidth * 8 + static_cast<int>((i % 2 ? 640 : -640) * 16 * corner.q);
        corner.y = kTop + static_cast<int>((20 + 400 * corner.q) * 16);
        corner.rgba = 0x80808080;
        corner.s = (i % 2 ? 2.0f : 0.0f) * corner.q;
        corner.t = distance / 4 * corner.q;
        corner.fog = 255;
    }
    GsDraw(kPrimTriangleStrip | kPrimTextured, floor);

    const std::vector<uint32_t> picture = ReadScreen();
    SavePicture("mip_levels", picture);
    // Row 153 is at distance 3, which stays on the first level; row 45 at 16, half way; row 38 at
    // about 22, level 0.97; row 24 at 100, level 3.1, which MXL holds at 2.
    const struct {
        int row;  // 400 / distance below the horizon, which is in row 20
        bool red, green, blue;
    } cases[] = {
        {153, true, false, false}, {45, true, true, false}, {38, false, true, false}, {24, false, false, true}};
    for (const auto& [row, red, green, blue] : cases) {
        const uint32_t pixel = picture[static_cast<size_t>(row * kFieldWidth + kFieldWidth / 2)];
        EXPECT_EQ((pixel & 0xFF) > 0x20, red) << row << std::hex << " " << pixel;
        EXPECT_EQ((pixel >> 8 & 0xFF) > 0x20, green) << row << std::hex << " " << pixel;
        EXPECT_EQ((pixel >> 16 & 0xFF) > 0x20, blue) << row << std::hex << " " << pixel;
    }
}

static uint64_t RandomWord() {
    return static_cast<uint64_t>(GameRand()) << 40 ^ static_cast<uint64_t>(GameRand()) << 20 ^
           static_cast<uint64_t>(GameRand());
}

// Registers with values that the game may send, and now and then with any at all.
static void SendRandomRegister() {
    static constexpr uint8_t kRegisters[] = {kGsTEX0_1,  kGsTEX1_1, kGsTEXA,   kGsCLAMP_1, kGsFOGCOL,     kGsSCISSOR_1,
                                             kGsALPHA_1, kGsTEST_1, kGsZBUF_1, kGsFRAME_1, kGsXYOFFSET_1, kGsTRXDIR};
    const uint8_t address = kRegisters[RandomBelow(sizeof kRegisters)];
    const auto below = [](int n) { return static_cast<uint64_t>(RandomBelow(n)); };
    const uint64_t formats[] = {kPSMCT32, kPSMCT24, kPSMT8, kPSMT8H};
    // This stays one time in twenty, and always for TEXA, FOGCOL and TRXDIR, which the switch
    // leaves alone.
    uint64_t value = RandomWord();
    if (RandomBelow(20) > 0) {
        switch (address) {
            case kGsTEX0_1:
                value = sceGsTex0{.TBP0 = below(0x4000),
                                  .TBW = below(11),
                                  .PSM = formats[below(4)],
                                  .TW = below(10),
                                  .TH = below(10),
                                  .TCC = below(2),
                                  .CBP = below(0x4000)};
                break;
            case kGsTEX1_1:
                value =
                    sceGsTex1{.LCM = below(2), .MXL = below(3), .MMAG = below(2), .MMIN = below(6), .K = below(4096)};
                break;
            // 0 repeats the texture in both directions, 5 clamps it in both.
            case kGsCLAMP_1: value = below(2) * 5; break;
            case kGsSCISSOR_1:
                value = sceGsScissor{
                    .SCAX0 = below(99), .SCAX1 = 540 + below(101), .SCAY0 = below(50), .SCAY1 = 174 + below(52)};
                break;
            case kGsTEST_1:
                value = sceGsTest{.ATE = below(2),
                                  .ATST = kAlphaGreaterEqual,
                                  .AREF = below(160),
                                  .DATE = below(8) == 0,
                                  .DATM = below(2),
                                  .ZTE = 1,
                                  .ZTST = 1 + below(3)};
                break;
            case kGsZBUF_1: value = sceGsZbuf{.ZBP = 140, .PSM = below(2), .ZMSK = below(2)}; break;
            case kGsFRAME_1:
                // Page 140 is where ZBUF puts the depths, so colours may land on the depths in
                // use.
                value = sceGsFrame{.FBP = below(3) * 70,
                                   .FBW = 10,
                                   .PSM = below(2),
                                   .FBMSK = below(4) ? 0 : RandomWord() & 0xFFFFFFFF};
                break;
            case kGsXYOFFSET_1: value = sceGsXyoffset{.OFX = kLeft, .OFY = kTop + below(2) * 8}; break;
            default: break;
        }
    }
    GsWriteRegister(address, value);
}

static void DrawAnything(uint32_t seed) {
    // The same seed gives each build the same registers and vertices.
    GameSrand(seed);
    for (int i = 0; i < 300; i++) {
        SendRandomRegister();
        if (i % 3) continue;
        const bool isWild = RandomBelow(30) == 0;
        // The six attribute bits of PRIM, from Gouraud in bit 3 to UV in bit 8.
        const uint32_t attributes = static_cast<uint32_t>(RandomBelow(64)) << 3;
        // From 0 to 7 vertices, so some draws have too few for a single triangle.
        std::vector<GsVertex> vertices(static_cast<size_t>(RandomBelow(8)));
        const int x = kLeft + RandomBelow(640 * 16), y = kTop + RandomBelow(224 * 16), size = 16 << RandomBelow(10);
        for (GsVertex& vertex : vertices) {
            vertex.x = isWild ? static_cast<int>(RandomWord()) : x + RandomBelow(size);
            vertex.y = isWild ? static_cast<int>(RandomWord()) : y + RandomBelow(size);
            vertex.z = static_cast<uint32_t>(RandomWord());
            vertex.rgba = static_cast<uint32_t>(RandomWord());
            for (float* value : {&vertex.s, &vertex.t, &vertex.q}) {
                *value = isWild ? std::bit_cast<float>(static_cast<uint32_t>(RandomWord())) : Random(0.1f, 3);
            }
            vertex.fog = Random(0, 255);
        }
        GsDraw(static_cast<uint32_t>(kPrimTriangle + RandomBelow(3)) | attributes, vertices);
        GsWriteRegister(kGsPRIM, kPrimSprite | attributes);
        // The same vertices go through the registers once more, as sprites: every second XYZF2
        // draws one.
        for (const GsVertex& vertex : vertices) {
            GsWriteRegister(kGsRGBAQ, vertex.rgba | static_cast<uint64_t>(std::bit_cast<uint32_t>(vertex.q)) << 32);
            GsWriteRegister(kGsST, std::bit_cast<uint32_t>(vertex.s) |
                                       static_cast<uint64_t>(std::bit_cast<uint32_t>(vertex.t)) << 32);
            GsWriteRegister(kGsUV, RandomWord());
            GsWriteRegister(kGsXYZF2, GsXyzf(vertex.x, vertex.y, vertex.z, static_cast<uint8_t>(vertex.fog)));
        }
    }
}

// Whatever the registers hold, nothing outside graphics memory is touched (the sanitizers watch), and the inner loops
// for any processor give the same picture to the bit.
TEST(Raster, AllBuildsDrawTheSameWhateverIsSent) {
    // The plain loops have to come first, as their memory is what the others are compared with.
    // The others join only if the processor can run them.
    std::vector<const RasterLoops*> builds = {&kRasterPlain};
    if (__builtin_cpu_supports("avx2")) builds.push_back(&kRasterAvx2);
    if (__builtin_cpu_supports("x86-64-v4")) builds.push_back(&kRasterAvx512);
    std::vector<uint8_t> memory;
    for (uint32_t seed = 1; seed <= 40; seed++) {
        for (const RasterLoops* loops : builds) {
            PrepareScreen();
            GameSrand(seed);
            // Noise in all of memory gives textures, palettes and depths some content wherever the
            // registers point, and the seed makes it the same for each build.
            for (size_t i = 0; i < kGsMemorySize; i += 4) {
                const int word = GameRand();
                std::memcpy(&gsMemory[i], &word, 4);
            }
            rasterLoops = loops;
            DrawAnything(seed);
            // gsMemory is read directly after this, so all drawing has to be done first.
            GsFinishDrawing();
            if (loops == &kRasterPlain) memory.assign(gsMemory, gsMemory + kGsMemorySize);
            ASSERT_EQ(std::memcmp(memory.data(), gsMemory, kGsMemorySize), 0) << "seed " << seed;
        }
    }
}
