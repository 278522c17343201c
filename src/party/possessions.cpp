/*
 * Answers what the player has by searching the saved record: bag, storage, weapon slots, town
 * parts and the places beyond the ordinary slots. It also decides what may be sold or stored,
 * takes used items away and puts a starting weapon back in hand. Weapon questions go through the
 * weapon's owner, since each member has separate slots.
 */
#include "party/possessions.h"

#include <algorithm>
#include <span>

#include "core/numbers.h"
#include "party/item_tables.h"
#include "party/save_data.h"
#include "party/thing_rows.h"
#include "party/town_tables.h"
#include "party/weapon_values.h"

static constexpr int kWeapons = CDngStatusData::kOrdinaryWeapons;

static std::span<WEAPON_HAVE> WeaponsOf(int member) {
    // Leaves out the last slot, which holds a weapon received beyond the ordinary ten.
    return std::span(SaveData->dngStatus.weapon[member]).first<kWeapons>();
}

int PlayerAllItemCheck(int item) {
    return SaveData->dngStatus.SearchItemIndexNo(item) >= 0 || SaveData->stockItem.SearchItem(item) ? 1 : 0;
}

int GetNumHowManyItemsHave(int item) {
    const int owner = IsWeaponNumber(item) ? WhoIsWeaponEquip(item) : -1;
    return owner < 0 ? 0 : static_cast<int>(std::ranges::count(WeaponsOf(owner), item, &WEAPON_HAVE::number));
}

int GetAtraTipNowHave(int piece, int town) {
    if (!Within(town, kTowns)) return 0;
    if (piece < kFirstChip) {
        const SV_EDITPARTS_INFO* info = SaveData->GetEditPartsInfo(town, piece);
        return info != nullptr && info->enabled != 0 ? 1 : 0;
    }
    const int chip = piece - kFirstChip;
    // One that belongs into a part may lie loose in the town's list or be fitted already; the loop
    // below finds the latter by the hole that wants it and is marked done.
    if (std::ranges::count(SaveData->chip[town], chip) > 0) return 1;
    for (int kind = 0; kind < kPartKinds; kind++) {
        const EDITPARTS_DATA* data = GetEditAtraPartsData(town, kind);
        const SV_EDITPARTS_INFO* info = SaveData->GetEditPartsInfo(town, kind);
        for (size_t hole = 0; hole < std::size(data->element); hole++) {
            if (data->element[hole].id == chip && info->done[hole] != 0) return 1;
        }
    }
    return 0;
}

int GetNowItemNum(int item, const ITEM_PACK* pack) {
    int count = static_cast<int>(
        std::count(pack->number, pack->number + std::min<int>(pack->capacity, ITEM_PACK::kSlots), item));
    // A bag slot holds one item, an active slot a stack: two in the bag and a stack of 3 make 5.
    for (int slot = 0; slot < ITEM_PACK::kActive; slot++) {
        if (pack->active[slot] == item) count += pack->activeCount[slot];
    }
    return count;
}

void DeleteItemAfterUseItem(int item, ITEM_PACK* pack) {
    int16_t* const end = pack->number + std::min<int>(pack->capacity, ITEM_PACK::kSlots);
    if (int16_t* const held = std::find(pack->number, end, item); held != end) {
        *held = Item::Nothing;
        return;
    }
    int16_t* const atHand = std::ranges::find(pack->active, item);
    if (atHand == std::end(pack->active)) return;
    // The stack's last one frees the slot, so that the item's number doesn't stay behind with a
    // count of 0.
    if (--pack->activeCount[atHand - pack->active] <= 0) *atHand = Item::Nothing;
}

THING_PLACE ThrowPlace(int entry, int owner) {
    int kind = kOrdinaryItem;
    while (entry >= kThrowEntriesOf[kind].first + kThrowEntriesOf[kind].count) kind++;
    THING_PLACE place{THING_PLACE::kBeyond, kind, entry - kThrowEntriesOf[kind].first};
    if (kind != kWeaponItem) return place;
    // For a weapon the slot is the member's number, so the entry's own offset is replaced.
    for (place.slot = 0; place.slot < kMembers; place.slot++) {
        if (ThingAt(place).IsThere()) return place;
    }
    place.slot = std::clamp(owner, 0, kMembers - 1);
    return place;
}

int CheckItemThrow(int* items, int* values) {
    int found = 0;
    for (int entry = 0; entry < kThrowEntries; entry++) {
        // No owner is passed, so an absent weapon is read from member 0's empty place.
        const THING thing = ThingAt(ThrowPlace(entry));
        if (items) items[entry] = thing.number;
        if (values)
            values[entry] = IsWeaponNumber(thing.number) ? thing.weapon.level : GetAttachIconNumber(thing.attach);
        found |= thing.IsThere();
    }
    return found;
}

int IsEnableCharge(int item, bool wasEquipped) {
    if (item < kFirstWeapon) return HasRole(item, ThingRole::never_stored) ? 0 : 1;
    const int owner = WhoIsWeaponEquip(item);
    if (owner < 0 || wasEquipped) return 0;
    // A weapon of someone who hasn't joined may go freely. A member who has joined needs a
    // starting weapon among the ordinary slots at the time of the call.
    if (owner >= SaveData->dngStatus.partySize) return 1;
    return std::ranges::any_of(WeaponsOf(owner), [](const auto& held) { return IsDefaultWeapon(held.number) >= 0; })
               ? 1
               : 0;
}

void EquipDefaultWeapon(int member) {
    if (!Within(member, kMembers)) return;
    for (int slot = 0; slot < kWeapons; slot++) {
        // The first starting weapon found wins; without one, the member's hand stays as it was.
        if (IsDefaultWeapon(SaveData->dngStatus.weapon[member][slot].number) < 0) continue;
        SaveData->dngStatus.equipped[member] = static_cast<int8_t>(slot);
        return;
    }
}

int GetMenuHebikiriFlag() {
    static constexpr int kWoken = 48;
    return SaveData->GetGameFlag(kWoken);
}

bool IsAsleep(int weapon) { return HasTrait(weapon, WeaponTrait::sleeps) && !GetMenuHebikiriFlag(); }
