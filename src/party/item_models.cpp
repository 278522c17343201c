// The files of item models in dun/item/main_data/. Things that look alike could share one, but each may look its own
// way.

#include <cstdio>

#include "party/item_tables.h"
#include "party/thing_rows.h"

const char* GetItemModelName(int item) {
    const char* const name = GetThingRow(item).model;
    return *name ? name : nullptr;
}

std::string WeaponModelName(int owner, int index) {
    return 'c' + std::string(kMemberRows[owner].number) + 'w' + (index < 10 ? "0" : "") + std::to_string(index);
}

std::string GetWeaponModelName(int weapon) {
    const int owner = WhoIsWeaponEquip(weapon);
    return owner < 0 ? std::string() : WeaponModelName(owner, weapon - kMemberRows[owner].firstWeapon);
}

std::string GetItemModelPath(int item) {
    constexpr int kStandIn = Item::WellWater;
    item = TransWepNo(item);
    const std::string weapon = GetWeaponModelName(item);
    const char* name = GetItemModelName(item);
    if (!name) name = GetItemModelName(kStandIn);
    const std::string path = "dun/item/" + (weapon.empty() ? std::string("main_data/") + name : "main_wep/" + weapon);
    std::printf("mds = %s.mds\nimg = %s.img\n", path.c_str(), path.c_str());
    return path;
}
