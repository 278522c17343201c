/*
 * Keeps the state of the board in use and answers questions about it: where the cursor and the
 * first shown row are, how much the party holds, what may go into the bin. InitPersonalBoardMode
 * has to come first, because the key functions work through PerBoardPt without checking it.
 * PersonalBoardKey then runs three steps in order: turn the page, fit the cursor to it, move the
 * cursor. Cursor moves change only `top`, and the drawing code glides the grid after it.
 */
#include "screens/items/personal_board.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "core/gamepad.h"
#include "core/numbers.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/possessions.h"

constinit PERSONAL_BOARD* PerBoardPt = nullptr;

static constinit bool reserved[ITEM_PACK::kMostCapacity] = {};

static constexpr int kColumns = PERSONAL_BOARD::kColumns, kRowsShown = PERSONAL_BOARD::kRowsShown;
static constexpr int kWeaponPlaces = PERSONAL_BOARD::kWeaponPlaces;
static constexpr int kAttachmentPlaces = PERSONAL_BOARD::kAttachmentPlaces;

// --- opening

int PersonalRetMax(int page) {
    const bool ofTown = page >= PERSONAL_BOARD::kFirstTown && page <= PERSONAL_BOARD::kLastTown;
    return ofTown ? PERSONAL_BOARD::kTownPlaces : CountPlaces(THING_PLACE::kBoard, page);
}

// At least one row, so that SetBoardTop can divide by it even when a page has fewer than five
// places.
static int Rows(int page) { return std::max(PersonalRetMax(page) / kColumns, 1); }

void SetBoardTop(PERSONAL_BOARD& board, int top) {
    // The last rows fill the window, so `top` ends four rows before the page does. A town's 120
    // places make 24 rows: top is 20 at most, which gives gridY 127 - 800 = -673 and scrollY 140 +
    // 114 * 20 / 24 = 235.
    board.top = std::clamp(top, 0, std::max(Rows(board.page) - kRowsShown, 0));
    board.gridY = static_cast<float>(127 - PERSONAL_BOARD::kCell * board.top);
    board.scrollY = 140 + 114.0f * static_cast<float>(board.top) / static_cast<float>(Rows(board.page));
}

void InitPersonalBoardMode(PERSONAL_BOARD* board, PERSONAL_BOARD::Kind kind, int page) {
    PerBoardPt = board;
    *board = PERSONAL_BOARD();
    board->kind = kind;
    board->page = page;
    SetBoardTop(*board, 0);
    DeleteMenuTrushMark();

    // Too many things take their room from the bag's end. Other pages with too much have no such places.
    const CDngStatusData& party = Party();
    const ITEM_PACK& pack = party.pack;
    const bool attachments = party.attach[kAttachmentPlaces].number >= kFirstAttachment;
    const bool weapons =
        std::ranges::any_of(party.weapon, [](const auto& list) { return list[kWeaponPlaces].number >= kFirstWeapon; });
    if (party.bagFull && pack.number[pack.capacity] >= kFirstItem && !attachments && !weapons) SetMenuTrushMark(&pack);
}

static int AtHand(const ITEM_PACK& pack) {
    return std::accumulate(std::begin(pack.activeCount), std::end(pack.activeCount), 0);
}

void SetMenuTrushMark(const ITEM_PACK* pack) {
    DeleteMenuTrushMark();
    int left = AtHand(*pack);
    // From the last place back, one empty place is marked for each thing at hand. Filled places
    // are passed over: with 3 at hand and the last place filled, the nearest three empty ones
    // before it are marked.
    for (int i = std::min<int>(pack->capacity, std::size(reserved)) - 1; i >= 0 && left > 0; i--) {
        if (pack->number[i] >= kFirstItem) continue;
        reserved[i] = true;
        left--;
    }
}

void DeleteMenuTrushMark() { std::ranges::fill(reserved, false); }

bool IsPlaceReserved(int position) { return Within(position, std::size(reserved)) && reserved[position]; }

// --- keys

int BoardModeChangeKey() {
    PERSONAL_BOARD& board = *PerBoardPt;
    if (board.kind != PERSONAL_BOARD::kPages) return 0;
    // Two steps forward in a ring of three are one step back: from page 0, L gives (0 + 2) % 3 =
    // 2. L wins when both are down.
    const int turn = GamePad.Down(kPadL1 | kPadL2) ? 2 : GamePad.Down(kPadR1 | kPadR2) ? 1 : 0;
    board.page = (board.page + turn) % 3;
    return turn != 0;
}

void PersonalBoardLimmitCheck() {
    PERSONAL_BOARD& board = *PerBoardPt;
    const int places = PersonalRetMax(board.page);
    // The cursor keeps its column and goes up row by row until it is on the page. With 40 places,
    // 57 becomes 37; that is row 7, and top 4 shows it as the lowest row.
    if (board.cursor >= places) {
        while (board.cursor >= places && board.cursor >= kColumns) board.cursor -= kColumns;
        SetBoardTop(board, board.cursor / kColumns - (kRowsShown - 1));
    } else {
        // The cursor fits, but the page may have fewer rows than the last one, so only `top` is
        // held back.
        board.top = std::min(board.top, std::max(places / kColumns - kRowsShown, 0));
    }
}

int PersonalBoardKeySub() {
    PERSONAL_BOARD& board = *PerBoardPt;
    const int column = board.cursor % kColumns;
    if (board.zone == PERSONAL_BOARD::kBin) {
        if (GamePad.Down(kPadLeft)) {
            board.zone = PERSONAL_BOARD::kGrid;
            ComMenuSePlay(kSoundCursor);
        }
        return 0;
    }
    if (GamePad.Down(kPadUp)) {
        if (board.cursor >= kColumns) board.cursor -= kColumns;
    } else if (GamePad.Down(kPadDown)) {
        if (board.cursor < PersonalRetMax(board.page) - kColumns) board.cursor += kColumns;
    } else if (GamePad.Down(kPadRight)) {
        if (column < kColumns - 1) {
            board.cursor++;
        } else if (board.kind != PERSONAL_BOARD::kTownPieces) {
            board.zone = PERSONAL_BOARD::kBin;
            ComMenuSePlay(kSoundCursor);
        }
    } else if (GamePad.Down(kPadLeft)) {
        if (column == 0) return 1;
        board.cursor--;
    }
    const int row = board.cursor / kColumns;
    // Scrolls by no more than the cursor needs: at row 6 with top 2, the window becomes rows 3 to
    // 6.
    board.top = std::clamp(board.top, row - (kRowsShown - 1), row);
    return 0;
}

int PersonalBoardKey() {
    BoardModeChangeKey();
    PersonalBoardLimmitCheck();
    return PersonalBoardKeySub();
}

// --- questions

int SearchBoardNowPosItemExist(int page, int position) {
    if (!Within(position, PersonalRetMax(page))) return Item::Nothing;
    return ThingAt(OnBoard(page, position)).number;
}

int GetNowModeMaxNum(int page, int* over) {
    const CDngStatusData& status = Party();
    int count = 0, tooMany = 0;
    switch (page) {
        case PERSONAL_BOARD::kItems: {
            const ITEM_PACK& pack = status.pack;
            for (int i = 0; i < pack.capacity + ITEM_PACK::kBeyond; i++) count += pack.number[i] >= kFirstItem;
            for (int i = 0; i < static_cast<int>(std::size(pack.active)); i++) {
                if (pack.active[i] >= kFirstItem) count += pack.activeCount[i];
            }
            tooMany = count > pack.capacity;
            break;
        }
        case PERSONAL_BOARD::kWeapons:
            for (int member = 0; member < kMembers; member++) {
                for (const WEAPON_HAVE& weapon : status.weapon[member]) count += weapon.number >= kFirstWeapon;
                // The member's index plus 1, since 0 stands for not too many. If several have too
                // many, the last one stays.
                if (status.weapon[member][kWeaponPlaces].number >= kFirstWeapon) tooMany = member + 1;
            }
            break;
        case PERSONAL_BOARD::kAttachments:
            for (const ATTACH_LIST& attachment : status.attach) count += attachment.number >= kFirstAttachment;
            tooMany = count > kAttachmentPlaces;
            break;
    }
    // `over` is left alone when nothing is too much, so the caller has to set it to 0 first.
    if (tooMany && over) *over = tooMany;
    return count;
}

bool IsInUse(int page, int position) {
    return page == PERSONAL_BOARD::kWeapons && Party().equipped[position / kWeaponPlaces] == position % kWeaponPlaces;
}

int IsEnableTrushThrow(int item) {
    switch (WhatIsKindofItem(item)) {
        case kWeaponItem: {
            if (IsAsleep(item)) return 0;
            if (PerBoardPt->hand.inUse) return 0;
            const int owner = WhoIsWeaponEquip(item);
            if (!Within(owner, kMembers)) return 0;
            if (owner >= Party().partySize) return 1;
            // A member who is in the party gives up a weapon only while his list holds a default
            // one.
            return std::ranges::any_of(Party().weapon[owner],
                                       [](const WEAPON_HAVE& other) { return IsDefaultWeapon(other.number) >= 0; });
        }
        case kAttachmentItem: return GetAttachData(item) != nullptr;
        case kOrdinaryItem: {
            const ITEM_LIST* data = GetItemData(item);
            return data && !(data->uses & kKept);
        }
        default: return 0;
    }
}
