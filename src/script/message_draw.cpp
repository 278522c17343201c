/*
 * Draws a message window from the glyph table of its ClsMes object, and loads the textures for it.
 * DrawMesWin runs one frame: it works out the centring, puts a balloon or a stretched frame
 * behind, then hands the same centring to DrawText and DrawCursors. Letters go out as sprites from
 * the gaiji texture in two passes, shadows before faces. PlaceFrame can move the text, so it has
 * to come before the letters are placed. The frame timer drives the blinking of the page cursor
 * and of the alarm colour.
 */
#include <algorithm>

#include "core/archive.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "platform/pad.h"
#include "script/gaiji.h"
#include "script/message_window.h"

// Nonzero holds back balloon, frame, letters and cursors, while DrawMesWin still places the frame,
// calls MyTextureMake and advances the timer.
constinit int MesAbsDrawOff = 0;

// Caps instead of scaling: a shadow limited to 64 keeps its strength while alpha falls from 128 to
// 64, and fades below that. The clamp also keeps the cast from wrapping.
static uint8_t AtMost(int most, int alpha) { return static_cast<uint8_t>(std::clamp(alpha, 0, most)); }

void LoadMessageTextures(Bytes readBuffer) {
    int size = 0;
    LoadFile("meswin/mes_tex.pak", readBuffer, &size);
    // A view into readBuffer, which must therefore stay untouched until the textures are loaded.
    const Bytes pack = readBuffer.first(static_cast<size_t>(size));
    // The room before them keeps a stilled picture, over which windows open.
    const LOADTEXTURE_INFO2 textures[] = {{"#mes_frame_buff#640#448#4", kMessageBlock},
                                          {"#fukidashibase#640#224#4", kMessageBlock},
                                          {GetPackFile(pack, "gaiji.img"), kMessageBlock},
                                          {GetPackFile(pack, "fuki256.img"), kMessageBlock},
                                          {GetPackFile(pack, "syst04.img"), kMessageBlock}};
    TexManager.LoadTextureBlock(-1, textures);
}

// --- letters

namespace {

// Many sprites from one texture: they share its registers and are cut from it texel by texel.
class SpriteBatch {
public:
    // These registers hold for the sprites that follow, so no other drawing may enter the packet
    // between calls of Add.
    SpriteBatch(sceVif1Packet* packet, const CTexture& texture) : gs(packet) {
        gs.Add(kGsTEXFLUSH, 0);
        gs.Add(kGsTEX1_1, kFilterNearest);
        gs.Add(kGsTEX0_1, texture.tex0);
        gs.Add(kGsPRIM, kPrimSprite | kPrimTextured | kPrimUV | kPrimBlend);
    }
    void Add(const MesPoint& at, const RECT& source, const spRGBA& colour) {
        gs.Add(kGsRGBAQ, GsRgbaq(colour.r, colour.g, colour.b, colour.a));
        gs.Add(kGsUV, GsUv(source.x * 16, source.y * 16));
        // The GS counts in sixteenths of a pixel. y is scaled by 8, so two rows of the layout make
        // one GS line.
        gs.Add(kGsXYZ2, GsXyz(kScreenX + at.x * 16, kScreenY + at.y * 8, 0));
        gs.Add(kGsUV, GsUv((source.x + source.w) * 16, (source.y + source.h) * 16));
        // The second corner completes the sprite. Its right edge stops a sixteenth of a pixel
        // short: a letter 22 wide at x 100 spans 1600 to 1951 from kScreenX.
        gs.Add(kGsXYZ2, GsXyz(kScreenX + (at.x + source.w) * 16 - 1, kScreenY + (at.y + source.h) * 8, 0));
    }

private:
    GsFlatWriter gs;
};

struct GlyphShadow {
    int x, y;
    uint8_t grey;
    int alpha;  // at most
};

// What lies behind the letters, by MesOutline.
std::span<const GlyphShadow> FuchiTbl(MesOutline style) {
    // Static, because the returned span still points at these tables after the return.
    static constexpr GlyphShadow kWhite[] = {{1, 1, 255, 64}};
    static constexpr GlyphShadow kBlack[] = {{1, 1, 0, 64}};
    static constexpr GlyphShadow kAround[] = {{0, -2, 0, 128}, {0, 2, 0, 128}, {2, 0, 0, 128}, {-2, 0, 0, 128}};
    static constexpr GlyphShadow kDeep[] = {{1, 1, 64, 128}, {2, 2, 0, 128}};
    switch (style) {
        case kOutlineNone: return {};
        case kOutlineWhite: return kWhite;
        case kOutlineBlack: return kBlack;
        case kOutlineAround: return kAround;
        case kOutlineDeep: return kDeep;
    }
    return {};
}

// The letters of the texture are white: this colours them. Twice as bright is highlighted.
spRGBA TintOf(int colour, bool isDim) {
    // Alpha is left at 0 for DrawText to fill in. No channel here exceeds 0x7F, so doubling one
    // for a highlight gives at most 254 and fits a byte.
    constexpr spRGBA kOther{0x28, 0x28, 0x20, 0};
    constexpr spRGBA kDark{0x22, 0x20, 0x18, 0};
    constexpr spRGBA kGrey{0x47, 0x47, 0x47, 0};
    switch (colour) {
        case kMesAlarm: return isDim ? spRGBA{0x40, 0x11, 0x11, 0} : spRGBA{0x7F, 0x22, 0x22, 0};
        case kMesDark:
        case kMesOpaqueDark: return kDark;
        case kMesWhite: return {0x5F, 0x5F, 0x5F, 0};
        case kMesYellow: return {0x5E, 0x5E, 0x20, 0};
        case kMesCyan: return {0x20, 0x5E, 0x5E, 0};
        case kMesGreen: return {0x20, 0x5E, 0x20, 0};
        case kMesGold: return {0x73, 0x67, 0x33, 0};
        case kMesViolet: return {0x5F, 0x1F, 0x5F, 0};
    }
    return colour >= 8 && colour < 20 ? kGrey : kOther;
}

RECT SourceOf(const ClsMes& window, const GAIJI_DATA& letter) {
    const bool isSmall = window.fontMode == kFontSmall || (window.fontMode == kFontByWidth && window.charWidth < 11);
    const bool hasSmall = letter.code >= MessageFile::kFirstLetter;
    return {letter.u + (isSmall && hasSmall ? kGaijiSmallSet : 0), letter.v, letter.w, letter.h};
}

// A letter stands in the middle of its room.
MesPoint PlaceOf(const ClsMes& window, const MES_GLYPH& glyph, const GAIJI_DATA& letter, const MesPoint& centring) {
    using namespace MessageFile;
    // A letter 22 wide in a room of 12 gets (12 - 22) / 2 = -5 and overhangs equally on both
    // sides.
    int x = glyph.x + (letter.units * window.charWidth - letter.w) / 2 + letter.xAdjust;
    int y = glyph.y + (window.linePitch - letter.h) / 2 + letter.yAdjust;
    // With narrowSymbols the layout steps just 5 pixels for these two, but they were centred in a
    // full room above, so they are pulled back to the left.
    if (window.narrowSymbols && (letter.code == kNarrowI || letter.code == kNarrowL)) x -= 3;
    if (window.linePitch == 20) y++;

    const int line = window.linePitch > 0 ? glyph.y / window.linePitch : 0;
    if (Within(line, ClsMes::kLinePositions)) {
        const MesPoint& own = window.linePosition[line];
        if (own.x >= 0 && own.y >= 0) return {x + own.x, y + own.y - line * window.linePitch};
    }
    return {x + window.text.x + centring.x, y + window.text.y + centring.y - 3};
}

bool IsHighlighted(const ClsMes& window, const MES_GLYPH& glyph) {
    if (window.selectedLine < 0 || window.linePitch <= 0) return false;
    // With lineHighlight set the selected line is bright; without it, the other lines are.
    return (glyph.y / window.linePitch == window.selectedLine) == window.lineHighlight;
}

}  // namespace

void ClsMes::DrawText(const MesPoint& centring) const {
    const CTexture* gaiji = TexManager.GetTexture("gaiji", -1);
    if (!gaiji) return;
    SpriteBatch batch(GetVif1Packet(), *gaiji);
    const bool showsKeys = PadInUse() == PadDevice::kKeyboard;
    const auto forEachLetter = [&](int firstCode, auto draw) {
        // Needs pageFirst <= revealedCount <= the size of the table, as neither first nor subspan
        // promises to check its argument.
        for (const MES_GLYPH& shown :
             std::span(glyph).first(static_cast<size_t>(revealedCount)).subspan(static_cast<size_t>(pageFirst))) {
            // Glyphs marked inserted hold codes that the layout stored unexpanded from a system
            // text. The bounds on the code keep the table index below in range.
            if (shown.inserted || shown.code < firstCode || shown.code >= MessageFile::kBlank) continue;
            const GAIJI_DATA& button = GaijiDataTbl[shown.code - MessageFile::kGaiji];
            // Buttons turn into keys only while drawing, so the laid out positions stay the same
            // when the player changes device.
            const GAIJI_DATA letter = showsKeys ? KeyForButton(button) : button;
            draw(shown, letter, PlaceOf(*this, shown, letter, centring));
        }
    };

    // All shadows first, so that none falls on its neighbour.
    const auto shadows = FuchiTbl(outlineStyle);
    if (!shadows.empty()) {
        forEachLetter(MessageFile::kFirstLetter, [&](const MES_GLYPH&, const GAIJI_DATA& letter, const MesPoint& at) {
            for (const GlyphShadow& s : shadows) {
                batch.Add({at.x + s.x, at.y + s.y}, SourceOf(*this, letter),
                          {s.grey, s.grey, s.grey, AtMost(s.alpha, alpha)});
            }
        });
    }
    constexpr int kBlink = 28;  // frames
    // Frames 0 to 27 are normal and 28 to 55 dim; TintOf heeds this for kMesAlarm alone.
    const bool isDim = frameTimer / kBlink % 2 == 1;
    forEachLetter(MessageFile::kGaiji, [&](const MES_GLYPH& shown, const GAIJI_DATA& letter, const MesPoint& at) {
        spRGBA tint{128, 128, 128, 0};
        if (letter.code >= MessageFile::kFirstLetter) {
            const uint8_t bright = IsHighlighted(*this, shown) ? 2 : 1;
            tint = TintOf(shown.colour, isDim);
            tint = {static_cast<uint8_t>(tint.r * bright), static_cast<uint8_t>(tint.g * bright),
                    static_cast<uint8_t>(tint.b * bright), 0};
        }
        tint.a = AtMost(128, alpha);
        batch.Add(at, SourceOf(*this, letter), tint);
    });
}

// --- cursors

void ClsMes::DrawCursors(const MesPoint& centring) {
    constexpr int kBlink = 16;  // frames
    const bool waits = (revealedCount >= entryTotal && selectedLine < 0) || pageWait;
    if (cursorAlways || (pageCursorOn && waits && frameTimer / kBlink % 2 == 1)) {
        const RECT below{text.x + charWidth * neededColumns / 2 - 8 + centring.x,
                         text.y + linePitch * neededLines + centring.y, 16, 16};
        set2DSprite(GetVif1Packet(), TexManager.GetTexture("syst04", -1), below, {0, 0, 16, 16}, AtMost(128, alpha));
    }
    if (selectedLine < 0) {
        cursorOffset = 0;
        return;
    }
    cursorOffset = (linePitch * selectedLine + cursorOffset) / 2;
    const RECT beside{text.x - 12 + centring.x, text.y + cursorOffset - 4 + centring.y, 32, 32};
    set2DSprite(GetVif1Packet(), TexManager.GetTexture("gaiji", -1), beside, {kGaijiCursor.u, kGaijiCursor.v, 32, 32},
                AtMost(128, alpha));
}

// --- frames

void GetPos_AbsPosSet(const RECT& area, int anchor, RECT& box) {
    // Anchors run in rows from the top left: 5 is the middle, 9 the bottom right. Any other leaves
    // box where it is. The size of box must be set beforehand.
    if (anchor < 1 || anchor > 9) return;
    // A box of less than a third stands in the middle of its third.
    const auto place = [](int start, int room, int size, int third) {
        if (third == 1) return start + room / 2 - size / 2;
        // In a room of 600, a box of 100 starts at 50 or 450, centred on its third; a box of 300
        // sits against the edge, at 0 or 300.
        if (size < room / 3) return start + (third ? 5 : 1) * room / 6 - size / 2;
        return third ? start + room - size : start;
    };
    box.x = place(area.x, area.w, box.w, (anchor - 1) % 3);
    box.y = place(area.y, area.h, box.h, (anchor - 1) / 3);
}

static constexpr int kCornerWidth = 16, kCornerHeight = 14;  // of a frame

void MyMenuHelpWinDraw(const RECT& frame, int alpha, int u, int v, const CTexture* texture) {
    constexpr int kMiddleWidth = 32, kMiddleHeight = 36;  // between them, in the texture
    // Corners aren't shrunk, so a frame too small for them gets an empty middle and comes out 32
    // by 28.
    const int width = std::max(frame.w - 2 * kCornerWidth, 0);
    const int height = std::max(frame.h - 2 * kCornerHeight, 0);
    const int x[] = {frame.x, frame.x + kCornerWidth, frame.x + kCornerWidth + width,
                     frame.x + 2 * kCornerWidth + width};
    const int y[] = {frame.y, frame.y + kCornerHeight, frame.y + kCornerHeight + height,
                     frame.y + 2 * kCornerHeight + height};
    const int us[] = {u, u + kCornerWidth, u + kCornerWidth + kMiddleWidth, u + 2 * kCornerWidth + kMiddleWidth};
    const int vs[] = {v, v + kCornerHeight, v + kCornerHeight + kMiddleHeight, v + 2 * kCornerHeight + kMiddleHeight};
    setbilinear(0);
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            const RECT to{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            const RECT from{us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]};
            if (to.w > 0 && to.h > 0) {
                set2DSprite(GetVif1Packet(), texture, to, from, static_cast<uint8_t>(alpha * 100 / 128));
            }
        }
    }
}

// The frame follows the text, unless an anchor says where it is.
void ClsMes::PlaceFrame(const MesPoint& centring) {
    frame.w = fixedFrameWidth > 0 ? fixedFrameWidth : charWidth * neededColumns + 2 * kCornerWidth;
    frame.h = fixedFrameHeight > 0 ? fixedFrameHeight : linePitch * neededLines + 2 * kCornerHeight;
    frame.x = text.x + centring.x - kCornerWidth;
    frame.y = text.y + centring.y - kCornerHeight;
    if (anchor <= 0) return;
    GetPos_AbsPosSet(kSafeArea, anchor, frame);
    // The text follows the anchored frame. Centring is taken off because drawing adds it again,
    // and repeating this every frame gives the same place.
    text = {frame.x - centring.x + kCornerWidth, frame.y - centring.y + kCornerHeight};
}

// --- the window

void ClsMes::DrawMesWin() {
    const bool isClosed = animated && !opening && scale <= 0;
    if (openMessage < 0 || isClosed) return;
    TexManager.ReloadTexture(GetVif1Packet(), textureBlock);

    MesPoint centring;
    if (animated) {
        // A text narrower than the least width moves to its middle: two missing columns of 22
        // shift it by 22.
        centring.x = std::max(kFewestColumns - neededColumns, 0) * charWidth / 2;
        if (!MesAbsDrawOff) DrawBalloon();
        // This return also skips the timer, which stands still until the balloon is fully open.
        if (scale < 1) return;  // the text is there only when there is room for it
    } else {
        scale = 1;
        if (verticalCentring) centring.y = (lines - neededLines) * linePitch / 2;
        if (frameOn) {
            // Runs even when drawing is off, because it can move the text.
            PlaceFrame(centring);
            if (!MesAbsDrawOff) MyMenuHelpWinDraw(frame, 128, 0, 0, TexManager.GetTexture("stayframe", -1));
        }
    }

    MyTextureMake();
    if (!MesAbsDrawOff) {
        setbilinear(0);
        DrawText(centring);
        DrawCursors(centring);
    }
    frameTimer++;
}
