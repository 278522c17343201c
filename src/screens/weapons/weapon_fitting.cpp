// A weapon is fitted: from the board of attachments into its holes and back, with its values beside it.

#include <algorithm>
#include <tuple>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/save_data.h"
#include "party/tidy_up.h"
#include "party/weapon_values.h"
#include "screens/in_game_menu.h"
#include "screens/weapons/weapon_screen_local.h"

static constexpr int kColumns = PERSONAL_BOARD::kColumns;

static int Holes() { return GetWeaponHoleNum(WepMenu.Weapon().number); }

// The only kind that takes a keepsake.
static bool IsSpecialHole(int hole) {
    constexpr int kSpecial = 2;
    const WEAPON_LIST* data = GetWeaponData(WepMenu.Weapon().number);
    return data && data->SlotKind(hole) == kSpecial;
}

// The row counts from the top one in view, and the cursor lands in its first column: with top 3,
// row 2 means the first cell of row 5.
static void GoToBoard(int row) {
    WepMenu.page = WEP_MENU::kBoard;
    WepMenu.board.zone = PERSONAL_BOARD::kGrid;
    WepMenu.board.cursor = (WepMenu.board.top + row) * kColumns;
}

static void GoToHole(int hole) {
    // The inner max keeps the upper bound from falling below 0, which std::clamp doesn't allow.
    // With three holes, 5 becomes 2; without holes, the -1 that BoardKeys passes becomes 0 and the
    // page is the weapon itself.
    WepMenu.index = std::clamp(hole, 0, std::max(Holes() - 1, 0));
    WepMenu.page = Holes() > 0 ? WEP_MENU::kHoles : WEP_MENU::kWeapon;
}

static void GoToValues() {
    WepMenu.page = WEP_MENU::kValues;
    // The tab is kept, but its row starts from the top.
    WepMenu.tabRow = 0;
}

// Starts from the first cell of the board, then goes where WepAttachHaveCancel last left off,
// unless the player's cursor isn't to be remembered. The tab isn't stored and is always the first
// choice here, kWorth.
void OpenFitting() {
    WEP_MENU& menu = WepMenu;
    const CMenuCursor& remembered = *SaveData->GetMenuCursor();
    menu.tab = WEP_MENU::kWorth;
    menu.page = WEP_MENU::kBoard;
    menu.index = 0;
    menu.board.zone = PERSONAL_BOARD::kGrid;
    menu.board.cursor = 0;
    if (!remembered.forget) {
        const int page = remembered.region[2], cursor = std::max<int>(remembered.position[2], 0);
        if (page == WEP_MENU::kWeapon || page == WEP_MENU::kHoles) {
            // The weapon may have fewer holes than the one that was left, so the stored hole goes
            // through the clamp: 3 on a weapon with two holes becomes 1.
            GoToHole(page == WEP_MENU::kHoles ? cursor : 0);
        } else if (page == WEP_MENU::kValues) {
            GoToValues();
        } else {
            // Held to the last cell of the attachment board, so that the cursor can't index past
            // it.
            menu.board.cursor = std::min(cursor, PersonalRetMax(PERSONAL_BOARD::kAttachments) - 1);
        }
    }
    // Cells are numbered row by row, so the division gives the cursor's row.
    if (menu.page == WEP_MENU::kBoard) SetBoardTop(menu.board, menu.board.cursor / kColumns);
    ComMenuSePlay(kSoundDecide);
}

// --- carrying

static THING_PLACE Hole(int hole) {
    // Holes of all members' weapons are numbered in one run, kAttachSlots to each weapon whether
    // it has that many or not. For member 0, slot 2, hole 1 it is 2 * kAttachSlots + 1.
    const int weapon = WepMenu.member * PERSONAL_BOARD::kWeaponPlaces + WepMenu.slot;
    return {THING_PLACE::kFitted, kAttachmentItem, weapon * kAttachSlots + hole};
}

// An element that came with an attachment goes with it.
static void CheckElement() {
    WEAPON_HAVE effective;
    // Worked out afresh into a local, so this has to come after the holes have changed; before, it
    // would still count the old attachment.
    WeaponAllValueSet(&WepMenu.Weapon(), &effective, 0);
    WeaponMenuCheckElemValue(&WepMenu.Weapon(), &effective);
}

static void PutOrTakeAtHole(int hole) {
    // Read before the exchange, which changes the hand. A swap therefore sounds like putting in.
    const bool holds = WepMenu.board.hand.IsThere();
    if (!ExchangeWithHand(Hole(hole))) return ComMenuSePlay(kSoundCancel);
    ComMenuSePlay(holds ? kSoundPutIn : kSoundTakeOut);
    CheckElement();
}

// Back to where it came from; with empty hands, back to the commands.
static void WepAttachHaveCancel() {
    WEP_MENU& menu = WepMenu;
    ComMenuSePlay(kSoundCancel);
    // A full hand takes the first press and the page stays; only the next one leaves.
    if (menu.board.hand.IsThere()) {
        // Hole 0 gives the start of this weapon's run of holes.
        PersonalBoardItemCancel(THING_PLACE::kFitted, Hole(0).slot);
        return CheckElement();
    }
    CMenuCursor& remembered = *SaveData->GetMenuCursor();
    if (!remembered.forget) {
        // Stored before page and index are overwritten below. OpenFitting reads the same entry, 2.
        // On the values page the index is stored too, but isn't used on return.
        remembered.region[2] = static_cast<int16_t>(menu.page);
        remembered.position[2] = static_cast<int16_t>(menu.page == WEP_MENU::kBoard ? menu.board.cursor : menu.index);
    }
    menu.page = WEP_MENU::kCommands;
    menu.index = WEP_MENU::kFit;
}

// --- keys

static void WeaponKeys() {
    if (GamePad.Down(kPadRight)) {
        GoToBoard(2);
    } else if (GamePad.Down(kPadDown)) {
        GoToValues();
    } else if (GamePad.Down(kPadCircle)) {
        WepAttachHaveCancel();
    }
}

static void HoleKeys() {
    int& hole = WepMenu.index;
    // Without holes there is no index to work on, so the page falls back to the weapon before a
    // key is looked at.
    if (Holes() == 0) return GoToHole(0);
    if (GamePad.Down(kPadLeft)) {
        hole = std::max(hole - 1, 0);
    } else if (GamePad.Down(kPadRight)) {
        // The board lies to the right of the last hole, and is entered at the top row in view.
        if (hole == Holes() - 1) return GoToBoard(0);
        hole++;
    } else if (GamePad.Down(kPadDown)) {
        GoToValues();
    } else if (GamePad.Down(kPadCross)) {
        PutOrTakeAtHole(hole);
    } else if (GamePad.Down(kPadCircle)) {
        WepAttachHaveCancel();
    } else if (GamePad.Down(kPadSquare)) {
        ComMenuSePlay(kSoundCancel);
    }
}

static void BoardKeys() {
    PERSONAL_BOARD& board = WepMenu.board;
    // A result other than 0 means that the cursor left the board, so it goes to the nearest hole,
    // the last one.
    if (PersonalBoardKey()) return GoToHole(Holes() - 1);
    if (GamePad.Down(kPadCross)) {
        if (board.zone == PERSONAL_BOARD::kBin) {
            // Has to look at the hand before it is emptied. Only an attachment starts the bin's
            // frames.
            if (board.hand.number >= kFirstAttachment) board.binFrame = 0;
            EmptyBoardHand(board);
            ComMenuSePlay(kSoundCancel);
        } else {
            const BoardMove move = PersonalBoardItemGetorSwap(board.cursor);
            ComMenuSePlay(move == kBoardRefused ? kSoundCancel : kSoundDecide);
        }
    } else if (GamePad.Down(kPadCircle)) {
        WepAttachHaveCancel();
    } else if (GamePad.Down(kPadSquare)) {
        SeitonAttachBoard(InGameMenu.status->attach);
        ComMenuSePlay(kSoundDecide);
    }
}

static void ValueKeys() {
    WEP_MENU& menu = WepMenu;
    // Comes before the cursor moves, so the change falls on the row that was shown when the key
    // was pressed.
    if (DebugMode) ChangeWeaponValue(menu.Weapon(), menu.tab, menu.tabRow);
    constexpr int kInColumn = 5;
    const bool twoColumns = menu.tab == WEP_MENU::kAgainst;
    const int line = twoColumns ? menu.tabRow % kInColumn : menu.tabRow;
    const int last = twoColumns ? kInColumn - 1 : menu.TabRows() - 1;
    if (GamePad.Down(kPadUp)) {
        // The index is untouched while on this page, so Up returns to the hole that was left.
        if (line == 0) return GoToHole(menu.index);
        menu.tabRow--;
    } else if (GamePad.Down(kPadDown)) {
        if (line < last) menu.tabRow++;
    } else if (GamePad.Down(kPadLeft)) {
        if (twoColumns && menu.tabRow >= kInColumn) menu.tabRow -= kInColumn;
    } else if (GamePad.Down(kPadRight)) {
        // From the left column Right crosses over, row 2 to row 7. From the right column, or a tab
        // with one column, it leaves for the board.
        if (!twoColumns || menu.tabRow >= kInColumn) return GoToBoard(2);
        menu.tabRow += kInColumn;
    } else if (GamePad.Down(kPadCross)) {
        if (menu.tab == WEP_MENU::kElementTab) return ChooseWeaponElement(menu.tabRow);
        ComMenuSePlay(kSoundCancel);
    } else if (GamePad.Down(kPadCircle)) {
        WepAttachHaveCancel();
    }
}

// Turns the tab, then lets the current page handle its keys. The cursor sound is played here for
// all pages, by comparing the place before and after.
void WeaponMenuAttachModeKey() {
    WEP_MENU& menu = WepMenu;
    const auto place = [] { return std::tuple(menu.page, menu.index, menu.board.cursor, menu.tab, menu.tabRow); };
    const auto before = place();
    // Adding kTabs - 1 is a step back that never goes below 0: from tab 0 it leads to the last. A
    // right shoulder button wins over a left one.
    const int turn = GamePad.Down(kPadR1 | kPadR2) ? 1 : GamePad.Down(kPadL1 | kPadL2) ? WEP_MENU::kTabs - 1 : 0;
    menu.tab = (menu.tab + turn) % WEP_MENU::kTabs;
    // The new tab may have fewer rows. This comes before ValueKeys, which uses the row at once.
    menu.tabRow = std::min(menu.tabRow, menu.TabRows() - 1);
    switch (menu.page) {
        case WEP_MENU::kWeapon: WeaponKeys(); break;
        case WEP_MENU::kHoles: HoleKeys(); break;
        case WEP_MENU::kBoard: BoardKeys(); break;
        default: ValueKeys(); break;
    }
    // Circle can change the page as well, but WepAttachHaveCancel has already played its sound.
    if (place() != before && !GamePad.Down(kPadCircle)) ComMenuSePlay(kSoundCursor);
}

// --- help

static int AboutAttachment(const ATTACH_LIST& attachment, int& name, int& value) {
    // -1 for an empty place, with name and value left as they were. Otherwise value is set, and
    // name only for a keepsake, which is told by the weapon it came from.
    if (attachment.number < kFirstAttachment) return -1;
    value = GetAttachVolumeForMsg(&attachment);
    if (IsKeepsake(attachment.number)) name = GetCommonItemDataSystemMsg(attachment.weapon);
    return GetWeaponMsgNo2(attachment.number) + kThingExplains;
}

// Returns the number of the message for the place under the cursor, or -1 on an empty cell of the
// board. The value is cleared first; name keeps what the caller put in unless a keepsake is
// described.
int FittingHelp(int& name, int& value) {
    constexpr int kTheWeapon = 115, kBin = 190, kEmptySpecialHole = 112, kEmptyHole = 113, kFirstTab = 120;
    constexpr int kBurns = 21;
    const WEP_MENU& menu = WepMenu;
    const WEAPON_HAVE& weapon = menu.Weapon();
    value = 0;
    switch (menu.page) {
        case WEP_MENU::kHoles: {
            const ATTACH_LIST& attachment = weapon.attach[menu.index];
            if (attachment.number >= kFirstAttachment) return AboutAttachment(attachment, name, value);
            return IsSpecialHole(menu.index) ? kEmptySpecialHole : kEmptyHole;
        }
        case WEP_MENU::kBoard:
            if (menu.board.zone == PERSONAL_BOARD::kBin) return kBin;
            // What the hand carries is explained before what lies in the cell under it.
            if (menu.board.hand.number >= kFirstAttachment) return AboutAttachment(menu.board.hand.attach, name, value);
            return AboutAttachment(InGameMenu.status->attach[menu.board.cursor], name, value);
        case WEP_MENU::kValues: {
            const bool burns = menu.tab == WEP_MENU::kElementTab && menu.tabRow == weapon.mainElement;
            // Ten numbers to a tab: tab 1, row 3 gives 133. The row of the weapon's main element
            // on the element tab adds 21 to reach a message of its own.
            return kFirstTab + 10 * menu.tab + menu.tabRow + (burns ? kBurns : 0);
        }
        default: return kTheWeapon;
    }
}
