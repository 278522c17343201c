/*
 * Shows a panel with one row for each option a weapon has. SetBuffInfo sets up the message window
 * before anything else, Step turns the weapon's option bits into name slots and has the text laid
 * out again, and Draw1 paints backgrounds and signs, then the text over them. Step and Draw1 both
 * go through the bits in ascending order, which keeps each name on the row of its sign.
 */
#include "screens/weapons/weapon_window.h"

#include <algorithm>
#include <iterator>

#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/weapon_values.h"
#include "script/system_notices.h"

constinit MenuClsMes MenuMes;

static constexpr int kRowHeight = 24;

void MenuClsMes::SetBuffInfo(ConstBytes messages) {
    window.Reset();
    window.SetBuff(messages);
    window.SetBuff_system(SystemMes);
    window.Preset(2);
    window.SetStyle(kMesAlone);
    window.pageCursorOn = false;
    window.revealSpeed = window.baseRevealSpeed = 0;
    window.charWidth = GetMenuCommonFontW(GetMenuLangFlag());
    window.linePitch = kRowHeight;
    window.fontMode = kFontSmall;
    window.lines = kRows;
    window.verticalCentring = false;
    InitData();
}

void MenuClsMes::Step(const WEAPON_HAVE* weapon) {
    constexpr int kList = 422, kFirstName = 69;
    // No weapon, or a number below kFirstWeapon, counts as no options. With kHasLearned masked
    // out, a change of that bit alone causes no new layout.
    const int now = weapon && weapon->number >= kFirstWeapon ? GetWeaponOptions(*weapon) & ~kHasLearned : 0;
    if (now == options) return;
    options = now;
    rows = 0;
    std::ranges::fill(window.systemSlot, -1);
    for (int option = 1; option < kWeaponOptions && rows < kRows; option++) {
        // Slots fill without gaps: with bits 1 and 3 set, slots 0 and 1 get 70 and 72, and rows
        // ends at 2.
        if (options & 1 << option) window.systemSlot[rows++] = kFirstName + option;
    }
    window.openMessage = -1;
    window.MakeMesWin(rows > 0 ? kList : -1);
}

void MenuClsMes::Draw1(int x, int bottom, int alpha) {
    constexpr int kLeft = 32, kMiddle = 138, kRight = 8;
    if (rows == 0 || !PerBoardTex) return;
    // The panel grows upward from its lower edge: three rows above a bottom of 200 start at 128.
    const int top = bottom - kRowHeight * rows;
    MenuTextureReload(PerBoardTex->block);
    DrawMenu2DSprite(PerBoardTex, {x + 30, top - 23, 82, 23}, {128, 104, 82, 23}, alpha);
    DrawMenu2DSprite(PerBoardTex, {x - 36, top - 10, 32, 32}, {128, 128, 32, 32}, alpha);
    int y = top;
    // Stopping at the bottom draws no more rows than Step has named, even if more bits are set.
    for (int option = 1; option < kWeaponOptions && y < bottom; option++) {
        if (!(options & 1 << option)) continue;
        const int v = IsWeaponOptionGoodOrBad(option) ? 128 : 104;
        DrawMenu2DSprite(PerBoardTex, {x, y, kLeft, kRowHeight}, {32, v, kLeft, kRowHeight}, alpha);
        DrawMenu2DSprite(PerBoardTex, {x + kLeft, y, kMiddle, kRowHeight}, {62, v, 20, kRowHeight}, alpha);
        DrawMenu2DSprite(PerBoardTex, {x + kLeft + kMiddle, y, kRight, kRowHeight}, {84, v, kRight, kRowHeight}, alpha);
        DrawOptionSign(option, x + 6, y + 2, alpha);
        y += kRowHeight;
    }
    window.alpha = alpha;
    DrawMenuClsMes(&window, x + 32, top + 4);
}
