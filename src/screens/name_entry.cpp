/*
 * Lets the player spell a member's name with the pad, from pages of glyphs and a bar of buttons.
 * InitNameRegist resets the one shared menu and starts reading the pack. NameEnterKey, meant to be
 * called once a frame, loads the pictures when the pack has arrived and counts the fades until it
 * returns 1. While the screen runs, Step hands the pad to Choose, to the explanation or to Answer,
 * according to menu.state. Edits go through menu.name straight into the save data, so nothing is
 * copied over at the end. NameEnterDraw shows the same menu and moves the cursor's frame.
 */
#include "screens/name_entry.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/drawn_names.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/names.h"
#include "party/save_data.h"
#include "script/message_window.h"

namespace {

constexpr int kFirstLetter = 162;
enum NamePage { kKata, kHira, kLetters, kSigns, kPages };

struct PageShape {
    int columns, rows;
    int dx, dy;  // from cell to cell
};
// Indexed by NamePage, so the two must keep the same order. Cells count row by row: cell 15 of the
// first page is column 5, row 1.
constexpr PageShape kPageShape[kPages] = {{10, 6, 38, 26}, {10, 6, 38, 26}, {13, 5, 34, 30}, {10, 3, 38, 26}};
constexpr int kPageX = 100, kPageY = 242;

// The bar: pages first.
enum Button {
    // Goes on from kPages, so that a button below kPages is itself the page it opens. MoveOnBar
    // steps along the bar by adding or subtracting one, so the order here is the order on the
    // screen.
    kOwnName = kPages,
    kFinish,
    kLeft,
    kRight,
    kRemove,
    kInsert,
    kWhoIsIt,
    kButtons,
};

// Beside the two pages of kana: marks that change the last glyph, a dash, and blanks.
enum SideRow { kNoSide, kVoiced, kHalfVoiced, kDash, kSideRows = 6 };

// Whoever has turned a book's pages with the button still presses it: it writes when the cursor has moved, or when it
// has been left alone for so many frames.
constexpr int kRest = 75;

// What the screen keeps between frames. kOnPage and kOnBar have to stand first among the states,
// because Choose and NameEnterDraw ask for state <= kOnBar to tell whether the letters are up.
struct NAME_SELECT {
    enum State { kOnPage, kOnBar, kExplains, kAsks, kOwnNameBack };
    enum Fade { kRuns, kOpens, kCloses, kClosed };

    int member = 0;
    State state = kOnPage;
    int place = 0;  // in the name, 0 to 10, where the next glyph goes
    // 0 while the cursor is on the page itself, else its row beside the page plus one. cell then
    // still holds the place where the cursor left the page.
    int side = kNoSide;
    int page = kLetters;
    int cell = 0;
    int button = 0;
    int pressed = -1, pressedFrames = 0;  // a button that has just been used
    Fade fade = kOpens;
    // Counted by NameEnterKey, and set back to 0 when the closing fade begins.
    int frame = 0;
    int rest = kRest;                        // until the button writes
    float frameX = kPageX, frameY = kPageY;  // of the cursor
    bool kana = false;                       // the language has these pages
    bool loaded = false;
    int block = 0;
    // Points into the save data. Both 0 and kBlankGlyph are drawn as nothing there, and TidyUp
    // sorts out which of them stays.
    int16_t* name = nullptr;
    CMenuPack pack;
    CTexture* texture = nullptr;

    const PageShape& Shape() const { return kPageShape[page]; }
    int Column() const { return cell % Shape().columns; }
    int Row() const { return cell / Shape().columns; }
    int FirstPage() const { return kana ? kKata : kLetters; }
};
constinit NAME_SELECT menu;

// --- Glyphs

// Two blocks five cells wide, whose last rows have holes.
int KanaOfCell(int page, int column, int row) {
    // Counts the left block 0 to 29 and the right one 30 to 59, five to a row. The branches take
    // off the number of holes that lie before a cell: column 5, row 2 is 40, holes 36 and 38 come
    // before it, so it becomes 38, which is glyph 39 on the first page.
    int i = column < 5 ? row * 5 + column : 30 + column - 5 + row * 5;
    if (i == 37) {
        i = 36;
    } else if (i == 39) {
        i = 37;
    } else if (i == 47) {
        i = 44;
    } else if (i == 49) {
        i = 45;
    } else if (i >= 55) {
        i -= 5;
    } else if (i >= 50 && i <= 53) {
        i -= 4;
    } else if (i >= 40 && i <= 45) {
        i -= 2;
    } else if (i >= 36) {
        // What is left from 36 on are the holes: 36, 38, 46, 48 and 54. This test has to stay
        // last, since it would also catch the cells that the branches above move.
        return kBlankGlyph;
    }
    // Without the holes 55 glyphs remain, 1 to 55 on one page and 82 to 136 on the other.
    return i + (page == kKata ? 1 : 82);
}

int GlyphOfCell(int page, int cell) {
    const int columns = kPageShape[page].columns;
    if (page < kLetters) return KanaOfCell(page, cell % columns, cell / columns);
    // Cells 0 to 51 give glyphs 162 to 213 and cells 52 to 61 give 242 to 251. The last three of
    // the 65 cells are blank.
    if (page == kLetters) return cell < 52 ? kFirstLetter + cell : cell < 62 ? 242 + cell - 52 : kBlankGlyph;
    // The signs don't lie in one run: cell 11 gives 225, but cell 12 gives 227, cell 15 gives 231
    // and cell 20 gives 255. Cells 25 to 29 are blank.
    return cell < 12   ? 214 + cell
           : cell < 15 ? 215 + cell
           : cell < 20 ? 216 + cell
           : cell < 25 ? 235 + cell
                       : kBlankGlyph;
}

// With a full name place is 10. It is first pulled back to 9, so the last glyph is overwritten and
// nothing lands behind the name.
void Write(int glyph) {
    menu.place = std::min(menu.place, kNameLength - 1);
    menu.name[menu.place++] = static_cast<int16_t>(glyph);
}

// Blanks the cell under the cursor, then steps back. At place 10 the cursor is shown on the last
// cell, so the first press clears that cell and only sets place to 9. At place 0 the cell is
// blanked and place stays.
void TakeBack() {
    const int place = std::min(menu.place, kNameLength - 1);
    menu.name[place] = kBlankGlyph;
    if (menu.place > 0) menu.place = menu.place == kNameLength ? place : place - 1;
}

// Works on the glyph before the cursor, not the one under it. Glyph 26 becomes 71 with half and 76
// without. The results lie outside the ranges tested here, so a second mark on the same glyph does
// nothing.
void ChangeLast(bool half) {
    if (menu.place == 0) return;
    int16_t& glyph = menu.name[menu.place - 1];
    const auto within = [&](int first, int last) { return glyph >= first && glyph <= last; };
    const bool h = within(26, 30) || within(107, 111);
    if (half) {
        if (h) glyph += 45;
    } else if (glyph == 3) {
        // The one glyph whose changed form doesn't lie 50 further on.
        glyph = 81;
    } else if (h || within(6, 20) || within(87, 101)) {
        glyph += 50;
    }
}

// Blanks behind the name go, gaps in it are blanks.
void TidyUp() {
    // Measured from the end, so gaps count: two glyphs, a gap and one more glyph make a length of
    // 4.
    int length = kNameLength;
    while (length > 0 && (menu.name[length - 1] == 0 || menu.name[length - 1] == kBlankGlyph)) length--;
    std::replace(menu.name, menu.name + length, int16_t{0}, int16_t{kBlankGlyph});
    // Clears to the end of the whole array, not just to kNameLength. The range is valid only as
    // long as menu.name points into this same member's array.
    std::fill(menu.name + length, std::end(SaveData->charaName[menu.member]), int16_t{0});
}

// --- Places

RECT ButtonPlace(int button) {
    constexpr int kTop = 150, kBottom = 186, kHeight = 34;
    static constexpr RECT kWithKana[] = {
        {100, kTop, 66, kHeight}, {168, kTop, 66, kHeight}, {236, kTop, 66, kHeight}, {304, kTop, 66, kHeight}};
    // In the order of Button. The first two are empty because without kana neither DrawBar nor
    // MoveOnBar gets to them.
    static constexpr RECT kPlaces[kButtons] = {
        {},
        {},
        {100, kTop, 134, kHeight},
        {236, kTop, 100, kHeight},
        {338, kTop, 112, kHeight},
        {452, kTop, 90, kBottom - kTop + kHeight},
        {100, kBottom, 33, kHeight},
        {134, kBottom, 33, kHeight},
        {168, kBottom, 33, kHeight},
        {202, kBottom, 33, kHeight},
        {236, kBottom, 214, kHeight},
    };
    // With kana four pages share the upper row, so their buttons and kOwnName are narrower. The
    // other buttons stay where they are.
    if (menu.kana && button < kPages) return kWithKana[button];
    if (menu.kana && button == kOwnName) return {372, kTop, 78, kHeight};
    return kPlaces[button];
}

RECT CursorPlace() {
    if (menu.state != NAME_SELECT::kOnPage) return ButtonPlace(menu.button);
    const PageShape& shape = menu.Shape();
    // The side column is treated as one column more than the page has: beside ten columns 38 apart
    // it stands at x 480.
    const int column = menu.side ? shape.columns : menu.Column(), row = menu.side ? menu.side - 1 : menu.Row();
    return {kPageX + column * shape.dx, kPageY + row * shape.dy, kGlyphCell, kGlyphCell};
}

// --- Moving

void GoToCell(int cell) {
    menu.state = NAME_SELECT::kOnPage;
    // CursorPlace and MoveOnPage look at side before cell, so a side left standing would hide the
    // new cell.
    menu.side = kNoSide;
    menu.cell = cell;
}

void GoToButton(int button) {
    menu.state = NAME_SELECT::kOnBar;
    menu.button = button;
}

// Sideways, a row of the page and its side cell form a ring: left leads to the last column, right
// to the first. Up from the top row leads to the bar.
void MoveBesidePage() {
    const int columns = menu.Shape().columns, row = menu.side - 1;
    if (GamePad.Down(kPadUp)) {
        if (--menu.side == kNoSide) GoToButton(kFinish);
    } else if (GamePad.Down(kPadDown)) {
        menu.side = std::min<int>(menu.side + 1, kSideRows);
    } else if (GamePad.Down(kPadLeft)) {
        GoToCell(row * columns + columns - 1);
    } else if (GamePad.Down(kPadRight)) {
        GoToCell(row * columns);
    }
}

void MoveOnPage() {
    if (menu.side) return MoveBesidePage();
    const auto [columns, rows, dx, dy] = menu.Shape();
    const int column = menu.Column(), row = menu.Row();
    if (GamePad.Down(kPadUp)) {
        if (row > 0) {
            menu.cell -= columns;
        } else {
            // Follows what lies above each column: 0 to 3 lead to the four small buttons, 4 to 6
            // to kWhoIsIt and the rest to kFinish.
            GoToButton(column < 4 ? kLeft + column : column < 7 ? kWhoIsIt : kFinish);
        }
    } else if (GamePad.Down(kPadDown)) {
        if (row < rows - 1) menu.cell += columns;
    } else if (GamePad.Down(kPadLeft | kPadRight)) {
        const int to = column + (GamePad.Down(kPadLeft) ? -1 : 1);
        // On the kana pages both ends of a row lead to the side column. The other pages have none
        // and wrap round at once.
        if (menu.page < kLetters && (to < 0 || to == columns)) {
            menu.side = row + 1;
        } else {
            // Adding columns keeps the remainder from being negative: left from column 0 of 13
            // gives (-1 + 13) % 13 = 12.
            menu.cell = row * columns + (to + columns) % columns;
        }
    }
}

void MoveOnBar() {
    const int button = menu.button, first = menu.FirstPage();
    if (GamePad.Down(kPadUp)) {
        if (button < kLeft) return;
        // kWhoIsIt lies under a different page in each layout: kLetters with kana (0 + 2), kSigns
        // without (2 + 1).
        menu.button = button == kWhoIsIt ? first + (menu.kana ? 2 : 1) : menu.kana && button >= kRemove ? kHira : first;
    } else if (GamePad.Down(kPadDown)) {
        static constexpr int kCellBelow[] = {8, 0, 0, 1, 3, 4};  // from kFinish on
        if (button >= kFinish) return GoToCell(kCellBelow[button - kFinish]);
        menu.button = button == first ? kLeft : button == kHira ? kRemove : kWhoIsIt;
    } else if (GamePad.Down(kPadLeft)) {
        // kFinish is as high as both rows and belongs to both: left of it comes the end of the
        // lower row, right of it the start of the upper one, and the left end of either row leads
        // back to it.
        menu.button = button == kFinish ? kWhoIsIt : button == kLeft || button == first ? kFinish : button - 1;
    } else if (GamePad.Down(kPadRight)) {
        menu.button = button == kWhoIsIt ? kFinish : button == kFinish ? first : button + 1;
    }
}

// Keeps the cursor at about the same place.
void TurnTo(int page) {
    int column = menu.Column(), row = menu.side ? menu.side - 1 : menu.Row();
    const int before = menu.Shape().columns, columns = kPageShape[page].columns;
    bool beside = menu.side != kNoSide;
    // Columns are matched by their place on the screen. Those of the wide page are 34 apart
    // instead of 38, so from the sixth on the cursor goes one further: column 7 at x 366 becomes
    // column 8 at x 372.
    if (columns > before) {
        column = beside ? columns - 1 : column < 5 ? column : column + 1;
        beside = false;
    } else if (columns < before) {
        // The last column of the wide page, at x 508, is closest to the side column at 480, which
        // only the kana pages have.
        beside = page < kLetters && column == before - 1;
        column = std::min(column < 5 || page == kSigns ? column : column - 1, columns - 1);
    }
    menu.page = page;
    // Pages differ in height: from row 5 of the kana the cursor comes to row 4 of the letters or
    // row 2 of the signs.
    row = std::min(row, kPageShape[page].rows - 1);
    menu.side = beside && page < kLetters ? row + 1 : kNoSide;
    menu.cell = row * columns + column;
}

void TurnPage(int by) {
    const int first = menu.FirstPage(), pages = kPages - first;
    // Adding pages lets a step back wrap round. Without kana, back from kLetters is 2 + (0 - 1 +
    // 2) % 2 = 3, kSigns.
    TurnTo(first + (menu.page - first + by + pages) % pages);
}

// --- What buttons do

void MovePlace(int by) {
    // Behind the last glyph the cursor stands on it already.
    if (by < 0 && menu.place == kNameLength) menu.place--;
    // A step right from 9 gives 10, which is shown on the same cell. A step left from 10 therefore
    // ends at 8.
    menu.place = std::clamp(menu.place + by, 0, kNameLength);
}

// Acts on what CheckName says. A blank name is replaced by the member's own, with a message. A
// taken one is wiped and spelling starts again, with the state left as it was. A free one is
// trimmed and put to the question. The blank and the free case both go on to Answer, where cross
// ends the screen.
void Finish() {
    switch (CheckName(menu.member)) {
        case kNameBlank:
            menu.place = NameDefaultSet(menu.member);
            menu.state = NAME_SELECT::kOwnNameBack;
            break;
        case kNameTaken:
            std::fill_n(menu.name, kNameLength, int16_t{0});
            menu.place = 0;
            break;
        case kNameFree:
            TidyUp();
            menu.state = NAME_SELECT::kAsks;
            break;
    }
}

void Press(int button) {
    if (button < kPages) return TurnTo(button);
    menu.pressed = button;
    // Counted down by NameEnterDraw, so the button is lit for nine drawn frames.
    menu.pressedFrames = 9;
    int16_t* const end = menu.name + kNameLength;
    int16_t* const at = menu.name + std::min(menu.place, kNameLength - 1);
    switch (button) {
        case kOwnName: menu.place = NameDefaultSet(menu.member); break;
        case kFinish: Finish(); break;
        case kLeft: MovePlace(-1); break;
        case kRight: MovePlace(1); break;
        case kRemove:
            // Closes the gap from the cursor on: with the cursor on C, ABCDE becomes ABDE. On the
            // last cell there is nothing to copy and only that cell is cleared.
            std::copy(at + 1, end, at);
            end[-1] = 0;
            break;
        case kInsert:
            // Copies from the back because the ranges overlap, and a copy from the front would
            // overwrite glyphs not yet moved. The last glyph of the name drops out.
            std::copy_backward(at, end - 1, end);
            *at = kBlankGlyph;
            break;
        case kWhoIsIt: menu.state = NAME_SELECT::kExplains; break;
    }
}

void EnterUnderCursor() {
    if (menu.state == NAME_SELECT::kOnBar) return Press(menu.button);
    constexpr int kDashGlyph = 222;
    switch (menu.side) {
        case kNoSide: return Write(GlyphOfCell(menu.page, menu.cell));
        case kVoiced: return ChangeLast(false);
        case kHalfVoiced: return ChangeLast(true);
        case kDash: return Write(kDashGlyph);
        // The blank rows beside the page clear the cell under the cursor and, unlike Write, leave
        // place alone.
        default: menu.name[std::min(menu.place, kNameLength - 1)] = kBlankGlyph;
    }
}

void Choose() {
    const auto before = [] { return std::tuple(menu.state, menu.cell, menu.side, menu.button); };
    const auto cursor = before();
    const int place = menu.place, page = menu.page;
    bool takesAway = false;
    // Matters only until the screen is first used, as rest isn't set again once it is 0. Cross is
    // swallowed and starts the 75 frames afresh. Another button ends the wait and still does its
    // work in the same frame.
    if (menu.rest > 0) {
        menu.rest = GamePad.Down(kPadCross) ? kRest : GamePad.Down(~kPadCross) ? 0 : menu.rest - 1;
        if (GamePad.Down(kPadCross)) return;
    }
    if (GamePad.Down(kPadStart)) {
        Press(kFinish);
    } else if (GamePad.Down(kPadCross)) {
        takesAway = menu.state == NAME_SELECT::kOnBar && menu.button == kRemove;
        EnterUnderCursor();
    } else if (GamePad.Down(kPadCircle)) {
        takesAway = true;
        TakeBack();
    } else if (GamePad.Down(kPadL1 | kPadR1)) {
        Press(GamePad.Down(kPadL1) ? kLeft : kRight);
    } else if (GamePad.Down(kPadL2 | kPadR2)) {
        TurnPage(GamePad.Down(kPadL2) ? -1 : 1);
    } else {
        menu.state == NAME_SELECT::kOnBar ? MoveOnBar() : MoveOnPage();
    }
    // One sound at most for a frame, chosen by what came of it: something taken away, then cross
    // or a change of place or page, then a mere move. The test of state keeps a question opened
    // with start from sounding like a move.
    if (takesAway) {
        ComMenuSePlay(kSoundCancel);
    } else if (GamePad.Down(kPadCross) || menu.place != place || menu.page != page) {
        ComMenuSePlay(kSoundDecide);
    } else if (menu.state <= NAME_SELECT::kOnBar && before() != cursor) {
        ComMenuSePlay(kSoundCursor);
    }
}

// Serves kAsks and kOwnNameBack alike. Circle leads back to the page, even if the question was
// opened from the bar.
void Answer() {
    if (GamePad.Down(kPadCross)) {
        ComMenuSePlay(kSoundDecide);
        menu.fade = NAME_SELECT::kCloses;
        menu.frame = 0;
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        menu.state = NAME_SELECT::kOnPage;
    }
}

void Step() {
    switch (menu.state) {
        case NAME_SELECT::kOnPage:
        case NAME_SELECT::kOnBar: return Choose();
        case NAME_SELECT::kExplains:
            // Either button ends the explanation; they differ only in their sound.
            if (GamePad.Down(kPadCross | kPadCircle)) {
                ComMenuSePlay(GamePad.Down(kPadCross) ? kSoundDecide : kSoundCancel);
                GoToButton(kWhoIsIt);
            }
            return;
        default: return Answer();
    }
}

// Tried again at each call of NameEnterKey until the pack has arrived. The textures have to be
// entered in the block before one can be looked up there.
bool Load() {
    if (!menu.pack.Arrived()) return false;
    constexpr int kWhoIsCalled = 30, kFirstMember = 60;
    EnterMenuTextures(menu.block, {menu.pack.File("nameregi.img")});
    menu.texture = TexManager.GetTexture("nametemp", menu.block);
    InitMenuMesSet(kMesNameEntry, menu.pack.File("nameregi.bin"));
    ShowMenuMes(AtoraNameMes, kWhoIsCalled, {kFirstMember + menu.member});
    return true;
}

}  // namespace

void InitNameRegist(int member, int textureBlock, Bytes buffer) {
    menu = NAME_SELECT();
    menu.member = std::clamp(member, 0, kMembers - 1);
    menu.block = textureBlock;
    menu.kana = GetMenuLangFlag() == kJapanese;
    // Has to follow kana, which FirstPage reads.
    menu.page = menu.FirstPage();
    menu.pack.Open("nameregi.pak", buffer.empty() ? read_buffer : buffer);
    menu.name = SaveData->GetCharaName(menu.member);
    // The name starts out as the member's own, but place stays 0, so the first glyph written
    // replaces its first one.
    NameDefaultSet(menu.member);
    MenuPadOn(kPadDirections, 9);
}

int NameEnterKey() {
    // At frame 26 the opening black, 128 - 5 * 26, has fallen below 0. The closing black is full
    // from frame 43 on (3 * 43 = 129) and is held until 84.
    constexpr int kOpeningFrames = 26, kClosingFrames = 84;
    if (!menu.loaded) {
        menu.loaded = Load();
        return 0;
    }
    // Later calls still answer 1, without deleting the textures a second time.
    if (menu.fade == NAME_SELECT::kClosed) return 1;
    menu.frame++;
    if (menu.fade == NAME_SELECT::kCloses) {
        if (menu.frame < kClosingFrames) return 0;
        menu.fade = NAME_SELECT::kClosed;
        MenuTextureDelete({menu.block});
        MenuPadOff();
        return 1;
    }
    if (menu.fade == NAME_SELECT::kOpens && menu.frame >= kOpeningFrames) menu.fade = NAME_SELECT::kRuns;
    if (menu.fade == NAME_SELECT::kRuns) Step();
    return 0;
}

// --- Drawing

static void DrawGlyph(const NameGlyphs& glyphs, int code, int x, int y, int bright) {
    if (code == 0 || code == kBlankGlyph) return;
    int u = 0, v = 0;
    const CTexture* texture = GetNameTextureInfo(glyphs, code, u, v);
    const RECT source{u, v, kGlyphCell, kGlyphCell};
    // A dark copy, two pixels right and down, goes first so that the glyph lies over its shadow.
    DrawMenu2DSprite(texture, {x + 2, y + 2, kGlyphCell, kGlyphCell}, source, 10, 10, 10, 100);
    DrawMenu2DSprite(texture, {x, y, kGlyphCell, kGlyphCell}, source, bright, bright, bright, 128);
}

static void DrawCharaName(const NameGlyphs& glyphs) {
    constexpr int kX = 194, kY = 92;
    for (int place = 0; place < kNameLength; place++) {
        const int x = kX + place * kGlyphCell;
        // Place 10 has no cell of its own, so the last cell stays marked when the name is full.
        const bool next = place == std::min(menu.place, kNameLength - 1);
        const spRGBA line = next ? spRGBA{255, 200, 90, 128} : spRGBA{150, 140, 170, 70};
        DrawMenuColorGradation({x + 1, kY + 24, kGlyphCell - 2, next ? 4 : 2}, line, line, line, line);
        DrawGlyph(glyphs, menu.name[place], x, kY, 128);
    }
}

static void DrawBar() {
    constexpr int kLabelsY = 448, kLabelW = 106, kLabelH = 32, kInRow = 6;
    for (int button = menu.FirstPage(); button < kButtons; button++) {
        const RECT place = ButtonPlace(button);
        const bool pressed = button == menu.page || (button == menu.pressed && menu.pressedFrames > 0);
        MyMenuHelpWinDraw(place, pressed ? 128 : 90, 0, 0, StayTex);
        if (pressed) {
            const spRGBA glow{255, 200, 90, 40};
            DrawMenuColorGradation({place.x + 4, place.y + 4, place.w - 8, place.h - 8}, glow, glow, glow, glow);
        }
        const int width = std::min(kLabelW, place.w);
        // Labels stand six to a row, 106 wide, and a narrower button shows just the middle of its
        // label. Button 8, kRemove, has column 2, row 1 and width 33, so its source starts at 212
        // + 36 = 248, 480.
        const RECT source{button % kInRow * kLabelW + (kLabelW - width) / 2, kLabelsY + button / kInRow * kLabelH,
                          width, kLabelH};
        DrawMenu2DSprite(menu.texture,
                         {place.x + (place.w - width) / 2, place.y + (place.h - kLabelH) / 2, width, kLabelH}, source,
                         128);
    }
}

static void DrawPage(const NameGlyphs& glyphs) {
    const auto [columns, rows, dx, dy] = menu.Shape();
    for (int cell = 0; cell < columns * rows; cell++) {
        DrawGlyph(glyphs, GlyphOfCell(menu.page, cell), kPageX + cell % columns * dx, kPageY + cell / columns * dy,
                  128);
    }
}

static void DrawCursor() {
    constexpr float kJumpsFrom = 324;
    const RECT place = CursorPlace();
    const float dx = static_cast<float>(place.x) - menu.frameX, dy = static_cast<float>(place.y) - menu.frameY;
    // Goes a quarter of what is left in each frame: 40 pixels off, then 30, then 22.5. Long ways
    // are jumped, such as the 408 pixels from one end of a row of letters to the other.
    const float part = std::hypot(dx, dy) >= kJumpsFrom ? 1.0f : 0.25f;
    menu.frameX += dx * part;
    menu.frameY += dy * part;
    const int x = static_cast<int>(menu.frameX), y = static_cast<int>(menu.frameY);
    const auto t = static_cast<float>(CursorVibeCnt);
    // The frame sways by 5 pixels across and 3 down, with periods of 80 and 48 counts, so its path
    // repeats after 240.
    DrawMenuWaku(menu.frameX - 8 + 5 * std::cos(t * (kPi / 40)), menu.frameY - 8 + 3 * std::sin(t * (kPi / 24)),
                 place.w, place.h, 0, StayTex, 128);
    DrawMenuObjectVibe(x - 34, y + 4, 1, kHandPoints);
    StepCursorVibe();
}

static void DrawTexts() {
    constexpr int kSure = 91, kOwnName = 95, kMember = 100;
    // Stays -1 while the letters are up. Then no box is drawn and the help line under the page
    // takes its place.
    int message = -1;
    if (menu.state == NAME_SELECT::kExplains) message = kMember + menu.member;
    if (menu.state == NAME_SELECT::kAsks) message = kSure;
    if (menu.state == NAME_SELECT::kOwnNameBack) message = kOwnName;
    if (message >= 0) MenuHelpWinDraw(130, 268, 20, 3, 128);
    ShowMenuMes(CommonMenuMes2, message);
    ShowMenuMes(CommonMenuMes3, 0);
    DrawMenuClsMes(&AtoraNameMes, 194, 54);
    if (message < 0) {
        DrawMenuClsMes(&CommonMenuMes3, 100, 398);
    } else {
        DrawMenuClsMes(&CommonMenuMes2, 160, 292);
    }
}

void NameEnterDraw() {
    // menu.texture can't be used before Load has found it or after NameEnterKey has deleted its
    // block, so the screen is simply black.
    if (!menu.loaded || menu.fade == NAME_SELECT::kClosed) return AllFadeForMenu(128);
    setbilinear(0);
    MenuTextureReload(menu.block);
    DrawFullSizePicture(menu.texture, 0, 0, 128);
    DrawMemberFace(menu.member, 66, 30, true, 128);
    const NameGlyphs glyphs = NameGlyphs::Find();
    DrawCharaName(glyphs);
    DrawBar();
    // A question or an answer takes the place of the letters.
    if (menu.state <= NAME_SELECT::kOnBar) {
        DrawPage(glyphs);
        DrawCursor();
    }
    DrawTexts();
    if (menu.pressedFrames > 0) menu.pressedFrames--;
    const int black = menu.fade == NAME_SELECT::kOpens    ? 128 - 5 * menu.frame
                      : menu.fade == NAME_SELECT::kCloses ? 3 * menu.frame
                                                          : 0;
    if (black > 0) AllFadeForMenu(std::min(black, 128));
    setbilinear(1);
}
