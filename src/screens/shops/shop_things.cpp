#include "screens/shops/shop_things.h"

#include <algorithm>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/prices.h"
#include "party/save_data.h"

static constexpr int kWeapons = CDngStatusData::kOrdinaryWeapons;

static WEAPON_HAVE& WeaponAt(int position) {
    return SaveData->dngStatus.weapon[position / kWeapons][position % kWeapons];
}

SHOP_THING NewThing(int item) {
    SHOP_THING thing;
    if (item < kFirstAttachment || WhatIsKindofItem(item) == kNoKind) return thing;
    thing.number = static_cast<int16_t>(item);
    if (IsAttachmentNumber(item)) thing.attach = NewAttachment(item, 1);
    if (IsItemNumber(item)) thing.value = static_cast<int16_t>(ItemDataToHaveCopy(item));
    if (IsWeaponNumber(item)) WepDataListToHaveCopy(item, &thing.weapon);
    return thing;
}

int PriceOf(const SHOP_THING& thing, int sell) {
    const int price = CalItemMoney(thing.number, sell);
    return IsWeaponNumber(thing.number) ? price + WeaponCalMoney(&thing.weapon, sell) : price;
}

int PageOf(int item) {
    switch (WhatIsKindofItem(item)) {
        case kOrdinaryItem: return PERSONAL_BOARD::kItems;
        case kWeaponItem: return PERSONAL_BOARD::kWeapons;
        case kAttachmentItem: return PERSONAL_BOARD::kAttachments;
        default: return -1;
    }
}

SHOP_THING ThingAt(int page, int position) {
    SHOP_THING thing;
    const int number = SearchBoardNowPosItemExist(page, position);
    if (number < kFirstAttachment) return thing;
    thing.number = static_cast<int16_t>(number);
    if (page == PERSONAL_BOARD::kItems) thing.value = SaveData->dngStatus.pack.value[position];
    if (page == PERSONAL_BOARD::kWeapons) thing.weapon = WeaponAt(position);
    if (page == PERSONAL_BOARD::kAttachments) thing.attach = SaveData->dngStatus.attach[position];
    return thing;
}

SHOP_THING TakeFromBoard(int page, int position) {
    const SHOP_THING thing = ThingAt(page, position);
    if (!thing.IsThere()) return thing;
    ITEM_PACK& pack = SaveData->dngStatus.pack;
    if (page == PERSONAL_BOARD::kItems) {
        pack.number[position] = Item::Nothing;
        pack.value[position] = 0;
    }
    if (page == PERSONAL_BOARD::kWeapons) InitHaveWep(&WeaponAt(position));
    if (page == PERSONAL_BOARD::kAttachments) InitHaveAttach(&SaveData->dngStatus.attach[position]);
    return thing;
}

void PutOnBoard(int position, const SHOP_THING& thing) {
    switch (PageOf(thing.number)) {
        case PERSONAL_BOARD::kItems:
            SaveData->dngStatus.pack.number[position] = thing.number;
            SaveData->dngStatus.pack.value[position] = thing.value;
            break;
        case PERSONAL_BOARD::kWeapons: WeaponAt(position) = thing.weapon; break;
        case PERSONAL_BOARD::kAttachments: SaveData->dngStatus.attach[position] = thing.attach; break;
        default: break;
    }
}

int AnyFreePlace(int item) {
    const int place = GetBoardSpace(item);
    if (place >= 0 || !IsItemNumber(item)) return place;
    const ITEM_PACK& pack = SaveData->dngStatus.pack;
    const int16_t* end = pack.number + std::min<int>(pack.capacity, ITEM_PACK::kMostCapacity);
    const int16_t* empty = std::find_if(pack.number, end, [](int held) { return held < kFirstItem; });
    return empty != end ? static_cast<int>(empty - pack.number) : -1;
}

static int CountHeld(int item) {
    const CDngStatusData& party = SaveData->dngStatus;
    if (IsWeaponNumber(item)) return party.CheckWeaponRot(item);
    int count = 0;
    if (IsItemNumber(item)) {
        for (int i = 0; i < std::min<int>(party.pack.capacity, ITEM_PACK::kMostCapacity); i++) {
            count += party.pack.number[i] >= kFirstItem;
        }
        for (int i = 0; i < ITEM_PACK::kActive; i++) {
            if (party.pack.active[i] >= kFirstItem) count += party.pack.activeCount[i];
        }
        return count;
    }
    for (int i = 0; i < CDngStatusData::kOrdinaryAttachments; i++) count += party.attach[i].number >= kFirstAttachment;
    return count;
}

bool HasRoomOnBoard(int item, int expected) {
    const int places = IsWeaponNumber(item) ? kWeapons : PersonalRetMax(PageOf(item));
    return CountHeld(item) + expected < places;
}

SHOP_THING InHand(const PERSONAL_BOARD& board) {
    return {board.hand.number, board.hand.volume, board.handWeapon, board.handAttach};
}

void PutInHand(PERSONAL_BOARD& board, const SHOP_THING& thing) {
    EmptyBoardHand(board);
    if (!thing.IsThere()) return;
    board.hand.number = thing.number;
    board.hand.volume = thing.value;
    if (IsWeaponNumber(thing.number)) board.handWeapon = thing.weapon;
    if (IsAttachmentNumber(thing.number)) board.handAttach = thing.attach;
}
