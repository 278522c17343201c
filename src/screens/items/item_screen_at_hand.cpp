// Between the bag, the hand that carries and the three places at hand.

#include <algorithm>
#include <iterator>
#include <utility>

#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "party/carried_item.h"
#include "party/item_tables.h"
#include "screens/items/item_screen_local.h"

static int ActiveKindOf(int item) {
    const ITEM_LIST* data = item >= kFirstItem ? GetItemData(item) : nullptr;
    return data ? static_cast<int>(data->activeKind) : kStacks;
}

static void ExchangeWithSlot(int i) {
    IHAVEITEM& hand = ItemScreen.board.hand;
    ITEM_PACK& pack = Bag();
    int32_t& value = InGameMenu.status->activeValue[i];
    std::swap(pack.active[i], hand.number);
    const auto old = static_cast<int16_t>(value);
    value = std::max<int>(hand.volume, 0);
    hand.volume = old;
    pack.activeCount[i] = pack.active[i] >= kFirstItem;
    if (hand.number >= kFirstItem) {
        hand.area = ITEM_SCREEN::kAtHand;
        hand.slot = i;
    } else {
        InitHaveData(&hand);
    }
}

bool PutOrTakeAtHand(int i) {
    IHAVEITEM& hand = ItemScreen.board.hand;
    if (IconAutoGet.IsMoveIcon() ||
        (hand.number >= kFirstAttachment && WhatIsKindofItem(hand.number) != kOrdinaryItem)) {
        return false;
    }
    ITEM_PACK& pack = Bag();
    int16_t& slot = pack.active[i];
    int16_t& count = pack.activeCount[i];
    const bool holds = hand.number >= kFirstItem, filled = slot >= kFirstItem;
    if (!holds && !filled) return false;
    const int handKind = holds ? ActiveKindOf(hand.number) : kStacks;
    if (handKind == kNotAtHand) return false;
    if (!filled || (handKind == kStacks && ActiveKindOf(slot) != kStacks)) {
        ExchangeWithSlot(i);
        return true;
    }
    if (!holds) {  // one of the stack
        hand.number = slot;
        hand.volume = static_cast<int16_t>(InGameMenu.status->activeValue[i]);
        hand.area = ITEM_SCREEN::kAtHand;
        hand.slot = i;
        if (--count <= 0) {
            slot = -1;
            count = 0;
        }
        return true;
    }
    if (handKind == kStacks && slot == hand.number) {
        if (count >= ITEM_PACK::kMostOfOne) return false;
        count++;
        InitHaveData(&hand);
        return true;
    }
    if (ActiveKindOf(slot) == kNotAtHand || (ActiveKindOf(slot) == kStacks && count >= 2)) return false;
    ExchangeWithSlot(i);
    return true;
}

void PutBackAtHand(int i) {
    IHAVEITEM& hand = ItemScreen.board.hand;
    ITEM_PACK& pack = Bag();
    if (pack.active[i] == hand.number && pack.activeCount[i] < ITEM_PACK::kMostOfOne &&
        ActiveKindOf(hand.number) == kStacks) {
        pack.activeCount[i]++;
        InitHaveData(&hand);
    } else if (pack.activeCount[i] < 2) {
        ExchangeWithSlot(i);
    }
}

void ClearSlot(int i) {
    ITEM_PACK& pack = Bag();
    if (pack.active[i] < kFirstItem) return;
    const auto value = static_cast<int16_t>(InGameMenu.status->activeValue[i]);
    for (int place = 0; place < pack.capacity && pack.activeCount[i] > 0; place++) {
        if (pack.number[place] >= kFirstItem) continue;
        pack.number[place] = pack.active[i];
        pack.value[place] = value;
        pack.activeCount[i]--;
    }
    if (pack.activeCount[i] > 0) return;
    pack.active[i] = -1;
    InGameMenu.status->activeValue[i] = 0;
}

// From a place of the bag to a slot: in sight its icon flies there.
static void SendToSlot(int place, int slot, int fromX) {
    ITEM_PACK& pack = Bag();
    const float x = static_cast<float>(fromX + PERSONAL_BOARD::kCell * (place % PERSONAL_BOARD::kColumns));
    const float y =
        ItemScreen.board.gridY + static_cast<float>(PERSONAL_BOARD::kCell * (place / PERSONAL_BOARD::kColumns));
    const bool inSight = y >= 120 && y <= 280;
    const int entry = IconAutoGet.GetSpace();
    if (inSight && entry >= 0) {
        IconAutoGet.IconMoveTarSet(entry, slot, pack.number[place], pack.value[place], x, y);
    } else {
        if (pack.active[slot] < kFirstItem) {
            pack.active[slot] = pack.number[place];
            pack.activeCount[slot] = 0;
            InGameMenu.status->activeValue[slot] = pack.value[place];
        }
        pack.activeCount[slot]++;
    }
    pack.number[place] = -1;
}

int OneMoreIntoSlot(int i) {
    ITEM_PACK& pack = Bag();
    IHAVEITEM& hand = ItemScreen.board.hand;
    const int item = pack.active[i];
    if (item < kFirstItem || ActiveKindOf(item) == kNotAtHand) return kSoundCancel;
    if (IconAutoGet.IsSameItem(item)) return kSoundDecide;
    if (ActiveKindOf(item) == kSingle || IconAutoGet.GetSpace() < 0 || pack.activeCount[i] >= ITEM_PACK::kMostOfOne) {
        return kSoundCancel;
    }
    const int16_t* last = pack.number + pack.capacity;
    const int16_t* found = std::find<const int16_t*>(pack.number, last, static_cast<int16_t>(item));
    const bool carried = hand.number == item;
    if (carried && (pack.activeCount[i] == ITEM_PACK::kMostOfOne - 1 || found == last)) {
        pack.activeCount[i]++;
        InitHaveData(&hand);
        return kSoundDecide;
    }
    if (found == last) return kSoundCancel;
    SendToSlot(static_cast<int>(found - pack.number), i, 360);
    return kSoundDecide;
}

int CellToSlot() {
    const PERSONAL_BOARD& board = ItemScreen.board;
    if (board.zone == PERSONAL_BOARD::kBin || board.page != PERSONAL_BOARD::kItems) return kSoundCancel;
    if (IconAutoGet.GetSpace() < 0) return -1;
    ITEM_PACK& pack = Bag();
    const int item = pack.number[board.cursor];
    const int kind = ActiveKindOf(item);
    if (IconAutoGet.IsMoveIcon() || item < kFirstItem || kind == kNotAtHand) return kSoundCancel;
    for (int i = 0; i < static_cast<int>(std::size(pack.active)); i++) {
        const bool empty = pack.active[i] < kFirstItem;
        const int count = pack.activeCount[i] + IconAutoGet.GetMoveIconGole(i, item);
        if (!empty && (kind == kSingle || pack.active[i] != item || count >= ITEM_PACK::kMostOfOne)) continue;
        SendToSlot(board.cursor, i, 374);
        return kSoundDecide;
    }
    return kSoundCancel;
}
