// The tables behind item_tables.h, thing_rows.h and prices.h, complete and in the order of their numbers.

#pragma once

#include <array>
#include <cstddef>

#include "party/item_tables.h"
#include "party/prices.h"
#include "party/thing_rows.h"

inline constexpr int kAttachments = 50;     // 81 to 130
inline constexpr int kOrdinaryItems = 124;  // 132 to 255
inline constexpr int kWeapons = kWeaponEnd - kFirstWeapon;
inline constexpr int kThings = kWeaponEnd - kFirstAttachment;

struct THING_TABLES {
    std::array<ATTACH_LIST, kAttachments> attachments{};
    std::array<ITEM_LIST, kOrdinaryItems> items{};
    std::array<WEAPON_LIST, kWeapons> weapons{};
    std::array<ThingRow, kThings> rows{};
    int16_t goods[kItemShops][kGoods] = {};
    const char* shopKeepers[kItemShops] = {};
    const char* storageKeepers[kStorages] = {};
};
extern const THING_TABLES ThingTables;
