/*
 * Finds the icons of items and of the main menu in their sheets and draws them, with shadows,
 * level digits and marks on top. An item number is first turned into a sheet and a cell; lists
 * then cut the cell to their visible rows before it is drawn. A small set of flights carries items
 * to the active slots: an entry is filled, moved each frame and handed over on arrival, which
 * frees it for the next.
 */
#include "menu/menu_icons.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "core/numbers.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/things.h"

static constexpr int kIcon = 32;  // pixels
static constexpr int kActiveItems = ITEM_PACK::kActive;

// Turns the icon's index into a cell, eight to a row: 19 gives column 3 and row 2, so u = 96 and v
// = 64. When it returns null, u and v are left as they were, which is why callers set them to zero
// and test the sheet.
CTexture* RetCTex(int item, int& u, int& v) {
    const ComItemInfo* info = GetCommonItemInfo(item);
    if (!info || info->icon < 0) return nullptr;
    u = info->icon % 8 * kIcon;
    v = info->icon / 8 * kIcon;
    return info->kind == ComItemInfo::kItem ? ItemIcon : WepIcon;
}

// Picks the sheet by the item's number, where RetCTex() goes by the kind in the table. Both must
// agree for an item, or the sheet reloaded isn't the one its icon is drawn from.
void ReloadIconsOf(int item) { MenuTextureReload(IsItemNumber(item) ? ItemIcon : WepIcon); }

// A cell of a sheet, cut to a band of rows. False: nothing of it is inside.
static bool ClipIcon(RECT& place, RECT& source, int top, int bottom) {
    // One visible row is enough: with top at 100 an icon at 69 still shows its last row, and one
    // at 68 is dropped.
    if (place.y < top - kIcon + 1 || place.y > bottom - 1) return false;
    MenuTextureClip(place.y, source.y, place.h, top, bottom);
    // The source must shrink with the place, or the remaining rows would be squeezed or stretched.
    source.h = place.h;
    return true;
}

void DrawIconParts(int item, int x, int y, int top, int bottom, int alpha, int number) {
    int u = 0, v = 0;
    const CTexture* sheet = RetCTex(item, u, v);
    RECT place{x, y, kIcon, kIcon}, source{u, v, kIcon, kIcon};
    if (!sheet || !ClipIcon(place, source, top, bottom)) return;
    // The shadow is the same cell in black, two pixels right and one down, at 80/128 of the alpha.
    // It has to come before the icon, which covers most of it.
    DrawMenu2DSprite(sheet, {x + 2, place.y + 1, kIcon, place.h}, source, 0, 0, 0, (alpha * 80) >> 7);
    DrawMenu2DSprite(sheet, place, source, alpha);
    // Gets the uncut y, because the digit and the second icon are clipped there on their own.
    DrawAttachNumberOrWeapon(x, y, top, bottom, item, number, alpha, 0);
}

// The number has two readings: a level for attachments that carry one, and for a keepsake the
// weapon whose icon is laid over it. When shaking, the given alpha is ignored and 128 used.
void DrawAttachNumberOrWeapon(int x, int y, int top, int bottom, int item, int number, int alpha, int shake) {
    const auto draw = [&](const CTexture* sheet, const RECT& place, const RECT& source) {
        if (shake) {
            DrawObjectVibe(place.x, place.y, sheet, source, 128, 128);
        } else {
            DrawMenu2DSprite(sheet, place, source, alpha);
        }
    };
    if (number > 0 && GetAddAttachItem(item)) {
        // The digits stand in one row, 18 apart, beginning with 1: level 3 is at 132 + 36 = 168.
        RECT place{x + 12, y + 10, 18, 20}, source{132 + 18 * (number - 1), 176, 18, 20};
        MenuTextureClip(place.y, source.y, place.h, top, bottom - 2);
        source.h = place.h;
        // The digit ends two rows above the band's end. It is smaller than an icon, so ClipIcon(),
        // which reckons with 32 rows, can't serve here.
        if (place.y < bottom - 2) draw(StayTex, place, source);
    }
    if (IsKeepsake(item)) {
        int u = 0, v = 0;
        const CTexture* sheet = RetCTex(number, u, v);
        RECT place{x, y, kIcon, kIcon}, source{u, v, kIcon, kIcon};
        if (sheet && ClipIcon(place, source, top, bottom)) draw(sheet, place, source);
    }
}

void DrawDontSetItemMark(int x, int y, int top, int bottom, int alpha) {
    RECT place{x, y, kIcon, kIcon}, source{316, 192, kIcon, kIcon};
    if (ClipIcon(place, source, top, bottom)) DrawMenu2DSprite(PerBoardTex, place, source, alpha);
}

// Both shadows go first, so that neither falls on the item. Of the hand, only the shadow is drawn
// here.
void DrawMenuVibeItem(int item, int number, int x, int y, int dx, int dy) {
    constexpr int kShadow = 0x50;
    int u = 0, v = 0;
    const CTexture* sheet = RetCTex(item, u, v);
    if (!sheet) return;
    const RECT source{u, v, kIcon, kIcon};
    DrawObjectVibe(x + 4, y + 2, StayTex, {kHandHolds, 40, kIcon, kIcon}, 0, kShadow);
    DrawObjectVibe(x + dx + 4, y + dy + 2, sheet, source, 0, kShadow);
    DrawObjectVibe(x + dx, y + dy, sheet, source, 128, 128);
    // The band from 0 to 640 is merely wide enough not to cut anything on the screen.
    DrawAttachNumberOrWeapon(x + dx, y + dy, 0, 640, item, number, 128, 1);
}

void DrawWepHole(int x, int y, const WEAPON_HAVE* weapon, int alpha) {
    // The range is tested once, for the weapon's own x; the holes to the right of it aren't tested
    // again.
    if (!weapon || x < 10 || x > 620) return;
    const WEAPON_LIST* data = GetWeaponData(weapon->number);
    if (!data) return;
    constexpr int kHole = 42;
    x += 10;
    // The slots in the weapon's data are capped by the size of the attach array, so the loop can't
    // read beyond it. Holes follow each other without a gap: x = 100 puts them at 110, 152, 194.
    for (int i = 0; i < std::min<int>(data->slots, std::size(weapon->attach)); i++, x += kHole) {
        if (weapon->slotState[i] == kDoubled) {
            DrawMenu2DSprite(WepStatus, {x + 8, y + 16, 26, 12}, {212, 308, 26, 13}, alpha);
        }
        const bool filled = weapon->attach[i].number > 0;
        const RECT source{212, filled ? 266 : 224, kHole, kHole};
        const bool special = i == 0;
        // The first hole alone is coloured, yellow when filled and blue when empty.
        const spRGBA tint = !special ? kNeutral
                            : filled ? spRGBA{0xff, 0xe8, 0x02, 128}
                                     : spRGBA{0x28, 0x28, 0xa0, 128};
        DrawMenu2DSprite(WepStatus, {x + 1, y + 2, kHole, kHole - 1}, source, 0, 0, 0, alpha * 80 / 128);
        DrawMenu2DSprite(WepStatus, {x, y + 1, kHole, kHole - 1}, source, tint.r, tint.g, tint.b, alpha);
    }
}

// --- small signs

static void DrawSign(int x, int y, int u, int v, int alpha) {
    // The signs share a sheet with the faces, which take up 3 * 106 = 318 pixels across; the signs
    // begin right of them, at 320.
    constexpr int kSign = 20, kLeft = 320;
    DrawMenu2DSprite(MenuCharaFace, {x, y, kSign, kSign}, {kLeft + kSign * u, kSign * v, kSign, kSign}, alpha);
}

void DrawElementSign(int element, int x, int y, int alpha) {
    constexpr int kFirstRow = 7;
    // Elements run along rows of three, below the seven rows used by options. Element 4 is column
    // 1, row 8, so its source is 340, 160. Others draw nothing.
    if (Within(element, kElements)) DrawSign(x, y, element % 3, kFirstRow + element / 3, alpha);
}

void DrawOptionSign(int option, int x, int y, int alpha) {
    constexpr int kRows = 7;
    // Options start at 1 and run down columns of seven: option 9 becomes 8, which is column 1, row
    // 1. Option 0 draws nothing.
    if (Within(option - 1, kWeaponOptions - 1)) DrawSign(x, y, (option - 1) / kRows, (option - 1) % kRows, alpha);
}

// The member isn't checked against a range, but matters only if known; the nameless shape has one
// fixed place in another sheet.
void DrawMemberFace(int member, int x, int y, bool known, int alpha) {
    constexpr int kFace = 106;
    if (known) {
        const RECT source{member % 3 * kFace, member / 3 * kFace, kFace, kFace};
        DrawMenu2DSprite(MenuCharaFace, {x, y, kFace, kFace}, source, alpha);
    } else {
        DrawMenu2DSprite(BtStatus, {x, y, kFace, kFace}, {140, 140, kFace, kFace}, alpha);
    }
}

// --- the main menu

// Where they lie in "stayframe". The pictures are the same in all languages, and so far the labels are.
const MENU_ICON& GetMenuIconInfo(int icon) {
    // Built at compile time. The rows must stay in the order of MainMenuIcon, as the icon's number
    // gives both the row and the cell: icon 9 is column 2 of the second line, so selected at 272,
    // 40 and normal at 256, 112.
    static constexpr auto MenuIcon = [] {
        constexpr struct {
            int16_t labelX, labelY, help;
        } kRows[kMainMenuIcons] = {{552, 0, 11},   {552, 30, 12},  {552, 60, 13},  {552, 90, 14},  {160, 146, 16},
                                   {244, 146, 24}, {328, 146, 26}, {412, 146, 15}, {496, 146, 17}, {296, 176, 18},
                                   {380, 176, 22}, {464, 176, 23}, {548, 176, 19}, {552, 90, 21}};
        constexpr int kInRow = 7, kLabelWidth = 84, kLabelHeight = 30;
        std::array<MENU_ICON, kMainMenuIcons> table{};
        for (int i = 0; i < kMainMenuIcons; i++) {
            const auto& row = kRows[i];
            table[static_cast<size_t>(i)] = {.selectedX = 160 + i % kInRow * 56,
                                             .selectedY = i / kInRow * 40,
                                             .normalX = 160 + i % kInRow * 48,
                                             .normalY = 80 + i / kInRow * 32,
                                             .label = {row.labelX, row.labelY, kLabelWidth, kLabelHeight},
                                             .help = row.help};
        }
        return table;
    }();
    // A number out of range gets the first icon's entry, so the reference is valid for any input.
    return MenuIcon[Within(icon, kMainMenuIcons) ? static_cast<size_t>(icon) : 0];
}

void DrawMainMenuIcon(int x, int y, int icon, int selected, int bright, int alpha) {
    const MENU_ICON& entry = GetMenuIconInfo(icon);
    const auto draw = [&](int toX, int toY, const RECT& source) {
        // The place is one row lower than the source is high, which squeezes the picture by that
        // row.
        DrawMenu2DSprite(StayTex, {toX, toY, source.w, source.h - 1}, source, bright, bright, bright, alpha);
    };
    if (selected) {
        draw(x, y, {entry.selectedX, entry.selectedY, 56, 40});
        draw(x + 68, y + 1, entry.label);
    } else {
        draw(x, y, {entry.normalX, entry.normalY, 48, 32});
        draw(x + 64, y - 1, entry.label);
    }
}

// --- icons that fly

constinit CMenuIconAutoGet IconAutoGet;

void CMenuIconAutoGet::Initialize() {
    for (Flight& f : flight) f = {};
}

int CMenuIconAutoGet::IsMoveIcon() const {
    return std::ranges::any_of(flight, [](const Flight& f) { return f.item > 0; });
}

int CMenuIconAutoGet::IsSameItem(int item) const {
    return static_cast<int>(std::ranges::count(flight, item, &Flight::item));
}

// Lets a caller count what is still on its way to a slot, besides what the slot already holds.
int CMenuIconAutoGet::GetMoveIconGole(int goal, int item) const {
    return static_cast<int>(
        std::ranges::count_if(flight, [=](const Flight& f) { return f.item == item && f.goal == goal; }));
}

int CMenuIconAutoGet::GetSpace() const {
    // An entry is judged free by its item number alone; clearing one sets that to -1.
    const auto* free = std::ranges::find_if(flight, [](const Flight& f) { return f.item < kFirstAttachment; });
    return free == std::end(flight) ? -1 : static_cast<int>(free - flight);
}

void CMenuIconAutoGet::IconMoveTarSet(int entry, int goal, int item, int volume, float x, float y) {
    // The -1 of GetSpace() may be passed in and does nothing. The goal is checked here because
    // IconAutoMove() uses it as an index unchecked.
    if (!Within(entry, std::size(flight)) || !Within(goal, kActiveItems)) return;
    flight[entry] = {x, y, static_cast<int16_t>(item), static_cast<int16_t>(goal), static_cast<int16_t>(volume)};
}

int CMenuIconAutoGet::IconAutoMove() {
    static constexpr float kSlotX[kActiveItems] = {92, 156, 220};
    static constexpr float kSlotY = 105;
    int moving = 0;
    for (Flight& f : flight) {
        if (f.item <= 0) continue;
        moving = 1;
        Glide(f.x, kSlotX[f.goal]);
        Glide(f.y, kSlotY);
        // Arrival is judged by x alone and from the right: for slot 1, at 156, anything under 160
        // has arrived. An icon that starts left of its slot is therefore entered at once.
        if (f.x - kSlotX[f.goal] >= 4) continue;
        // Must come before the entry is cleared, which wipes the item, goal and volume it passes
        // on.
        PutAtHand(f.goal, f.item, f.volume);
        f = {};
    }
    // Still 1 in the frame in which the last icon arrives; 0 follows with the next call.
    return moving;
}

void CMenuIconAutoGet::IconAutoMoveDraw() const {
    for (const Flight& f : flight) {
        if (f.item >= kFirstItem) DrawIconParts(f.item, static_cast<int>(f.x), static_cast<int>(f.y), 0, 640, 128, 0);
    }
}
