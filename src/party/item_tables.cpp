#include "party/item_tables.h"

#include "core/not_built.h"

namespace {

struct Row {
    int weapon;
    WEAPON_LIST data;
};

constexpr Row WeaponList[] = {
    {257, {48, {1, 0, 70, 0}, 0, {}, {}, 32, 8, 0, 25, 24}},
    {258, {48, {6, 30, 70, 2}, 2, {0, 0, 0, 4, 0}, {0, 0, 0, 0, 0, 4}, 32, 8, 0, 25, 24}},
    {298,
     {99, {199, 99, 89, 110}, 5, {50, 50, 50, 50, 50}, {50, 50, 50, 50, 50, 50, 50, 50, 50, 50}, 125, 30, 0, 350, 200}},
    {299, {48, {1, 0, 40, 0}, 0, {}, {}, 40, 8, 0, 28, 10}},
    {376, {55, {48, 55, 66, 20}, 4, {15, 15, 15, 15, 15}, {}, 58, 18, 0, 72, 30}},
};

}  // namespace

const WEAPON_LIST* GetWeaponData(int item) {
    item = WeaponNumber(item);
    if (item < kFirstWeapon || item >= kWeaponEnd) return nullptr;
    for (const Row& row : WeaponList) {
        if (row.weapon == item) return &row.data;
    }
    return NotBuilt<const WEAPON_LIST*>("GetWeaponData", nullptr);
}

int IsDefaultWeapon(int item) {
    for (int member = 0; member < kMembers; member++) {
        if (item == defWeapon[member] || item == defWeapon[member] + 1) return member;
    }
    return -1;
}

const ComItemInfo* GetCommonItemInfo(int) { return NotBuilt<const ComItemInfo*>("GetCommonItemInfo", nullptr); }
