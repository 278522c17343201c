#include "party/dungeon_finds.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "core/numbers.h"
#include "party/dungeon_rows.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_growth.h"

// A find is drawn until a number from 0 to 99 is above its rarity. What stands twice comes twice as often.
using Finds = std::vector<int16_t>;

static void AddAll(Finds& finds, const auto& items) { finds.insert(finds.end(), items.begin(), items.end()); }

static int RarityOf(int item, const DungeonRow& dungeon) {
    constexpr int kMirrors = 70;                           // what this dungeon's mirror wants to see
    constexpr int kBetterTool = 95, kMuchBetterTool = 98;  // they are for who takes care of one
    const WEAPON_LIST* tool = GetWeaponData(item);
    if (tool && tool->tier > dungeon.firstTier && !dungeon.last.Has(static_cast<int16_t>(item))) {
        return tool->tier == dungeon.firstTier + 1 ? kBetterTool : kMuchBetterTool;
    }
    const int rarity = item == dungeon.mirror ? kMirrors : GetThingRow(item).rarity;
    return rarity == ThingRow::kTreasure ? dungeon.treasures : rarity;
}

// --- what there is

static void AddThings(Finds& finds, const DungeonRow& dungeon, bool deep) {
    AddAll(finds, dungeon.food);
    AddAll(finds, dungeon.food);
    AddAll(finds, Boxes.care);
    AddAll(finds, dungeon.remedies);
    if (!deep) AddAll(finds, dungeon.atFirst);
    AddAll(finds, Boxes.fittings);
    finds.push_back(dungeon.mirror);
    AddAll(finds, Boxes.baits);
    if (deep) AddAll(finds, Boxes.deeper);
}

// Weapons a little better than those with which one comes, for those who are there by then: the last one joins while
// the dungeon is explored.
static void AddWeapons(Finds& finds, const DungeonRow& dungeon, bool deep) {
    const int lastTier = dungeon.lastTier + (deep ? 1 : 0);
    const int lastOwner = dungeon.lastOwner - (deep ? 0 : 1);
    for (int item = kFirstWeapon; item < kWeaponEnd; item++) {
        const WEAPON_LIST* data = GetWeaponData(item);
        if (HasTrait(item, WeaponTrait::not_in_boxes) || IsDefaultWeapon(item) >= 0 || IsLastWeapon(item)) continue;
        if (GetCommonItemDataMsg(item) == 0) continue;
        if (data->tier >= dungeon.firstTier && data->tier <= lastTier && data->owner <= lastOwner) {
            finds.push_back(static_cast<int16_t>(item));
        }
    }
    if (deep) AddAll(finds, dungeon.last);
}

static Finds BoxItems(int dungeon, int floor, int back, bool small) {
    const DungeonRow& row = GetDungeonRow(back != 0 ? dungeon + 1 : dungeon);
    Finds finds;
    if (back == 0 && floor + 1 == row.helpFloor) {
        finds.assign(row.help.begin() + small, small ? row.help.end() : row.help.begin() + 1);
        return finds;
    }
    const bool deep = back != 0 || row.IsDeep(floor);
    if (small) {
        AddThings(finds, row, deep);
    } else {
        AddWeapons(finds, row, deep);
    }
    return finds;
}

// --- what is found

template <typename Lot, typename Rarity>
static int Draw(std::span<const int16_t> finds, Lot lot, Rarity rarityOf) {
    static constexpr int kTries = 65535;
    if (finds.empty()) return -1;
    for (int i = 0; i < kTries; i++) {
        const int item = finds[static_cast<size_t>(lot(static_cast<int>(finds.size())))];
        if (rarityOf(item) < RandomBelow(100)) return item;
    }
    return -1;
}

// Boxes round their lots up, and the last one is the first: what a floor of a code holds depends on it.
static int RoundedLot(int count) {
    const int lot = ToInt(std::ceil(static_cast<float>(count) * GameRandom.DrawFloat() / 2147483648.0f));
    return lot < count ? lot : 0;
}

int PresetSmallItemNo_Get(int dungeon, int floor, int back, int small) {
    if (!Within(dungeon, kDungeons)) return -1;
    return Draw(BoxItems(dungeon, floor, back, small != 0), RoundedLot, [dungeon](int item) {
        // Weapons like those that one has come more easily.
        const int held = item >= kFirstWeapon ? GetNumHowManyItemsHave(item) : 0;
        return std::max(RarityOf(item, GetDungeonRow(dungeon)) - (held > 1 ? 20 : held * 10), 0);
    });
}

void GetPieroItem(int dungeon, int back, int* wanted, int* given) {
    *wanted = *given = -1;
    if (!Within(dungeon, kDungeons)) return;
    const bool deep = back != 0 || GetDungeonRow(dungeon).IsDeep(Party().floor);
    const auto& [wishes, gifts] = deep ? Boxes.deepCoat : Boxes.coat;
    auto rarityOf = [dungeon](int item) { return RarityOf(item, GetDungeonRow(dungeon)); };
    *wanted = Draw(wishes, RandomBelow, rarityOf);
    *given = Draw(gifts, RandomBelow, rarityOf);
}
