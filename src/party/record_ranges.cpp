/*
 * Goes once through a save record and changes in place what lies outside its range, from the
 * options down to the stored weapons. LimitRecord leads and hands the larger parts to helpers.
 * Whole numbers go to the nearest end of their range, while a town's list of parts is cut at an
 * entry that can't stand. Where one field bounds another, the bound is put right first.
 */
#include "party/record_ranges.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "core/map_numbers.h"
#include "core/numbers.h"
#include "party/dungeon_rows.h"
#include "party/save_data.h"

template <typename T>
static void Limit(T& value, int lowest, int highest) {
    // The comparison is made in 64 bits and narrowed only afterwards, so the bounds themselves
    // must fit the field's type.
    value = static_cast<T>(std::clamp<int64_t>(value, lowest, highest));
}

static void LimitFloat(float& value, float lowest, float highest) {
    // NaN would pass through std::clamp unchanged, as comparisons with it are false. Infinity of
    // either sign goes to the lowest value too, not to the nearest end.
    value = std::isfinite(value) ? std::clamp(value, lowest, highest) : lowest;
}

// A game goes on where its map is known: for one saved below that is the place above.
static void LimitPlace(int32_t& map) {
    if (Within(map, kMaps)) return;
    const bool isBelow = map >= kMapDungeon && map < kMapDungeonEnd;
    map = isBelow ? GetDungeonRow(map - kMapDungeon).home : 0;
}

static void LimitWeapon(WEAPON_HAVE& weapon) {
    Limit(weapon.mainElement, 0, 5);
    // The maximum comes before what it bounds: with a maximum of -5 the clamp below would get its
    // ends in the wrong order, which std::clamp doesn't allow.
    Limit(weapon.maxDurability, 0, kMostOfWeapons);
    LimitFloat(weapon.durability, 0, weapon.maxDurability);
}

static void LimitParty(CDngStatusData& party) {
    static constexpr int kShownLife = 999;  // more than anybody gets, and what the display has room for
    Limit(party.dungeon, -1, kDungeons - 1);
    Limit(party.floor, -1, CDngStatusData::kKillFloors - 1);
    Limit(party.previousFloor, -1, CDngStatusData::kKillFloors - 1);
    Limit(party.partySize, 1, kMembers);
    Limit(party.member, 0, kMembers - 1);
    for (auto& floors : party.pieceSlot) {
        for (auto& slots : floors) {
            for (int32_t& slot : slots) Limit(slot, CDngStatusData::kPieceTaken, std::ssize(party.piece[0]) - 1);
        }
    }
    for (int8_t& floor : party.deepestFloor) Limit(floor, -1, CDngStatusData::kKillFloors - 1);
    Limit(party.miniMapMode, 0, 3);
    for (int i = 0; i < kMembers; i++) {
        Limit(party.maxLife[i], 1, kShownLife);
        Limit(party.life[i], 0, party.maxLife[i]);
        LimitFloat(party.maxWater[i], 1, 9999);
        LimitFloat(party.water[i], 0, party.maxWater[i]);
        LimitFloat(party.thirst[i], 0, 1);
        Limit(party.equipped[i], -1, CDngStatusData::kWeaponSlots - 1);
        for (WEAPON_HAVE& weapon : party.weapon[i]) LimitWeapon(weapon);
    }
    Limit(party.pack.capacity, 0, ITEM_PACK::kMostCapacity);
    Limit(party.pack.count, 0, ITEM_PACK::kSlots);
    for (int16_t& count : party.pack.activeCount) Limit(count, 0, INT16_MAX);
}

static void LimitTown(SV_TOWN& town) {
    for (SV_EDITPARTS_INFO& part : town.parts) {
        Limit(part.count, 0, INT16_MAX);
        Limit(part.placed, 0, INT16_MAX);
    }
    for (SV_PLACED_PARTS& part : town.placed) {
        // The list ends at the first part that can't be.
        const bool known = part.kind < static_cast<int>(std::size(town.parts));
        // A kind below 0 already ends the list and passes as known. Writing -1 here hides the
        // parts behind this one from GetParts as well.
        if (!known || !std::isfinite(part.x) || !std::isfinite(part.y) || !std::isfinite(part.z)) part.kind = -1;
    }
}

void LimitRecord(CSaveData& data) {
    Limit(data.config[kMiniMapMode], 0, 3);
    Limit(data.config[kLastSaveFile], 0, 11);
    LimitPlace(data.map);
    // The clock stays below 12, so the upper end is the largest float before it.
    LimitFloat(data.nowTime, 0, std::nextafter(12.0f, 0.0f));
    Limit(data.playTime, 0, INT32_MAX);
    data.SetDay(data.day);
    data.SetFishingPoint(data.fishingPoint);
    for (SV_FISHING_RANK& catch_ : data.fishingRank) {
        // Size 0 marks an empty entry, so the catch is dropped rather than given a made-up size.
        if (!std::isfinite(catch_.size)) catch_.size = 0;
    }
    for (int16_t& position : data.menuCursor.position) Limit(position, 0, INT16_MAX);
    for (int16_t& region : data.menuCursor.region) Limit(region, -1, INT16_MAX);
    Limit(data.menuCursor.itemPage, 0, INT16_MAX);
    for (SV_TOWN& town : data.town) LimitTown(town);
    LimitParty(data.dngStatus);
    for (WEAPON_HAVE& weapon : data.stockItem.weapon) LimitWeapon(weapon);
}
