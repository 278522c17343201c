/*
 * Draws thin lines through the graphics registers and looks for them in the picture that is
 * finally shown. Drawing goes into one of two buffers, a swap exchanges them, and the fields shown
 * are joined into a picture of twice their height. The tests cover showing a buffer early and
 * keeping a still scene steady when the fields do not alternate.
 */
#include "platform/display.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/gs.h"
#include "support/pictures.h"

// Draws one line of the 448-line picture, half as high as a line of a field.
static void DrawLine(int line, uint32_t colour) {
    const int left = (2048 - kFieldWidth / 2) * 16;
    const int top = (2048 - kFieldHeight / 2) * 16 + line * 8;
    GsWriteRegister(kGsPRIM, kPrimSprite);
    GsWriteRegister(kGsRGBAQ, colour);
    GsWriteRegister(kGsXYZ2, GsXyz(left, top, 1));
    GsWriteRegister(kGsXYZ2, GsXyz(left + kFieldWidth * 16, top + 8, 1));
}

TEST(Display, ADrawnPictureCanBeShownBeforeTheNextSwapAndIsShownOnce) {
    static sceGsDBuff buffers;
    static int pictures = 0;
    sceGsResetGraph(0, 1, 2, 1);
    sceGsSetDefDBuff(&buffers, kPSMCT32, kFieldWidth, kFieldHeight, kDepthGreaterEqual, kPSMZ24, 1);
    SetPictureTask([](bool) { pictures++; });
    sceGsSwapDBuff(&buffers, 1);
    for (int frame = 0; frame < 4; frame++) {
        sceGsSwapDBuff(&buffers, frame & 1);
        const int before = pictures;
        DrawLine(2 * frame, 0x80000010u + frame);
        ShowDrawnBuffer(buffers.disp[1 - (frame & 1)]);
        EXPECT_EQ(ShownPicture()[2 * frame * kFieldWidth] & 0xFFFFFF, 0x10u + frame);
        EXPECT_EQ(pictures, before + 1);
        // The swap before the loop, the first one in it and the early showing make 3. After that
        // only the early showing adds one per frame.
        EXPECT_EQ(pictures, frame + 3) << "the swap has shown it again";
    }
    // The task stays installed beyond the test, so it is taken out again.
    SetPictureTask(nullptr);
}

TEST(Display, EveryLineOfAStillSceneIsInItsPlaceAndStaysThere) {
    static sceGsDBuff buffers;
    sceGsResetGraph(0, 1, 2, 1);
    sceGsSetDefDBuff(&buffers, kPSMCT32, kFieldWidth, kFieldHeight, kDepthGreaterEqual, kPSMZ24, 1);
    for (sceGsClear& clear : buffers.clear) clear = {.r = 1, .g = 2, .b = 3, .a = 128};

    int index = 0;
    int shown = 0;
    // The field alternates, but frames that took too long are drawn without the half line.
    for (const int half : {0, 1, 0, 1, 0, 1, 0, 1, 0, 1, 0, 1, 0, 0, 1, 0, 0, 0, 1, 0}) {
        sceGsSetHalfOffset(&buffers.draw[index], 2048, 2048, half);
        sceGsSwapDBuff(&buffers, index);
        for (const int line : {0, 100, 101, 203, 447}) DrawLine(line, 0x8000FF00u + line);
        index ^= 1;
        // Earlier pictures may still hold traces of what was there before the scene.
        if (++shown < kFieldsUntilStill) continue;

        std::vector<int> lines;
        for (int line = 0; line < kPictureHeight; line++) {
            const uint32_t colour = ShownPicture()[line * kFieldWidth + 639] & 0xFFFFFF;
            if (colour == 0x00FF00u + line)
                lines.push_back(line);
            else
                EXPECT_EQ(colour, 0x030201u) << "line " << line;
        }
        EXPECT_EQ(lines, (std::vector<int>{0, 100, 101, 203, 447})) << "field " << shown;
    }
}
