/*
 * Shows twelve settings on two pages and lets the player change a copy of them. InitMenuOption
 * reads the settings into menu.values, MenuOptionKey moves the cursor and changes the copy, and
 * ExitMenuOption writes it back once the closing fade is over. MenuOptionKey and DrawMenuOption
 * depend on each other: the first loads the pictures and acts on the pad, the second counts the
 * frames by which the first ends both fades. With the title as host, the menu also sees to the
 * pad, the message set and the help line.
 */
#include "screens/options.h"

#include <algorithm>

#include "core/gamepad.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_messages.h"
#include "party/save_data.h"
#include "sound/driver.h"

namespace {

constexpr int kRows = 12, kRowsOfPage = 6;
constexpr int kTurnPage = kPadL1 | kPadL2 | kPadR1 | kPadR2;
constexpr int kOpeningFrames = 13, kClosingFrames = 25;
constexpr int kFirstHelp = 350, kButtonHelp = 369;  // messages

// Pictures of two choices, one below the other.
enum ChoiceKind { kOnOff, kSlowFast, kStereoMono, kLooks };

struct OptionRow {
    int config;  // ConfigOption; negative: kept elsewhere
    int label;   // picture
    ChoiceKind kind;
    int choices = 2;
};
// Negative, so that neither can be mistaken for an index into the config data. ReadOption and
// WriteOption have to know both.
constexpr int kMenuCursor = -1, kMapBelow = -2;
// The index of the kMapBelow row in kOptionRows; the two have to be moved together.
constexpr int kMapRow = 6;
constexpr OptionRow kOptionRows[kRows] = {
    {kMenuCursor, 10, kOnOff},    {kVibrationOff, 8, kOnOff},         {kMessageSpeed, 4, kSlowFast},
    {kMonoSound, 5, kStereoMono}, {kTownClockHidden, 2, kOnOff},      {kTownTimeSpeed, 3, kSlowFast},
    {kMapBelow, 9, kLooks, 4},    {kMonsterDamageHidden, 11, kOnOff}, {kMemberDamageHidden, 12, kOnOff},
    {kHealingHidden, 13, kOnOff}, {kMonsterNamesHidden, 6, kOnOff},   {kDepthOfField, 7, kOnOff},
};

struct OPTION_MENU {
    enum Fade { kRuns, kOpens, kCloses };

    OptionHost host = kOptionsOfTitle;
    // Where the cursor stands. This isn't the setting, which is in values and takes over the
    // choice only when cross is pressed.
    int row = 0, choice = 0;
    bool onButton = false;  // the cursor is on the line below the rows
    Fade fade = kOpens;
    int frame = 0;
    float frameX = 316, frameY = 90;  // of the cursor
    float scrollX = 136;              // of the first page
    int values[kRows] = {};
    int saved[kRows] = {};  // as they were when the menu opened
    bool loaded = false;
    int block = 0;
    CMenuPack pack;
    CTexture* texture = nullptr;  // "option2"

    int FirstRow() const { return row < kRowsOfPage ? 0 : kRowsOfPage; }
    int OtherPage() const { return (row + kRowsOfPage) % kRows; }
    void GoTo(int newRow, int newChoice) {
        row = newRow;
        // Rows have two or four choices, so the choice may not exist in the new row: down from
        // choice 3 of the map row leads to choice 1.
        choice = std::min(newChoice, kOptionRows[row].choices - 1);
    }
};
constinit OPTION_MENU menu;

int ReadOption(int config) {
    if (config == kMenuCursor) return SaveData->GetMenuCursor()->forget;
    if (config == kMapBelow) return SaveData->GetDngStatus()->miniMapMode;
    return SaveData->GetConfigData()[config];
}

void WriteOption(int config, int value) {
    if (config == kMapBelow) {
        SaveData->GetDngStatus()->miniMapMode = value;
    } else if (config == kMenuCursor) {
        CMenuCursor* cursor = SaveData->GetMenuCursor();
        cursor->forget = static_cast<int16_t>(value);
        // Happens whenever the options are written back with this value set, not only when it has
        // changed.
        if (value != 0) cursor->InitPos();
    } else {
        SaveData->GetConfigData()[config] = value;
    }
}

// As in a new game.
void InitOptionFlag() {
    // Changes only the copy, so the saved values can still be brought back until the menu closes.
    std::ranges::fill(menu.values, 0);
    menu.values[kMapRow] = 1;
}

void Close() {
    menu.fade = OPTION_MENU::kCloses;
    menu.frame = 0;
    ComMenuSePlay(kSoundCancel);
}

}  // namespace

int InitMenuOption(OptionHost host, int block, Bytes buffer) {
    menu = OPTION_MENU();
    menu.host = host;
    menu.block = block;
    if (!menu.pack.Open("option.pac", buffer)) return 0;
    if (host == kOptionsOfTitle) MenuPadOn();
    for (int i = 0; i < kRows; i++) {
        // values are used as numbers of choices, so a stored value out of range is drawn in: 5 in
        // a row of two becomes 1.
        menu.values[i] = std::clamp(ReadOption(kOptionRows[i].config), 0, kOptionRows[i].choices - 1);
    }
    std::ranges::copy(menu.values, menu.saved);
    return 1;
}

int OptionMenuFadeOutStart() { return menu.fade == OPTION_MENU::kCloses ? 1 : 0; }

void ExitMenuOption() {
    if (menu.host == kOptionsOfTitle) TitlePadOn();
    // Writes each row, changed or not. The stereo mode comes after, because it is taken from the
    // stored option and not from menu.values.
    for (int i = 0; i < kRows; i++) WriteOption(kOptionRows[i].config, menu.values[i]);
    CSnd.SetStereoMode(Config(kMonoSound) == 0);
}

static void EnterTextures() {
    EnterMenuTextures(menu.block, {menu.pack.File("option.img")});
    menu.texture = TexManager.GetTexture("option2", -1);
    // Another host has to have its messages in place already, since MenuOptionKey shows help texts
    // there too.
    if (menu.host == kOptionsOfTitle) {
        InitMenuMesSet(kMesMainMenu, menu.pack.File("allmenu.mes"));
        ShowMenuMes(CommonMenuMes2, kFirstHelp);
    }
    menu.loaded = true;
}

static void MoveOnRows() {
    const int last = menu.FirstRow() + kRowsOfPage - 1;
    if (GamePad.Down(kPadDown)) {
        // GoTo returns nothing, and the cast gives the other arm of the ?: the same type.
        menu.row == last ? void(menu.onButton = true) : menu.GoTo(menu.row + 1, menu.choice);
    } else if (GamePad.Down(kPadUp)) {
        menu.row == menu.FirstRow() ? void(menu.onButton = true) : menu.GoTo(menu.row - 1, menu.choice);
    } else if (GamePad.Down(kPadRight)) {
        const bool atEnd = menu.choice == kOptionRows[menu.row].choices - 1;
        atEnd ? menu.GoTo(menu.OtherPage(), 0) : menu.GoTo(menu.row, menu.choice + 1);
    } else if (GamePad.Down(kPadLeft)) {
        constexpr int kLast = 3;
        // Asks for the highest choice a row can have and leaves it to GoTo to cut it down: left
        // from row 0 leads to row 6, choice 3, but from row 1 to row 7, choice 1.
        menu.choice == 0 ? menu.GoTo(menu.OtherPage(), kLast) : menu.GoTo(menu.row, menu.choice - 1);
    }
    if (GamePad.Down(kPadCross)) {
        ComMenuSePlay(kSoundDecide);
        menu.values[menu.row] = menu.choice;
    }
}

static void MoveOnButton() {
    if (GamePad.Down(kPadDown | kPadUp)) {
        menu.onButton = false;
        // The line below the rows closes the ring of its page: on the second page down leads to
        // row 6 and up to row 11.
        menu.GoTo(menu.FirstRow() + (GamePad.Down(kPadDown) ? 0 : kRowsOfPage - 1), 0);
    } else if (GamePad.Down(kPadCross)) {
        Close();
    } else if (GamePad.Down(kPadSquare)) {
        InitOptionFlag();
    } else if (GamePad.Down(kPadTriangle)) {
        std::ranges::copy(menu.saved, menu.values);
    }
}

int MenuOptionKey() {
    if (menu.fade == OPTION_MENU::kCloses) {
        // The alpha, 128 - 7 * frame, is down to 0 at frame 19, so nothing is to be seen in the
        // last frames before the settings are written.
        if (menu.frame < kClosingFrames) return 0;
        ExitMenuOption();
        return 1;
    }
    if (menu.fade == OPTION_MENU::kOpens) {
        if (!menu.loaded) {
            // DrawMenuOption counts no frames until loaded is set, so the opening fade waits for
            // the pack.
            if (!menu.pack.Arrived()) return 0;
            EnterTextures();
        }
        if (menu.frame >= kOpeningFrames) menu.fade = OPTION_MENU::kRuns;
        return 0;
    }

    const int rowBefore = menu.row, choiceBefore = menu.choice;
    const bool onButtonBefore = menu.onButton;
    // Keeps the line and, if the row has it, the choice. It comes before the move, which then
    // starts from the new page.
    if (GamePad.Down(kTurnPage)) menu.GoTo(menu.OtherPage(), menu.choice);
    menu.onButton ? MoveOnButton() : MoveOnRows();
    if (menu.row != rowBefore || menu.choice != choiceBefore || menu.onButton != onButtonBefore) {
        ComMenuSePlay(kSoundCursor);
    }
    // Cross on the button may have closed the menu in this same frame; the test of fade keeps
    // Close from running twice.
    if (GamePad.Down(kPadCircle) && menu.fade == OPTION_MENU::kRuns) Close();

    ShowMenuMes(CommonMenuMes2, menu.onButton ? kButtonHelp : kFirstHelp + menu.row);
    return 0;
}

// --- Drawing

static void DrawPiece(int x, int y, const RECT& source, int height, int alpha) {
    DrawMenu2DSprite(menu.texture, {x, y, source.w, height}, source, alpha);
}

static void DrawChoices(int x, int y, const OptionRow& row, int value, int alpha) {
    if (row.kind == kLooks) {
        for (int i = 0; i < 3; i++) {
            DrawPiece(x + 238 + 36 * i, y + 1, {value == i ? 128 : 160, 177 + 24 * i, 32, 23}, 23, alpha);
        }
        DrawPiece(x + 346, y + 1, {value == 3 ? 0 : 64, 199, 64, 23}, 23, alpha);
        return;
    }
    // Each kind has two strips, 24 apart: kSlowFast begins at 177 + 48 = 225, its second choice at
    // 249. The order of ChoiceKind therefore has to follow the texture.
    const int strip = 177 + 48 * row.kind;
    DrawPiece(x + 238, y + 1, {value == 0 ? 0 : 64, strip, 64, 23}, 23, alpha);
    DrawPiece(x + 310, y + 1, {value == 1 ? 0 : 64, strip + 24, 64, 23}, 23, alpha);
}

static void OptionMenuDraw(int x, int y, int buttonX, int buttonY, int alpha) {
    constexpr int kPitch = 30, kPageWidth = 560, kLabelsOfColumn = 7;
    for (int i = 0; i < kRows; i++) {
        const OptionRow& row = kOptionRows[i];
        // The second page lies 560 to the right of the first: row 7 goes to x + 560, y + 30. Both
        // are drawn, as parts of each are in sight while they slide.
        const int atX = x + i / kRowsOfPage * kPageWidth, atY = y + i % kRowsOfPage * kPitch;
        // Labels stand seven to a column: label 10 is cut out at 210, 72.
        const RECT label{row.label / kLabelsOfColumn * 210, row.label % kLabelsOfColumn * 24, 210, 24};
        DrawPiece(atX, atY + 1, label, 24, alpha);
        DrawChoices(atX, atY, row, menu.values[i], alpha);
    }
    DrawPiece(buttonX, buttonY, {452, 226, 60, 29}, 29, alpha);
}

// Four corners that close in on the choice, and a hand.
static void DrawCursor(int alpha) {
    static int pulse = 0;
    int x = 402, y = 294, width = 64;
    if (!menu.onButton) {
        const bool small = menu.row == kMapRow && menu.choice < 3;
        // Reckoned for a page at rest and not from scrollX, so the hand heads for its goal while
        // the pages still slide. The first choice is drawn at 136 + 238 = 374, and x stands 26 to
        // the left of it.
        x = menu.row == kMapRow ? (small ? 348 + 36 * menu.choice : 456) : 348 + 71 * menu.choice;
        y = 90 + 30 * (menu.row % kRowsOfPage);
        width = small ? 36 : 60;
    }
    Glide(menu.frameX, static_cast<float>(x));
    Glide(menu.frameY, static_cast<float>(y));
    if (menu.fade != OPTION_MENU::kRuns) return;

    // Grows from 0 to 5 while pulse runs from 0 to 29, then starts again, so the corners creep
    // inwards and spring back.
    const int in = static_cast<int>(0.2f * static_cast<float>(pulse));
    const int left = x + 20 + in, right = x + 20 + width - in, top = y - 9 + in, bottom = y + 17 - in;
    DrawPiece(left, top, {178, 248, 16, 16}, 16, alpha);
    DrawPiece(right, top, {194, 248, 16, 16}, 16, alpha);
    DrawPiece(left, bottom, {178, 264, 16, 16}, 16, alpha);
    DrawPiece(right, bottom, {194, 264, 16, 16}, 16, alpha);
    pulse = (pulse + 1) % 30;

    constexpr RECT kHand{210, 248, 32, 32};
    const int handX = static_cast<int>(menu.frameX), handY = static_cast<int>(menu.frameY);
    // The same hand, fainter and a little to the right and down, goes first so that the real one
    // covers it.
    DrawObjectVibe(handX + 5, handY + 3, menu.texture, kHand, 0, 100 * alpha / 128);
    DrawObjectVibe(handX, handY, menu.texture, kHand, 128, alpha);
}

void DrawMenuOption() {
    if (!menu.loaded) return;
    setbilinear(0);
    MenuTextureReload(menu.block);
    int alpha = 128;
    if (menu.fade == OPTION_MENU::kOpens) alpha = std::min(7 * menu.frame, 128);
    if (menu.fade == OPTION_MENU::kCloses) alpha = std::max(128 - 7 * menu.frame, 0);

    constexpr float kFirstPage = 136, kSecondPage = -424, kMiddle = -144;
    // The two goals are 560 apart, the width of a page, so the second page stops just where the
    // first one stood. kMiddle is halfway between them, where the piece at the edge changes sides.
    Glide(menu.scrollX, menu.row < kRowsOfPage ? kFirstPage : kSecondPage);
    OptionMenuDraw(static_cast<int>(menu.scrollX), 90, 430, 290, alpha);
    if (menu.scrollX < kMiddle) {
        DrawPiece(32, 180, {416, 256, 96, 32}, 32, alpha);
    } else {
        DrawPiece(520, 180, {416, 288, 96, 32}, 32, alpha);
    }
    DrawCursor(alpha);
    // Stays 0 while the menu runs and otherwise counts drawn frames. If the menu isn't drawn,
    // neither fade comes to an end.
    menu.frame = menu.fade == OPTION_MENU::kRuns ? 0 : menu.frame + 1;

    if (menu.host == kOptionsOfTitle) {
        StepCursorVibe();
        DrawPiece(80, 40, {179, 280, 170, 40}, 40, alpha);
        DrawMenuHelp(alpha);
    }
    setbilinear(1);
}
