/*
 * Collects formatted text and puts it on the screen as one textured panel. Print appends to a
 * fixed buffer; Draw empties that buffer, paints the background into a work texture, has the GS
 * copy a glyph into it for each visible character and finally draws the texture as a sprite. All
 * of it goes into one VIF1 packet, in that order, so the panel must be complete before the sprite
 * reads it.
 */
#include "graphics/debug_font.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <string_view>

#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"

static constexpr int kGlyphWidth = 8;
static constexpr int kGlyphHeight = 16;
static constexpr int kGlyphsInRow = 16;
// The font starts after the space, so a space has no glyph and only moves the pen.
static constexpr char kFirstGlyph = '!';

void CDebugFont::Print(const char* format, ...) {
    const int room = static_cast<int>(sizeof text) - length;
    va_list arguments;
    va_start(arguments, format);
    const int written = std::vsnprintf(text + length, static_cast<size_t>(room), format, arguments);
    va_end(arguments);
    // vsnprintf returns the length it would have needed, or a negative number on failure. With 500
    // characters stored, room is 12; a text of 20 puts in 11 and the length becomes 511. Room
    // therefore never falls below 1, which the closing zero takes.
    length += std::clamp(written, 0, room - 1);
}

// Fills the panel's part of the work texture. Its colour isn't quite black: black would be transparent.
static void ClearPanel(GsRegisterWriter& registers, const sceGsTex0& work, int width, int height) {
    registers.Add(kGsFRAME_1, FrameFromTex0(work));
    registers.Add(kGsTEST_1, kTestNone);
    registers.Add(kGsZBUF_1, kDepthKept);
    registers.Add(kGsPRIM, kPrimTriangleStrip);
    registers.Add(kGsRGBAQ, GsRgbaq(1, 1, 1, 128));
    for (const int row : {0, height}) {
        for (const int column : {0, width}) {
            // Vertex coordinates count sixteenths of a pixel. The loops give top left, top right,
            // bottom left, bottom right, the order in which a strip of two triangles fills the
            // rectangle.
            registers.Add(kGsXYZF2, GsXyzf(kScreenX + column * 16, kScreenY + row * 16));
        }
    }

    sceGsTex0 screen;
    MGGetFBuffTex(&screen);
    registers.Add(kGsTEXFLUSH, 0);
    // Drawing goes back to the screen with its usual tests; otherwise whatever follows would land
    // in the work texture.
    registers.Add(kGsFRAME_1, FrameFromTex0(screen));
    registers.Add(kGsTEST_1, mgPixelTest);
    registers.Add(kGsZBUF_1, mgZBuffer);
}

static void CopyGlyph(GsRegisterWriter& registers, const CTexture& font, const CTexture& work, char character, int x,
                      int y) {
    // 'A' is 65 - 33 = 32, so column 0 of row 2, at (0, 32) in the font. Codes below '!' wrap
    // around to high numbers: a tab becomes 232, row 14, and is skipped if the font doesn't reach
    // that far down.
    const int glyph = static_cast<uint8_t>(character - kFirstGlyph);
    const int fontX = glyph % kGlyphsInRow * kGlyphWidth;
    const int fontY = glyph / kGlyphsInRow * kGlyphHeight;
    if (fontY + kGlyphHeight > font.height) return;

    const auto unsign = [](int value) { return static_cast<uint64_t>(value); };
    registers.Add(kGsBITBLTBUF, sceGsBitbltbuf{.SBP = font.tex0.TBP0,
                                               .SBW = font.tex0.TBW,
                                               .SPSM = kPSMCT24,
                                               .DBP = work.tex0.TBP0,
                                               .DBW = work.tex0.TBW,
                                               .DPSM = kPSMCT24});
    registers.Add(kGsTRXPOS,
                  sceGsTrxpos{.SSAX = unsign(fontX), .SSAY = unsign(fontY), .DSAX = unsign(x), .DSAY = unsign(y)});
    registers.Add(kGsTRXREG, sceGsTrxreg{.RRW = kGlyphWidth, .RRH = kGlyphHeight});
    // Writing this register starts the copy, so it comes after the other three.
    registers.Add(kGsTRXDIR, kLocalToLocal);
}

void CDebugFont::Draw() {
    const int characters = length;
    // Emptied before the textures are looked up, so that text doesn't pile up over the frames
    // while one is missing.
    length = 0;
    const CTexture* font = TexManager.GetTexture("ankfnt24", -1);
    const CTexture* work = TexManager.GetTexture(textureName, -1);
    if (!font || !work) return;

    sceVif1Packet* packet = GetVif1Packet();
    {
        GsRegisterWriter registers(packet);
        // With AEM set, a black texel without alpha of its own is transparent; the others get TA0.
        mgTexa.AEM = 1;
        mgTexa.TA0 = alpha;
        registers.Add(kGsTEXFLUSH, 0);
        registers.Add(kGsTEX0_1, work->tex0);
        registers.Add(kGsTEXA, mgTexa);
        ClearPanel(registers, work->tex0, width, height);

        int penX = 0;
        int penY = 0;
        for (const char character : std::string_view(text, static_cast<size_t>(characters))) {
            if (character == '\n') {
                penX = 0;
                penY += kGlyphHeight;
                continue;
            }
            const bool fits = penX + kGlyphWidth <= width && penY + kGlyphHeight <= height;
            if (character != ' ' && fits) CopyGlyph(registers, *font, *work, character, penX, penY);
            // The pen moves on even for what is cut. On a panel 20 wide two characters fit, and
            // the third would end at 24.
            penX += kGlyphWidth;
        }
        // The GS may still hold old texels of the work texture, which has just been written to.
        registers.Add(kGsTEXFLUSH, 0);
    }
    set2DSprite(packet, work, {x, y, width - 1, height - 1}, {0, 0, width, height}, 0x40);
}
