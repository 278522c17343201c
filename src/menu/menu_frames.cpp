/*
 * Draws the frames, dialogs, cursors and bars of the menus from fixed cells of texture sheets. The
 * drawing routines work out where their pieces go and pass them on as pairs of rectangles, the
 * place first and the source second, so corners keep their size while edges stretch. Help windows
 * all end in one nine-piece routine. Little is remembered between calls: the pulse of the corner
 * frame lives in its function, and the height of the gliding hand belongs to the caller.
 */
#include "menu/menu_draw.h"

#include <algorithm>
#include <iterator>

#include "core/language.h"
#include "graphics/texture.h"

namespace {

// Windows of nine pieces: three columns and three rows of a texture, of which the middle ones are stretched.
struct Pieces {
    // The cuts along one axis, so a window needs one set across and one down. The source is in
    // texels, the place in pixels.
    int source[3], sourceSize[3];
    int place[3], size[3];
};

// Pairs every column with every row, so three entries an axis describe all nine pieces. A piece is
// stretched wherever its size differs from its source size.
void DrawNinePieces(const CTexture* texture, const Pieces& columns, const Pieces& rows, int alpha) {
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            DrawMenu2DSprite(
                texture, {columns.place[column], rows.place[row], columns.size[column], rows.size[row]},
                {columns.source[column], rows.source[row], columns.sourceSize[column], rows.sourceSize[row]}, alpha);
        }
    }
}

}  // namespace

// Width and height are those of the stretched middle, fractions dropped, and not of the whole
// window: the borders add 24 + 24 across and 22 + 22 down. A middle of 233 by 48 gives a window of
// 281 by 92.
void MenuHelpWinDraw2(int x, int y, float width, float height, int alpha, int u, int v, const CTexture* texture) {
    if (!texture) return;
    const int w = static_cast<int>(width), h = static_cast<int>(height);
    // The middle source column starts at u + 22, two texels inside the left piece, which is 24
    // wide. The right one starts where the middle ends, at 22 + 16 = 38.
    const Pieces columns{{u, u + 22, u + 38}, {24, 16, 24}, {x, x + 24, x + 24 + w}, {24, w, 24}};
    const Pieces rows{{v, v + 22, v + 42}, {22, 20, 22}, {y, y + 22, y + 22 + h}, {22, h, 22}};
    // An alpha of 128 comes out as 100 and 64 as 50, so the window is fainter than sprites drawn
    // with the caller's own value.
    DrawNinePieces(texture, columns, rows, (alpha * 100) >> 7);
}

// The size counts units of 16 by 22 pixels, again for the middle alone: 14.6 by 2.2 gives 233.6 by
// 48.4, which is cut to 233 by 48.
void MenuHelpWinDraw(int x, int y, float wScale, float hScale, int alpha, int u, int v, const CTexture* texture) {
    MenuHelpWinDraw2(x, y, 16 * wScale, 22 * hScale, alpha, u, v, texture);
}

void MenuHelpWinDraw(int x, int y, float wScale, float hScale, int alpha) {
    MenuHelpWinDraw(x, y, wScale, hScale, alpha, 0, 0, StayTex);
}

// Draws only four corners, which creep inwards and then jump back out. Without a texture it
// returns before the pulse moves on.
void DrawMenuWaku(float x, float y, int w, int h, int kind, const CTexture* texture, int alpha) {
    static constexpr RECT kCorner[] = {{74, 72, 16, 16}, {106, 72, 27, 24}};
    static constexpr int kPulse = 30;  // frames
    static int pulse = 0;
    if (!texture) return;

    // Only kind 1 takes the larger corners; any other value gets the first entry.
    const RECT& corner = kCorner[kind == 1];
    const float in = 0.2f * static_cast<float>(pulse);
    // The right corners start at x + w, so the frame reaches a corner's width beyond w, and
    // likewise below h. The inset runs from 0 to 0.2 * 29 = 5.8 pixels.
    const int across[] = {static_cast<int>(x + in), static_cast<int>(x + static_cast<float>(w) - in)};
    const int down[] = {static_cast<int>(y + in), static_cast<int>(y + static_cast<float>(h) - in)};
    for (int row = 0; row < 2; row++) {
        for (int column = 0; column < 2; column++) {
            // The four corner pictures lie side by side in the sheet as a block of two by two, so
            // the loop indices step through source and place alike.
            DrawMenu2DSprite(texture, {across[column], down[row], corner.w, corner.h},
                             {corner.x + column * corner.w, corner.y + row * corner.h, corner.w, corner.h}, alpha);
        }
    }
    // The count is shared by all callers and advances once a call, so two frames drawn in the same
    // picture run it twice as fast.
    pulse = (pulse + 1) % kPulse;
}

// The sheet is looked up by name on every call. Here w and h are the whole size, borders included,
// so both must be at least 36 to leave room for the corners.
void DrawMenuNothing(int x, int y, int w, int h, const char* texture, int alpha) {
    const CTexture* sheet = TexManager.GetTexture(texture, -1);
    constexpr int kCorner = 18, kLeft = 212, kTop = 345;
    const int innerW = w - 2 * kCorner, innerH = h - 2 * kCorner;
    const int right = x + kCorner + innerW, bottom = y + kCorner + innerH;
    const auto piece = [&](const RECT& place, const RECT& source) { DrawMenu2DSprite(sheet, place, source, alpha); };
    piece({x, y, kCorner, kCorner}, {kLeft, kTop, kCorner, kCorner});
    piece({right, y, kCorner, kCorner}, {kLeft + kCorner, kTop, kCorner, kCorner});
    piece({x, bottom, kCorner, kCorner}, {kLeft, kTop + kCorner, kCorner, kCorner});
    piece({right, bottom, kCorner, kCorner}, {kLeft + kCorner, kTop + kCorner, kCorner, kCorner});
    // The edges stretch strips only four texels thick, taken across the seam between the corner
    // pictures: 228 to 231 around 230 here, and 359 to 362 around 363 - 1 for the sides.
    piece({x + kCorner, y, innerW, kCorner}, {228, kTop, 4, kCorner});
    piece({x + kCorner, bottom, innerW, kCorner}, {228, kTop + kCorner, 4, kCorner});
    piece({x, y + kCorner, kCorner, innerH}, {kLeft, 359, kCorner, 4});
    piece({right, y + kCorner, kCorner, innerH}, {kLeft + kCorner, 359, kCorner, 4});
    // The sign is 134 by 34 and sits two pixels left of and above the exact middle. With w = 236
    // innerW is 200, so it spans x + 49 to x + 183, around x + 116 where the box has x + 118.
    piece({x - 51 + innerW / 2, y - 1 + innerH / 2, 134, 34}, {250, 466, 134, 34});
}

void DrawDngYesNoDialog(int x, int y, int alpha) {
    DrawMenu2DSprite(BtStatus, {x, y, 96, 32}, {0, 0, 96, 32}, alpha);
    // Set 28 below the first though that is 32 high, so the two overlap by four rows.
    // DrawYesNoHand() counts on the same 28.
    DrawMenu2DSprite(BtStatus, {x, y + 28, 96, 32}, {0, 32, 96, 32}, alpha);
}

// The frame jumps to the chosen answer at once while the hand glides after it. The caller keeps
// handY between frames.
void DrawYesNoHand(int x, int y, int answer, float& handY) {
    const auto top = static_cast<float>(y + 28 * answer);
    // Zero means that the hand has no place yet: it starts at its goal instead of gliding in from
    // the top of the screen.
    if (handY == 0) handY = top + 2;
    Glide(handY, top + 2);
    DrawMenuWaku(static_cast<float>(x - 6), top - 4, 98, 26, 0, StayTex, 128);
    DrawMenuObjectVibe(x - 34, static_cast<int>(handY), 1, kHandPoints);
}

void DrawBtlMenuLRCursor(int x, int y, int width, int alpha) {
    constexpr RECT kLeft{96, 104, 10, 24}, kRight{106, 104, 10, 24};
    // The arrows move apart in steps of ten counts, by 0, 2 and 4 pixels: a count of 25 gives 25 /
    // 10 * 2 = 4.
    const int out = CursorVibeCnt % 30 / 10 * 2;
    DrawMenu2DSprite(BtStatus, {x - out, y, kLeft.w, kLeft.h}, kLeft, alpha);
    DrawMenu2DSprite(BtStatus, {x + width + out, y, kRight.w, kRight.h}, kRight, alpha);
}

// The lowest limit has to be tested first, since what lies under 15 percent also lies under 30. Of
// 100, 10 is least, 20 low and 50 ordinary. With most at 0 and now at 0, neither test holds and
// the ordinary colour results.
int LifeColour(float now, float most) {
    return now < 0.15f * most ? kBarLeastLife : now < 0.3f * most ? kBarLowLife : kBarLife;
}

void DrawStatusBar(int x, int y, int length, float now, float most, int gradation, int alpha) {
    constexpr int kCap = 10, kEdge = 3;
    // Tinted black and drawn first; the bar's body starts one pixel further right and leaves a
    // dark edge showing.
    DrawMenu2DSprite(CharaStatus, {x, y, kEdge, 16}, {340, 0, kEdge, 16}, 0, 0, 0, alpha);
    DrawMenu2DSprite(CharaStatus, {x + 1, y, length - 1, 16}, {340, 0, 4, 16}, alpha);
    DrawMenu2DSprite(CharaStatus, {x + length, y, kCap, 16}, {344, 0, kCap, 16}, alpha);
    // A maximum of zero counts as empty, which avoids the division, and values outside 0 to most
    // are held at the ends. With length 100, 45 of 60 fills 75 pixels.
    const float part = most > 0 ? std::clamp(now / most, 0.0f, 1.0f) : 0;
    const int filled = static_cast<int>(static_cast<float>(length) * part);
    // Less than one whole pixel draws no filling, even if something is left: 1 of 100 at length 60
    // is 0.6, cut to 0.
    if (filled <= 0) return;
    const auto& colours = GetGradationColorInfo2(gradation);
    spRGBA corner[4];
    for (int i = 0; i < 4; i++) {
        // Copied because the table is constant and has an alpha of its own, which the bar's must
        // replace. A gradation out of range gets the nearest row.
        corner[i] = colours[i];
        corner[i].a = static_cast<uint8_t>(alpha);
    }
    DrawMenuColorGradation({x + kEdge, y + 5, filled, 6}, corner[0], corner[1], corner[2], corner[3]);
}

// Red, green, blue of the four corners.
const spRGBA (&GetGradationColorInfo2(int i))[4] {
    // clang-format off
    static constexpr spRGBA MenuColorInfo2[][4] = {
        {{0xf5, 0xab, 0x48, 128}, {0x8c, 0x8e, 0x64, 128}, {0x57, 0x59, 0x20, 128}, {0x1f, 0x2e, 0x2a, 128}},
        {{0x7d, 0xb2, 0xff, 128}, {0x73, 0xa1, 0xc6, 128}, {0x2e, 0x5b, 0x78, 128}, {0x2d, 0x4c, 0x57, 128}},
        {{0x69, 0x9e, 0xf7, 128}, {0x5f, 0x8d, 0xb2, 128}, {0x24, 0x51, 0x6e, 128}, {0x0f, 0x2e, 0x39, 128}},
        {{0x1d, 0xf7, 0xa1, 128}, {0x61, 0xba, 0x9d, 128}, {0x0a, 0x7b, 0x0a, 128}, {0x10, 0x44, 0x2f, 128}},
        {{0xfe, 0xc4, 0x00, 128}, {0x99, 0xa9, 0x63, 128}, {0x55, 0x62, 0x00, 128}, {0x22, 0x3c, 0x16, 128}},
        {{0x21, 0xbf, 0xfd, 128}, {0x40, 0xba, 0xb4, 128}, {0x0b, 0x5f, 0x6e, 128}, {0x05, 0x44, 0x38, 128}},
        {{0xdd, 0x96, 0xfd, 128}, {0x91, 0x95, 0xb1, 128}, {0x46, 0x4b, 0x6e, 128}, {0x1f, 0x32, 0x37, 128}},
        {{0xed, 0x00, 0x00, 128}, {0x98, 0x6f, 0x64, 128}, {0x65, 0x00, 0x00, 128}, {0x37, 0x2c, 0x24, 128}},
        {{0x1f, 0x2e, 0xf1, 128}, {0x54, 0x94, 0xc9, 128}, {0x0d, 0x1b, 0x7d, 128}, {0x1a, 0x42, 0x58, 128}},
        {{0xee, 0xbe, 0x00, 128}, {0xb3, 0xd7, 0x62, 128}, {0x65, 0x6e, 0x00, 128}, {0x42, 0x69, 0x23, 128}},
        {{0x0f, 0x95, 0x00, 128}, {0x4d, 0xd7, 0x65, 128}, {0x06, 0x57, 0x00, 128}, {0x17, 0x69, 0x24, 128}},
        {{0xee, 0x15, 0xf1, 128}, {0xab, 0x91, 0xb9, 128}, {0x65, 0x0c, 0x7d, 128}, {0x3e, 0x40, 0x50, 128}},
        {{0x38, 0xc3, 0x0b, 128}, {0x59, 0xc4, 0x6d, 128}, {0x15, 0x66, 0x00, 128}, {0x1b, 0x55, 0x2a, 128}},
        {{0x77, 0x56, 0xe5, 128}, {0x6f, 0x94, 0xa1, 128}, {0x2c, 0x2b, 0x6e, 128}, {0x22, 0x3d, 0x3e, 128}},
        {{0x52, 0xc2, 0xed, 128}, {0x62, 0xc3, 0xa7, 128}, {0x1f, 0x66, 0x71, 128}, {0x1e, 0x55, 0x40, 128}},
        {{0xb0, 0x7d, 0x0c, 128}, {0x82, 0x97, 0x6a, 128}, {0x41, 0x41, 0x02, 128}, {0x29, 0x3e, 0x24, 128}},
        {{0x8c, 0xee, 0x08, 128}, {0x76, 0xa8, 0x69, 128}, {0x34, 0x85, 0x00, 128}, {0x25, 0x47, 0x24, 128}},
        {{0xcc, 0x80, 0x07, 128}, {0x8c, 0xa2, 0x63, 128}, {0x4c, 0x42, 0x00, 128}, {0x2d, 0x43, 0x21, 128}},
        {{0x24, 0xd4, 0xf3, 128}, {0x52, 0x9c, 0xb3, 128}, {0x0d, 0x76, 0x73, 128}, {0x18, 0x40, 0x45, 128}},
        {{0xc0, 0xbc, 0xbc, 128}, {0x87, 0xc3, 0xa1, 128}, {0x47, 0x62, 0x59, 128}, {0x2b, 0x55, 0x1a, 128}},
        {{0xcc, 0xb1, 0x04, 128}, {0x8c, 0xc3, 0x54, 128}, {0x4c, 0x5c, 0x00, 128}, {0x2c, 0x55, 0x1a, 128}},
        {{0xd4, 0x38, 0xcc, 128}, {0x8e, 0x86, 0xa2, 128}, {0x4f, 0x1a, 0x61, 128}, {0x2d, 0x36, 0x3e, 128}},
        {{0x40, 0xc1, 0x82, 128}, {0x00, 0x81, 0xff, 128}, {0x40, 0xc1, 0x82, 128}, {0x00, 0x81, 0xff, 128}},
        {{0xff, 0x00, 0xc6, 128}, {0x3f, 0x00, 0x31, 128}, {0xff, 0x00, 0xc6, 128}, {0x3f, 0x00, 0x31, 128}},
        {{0xff, 0x00, 0x00, 128}, {0x3f, 0x00, 0x00, 128}, {0xff, 0x00, 0x00, 128}, {0x3f, 0x00, 0x00, 128}},
        {{0xff, 0x80, 0x00, 128}, {0xff, 0x20, 0x00, 128}, {0xff, 0x80, 0x00, 128}, {0xff, 0x20, 0x00, 128}},
    };
    // clang-format on
    return MenuColorInfo2[std::clamp(i, 0, static_cast<int>(std::size(MenuColorInfo2)) - 1)];
}
