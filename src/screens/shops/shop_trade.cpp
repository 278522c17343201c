/*
 * Keeps an open trade as marks of ownership. Things really move between the party's board and the
 * shelf, and the mark beside each place still tells whose they are. A good of the shop's on the
 * board is being bought, a thing of the party's on the shelf is being sold, and the totals add up
 * just these. Close() pays the difference and opens the shop anew, which resets the marks; Undo()
 * moves things back by them.
 */
#include "screens/shops/shop_trade.h"

#include <algorithm>
#include <cstdio>

#include "core/development.h"
#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/thing_rows.h"

static constexpr int kPages = 3;  // of the board

static void AddMoney(int amount) {
    uint16_t& money = Party().money;
    // The sum is an int and may leave the range of the 16 bits. It is clamped before it is
    // narrowed, so too high a price ends at 0 and does not wrap; money above the limit is lost.
    money = static_cast<uint16_t>(std::clamp(money + amount, 0, kMostMoney));
}

// Also resets a trade, since it sets each mark anew. The shelf has to be filled before the unique
// goods can be taken off it.
void CShopTrade::Open(int shopNumber) {
    shop = shopNumber;
    FillShelf();
    FindOwners();
    RemoveWhatIsUnique();
}

// Goods are never used up.
void CShopTrade::FillShelf() {
    std::ranges::fill(shelf, PLACE());
    PLACE* place = shelf;
    for (const int16_t item : GetItemShopList(shop)) {
        place->thing = NewThing(item);
        // An entry that makes no thing still uses up its place, which stays free for what the
        // player lays down.
        place->owner = place->thing.IsThere() ? kOfTheShop : kNobodys;
        place++;
    }
}

void CShopTrade::FindOwners() {
    static constexpr const char* kNames[kPages] = {"item", "wep", "attach"};
    for (int page = 0; page < kPages; page++) {
        for (int i = 0; i < PersonalRetMax(page); i++) {
            const THING thing = ThingAt(OnBoard(page, i));
            // Whatever lies on the board counts as the party's from here on. After Close() this is
            // what turns the goods just paid for into own things.
            SetOwner(page, i, thing.IsThere() ? kOfTheParty : kNobodys);
            if (DebugMode && thing.IsThere()) std::printf("%d,  %s exist is %d\n", i, kNames[page], thing.number);
        }
    }
}

void CShopTrade::RemoveWhatIsUnique() {
    for (PLACE& place : shelf) {
        const int item = place.thing.number;
        // Looks only at goods of the shop's, so a unique thing that the party has laid on the
        // shelf stays there.
        if (place.owner == kOfTheShop && HasTrait(item, WeaponTrait::only_one) && PlayerAllItemCheck(item)) place = {};
    }
}

// --- the open trade

template <typename Visit>
static void ForEachPlace(Visit visit) {
    for (int page = 0; page < kPages; page++) {
        for (int i = 0; i < PersonalRetMax(page); i++) visit(page, i);
    }
}

int CShopTrade::BuyTotal() const {
    int total = 0;
    ForEachPlace([&](int page, int i) {
        if (OwnerOf(page, i) == kOfTheShop) total += PriceOf(ThingAt(OnBoard(page, i)), 0);
    });
    return total;
}

int CShopTrade::SellTotal() const {
    int total = 0;
    for (const PLACE& place : shelf) {
        if (place.owner == kOfTheParty) total += PriceOf(place.thing, 1);
    }
    return total;
}

bool CShopTrade::IsBuying() const { return std::ranges::count(owner, kOfTheShop) > 0; }

bool CShopTrade::IsSelling() const {
    return std::ranges::any_of(shelf, [](const PLACE& place) { return place.owner == kOfTheParty; });
}

// With -1 the test becomes held - 1 < places, so it fails only when more is held than fits: 20 in
// 20 places are fine, 21 are not.
bool CShopTrade::IsBagTooSmall() const { return IsBuying() && !HasRoomOnBoard(kFirstItem, -1); }

void CShopTrade::Close() {
    // The balance must be taken first: Open() overwrites the marks from which it is added up.
    AddMoney(Balance());
    Open(shop);
}

bool CShopTrade::Undo() {
    ForEachPlace([this](int page, int i) {
        // Goods leave the board first, so that their places are free again for the party's own
        // things.
        if (OwnerOf(page, i) == kOfTheShop) TakeBack(page, i);
    });
    bool complete = true;
    for (PLACE& place : shelf) {
        if (place.owner != kOfTheParty) continue;
        if (PutBack(place.thing, place.owner)) {
            place = {};
        } else {
            complete = false;
        }
    }
    // Only when everything is back, because filling the shelf wipes whatever still lies there.
    if (complete) Open(shop);
    return complete;
}

// --- the hand

// A good that isn't paid. Without a place on the shelf it comes back when that is filled again.
void CShopTrade::TakeBack(int page, int position) {
    const THING good = ExchangeThing(OnBoard(page, position), {});
    SetOwner(page, position, kNobodys);
    PutBack(good, kOfTheShop);
}

// A free place on the board, or one that a good leaves; -1: none.
int CShopTrade::MakeRoomFor(const THING& thing) {
    const int page = WhatIsKindofItem(thing.number), free = GetBoardSpace(thing.number);
    if (free >= 0) return free;
    for (int i = 0; i < PersonalRetMax(page); i++) {
        // The board is full, so a good that isn't paid has to give way, but only from a place
        // where this thing may lie.
        if (OwnerOf(page, i) != kOfTheShop || !MayLie(thing, OnBoard(page, i))) continue;
        TakeBack(page, i);
        return i;
    }
    return -1;
}

bool CShopTrade::PutBack(const THING& thing, ShopOwner whose) {
    // Goods always succeed. This also ends the chain from MakeRoomFor() through TakeBack() back to
    // here, as this branch never asks for room on the board.
    if (whose == kOfTheShop) {
        PLACE* free = std::ranges::find(shelf, kNobodys, &PLACE::owner);
        if (free != std::end(shelf)) *free = {thing, whose};
        return true;
    }
    const int position = MakeRoomFor(thing);
    if (position < 0) return false;
    const int page = WhatIsKindofItem(thing.number);
    SetThing(OnBoard(page, position), thing);
    SetOwner(page, position, whose);
    return true;
}

// --- one thing

// What lies on the shelf may come back: its place isn't free.
bool CShopTrade::HasRoomFor(int item) const {
    const int kind = WhatIsKindofItem(item);
    if (kind == kNoKind || GetBoardSpace(item) < 0) return false;
    const int owner = WhoIsWeaponEquip(item);
    const auto offered = std::ranges::count_if(shelf, [&](const PLACE& place) {
        return place.owner == kOfTheParty && WhatIsKindofItem(place.thing.number) == kind &&
               WhoIsWeaponEquip(place.thing.number) == owner;
    });
    // Own things of the same kind and the same wearer on the shelf keep a place reserved. With 20
    // places, 17 held and 2 offered, 19 < 20 allows one more; with 18 held it doesn't.
    return HasRoomOnBoard(item, static_cast<int>(offered));
}

int CShopTrade::Buy(int place) {
    const PLACE& good = shelf[place];
    const int price = PriceOf(good.thing, 0);
    if (good.owner != kOfTheShop || !HasRoomFor(good.thing.number) || Party().money < price) return -1;
    const int page = WhatIsKindofItem(good.thing.number), position = GetBoardSpace(good.thing.number);
    SetThing(OnBoard(page, position), good.thing);
    SetOwner(page, position, kOfTheParty);
    AddMoney(-price);
    // The good stays on the shelf to be bought again, unless it is unique and now held. Then this
    // clears the place that `good` refers to, so it comes last.
    RemoveWhatIsUnique();
    return position;
}

void CShopTrade::Sell(int page, int position) {
    // The exchange empties the place and hands its thing straight to the pricing.
    AddMoney(PriceOf(ExchangeThing(OnBoard(page, position), {}), 1));
    SetOwner(page, position, kNobodys);
}
