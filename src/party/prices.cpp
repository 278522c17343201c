/*
 * Looks up shopkeepers, goods and prices in the thing tables. A number outside them gives an empty
 * name, an empty list or 0, so callers needn't check first.
 */
#include "party/prices.h"

#include "core/numbers.h"
#include "party/item_tables_local.h"
#include "party/thing_rows.h"

const char* KeeperOfShop(int shop) { return Within(shop, kItemShops) ? ThingTables.shopKeepers[shop] : ""; }
const char* KeeperOfStorage(int storage) {
    return Within(storage, kStorages) ? ThingTables.storageKeepers[storage] : "";
}

std::span<const int16_t> GetItemShopList(int shop) {
    if (shop < 0 || shop >= kItemShops) return {};
    return ThingTables.goods[shop];
}

int CalItemMoney(int item, int sell) {
    if (item < kFirstAttachment || item >= kWeaponEnd) return 0;
    const ThingRow& row = GetThingRow(item);
    return sell != 0 ? row.sells : row.price;
}

int WeaponCalMoney(const WEAPON_HAVE* weapon, int sell) {
    int money = 0;
    if (weapon == nullptr) return money;
    // An empty slot's -1 lies below kFirstAttachment and adds 0, so slots need no check here.
    for (const ATTACH_LIST& slot : weapon->attach) money += CalItemMoney(slot.number, sell);
    return money;
}
