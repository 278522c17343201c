#include "screens/items/personal_board.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <utility>

#include "core/gamepad.h"
#include "core/numbers.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/new_items.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "party/weapon_growth.h"

constinit PERSONAL_BOARD* PerBoardPt = nullptr;

static constinit CDngStatusData* boardStatus = nullptr;
static constinit bool reserved[ITEM_PACK::kMostCapacity] = {};

static constexpr int kColumns = PERSONAL_BOARD::kColumns, kRowsShown = PERSONAL_BOARD::kRowsShown;
static constexpr int kWeaponPlaces = PERSONAL_BOARD::kWeaponPlaces;
static constexpr int kAttachmentPlaces = PERSONAL_BOARD::kAttachmentPlaces;

// --- opening

int PersonalRetMax(int page) {
    switch (page) {
        case PERSONAL_BOARD::kItems: return boardStatus ? boardStatus->pack.capacity : 0;
        case PERSONAL_BOARD::kWeapons: return kMembers * kWeaponPlaces;
        case PERSONAL_BOARD::kAttachments: return kAttachmentPlaces;
        default:
            return page >= PERSONAL_BOARD::kFirstTown && page <= PERSONAL_BOARD::kLastTown ? PERSONAL_BOARD::kTownPlaces
                                                                                           : 0;
    }
}

static int Rows(int page) { return std::max(PersonalRetMax(page) / kColumns, 1); }

void SetBoardTop(PERSONAL_BOARD& board, int top) {
    board.top = std::clamp(top, 0, std::max(Rows(board.page) - kRowsShown, 0));
    board.gridY = static_cast<float>(127 - PERSONAL_BOARD::kCell * board.top);
    board.scrollY = 140 + 114.0f * static_cast<float>(board.top) / static_cast<float>(Rows(board.page));
}

void EmptyBoardHand(PERSONAL_BOARD& board) {
    InitHaveData(&board.hand);
    InitHaveWep(&board.handWeapon);
    InitHaveAttach(&board.handAttach);
    board.equippedMemo = -1;
}

void InitPersonalBoardMode(CDngStatusData* status, PERSONAL_BOARD* board, int kind, int page) {
    boardStatus = status;
    PerBoardPt = board;
    *board = PERSONAL_BOARD();
    board->kind = kind;
    board->page = page;
    SetBoardTop(*board, 0);
    EmptyBoardHand(*board);
    DeleteMenuTrushMark();

    // Too many things take their room from the bag's end. Other pages with too much have no such places.
    const ITEM_PACK& pack = status->pack;
    const bool attachments = status->attach[kAttachmentPlaces].number >= kFirstAttachment;
    const bool weapons = std::ranges::any_of(
        status->weapon, [](const auto& list) { return list[kWeaponPlaces].number >= kFirstWeapon; });
    if (status->bagFull && pack.number[pack.capacity] >= kFirstItem && !attachments && !weapons)
        SetMenuTrushMark(&pack);
}

static int AtHand(const ITEM_PACK& pack) {
    return std::accumulate(std::begin(pack.activeCount), std::end(pack.activeCount), 0);
}

void SetMenuTrushMark(const ITEM_PACK* pack) {
    DeleteMenuTrushMark();
    int left = AtHand(*pack);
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
    const int turn = GamePad.Down(kPadL1 | kPadL2) ? 2 : GamePad.Down(kPadR1 | kPadR2) ? 1 : 0;
    board.page = (board.page + turn) % 3;
    return turn != 0;
}

void PersonalBoardLimmitCheck() {
    PERSONAL_BOARD& board = *PerBoardPt;
    const int places = PersonalRetMax(board.page);
    if (board.cursor >= places) {
        while (board.cursor >= places && board.cursor >= kColumns) board.cursor -= kColumns;
        SetBoardTop(board, board.cursor / kColumns - (kRowsShown - 1));
    } else {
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
    board.top = std::clamp(board.top, row - (kRowsShown - 1), row);
    return 0;
}

int PersonalBoardKey() {
    BoardModeChangeKey();
    PersonalBoardLimmitCheck();
    return PersonalBoardKeySub();
}

// --- carrying

static WEAPON_HAVE& WeaponAt(int position) {
    return boardStatus->weapon[position / kWeaponPlaces][position % kWeaponPlaces];
}

static void RememberSource(PERSONAL_BOARD& board, int page, int position) {
    if (board.hand.number < kFirstAttachment) return;
    board.hand.page = page;
    board.hand.slot = position;
}

static BoardMove MoveItem(PERSONAL_BOARD& board, int position) {
    if (board.hand.number >= kFirstWeapon) return kBoardRefused;
    if (board.hand.number >= kFirstAttachment && board.hand.number < kFirstItem) return kBoardRefused;
    if (reserved[position]) return kBoardRefused;
    ITEM_PACK& pack = boardStatus->pack;
    std::swap(pack.number[position], board.hand.number);
    std::swap(pack.value[position], board.hand.volume);
    RememberSource(board, PERSONAL_BOARD::kItems, position);
    return board.hand.number >= kFirstItem || pack.number[position] >= kFirstItem ? kBoardMoved : kBoardRefused;
}

static BoardMove MoveAttachment(PERSONAL_BOARD& board, int position) {
    if (board.hand.number >= kFirstItem) return kBoardRefused;
    ATTACH_LIST& place = boardStatus->attach[position];
    std::swap(place, board.handAttach);
    board.hand.number = board.handAttach.number;
    RememberSource(board, PERSONAL_BOARD::kAttachments, position);
    return board.hand.number >= kFirstAttachment || place.number >= kFirstAttachment ? kBoardMoved : kBoardRefused;
}

static BoardMove UseOnWeapon(PERSONAL_BOARD& board, WEAPON_HAVE& weapon, int member) {
    if (weapon.number < kFirstWeapon) return kBoardRefused;
    if (board.hand.number == Item::MendingWax) {
        if (!ItemUseFunc(boardStatus, Item::MendingWax, member, kUseOnWeapon, &weapon)) return kBoardRefused;
        InitHaveData(&board.hand);
        return kBoardItemUsed;
    }
    // The host asks first, and then uses it.
    return board.hand.number == Item::MastersMark && CanRaiseLevel(weapon, member) ? kBoardItemUsed : kBoardRefused;
}

static BoardMove MoveWeapon(PERSONAL_BOARD& board, int position) {
    const int member = position / kWeaponPlaces, slot = position % kWeaponPlaces;
    WEAPON_HAVE& place = WeaponAt(position);
    int8_t& equipped = boardStatus->equipped[member];

    if (board.hand.number >= kFirstWeapon) {
        if (WhoIsWeaponEquip(board.hand.number) != member) return kBoardRefused;
        std::swap(place, board.handWeapon);
        board.hand.number = board.handWeapon.number;
        if (equipped == slot) {
            board.equippedMemo = slot;
            equipped = -1;
        } else if (board.equippedMemo >= 0) {
            equipped = static_cast<int8_t>(slot);
            board.equippedMemo = -1;
        }
        RememberSource(board, PERSONAL_BOARD::kWeapons, position);
        return kBoardMoved;
    }
    if (board.hand.number >= kFirstItem) return UseOnWeapon(board, place, member);
    if (board.hand.number >= kFirstAttachment || place.number < kFirstWeapon) return kBoardRefused;

    board.equippedMemo = equipped == slot ? slot : -1;
    if (equipped == slot) equipped = -1;
    board.handWeapon = place;
    board.hand.number = place.number;
    InitHaveWep(&place);
    RememberSource(board, PERSONAL_BOARD::kWeapons, position);
    return kBoardMoved;
}

BoardMove PersonalBoardItemGetorSwap(int position) {
    PERSONAL_BOARD& board = *PerBoardPt;
    if (!Within(position, PersonalRetMax(board.page))) return kBoardRefused;
    switch (board.page) {
        case PERSONAL_BOARD::kItems: return MoveItem(board, position);
        case PERSONAL_BOARD::kWeapons: return MoveWeapon(board, position);
        case PERSONAL_BOARD::kAttachments: return MoveAttachment(board, position);
        default: return kBoardRefused;
    }
}

void PersonalBoardItemCancel() {
    PERSONAL_BOARD& board = *PerBoardPt;
    IHAVEITEM& hand = board.hand;
    if (hand.number >= kFirstAttachment && Within(hand.slot, PersonalRetMax(hand.page))) {
        if (hand.number >= kFirstWeapon) {
            const int slot = hand.slot % kWeaponPlaces;
            int8_t& equipped = boardStatus->equipped[hand.slot / kWeaponPlaces];
            std::swap(WeaponAt(hand.slot), board.handWeapon);
            hand.number = board.handWeapon.number;
            if (board.equippedMemo >= 0) {
                equipped = static_cast<int8_t>(board.equippedMemo);
                board.equippedMemo = -1;
            } else if (equipped == slot) {
                board.equippedMemo = slot;
                equipped = -1;
            }
        } else if (hand.number >= kFirstItem) {
            std::swap(boardStatus->pack.number[hand.slot], hand.number);
            std::swap(boardStatus->pack.value[hand.slot], hand.volume);
        } else {
            std::swap(boardStatus->attach[hand.slot], board.handAttach);
            hand.number = board.handAttach.number;
        }
    }
    if (hand.number < kFirstAttachment) EmptyBoardHand(board);
}

// --- questions

int SearchBoardNowPosItemExist(int page, int position) {
    if (!Within(position, PersonalRetMax(page))) return -1;
    switch (page) {
        case PERSONAL_BOARD::kItems: return boardStatus->pack.number[position];
        case PERSONAL_BOARD::kWeapons: return WeaponAt(position).number;
        case PERSONAL_BOARD::kAttachments: return boardStatus->attach[position].number;
        default: return -1;
    }
}

int GetBoardSpace(int item, int* kind) {
    if (item < kFirstAttachment) return -1;
    const int itemKind = WhatIsKindofItem(item);
    if (kind) *kind = itemKind;
    switch (itemKind) {
        case kOrdinaryItem: {
            const ITEM_PACK& pack = boardStatus->pack;
            const auto isFree = [&pack](int i) { return pack.number[i] < kFirstItem && !reserved[i]; };
            const int atHand = AtHand(pack);
            for (int i = 0; i < pack.capacity - atHand; i++) {
                if (isFree(i)) return i;
            }
            // Holes behind the usual places count as well, as long as there is room at all.
            if (GetNowModeMaxNum(PERSONAL_BOARD::kItems) >= pack.capacity) return -1;
            for (int i = 0; i < pack.capacity; i++) {
                if (pack.number[i] < kFirstItem) return i;
            }
            return -1;
        }
        case kWeaponItem: {
            const int owner = WhoIsWeaponEquip(item);
            if (!Within(owner, kMembers)) return -1;
            for (int i = 0; i < kWeaponPlaces; i++) {
                if (boardStatus->weapon[owner][i].number < kFirstWeapon) return owner * kWeaponPlaces + i;
            }
            return -1;
        }
        case kAttachmentItem:
            for (int i = 0; i < kAttachmentPlaces; i++) {
                if (boardStatus->attach[i].number < kFirstAttachment) return i;
            }
            return -1;
        default: return -1;
    }
}

int GetNowModeMaxNum(int page, int* over) {
    const CDngStatusData& status = *SaveData->GetDngStatus();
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
                if (status.weapon[member][kWeaponPlaces].number >= kFirstWeapon) tooMany = member + 1;
            }
            break;
        case PERSONAL_BOARD::kAttachments:
            for (const ATTACH_LIST& attachment : status.attach) count += attachment.number >= kFirstAttachment;
            tooMany = count > kAttachmentPlaces;
            break;
    }
    if (tooMany && over) *over = tooMany;
    return count;
}

bool IsInUse(int page, int position) {
    return page == PERSONAL_BOARD::kWeapons &&
           boardStatus->equipped[position / kWeaponPlaces] == position % kWeaponPlaces;
}

int IsEnableTrushThrow(int item) {
    switch (WhatIsKindofItem(item)) {
        case kWeaponItem: {
            if (item == Item::SleepingHook && !GetMenuHebikiriFlag()) return 0;
            if (PerBoardPt->equippedMemo >= 0) return 0;
            const int owner = WhoIsWeaponEquip(item);
            if (!Within(owner, kMembers)) return 0;
            if (owner >= boardStatus->partySize) return 1;
            return std::ranges::any_of(boardStatus->weapon[owner],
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
