/*
 * Shows one of two buffers while the game draws into the other. sceGsSwapDBuff() reads the
 * finished buffer as a field, hands it to the weaver and then points the GS at the other one.
 * ShowDrawnBuffer() can do the showing earlier, and the next swap then leaves it out. The full
 * picture is woven only when ShownPicture() asks for it.
 */
#include "platform/display.h"

#include <cstring>
#include <utility>

#include "platform/field_weaver.h"
#include "platform/gs.h"
#include "platform/gs_memory.h"

static constexpr int kBlocksPerPage = 32;
static constexpr int kHalfLine = 8;  // in sixteenths

// Which lines of the picture were last drawn into the buffer at a page: a picture that was moved up by half a line has
// the odd ones.
static bool oddLines[512];

static CFieldWeaver weaver;
static uint32_t picture[kPictureHeight * kFieldWidth];
static bool pictureIsOld = false;
static int shownAhead = -1;  // the buffer that the next swap doesn't show again; -1: none
static void (*pictureTask)(bool atNextBlank) = nullptr;

void sceGsResetGraph(int mode, int, int, int) {
    if (mode == 0) GsReset();
}

void sceGsSetDefDBuff(sceGsDBuff* buffers, int format, int width, int height, int depthTest, int depthFormat,
                      int clear) {
    const int pagesAcross = (width + 63) / 64;
    const int bufferPages = pagesAcross * ((height + 31) / 32);
    for (int i = 0; i < 2; i++) {
        // The two entries of an index are opposite buffers. At 640 x 224 a buffer has 10 x 7
        // pages: index 0 shows page 0 and draws at 70, index 1 the reverse, and depth lies at 140.
        // The display's base counts blocks, so page 70 is 2,240 there.
        buffers->disp[i] = {.base = i * bufferPages * kBlocksPerPage, .bufferWidth = pagesAcross};
        sceGsDrawEnv1& draw = buffers->draw[i];
        draw = sceGsDrawEnv1();
        draw.frame.FBP = static_cast<uint64_t>((1 - i) * bufferPages);
        draw.frame.FBW = static_cast<uint64_t>(pagesAcross);
        draw.frame.PSM = static_cast<uint64_t>(format);
        draw.zbuf.ZBP = static_cast<uint64_t>(2 * bufferPages);
        draw.zbuf.PSM = static_cast<uint64_t>(depthFormat & 0xF);
        draw.scissor.SCAX1 = static_cast<uint64_t>(width - 1);
        draw.scissor.SCAY1 = static_cast<uint64_t>(height - 1);
        draw.test.ZTE = 1;
        draw.test.ZTST = static_cast<uint64_t>(depthTest);
        // Takes the size from the scissor, which must be set by now.
        sceGsSetHalfOffset(&draw, 2048, 2048, 0);
        buffers->clear[i] = sceGsClear();
    }
    buffers->clears = clear != 0;
}

void sceGsSetHalfOffset(sceGsDrawEnv1* draw, int centreX, int centreY, int half) {
    const int width = static_cast<int>(draw->scissor.SCAX1) + 1;
    const int height = static_cast<int>(draw->scissor.SCAY1) + 1;
    draw->xyoffset.OFX = static_cast<uint64_t>(centreX * 16 - width * 8);
    // For 224 lines around 2,048 this is 30,976, or 30,984 with the half line. The offset is
    // subtracted from what is drawn, so a larger one moves the picture up.
    draw->xyoffset.OFY = static_cast<uint64_t>(centreY * 16 - height * 8 + (half ? kHalfLine : 0));
}

// Colour to the clear colour, depth to the farthest.
static void ClearBuffer(const sceGsDrawEnv1& draw, const sceGsClear& colour) {
    sceGsTest everything = draw.test;
    // With the usual test, pixels nearer than the sprite would stay. The buffer's own test is put
    // back at the end.
    everything.ZTST = kDepthAlways;
    const int left = static_cast<int>(draw.xyoffset.OFX);
    const int top = static_cast<int>(draw.xyoffset.OFY);
    GsWriteRegister(kGsTEST_1, everything);
    GsWriteRegister(kGsPRIM, kPrimSprite);
    GsWriteRegister(kGsRGBAQ, GsRgbaq(colour.r, colour.g, colour.b, colour.a));
    // Starting at the offset, the sprite lands on the buffer's first pixel; the second corner
    // completes and draws it.
    GsWriteRegister(kGsXYZ2, GsXyz(left, top, 0));
    GsWriteRegister(kGsXYZ2, GsXyz(left + (static_cast<int>(draw.scissor.SCAX1) + 1) * 16,
                                   top + (static_cast<int>(draw.scissor.SCAY1) + 1) * 16, 0));
    GsWriteRegister(kGsTEST_1, draw.test);
}

// This happens sixty times a second, so it goes by whole blocks: 8 x 8 pixels that lie in memory row by row.
static void ReadField(const sceGsDispEnv& shown, uint32_t (&field)[kFieldHeight * kFieldWidth]) {
    constexpr int kBlock = 8;
    for (int y = 0; y < kFieldHeight; y += kBlock) {
        for (int x = 0; x < kFieldWidth; x += kBlock) {
            const uint8_t* block = &gsMemory[GsWordAddress(shown.base, shown.bufferWidth, x, y)];
            for (int row = 0; row < kBlock; row++) {
                // Copies 8 pixels of 4 bytes. Whole blocks are written, so the field's width and
                // height must be multiples of 8.
                std::memcpy(&field[(y + row) * kFieldWidth + x], block + row * kBlock * 4, kBlock * 4);
            }
        }
    }
}

static void ShowBuffer(const sceGsDispEnv& shown, bool atNextBlank) {
    static uint32_t field[kFieldHeight * kFieldWidth];
    if (!GsIsWatched()) return;
    ReadField(shown, field);
    // The field goes in before the task is called, so a task that asks for ShownPicture() gets the
    // new one.
    weaver.Add(field, oddLines[shown.base / kBlocksPerPage]);
    pictureIsOld = true;
    if (pictureTask) pictureTask(atNextBlank);
}

std::span<const uint32_t> ShownPicture() {
    // Weaves once per change, into the same memory: a span from an earlier call shows the new
    // picture too.
    if (pictureIsOld) weaver.Weave(picture);
    pictureIsOld = false;
    return picture;
}

void SetPictureTask(void (*task)(bool atNextBlank)) { pictureTask = task; }

void ShowDrawnBuffer(const sceGsDispEnv& drawn) {
    ShowBuffer(drawn, true);
    shownAhead = drawn.base;
}

void sceGsSwapDBuff(sceGsDBuff* buffers, int index) {
    // The mark is cleared whether it matches or not, so it holds for one swap only. Bases aren't
    // negative, so -1 matches none.
    if (std::exchange(shownAhead, -1) != buffers->disp[index].base) ShowBuffer(buffers->disp[index], false);
    const sceGsDrawEnv1& draw = buffers->draw[index];
    // Noted while drawing begins, for the later swap that shows this page. With an even height the
    // offset is a multiple of 16, and a remainder of 8 can only be the half line.
    oddLines[draw.frame.FBP] = (draw.xyoffset.OFY & 15) == kHalfLine;
    GsWriteRegister(kGsFRAME_1, draw.frame);
    GsWriteRegister(kGsZBUF_1, draw.zbuf);
    GsWriteRegister(kGsXYOFFSET_1, draw.xyoffset);
    GsWriteRegister(kGsSCISSOR_1, draw.scissor);
    GsWriteRegister(kGsTEST_1, draw.test);
    // Comes last, since the clearing sprite is drawn with the registers set above.
    if (buffers->clears) ClearBuffer(draw, buffers->clear[index]);
}
