/*
 * Prices a thing and tells whether the party has room for one more of its kind. In both questions
 * weapons are told apart by their number and go their own way.
 */
#include "screens/shops/shop_things.h"

#include <algorithm>

#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/prices.h"

int PriceOf(const THING& thing, int sell) {
    const int price = CalItemMoney(thing.number, sell);
    // The base price comes from the number alone; what this one weapon is fitted with is added on
    // top.
    return IsWeaponNumber(thing.number) ? price + WeaponCalMoney(&thing.weapon, sell) : price;
}

static int CountHeld(int item) {
    const CDngStatusData& party = Party();
    if (IsWeaponNumber(item)) return party.CheckWeaponRot(item);
    int count = 0;
    if (IsItemNumber(item)) {
        for (int i = 0; i < std::min<int>(party.pack.capacity, ITEM_PACK::kMostCapacity); i++) {
            count += party.pack.number[i] >= kFirstItem;
        }
        for (int i = 0; i < ITEM_PACK::kActive; i++) {
            // A place in the bag counts once; an active slot counts with its whole stack, so 5 in
            // one slot count as 5.
            if (party.pack.active[i] >= kFirstItem) count += party.pack.activeCount[i];
        }
        return count;
    }
    for (int i = 0; i < CDngStatusData::kOrdinaryAttachments; i++) count += party.attach[i].number >= kFirstAttachment;
    return count;
}

bool HasRoomOnBoard(int item, int expected) {
    const int places = IsWeaponNumber(item) ? CDngStatusData::kOrdinaryWeapons
                                            : CountPlaces(THING_PLACE::kBoard, WhatIsKindofItem(item));
    // The new thing itself isn't in the sum, hence less and not equal: of 20 places with 18 held
    // and 1 expected, 19 leaves room for it.
    return CountHeld(item) + expected < places;
}
