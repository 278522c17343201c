/*
 * Finds the record in the save data that a THING_PLACE points to, and copies things out of it and
 * into it. ItemAt, WeaponAt and AttachmentAt turn side and slot into a reference; ThingAt reads
 * through it, SetThing writes through it, and ExchangeThing does one after the other. A THING is a
 * copy, so changing one does nothing until it is put back. Slots aren't checked here: callers keep
 * them below CountPlaces.
 */
#include "party/things.h"

#include <algorithm>
#include <iterator>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/save_data.h"

static constexpr int kWeapons = CDngStatusData::kOrdinaryWeapons;
static constexpr int kAttachments = CDngStatusData::kOrdinaryAttachments;

// The kind is the index into all three tables, so their order of items, weapons, attachments has
// to stay that of ItemKind. Sides without a table, such as kAtHand and kFitted, have 0 places.
int CountPlaces(THING_PLACE::Side side, int kind) {
    static constexpr int kStored[] = {CStockItem::kItems, CStockItem::kWeapons, CStockItem::kAttachments};
    static constexpr int kBeyond[] = {ITEM_PACK::kBeyond, kMembers, CDngStatusData::kAttachments - kAttachments};
    // Not static like the other two, because the bag's capacity is read anew at each call.
    const int board[] = {SaveData->dngStatus.pack.capacity, kMembers * kWeapons, kAttachments};
    if (!Within(kind, std::size(board))) return 0;
    switch (side) {
        case THING_PLACE::kBoard: return board[kind];
        case THING_PLACE::kBeyond: return kBeyond[kind];
        case THING_PLACE::kStored: return kStored[kind];
        default: return 0;
    }
}

// --- where their records stand

namespace {
// References, so assigning to a cell writes the save data, even through a const ItemCell.
struct ItemCell {
    int16_t& number;
    int16_t& value;
};
}  // namespace

static ItemCell ItemAt(const THING_PLACE& place) {
    CStockItem& stock = SaveData->stockItem;
    if (place.side == THING_PLACE::kStored) return {stock.number[place.slot], stock.value[place.slot]};
    ITEM_PACK& pack = SaveData->dngStatus.pack;
    // Spare items lie in the same arrays, right behind the bag: with a capacity of 20, slot 1
    // beyond it is index 21. The same place therefore means another index as soon as the capacity
    // changes.
    const int slot = place.slot + (place.side == THING_PLACE::kBeyond ? pack.capacity : 0);
    return {pack.number[slot], pack.value[slot]};
}

static WEAPON_HAVE& WeaponAt(const THING_PLACE& place) {
    if (place.side == THING_PLACE::kStored) return SaveData->stockItem.weapon[place.slot];
    auto& belts = SaveData->dngStatus.weapon;
    // Beyond the board the slot is the member, whose one spare weapon lies behind the ordinary
    // ones.
    if (place.side == THING_PLACE::kBeyond) return belts[place.slot][kWeapons];
    return belts[place.slot / kWeapons][place.slot % kWeapons];
}

static ATTACH_LIST& AttachmentAt(const THING_PLACE& place) {
    CDngStatusData& party = SaveData->dngStatus;
    switch (place.side) {
        case THING_PLACE::kStored: return SaveData->stockItem.attach[place.slot];
        case THING_PLACE::kBeyond: return party.attach[kAttachments + place.slot];
        case THING_PLACE::kFitted: {
            // Undoes two packings: slot kWeapons * kAttachSlots + 1 gives weapon kWeapons, which
            // is member 1's weapon 0, and there hole 1.
            const int weapon = place.slot / kAttachSlots;
            return party.weapon[weapon / kWeapons][weapon % kWeapons].attach[place.slot % kAttachSlots];
        }
        default: return party.attach[place.slot];
    }
}

// --- things

THING NewThing(int item) {
    THING thing;
    // Numbers of no kind give an empty THING, for which IsThere() is false.
    if (item < kFirstAttachment || WhatIsKindofItem(item) == kNoKind) return thing;
    thing.number = static_cast<int16_t>(item);
    if (IsAttachmentNumber(item)) thing.attach = NewAttachment(item, 1);
    if (IsItemNumber(item)) thing.value = static_cast<int16_t>(ItemDataToHaveCopy(item));
    if (IsWeaponNumber(item)) WepDataListToHaveCopy(item, &thing.weapon);
    return thing;
}

static bool IsOnBelt(const THING_PLACE& place) {
    return place.side == THING_PLACE::kBoard && place.kind == kWeaponItem;
}

// A record counts only if its number belongs to the kind of the place. Otherwise the result is an
// empty THING, whatever else the record still holds.
THING ThingAt(const THING_PLACE& place) {
    THING thing;
    switch (place.kind) {
        case kOrdinaryItem: {
            const ItemCell cell = ItemAt(place);
            if (IsItemNumber(cell.number)) thing = {.number = cell.number, .value = cell.value};
            break;
        }
        case kWeaponItem: {
            const WEAPON_HAVE& weapon = WeaponAt(place);
            const bool inUse =
                IsOnBelt(place) && SaveData->dngStatus.equipped[place.slot / kWeapons] == place.slot % kWeapons;
            if (IsWeaponNumber(weapon.number)) thing = {.number = weapon.number, .weapon = weapon, .inUse = inUse};
            break;
        }
        case kAttachmentItem: {
            const ATTACH_LIST& attachment = AttachmentAt(place);
            if (IsAttachmentNumber(attachment.number)) thing = {.number = attachment.number, .attach = attachment};
            break;
        }
        default: break;
    }
    return thing;
}

// A weapon or an attachment is written from its own record, not from thing.number, so that record
// must carry the number too.
void SetThing(const THING_PLACE& place, const THING& thing) {
    switch (place.kind) {
        case kOrdinaryItem: {
            const ItemCell cell = ItemAt(place);
            cell.number = thing.number;
            cell.value = thing.value;
            break;
        }
        case kWeaponItem:
            WeaponAt(place) = thing.weapon;
            if (IsOnBelt(place)) {
                int8_t& equipped = SaveData->dngStatus.equipped[place.slot / kWeapons];
                const auto slot = static_cast<int8_t>(place.slot % kWeapons);
                // Only the slot written here can lose its mark. With weapon 0 equipped, putting an
                // idle one into slot 0 leaves the member with -1, but putting it into slot 1
                // changes nothing.
                if (thing.inUse) {
                    equipped = slot;
                } else if (equipped == slot) {
                    equipped = -1;
                }
            }
            break;
        case kAttachmentItem: AttachmentAt(place) = thing.attach; break;
        default: break;
    }
}

THING ExchangeThing(const THING_PLACE& place, const THING& thing) {
    // Must be read before SetThing overwrites the record and perhaps clears equipped; inUse in the
    // copy remembers that the weapon was in hand.
    const THING there = ThingAt(place);
    SetThing(place, thing);
    return there;
}

void PutAtHand(int slot, int item, int value) {
    CDngStatusData& party = SaveData->dngStatus;
    ITEM_PACK& pack = party.pack;
    // Only an empty slot takes the number and value; a stack that is there keeps those of its
    // first item. The count starts at 0 because the line below adds one in both cases.
    if (pack.active[slot] < kFirstItem) {
        pack.active[slot] = static_cast<int16_t>(item);
        pack.activeCount[slot] = 0;
        party.activeValue[slot] = std::max(value, 0);
    }
    pack.activeCount[slot]++;
}
