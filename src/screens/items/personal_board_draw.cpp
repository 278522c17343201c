/*
 * Draws the board from back to front: cells and separators, icons, tabs, frame, scroll bar and
 * counts. DrawPersonalBoard leads through these steps; parts that need the kind, the pieces or the
 * hand read them through PerBoardPt, which must be set. Drawing also changes state: gridY and
 * scrollY glide on toward `top`, and the bin's animation goes one frame further with each call, so
 * these are meant to be drawn once a frame.
 */
#include <algorithm>
#include <cmath>
#include <iterator>

#include "core/numbers.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_rules.h"
#include "party/party_status.h"
#include "party/weapon_values.h"
#include "screens/items/personal_board.h"
#include "screens/towns/town_pieces_board.h"

static constexpr int kColumns = PERSONAL_BOARD::kColumns, kCell = PERSONAL_BOARD::kCell;

// --- the grid

// Cells get darker to the right, away from the light.
static void DrawCells(int x, int y, int height, int top, int bottom, int alpha, int v) {
    // One shade more than there are columns, because each cell runs from its own shade to the
    // next: the first from 128 to 119. Neighbours meet in the same grey, with no step between
    // them.
    static constexpr uint8_t kShade[kColumns + 1] = {128, 119, 111, 104, 98, 93};
    if (y + height <= top || y >= bottom) return;
    int h = height;
    MenuTextureClip(y, v, h, top, bottom);
    for (int i = 0; i < kColumns; i++) {
        const auto grey = [alpha](uint8_t level) { return spRGBA{level, level, level, static_cast<uint8_t>(alpha)}; };
        const spRGBA left = grey(kShade[i]), right = grey(kShade[i + 1]);
        DrawMenu2DSprite(PerBoardTex, {x + kCell * i, y, kCell, h}, {32, v, kCell, h}, left, right, left, right);
    }
}

static bool SeparatorBelow(int rows, int row) {
    if (rows == kRowsOfShop && row == 2) return true;
    return row % 2 == 1;
}

void DrawPerBoardDraw(int rows, int capacity, int x, int y, int top, int bottom, int alpha) {
    static constexpr int kSeparator = 16;
    const int count = capacity / kColumns;
    for (int row = 0; row < count && y + kCell * row < bottom; row++) {
        DrawCells(x, y + kCell * row, kCell, top, bottom, alpha, 20);
    }
    // A second pass, because a separator lies across two rows: the one below row 1 runs from y +
    // 72 to y + 88, over the border at y + 80. In a single pass the next row's cells would cover
    // its lower half.
    for (int row = 0; row < count; row++) {
        if (SeparatorBelow(rows, row)) DrawCells(x, y + kCell * (row + 1) - 8, kSeparator, top, bottom, alpha, 60);
    }
}

static void DrawNowEquipWeaponMark(int x, int y, int top, int bottom, int alpha) {
    int v = 192, h = kCell;
    if (y + h <= top || y >= bottom) return;
    MenuTextureClip(y, v, h, top, bottom);
    DrawMenu2DSprite(PerBoardTex, {x, y, kCell, h}, {276, v, kCell, h}, alpha);
}

void CommonIconDraw(int page, int capacity, int x, int y, int top, int bottom, int alpha) {
    const CDngStatusData& status = Party();
    // Passes over rows that lie wholly outside and the place where something still flies to. Rows
    // partly in view count: `at` may be up to 39 pixels above `top`.
    const auto forEachPlace = [&](int dx, auto draw) {
        for (int i = 0; i < capacity; i++) {
            const int at = y + i / kColumns * kCell;
            const bool seen = at > top - kCell && at < bottom && OnBoard(page, i) != PerBoardPt->underWay;
            if (seen) draw(i, x + i % kColumns * kCell + dx, at);
        }
    };
    switch (page) {
        case PERSONAL_BOARD::kItems:
            MenuTextureReload(ItemIcon);
            forEachPlace(0, [&](int i, int atX, int atY) {
                DrawIconParts(status.pack.number[i], atX, atY, top, bottom, alpha, 0);
                if (IsPlaceReserved(i)) DrawDontSetItemMark(atX, atY, top, bottom, alpha);
            });
            break;
        case PERSONAL_BOARD::kWeapons: {
            constexpr int kWeaponPlaces = PERSONAL_BOARD::kWeaponPlaces;
            // Marks come from another texture than the icons, so they are all drawn first. The
            // texture changes once instead of at every weapon, and the icons lie over the marks.
            MenuTextureReload(PerBoardTex);
            forEachPlace(0, [&](int i, int atX, int atY) {
                if (i / kWeaponPlaces < status.partySize && IsInUse(page, i)) {
                    DrawNowEquipWeaponMark(atX - 4, atY - 4, top, bottom, alpha);
                }
            });
            MenuTextureReload(WepIcon);
            forEachPlace(0, [&](int i, int atX, int atY) {
                const int number = status.weapon[i / kWeaponPlaces][i % kWeaponPlaces].number;
                DrawIconParts(number, atX, atY, top, bottom, alpha, 0);
            });
            break;
        }
        case PERSONAL_BOARD::kAttachments:
            MenuTextureReload(WepIcon);
            forEachPlace(0, [&](int i, int atX, int atY) {
                const ATTACH_LIST& attachment = status.attach[i];
                DrawIconParts(attachment.number, atX, atY, top, bottom, alpha, GetAttachIconNumber(attachment));
            });
            break;
        default:
            if (!PerBoardPt->pieces) break;
            forEachPlace(2, [&](int i, int atX, int atY) {
                DrawAtoraParts(atX, atY, PerBoardPt->pieces[i], top, bottom - 4, alpha);
            });
    }
}

// --- what stands around it

void PersonalBoardTagDraw(int page, int x, int y, int hideCaption, int alpha) {
    static constexpr int kTabHeight = 48;
    if (PerBoardPt->kind == PERSONAL_BOARD::kTownPieces) {
        if (!VillageBar) return;
        const int last = GetAtoraMaxVillage() - PERSONAL_BOARD::kFirstTown, now = page - PERSONAL_BOARD::kFirstTown;
        const auto tab = [&](int t) {
            DrawMenu2DSprite(VillageBar, {x + 26 * t, y - 46, 96, kTabHeight},
                             {t % 2 * 96, t / 2 * kTabHeight, 96, kTabHeight}, alpha);
        };
        // Tabs are 96 wide but only 26 apart, so they overlap. Drawing from both ends toward the
        // current one lets each nearer tab cover the farther. On page 5 with the last at 8, the
        // order is 0, 1, 5, 4, 3, then the bar, then 2.
        for (int t = 0; t < now; t++) tab(t);
        for (int t = last; t > now; t--) tab(t);
        DrawMenu2DSprite(VillageBar, {x, y - 18, 256, 20}, {0, 144, 256, 20}, alpha);
        tab(now);
        DrawMenu2DSprite(VillageName, {x, y - 89, 256, 40}, {0, now * 40, 256, 40}, alpha);
        return;
    }
    const auto tab = [&](int i, int grey) {
        DrawMenu2DSprite(PerBoardTex, {x, y - 46, 256, kTabHeight - 1}, {256, kTabHeight * i, 256, kTabHeight}, grey,
                         grey, grey, alpha);
    };
    const bool turns = PerBoardPt->kind == PERSONAL_BOARD::kPages;
    for (int i = 0; i < 3; i++) {
        if (i != page) tab(i, turns ? 128 : 64);
    }
    tab(page, 128);
    static constexpr struct { int u, width, offset; } kCaption[] = {{0, 52, 2}, {52, 69, -8}, {121, 78, -16}};
    if (hideCaption || !Within(page, std::size(kCaption))) return;
    const auto& caption = kCaption[page];
    DrawMenu2DSprite(PerBoardTex, {x + 18 + 68 * page + caption.offset, y - 75, caption.width, 27},
                     {caption.u, 192, caption.width, 28}, alpha);
}

void PersonalBoardDrawWaku(int x, int y, int alpha) {
    // Left, top, right and bottom of the frame, at the same offsets in the texture as on the
    // screen. The middle, 200 by 140, stays open for the cells drawn before.
    static constexpr RECT kPieces[] = {{0, 0, 20, 192}, {20, 0, 200, 20}, {220, 0, 36, 192}, {20, 160, 200, 32}};
    for (const RECT& piece : kPieces) {
        DrawMenu2DSprite(PerBoardTex, {x + piece.x, y + 1 + piece.y, piece.w, piece.h}, piece, alpha);
    }
}

void PersonalBoardScrlBarDraw(int capacity, int x, int y, float& thumbY, int topRow, int alpha) {
    const int rows = std::max(capacity / kColumns, 1);
    // The thumb's share of a track of 114 pixels: 4 shown rows out of all, so 4 * 114 / rows, less
    // 8 for the two caps. 24 rows give 19 - 8 = 11. With 3 rows or fewer it would outgrow the
    // track, so it is set to 105.
    const int wanted = 456 / rows - 8;
    const int length = wanted > 114 ? 105 : wanted;
    const float target = static_cast<float>(y + 22) + 114.0f * static_cast<float>(topRow) / static_cast<float>(rows);
    Glide(thumbY, target);
    const int left = x + 232, at = static_cast<int>(thumbY);
    DrawMenu2DSprite(PerBoardTex, {left, at - 4, 8, 4}, {174, 20, 8, 4}, alpha);
    DrawMenu2DSprite(PerBoardTex, {left, at, 8, length + 1}, {174, 24, 8, 4}, alpha);
    DrawMenu2DSprite(PerBoardTex, {left, at + length, 8, 4}, {174, 28, 8, 4}, alpha);
}

void PersonalBoardMaxDraw(int capacity, int x, int y, int alpha) {
    const PERSONAL_BOARD& board = *PerBoardPt;
    DrawMenu2DSprite(PerBoardTex, {x + 210, y - 39, 48, 48}, {256, 144, 48, 48}, alpha);
    const RECT digit{144, 220, 12, 12};
    DrawMenuNumber(capacity, x + (board.kind == PERSONAL_BOARD::kTownPieces ? 249 : 247), y - 14, PerBoardTex, digit, 1,
                   alpha);
    int over = 0, count;
    if (board.page >= PERSONAL_BOARD::kFirstTown) {
        count = static_cast<int>(std::count_if(board.pieces, board.pieces + (board.pieces ? capacity : 0),
                                               [](int16_t piece) { return piece >= 0; }));
        count += board.hand.number >= 0;
    } else {
        count = GetNowModeMaxNum(board.page, &over);
        // Numbers lie in order: attachments, then items, then weapons. GetNowModeMaxNum doesn't
        // look into the hand, so the carried thing is added here, on the page of its own kind.
        const int kind = board.hand.number < kFirstAttachment ? -1
                         : board.hand.number < kFirstItem     ? PERSONAL_BOARD::kAttachments
                         : board.hand.number < kFirstWeapon   ? PERSONAL_BOARD::kItems
                                                              : PERSONAL_BOARD::kWeapons;
        count += kind == board.page;
    }
    // Both tests are needed. One member can have too many weapons while the total is still below
    // the capacity, which `over` tells; the carried thing can push the count past the capacity
    // without setting `over`.
    const bool tooMany = over || count > capacity;
    DrawMenuNumber(count, x + 244, y - 34, PerBoardTex, {digit.x, tooMany ? 232 : digit.y, 12, 12}, 1, alpha);
}

void DrawPersonalBoard(int x, int y, int page, int alpha) {
    PERSONAL_BOARD& board = *PerBoardPt;
    const int capacity = PersonalRetMax(page);
    // Exactly four rows of 40 pixels. The frame's opening goes from y + 21 to y + 161, so the
    // frame, drawn afterwards, covers the cut edges of the rows.
    const int top = y + 9, bottom = y + 169;
    Glide(board.gridY, static_cast<float>(y + 6 - kCell * board.top));
    const int gridY = static_cast<int>(board.gridY);

    MenuTextureReload(PerBoardTex);
    DrawPerBoardDraw(page == PERSONAL_BOARD::kWeapons ? kRowsOfMembers : kRowPairs, capacity, x + kCellsInFrame,
                     gridY + 2, top, bottom, alpha);
    CommonIconDraw(page, capacity, x + kIconsInFrame, gridY + 6, top, bottom, alpha);
    // CommonIconDraw has switched to an icon texture, and the tabs and the frame need this one
    // again.
    MenuTextureReload(PerBoardTex);
    PersonalBoardTagDraw(page, x, y, 0, alpha);
    PersonalBoardDrawWaku(x, y, alpha);
    PersonalBoardScrlBarDraw(capacity, x, y, board.scrollY, board.top, alpha);
    PersonalBoardMaxDraw(capacity, x, y, alpha);
}

void DrawPageArrows(int left, int right) {
    static constexpr RECT kArrow{98, 20, 26, 24};
    // Moves up and down between 62 and 70 in a cycle of 79 counts: the angle goes from -pi to
    // almost pi.
    const int y = static_cast<int>(66 + 4 * std::sin(kPi * static_cast<float>(CursorVibeCnt % 79 - 40) / 40));
    DrawMenu2DSprite(PerBoardTex, {left, y, kArrow.w, kArrow.h}, kArrow, 128);
    DrawMenu2DSprite(PerBoardTex, {right, y, kArrow.w, kArrow.h}, {kArrow.x + kArrow.w, kArrow.y, kArrow.w, kArrow.h},
                     128);
}

void CommonTrushDraw(int x, int y, int alpha) {
    PERSONAL_BOARD& board = *PerBoardPt;
    static constexpr int kOpen = 304, kLifted = 352, kShut = 400, kSwallows = 448, kLastFrame = 16;
    int picture = board.zone == PERSONAL_BOARD::kBin ? kOpen : kShut;
    if (board.binFrame >= 0) {
        const int frame = board.binFrame;
        // Frames 0 to 3 show the lid lifted, 4 to 6 shut, 7 to 9 swallowing, 10 to 12 shut, 13 to
        // 16 lifted again. After that, -1 gives the choice back to `zone`.
        picture = frame < 4 || frame >= 13 ? kLifted : frame >= 7 && frame <= 9 ? kSwallows : kShut;
        board.binFrame = frame >= kLastFrame ? -1 : frame + 1;
    }
    DrawMenu2DSprite(PerBoardTex, {x, y + 1, 48, 47}, {picture, 144, 48, 48}, alpha);
}

void CommonMoneyBoardDraw(int x, int y, int money, int alpha) {
    DrawMenu2DSprite(PerBoardTex, {x, y + 2, 26, 28}, {352, 192, 26, 28}, alpha);
    // Only the middle part is stretched, from 32 to 42 pixels, so the ends keep their shape and
    // the whole is 94 wide.
    DrawMenu2DSprite(PerBoardTex, {x + 26, y + 2, 42, 28}, {378, 192, 32, 28}, alpha);
    DrawMenu2DSprite(PerBoardTex, {x + 68, y + 2, 26, 28}, {410, 192, 26, 28}, alpha);
    DrawMenuNumber(money, x + 85, y + 8, PerBoardTex, {0, 220, 12, 12}, 1, alpha);
}
