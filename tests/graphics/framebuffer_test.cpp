/*
 * Checks what reaches graphics memory and the display: fields, copies of the screen, shadows,
 * depth probes, the drawing window and captures. Each frame draws a field of 640 x 224, and two
 * fields interleave to a picture of 448 lines, so many tests run once for either field. Frame
 * leaves the drawn field in picture, and Read replaces it with another piece of memory, such as
 * the render target at mgTopVRAM.
 */
#include "graphics/framebuffer.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "graphics/drawing.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "platform/clock.h"
#include "platform/disc.h"
#include "platform/gs_memory.h"

using FrameBuffer = Drawing;

// A render target of 640 x 448.
static constexpr sceGsTex0 kTarget{.TBP0 = mgTopVRAM, .TBW = 10, .PSM = kPSMCT32, .TW = 10, .TH = 9, .TCC = 1};

TEST_F(FrameBuffer, APersonSeesEveryLineInItsPlace) {
    constexpr spRGBA kWhite{255, 255, 255, 128};
    // The first and the last line, and even and odd ones between them, so that a swapped or
    // shifted field shows.
    constexpr int kLines[] = {0, 100, 201, 302, 447};
    for (int i = 0; i < kFieldsUntilStill; i++) {
        Frame([&](sceVif1Packet* packet) {
            for (int line : kLines) set2DSpriteC4(packet, {100, line, 50, 1}, &kWhite, &kWhite, &kWhite, &kWhite);
            set2DSpriteRot(packet, quarters, {420, 220, 300, 300}, {0, 0, 64, 64}, 150, 150, 0.4f, 128, 128, 128, 128);
        });
    }
    const auto shown = ShownPicture();
    // The shown picture takes the place of the field that Frame read. Both have the same width, so
    // At and Save work on it too.
    picture.assign(shown.begin(), shown.end());
    Save("shown");
    for (int y = 0; y < kPictureHeight; y++) {
        const bool drawn = std::ranges::find(kLines, y) != std::end(kLines);
        // Column 120 is inside the drawn lines, which span 100 to 150, and left of the turned
        // sprite.
        EXPECT_EQ(At(120, y), drawn ? 0xFFFFFFu : 0u) << "line " << y;
    }
}

TEST_F(FrameBuffer, BothFieldsMakeOneImage) {
    // The image is made in the list of the third frame: the second one is shown, the third not drawn yet.
    Frame([](sceVif1Packet*) { MGFillBox(kWholeScreen, 255, 0, 0, 128); });
    // Taken between the frames, because the second one moves on to another field.
    const int field = VSyncField;
    Frame([](sceVif1Packet*) {
        MGFillBox(kWholeScreen, 0, 255, 0, 128);
        MGMoveFrameBuffImage(&kTarget, 0, 0, 0);
    });
    Read(mgTopVRAM, 640, 448);
    // The frame built while an odd field is shown belongs to the odd lines.
    EXPECT_EQ(At(0, field ? 0 : 1), 0x00FF00u);
    EXPECT_EQ(At(639, field ? 1 : 0), 0xFF0000u);
    EXPECT_EQ(At(639, 446), At(0, 0));
    EXPECT_EQ(At(0, 447), At(639, 1));
}

TEST_F(FrameBuffer, StretchedCopyFillsItsPlace) {
    for (int field = 0; field < 2; field++) {
        Frame([&](sceVif1Packet* packet) {
            set2DSprite(packet, quarters, {0, 0, 640, 448}, {0, 0, 64, 64});
            sceGsTex0 screen;
            MGGetFBuffTex(&screen);
            // Places are in sixteenths of a pixel, so the screen is copied to half its width, 320
            // x 224.
            MGStretchMoveImage(&screen, kWholeScreen, &kTarget, {0, 0, 320 * 16, 224 * 16});
            // Afterwards the screen is drawn on as before.
            MGFillBox({0, 0, 16 * 16, 16 * 16}, 0, 0, 0, 128);
        });
        EXPECT_EQ(At(8, 8), 0u);
        // Beside the black box of 16 x 16 the screen still shows the sprite, so the box went to
        // the screen and not to the target.
        EXPECT_EQ(At(20, 8), 0xFF0000u);
        Read(mgTopVRAM, 640, 224);
        Save(field ? "half_width_1" : "half_width_0");
        EXPECT_EQ(At(150, 8), 0xFF0000u);
        EXPECT_EQ(At(170, 8), 0x00FF00u);
        EXPECT_EQ(At(150, 120), 0x0000FFu);
        EXPECT_EQ(At(318, 220), 0xFFFFFFu);
        EXPECT_EQ(At(321, 100), 0u);
    }
}

TEST_F(FrameBuffer, StretchedCopyOfALateFrameIsWhole) {
    for (int field = 0; field < 2; field++) {
        // Lines that the copy leaves out would show this pattern instead of white.
        std::fill_n(gsMemory + mgTopVRAM * 256, 640 * 224 * 4, uint8_t{0x55});  // textures that lay there
        Frame([&](sceVif1Packet*) {
            MGFillBox(kWholeScreen, 255, 255, 255, 128);
            sceGsTex0 screen;
            MGGetFBuffTex(&screen);
            MGStretchMoveImage(&screen, kWholeScreen, &kTarget, {0, 0, 320 * 16, 224 * 16});
            WaitVBlank();  // it takes longer than a field
        });
        // Makes sure that the frame really was late; otherwise the check below would prove
        // nothing.
        EXPECT_EQ(over_vsync, 1);
        Read(mgTopVRAM, 640, 224);
        EXPECT_EQ(At(150, 0), 0xFFFFFFu);
        for (int i = 0; i < 2; i++) Frame([](sceVif1Packet*) {});  // in time, until it is the other field's turn
    }
}

TEST_F(FrameBuffer, ShadowsDimTheScreenOnce) {
    Frame([](sceVif1Packet*) {
        MGFillBox(kWholeScreen, 200, 100, 40, 128);
        MGBeginDrawShadow(kTarget);
        MGFillBox({100 * 16, 50 * 16, 100 * 16, 50 * 16}, 255, 255, 255, 128);
        MGFillBox({150 * 16, 50 * 16, 100 * 16, 50 * 16}, 1, 0, 0, 128);
        // 32 of 128 takes away a quarter: 200, 100, 40 become 150, 75, 30, which is 0x964B1E.
        MGEndDrawShadow(32);
    });
    Save("shadow");
    EXPECT_TRUE(IsColour(At(50, 60), 0xC86428));
    EXPECT_TRUE(IsColour(At(120, 60), 0x964B1E));
    // Both boxes cover this pixel, yet it is no darker than where there is one.
    EXPECT_TRUE(IsColour(At(170, 60), 0x964B1E));
    // Here lies just the second box. Its colour is nearly black but dims as much as the white one.
    EXPECT_TRUE(IsColour(At(240, 99), 0x964B1E));
    EXPECT_TRUE(IsColour(At(260, 60), 0xC86428));
}

TEST_F(FrameBuffer, ProbesTellTheDepthOfTheFinishedFrame) {
    const auto quad = [](sceVif1Packet* packet, int x, int y, int w, int h, int z) {
        const int left = kScreenX + x * 16, top = kScreenY + y * 16, right = left + w * 16, bottom = top + h * 16;
        setColSprite(packet, {left, top, z}, {right, top, z}, {left, bottom, z}, {right, bottom, z}, 9, 9, 9, 128);
    };
    Frame([&](sceVif1Packet* packet) {
        quad(packet, 0, 0, 640, 224, 5000);
        // A larger z is nearer, so this covers the right half of the first quad.
        quad(packet, 320, 0, 320, 224, 70000);
        quad(packet, 400, 100, 20, 20, 3000);  // hidden
    });
    const struct {
        // Probes count in the 448 lines of the picture. They answer from 4 to 636 across and from
        // 4 to 444 down, and give -1 outside of that.
        int x, y, z;
    } cases[] = {{4, 4, 5000},   {100, 200, 5000}, {410, 220, 70000}, {321, 200, 5000}, {636, 444, 70000},
                 {637, 200, -1}, {3, 200, -1},     {100, 3, -1},      {100, 445, -1}};
    for (int i = 0; i < 9; i++) mgPickZBuff[i] = {1, cases[i].x, cases[i].y, 0};
    // The first number switches a probe on. This one is off, so its 77 has to stay.
    mgPickZBuff[9] = {0, 100, 200, 77};
    // The probes were set after the quads were drawn; one more frame, even an empty one, fills in
    // their answers.
    Frame([](sceVif1Packet*) {});
    for (int i = 0; i < 9; i++) EXPECT_NEAR(mgPickZBuff[i].z, cases[i].z, 1) << cases[i].x << " " << cases[i].y;
    EXPECT_EQ(mgPickZBuff[9].z, 77);
}

TEST_F(FrameBuffer, NothingIsDrawnOutsideTheWindow) {
    Frame([](sceVif1Packet*) {});
    // In sixteenths of a pixel this reaches from -10 to 670 across and from -10 to 290 down, past
    // the screen on all sides.
    const auto everywhere = [](sceVif1Packet*) { MGFillBox({-160, -160, 680 * 16, 300 * 16}, 255, 255, 255, 128); };
    // The neighbours of the screen in graphics memory stay as they were: the other buffer, the depth, the textures.
    for (int buffer = 0; buffer < 2; buffer++) {
        const std::vector<uint8_t> before(gsMemory, gsMemory + kGsMemorySize);
        // Has to be read before the frame: with DBuffID at 1 the coming frame draws from 0,
        // otherwise from block 2240. One buffer is 640 * 224 * 4 bytes, or 2240 blocks of 256.
        const size_t start = DBuffID ? 0 : 2240 * 256;
        Frame([&](sceVif1Packet* packet) {
            MGSetWindowRect();
            everywhere(packet);
        });
        EXPECT_EQ(At(0, 0), 0xFFFFFFu);
        EXPECT_EQ(At(639, 223), 0xFFFFFFu);
        for (size_t i = 0; i < kGsMemorySize; i++) {
            const bool drawn = i >= start && i < start + 2240 * 256;
            ASSERT_TRUE(drawn || gsMemory[i] == before[i]) << "block " << i / 256;
        }
    }
    Frame([&](sceVif1Packet* packet) {
        MGSetWindowRect({100, 20, 200, 50});
        everywhere(packet);
    });
    for (const auto& [x, y, inside] : {std::tuple(49, 40, false),
                                       {50, 20, true},
                                       {300, 70, true},
                                       {301, 70, false},
                                       {300, 71, false},
                                       {50, 19, false}}) {
        EXPECT_EQ(At(x, y) != 0, inside) << x << " " << y;
    }
    // The next frame has the whole screen again.
    Frame(everywhere);
    EXPECT_EQ(At(0, 0), 0xFFFFFFu);
}

TEST_F(FrameBuffer, CapturesBothFieldsAsOnePicture) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "capture_test";
    // Files of an earlier run would otherwise be taken for this capture.
    std::filesystem::remove_all(folder);
    SetHostFolder(folder);
    mgCaptureFlag = 1;
    // Each frame has half of the lines, so the capture needs two and then clears its flag.
    for (int i = 0; i < 2; i++) {
        Frame([this](sceVif1Packet* packet) { set2DSprite(packet, quarters, {0, 0, 640, 448}, {0, 0, 64, 64}); });
    }
    EXPECT_EQ(mgCaptureFlag, 0);
    std::ifstream stream(folder / "capture/i00000.tga", std::ios::binary);
    const std::vector<uint8_t> file(std::istreambuf_iterator<char>(stream), {});
    // Removed before the checks, so that a failure leaves no files behind.
    std::filesystem::remove_all(folder);
    ASSERT_EQ(file.size(), 18u + 640 * 448 * 3);
    // The bottom row comes first; blue, green, red.
    EXPECT_EQ(std::vector(file.begin() + 18 + 30, file.begin() + 18 + 33), (std::vector<uint8_t>{255, 0, 0}));
    // The file ends with the top right pixel, which is green.
    EXPECT_EQ(std::vector(file.end() - 3, file.end()), (std::vector<uint8_t>{0, 255, 0}));
}
