// Between the bag, the hand that carries and the three places at hand.

#include <algorithm>
#include <iterator>

#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "party/item_tables.h"
#include "screens/items/item_screen_local.h"

// Anything below kFirstItem, or without an entry in the item data, counts as kStacks, so callers
// need no check for null. Whether a slot or cell is filled they have to test themselves.
static ActiveKind ActiveKindOf(int item) {
    const ITEM_LIST* data = item >= kFirstItem ? GetItemData(item) : nullptr;
    return data ? data->activeKind : kStacks;
}

// A slot keeps a single value for its whole stack, so each piece taken out carries that same
// value.
static THING OneOfSlot(int i) {
    THING thing;
    thing.number = Bag().active[i];
    thing.value = static_cast<int16_t>(InGameMenu.status->activeValue[i]);
    return thing;
}

static void TakeInHand(const THING& thing, int slot) {
    ItemScreen.board.hand = {thing, {THING_PLACE::kAtHand, kOrdinaryItem, slot}};
}

// Read the slot with OneOfSlot before calling this: when the last piece goes, the number is lost.
static void TakeOneAway(int i) {
    ITEM_PACK& pack = Bag();
    if (--pack.activeCount[i] > 0) return;
    pack.activeCount[i] = 0;
    pack.active[i] = Item::Nothing;
}

// For a slot with no more than one.
static void ExchangeWithSlot(int i) {
    // The held thing is copied first, because TakeInHand overwrites the hand. The slot is then
    // emptied before PutAtHand fills it again.
    IHAVEITEM& hand = ItemScreen.board.hand;
    const THING held = hand;
    if (Bag().active[i] >= kFirstItem) {
        TakeInHand(OneOfSlot(i), i);
        TakeOneAway(i);
    } else {
        InitHaveData(&hand);
    }
    if (held.IsThere()) PutAtHand(i, held.number, held.value);
}

// An empty slot takes anything, a filled one only more of the same stacking item below kMostOfOne.
// Whether an item may be at hand at all is for the caller to check.
static bool HasRoomFor(int i, int item) {
    const ITEM_PACK& pack = Bag();
    if (pack.active[i] < kFirstItem) return true;
    return pack.active[i] == item && ActiveKindOf(item) == kStacks && pack.activeCount[i] < ITEM_PACK::kMostOfOne;
}

bool PutOrTakeAtHand(int i) {
    const IHAVEITEM& hand = ItemScreen.board.hand;
    const ITEM_PACK& pack = Bag();
    const bool filled = pack.active[i] >= kFirstItem;
    // A thing in flight has already left the bag, so nothing is exchanged until its icon has
    // landed.
    if (IconAutoGet.IsMoveIcon()) return false;
    if (!hand.IsThere()) {
        if (!filled) return false;
        TakeInHand(OneOfSlot(i), i);
        TakeOneAway(i);
        return true;
    }
    if (!IsItemNumber(hand.number) || ActiveKindOf(hand.number) == kNotAtHand) return false;
    if (HasRoomFor(i, hand.number)) {
        PutAtHand(i, hand.number, hand.value);
        InitHaveData(&ItemScreen.board.hand);
        return true;
    }
    // The hand carries one piece, so a slot with two or more of another item cannot be swapped;
    // with exactly one it can.
    if (pack.activeCount[i] > 1) return false;
    ExchangeWithSlot(i);
    return true;
}

bool PutBackAtHand() {
    IHAVEITEM& hand = ItemScreen.board.hand;
    for (int k = 0; k < ITEM_PACK::kActive; k++) {
        // The search starts at the slot the thing came from and wraps round: with three slots,
        // from slot 2 it tries 2, 0, 1. If none has room, the hand keeps the thing but forgets its
        // origin.
        const int i = (hand.from.slot + k) % ITEM_PACK::kActive;
        if (!HasRoomFor(i, hand.number)) continue;
        PutAtHand(i, hand.number, hand.value);
        InitHaveData(&hand);
        return true;
    }
    hand.from = {};
    return false;
}

void ClearSlot(int i) {
    ITEM_PACK& pack = Bag();
    if (pack.active[i] < kFirstItem) return;
    const auto value = static_cast<int16_t>(InGameMenu.status->activeValue[i]);
    // Each piece takes a bag place of its own. With 3 in the slot and 2 free places, 1 stays at
    // hand and the slot keeps its number and value.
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
        PutAtHand(slot, pack.number[place], pack.value[place]);
    }
    // The place is emptied at once, even while the icon still flies, so number and value must be
    // read before this.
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
    // A matching piece in the hand goes in directly if it fills the last space or the bag has
    // none. Otherwise one from the bag is sent and the hand keeps its own.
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
    // With no entry free for a flying icon the caller gets -1 in place of a sound.
    if (IconAutoGet.GetSpace() < 0) return -1;
    ITEM_PACK& pack = Bag();
    const int item = pack.number[board.cursor];
    const int kind = ActiveKindOf(item);
    if (IconAutoGet.IsMoveIcon() || item < kFirstItem || kind == kNotAtHand) return kSoundCancel;
    for (int i = 0; i < static_cast<int>(std::size(pack.active)); i++) {
        const bool empty = pack.active[i] < kFirstItem;
        const int count = pack.activeCount[i] + IconAutoGet.GetMoveIconGole(i, item);
        // The first slot that fits wins: if slot 0 is empty and slot 1 holds the same item, the
        // piece goes to slot 0. An item of kind kSingle needs an empty slot.
        if (!empty && (kind == kSingle || pack.active[i] != item || count >= ITEM_PACK::kMostOfOne)) continue;
        SendToSlot(board.cursor, i, 374);
        return kSoundDecide;
    }
    return kSoundCancel;
}
