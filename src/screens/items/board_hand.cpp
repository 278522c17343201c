// The hand that carries things over the board, and from there to a screen's other places.

#include <utility>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "screens/items/personal_board.h"

// Weapon slots run member by member, this many to each, so slot / kWeaponPlaces is the member and
// the remainder the place.
static constexpr int kWeaponPlaces = PERSONAL_BOARD::kWeaponPlaces;

void EmptyBoardHand(PERSONAL_BOARD& board) { InitHaveData(&board.hand); }

// --- what may lie where

static bool FitsHole(const THING& thing, int slot) {
    // A fitted slot counts the holes of all weapons in one row: the quotient picks the weapon,
    // which splits again into member and place, and the remainder picks the hole.
    const int weapon = slot / kAttachSlots, hole = slot % kAttachSlots;
    const WEAPON_LIST* data = GetWeaponData(Party().weapon[weapon / kWeaponPlaces][weapon % kWeaponPlaces].number);
    // Keepsakes fit into the first hole alone.
    constexpr int kSpecial = 2;
    // A weapon place without data counts as kind 0, so nothing can be fitted there.
    const int kind = data ? data->SlotKind(hole) : 0;
    return kind > 0 && (!IsKeepsake(thing.number) || kind == kSpecial);
}

// Judges the thing and the place alone, not whether the place is free; FreePlaceFor adds that
// test, while exchanges do without it.
bool MayLie(const THING& thing, const THING_PLACE& place) {
    // Kinds are compared first, so the cases below can rely on thing and place being of one kind.
    if (WhatIsKindofItem(thing.number) != place.kind) return false;
    const bool isWeapon = place.kind == kWeaponItem;
    switch (place.side) {
        case THING_PLACE::kBoard:
            if (isWeapon) return WhoIsWeaponEquip(thing.number) == place.slot / kWeaponPlaces;
            return place.kind != kOrdinaryItem || !IsPlaceReserved(place.slot);
        case THING_PLACE::kBeyond:
            // Weapons have one place per member out here, so the slot is the member itself. A
            // weapon in use or a default weapon has to stay on the board.
            return !isWeapon ||
                   (WhoIsWeaponEquip(thing.number) == place.slot && !thing.inUse && IsDefaultWeapon(thing.number) < 0);
        case THING_PLACE::kStored: return IsEnableCharge(thing.number, thing.inUse) != 0;
        case THING_PLACE::kFitted: return FitsHole(thing, place.slot);
        default: return false;
    }
}

// --- free places

// The places of a side that are like this one, from the first to before the last.
static std::pair<int, int> PlacesBeside(const THING_PLACE& place) {
    if (place.side != THING_PLACE::kFitted) return {0, CountPlaces(place.side, place.kind)};
    // Rounds down to the first hole of the same weapon, so that a search never strays into the
    // holes of another.
    const int first = place.slot / kAttachSlots * kAttachSlots;
    return {first, first + kAttachSlots};
}

// Beside another one, which needn't be free itself. kNowhere: none.
static THING_PLACE FreePlaceFor(const THING& thing, THING_PLACE place) {
    const auto [first, end] = PlacesBeside(place);
    // The given slot is overwritten; of the place only side, kind and, for fitted ones, the weapon
    // count.
    for (place.slot = first; place.slot < end; place.slot++) {
        if (MayLie(thing, place) && !ThingAt(place).IsThere()) return place;
    }
    return {};
}

int GetBoardSpace(int item) {
    THING thing;
    thing.number = static_cast<int16_t>(item);
    return FreePlaceFor(thing, OnBoard(WhatIsKindofItem(item), 0)).slot;
}

// --- taking and putting down

bool ExchangeWithHand(const THING_PLACE& place) {
    IHAVEITEM& hand = PerBoardPt->hand;
    // A full hand needs a place that allows its thing, free or not; an empty hand needs something
    // to take. A refusal changes nothing.
    if (hand.IsThere() ? !MayLie(hand, place) : !ThingAt(place).IsThere()) return false;
    const THING taken = ExchangeThing(place, hand);
    // After a swap the thing in the hand remembers a place that is now taken by the one just put
    // down, so PersonalBoardItemCancel has to test it again.
    hand = taken.IsThere() ? IHAVEITEM{taken, place} : IHAVEITEM{};
    return true;
}

// kBoardItemUsed has two meanings here: a mending item is already spent and the hand empty, while
// one that raises the level is still in the hand and merely could be used.
static BoardMove UseOnWeapon(WEAPON_HAVE& weapon, int member) {
    IHAVEITEM& hand = PerBoardPt->hand;
    if (weapon.number < kFirstWeapon) return kBoardRefused;
    if (HasRole(hand.number, ThingRole::mends)) {
        if (!ItemUseFunc(&Party(), hand.number, member, kUseOnWeapon, &weapon)) return kBoardRefused;
        InitHaveData(&hand);
        return kBoardItemUsed;
    }
    // The host asks first, and then uses it.
    return HasRole(hand.number, ThingRole::raises_level) && CanRaiseLevel(weapon, member) ? kBoardItemUsed
                                                                                          : kBoardRefused;
}

// On the weapons page an item in the hand works on the weapon at this position instead of changing
// places with it.
BoardMove PersonalBoardItemGetorSwap(int position) {
    const PERSONAL_BOARD& board = *PerBoardPt;
    if (!Within(position, PersonalRetMax(board.page))) return kBoardRefused;
    if (board.page == PERSONAL_BOARD::kWeapons && IsItemNumber(board.hand.number)) {
        const int member = position / kWeaponPlaces;
        return UseOnWeapon(Party().weapon[member][position % kWeaponPlaces], member);
    }
    return ExchangeWithHand(OnBoard(board.page, position)) ? kBoardMoved : kBoardRefused;
}

// --- putting back

// Something that lies on one side goes over to the other, and makes room for the thing in the hand.
static bool MakeRoom(const THING& thing, THING_PLACE place, const THING_PLACE& away) {
    const auto [first, end] = PlacesBeside(place);
    const int count = end - first, wanted = place.slot - first;
    for (int i = 0; i < count; i++) {
        // With count 4 and wanted 2 the order is 2, 3, 0, 1.
        place.slot = first + (wanted + i) % count;  // where it came from is the best place
        if (!MayLie(thing, place)) continue;
        // PersonalBoardItemCancel comes here when no allowed place beside this one is free, so
        // something does come out. If that finds no place on the other side, it goes back below
        // and the next place is tried.
        const THING there = ExchangeThing(place, thing);
        if (const THING_PLACE free = FreePlaceFor(there, away); free.side != THING_PLACE::kNowhere) {
            SetThing(free, there);
            return true;
        }
        SetThing(place, there);
    }
    return false;
}

// Tries the place the thing came from, then one beside it, then the other side, and at last pushes
// something else over. A thing without a known origin starts with the board.
void PersonalBoardItemCancel(THING_PLACE::Side besides, int slot) {
    IHAVEITEM& hand = PerBoardPt->hand;
    if (!hand.IsThere()) return;
    const int kind = WhatIsKindofItem(hand.number);
    const THING_PLACE board = OnBoard(kind, 0), other{besides, kind, slot};
    const bool known = hand.from.side != THING_PLACE::kNowhere;
    const THING_PLACE home = known ? hand.from : board;
    const THING_PLACE& away = home.side == THING_PLACE::kBoard ? other : board;
    THING_PLACE place = known && !ThingAt(home).IsThere() ? home : FreePlaceFor(hand, home);
    if (place.side == THING_PLACE::kNowhere) place = FreePlaceFor(hand, away);
    if (place.side != THING_PLACE::kNowhere) {
        SetThing(place, hand);
    } else if (!MakeRoom(hand, home, away)) {
        // Nothing gave way, so the thing stays in the hand rather than being lost.
        return;
    }
    InitHaveData(&hand);
}
