// Money, and what shops sell.

#pragma once

#include <span>

#include "party/held_item.h"

inline constexpr int kItemShops = 18;
inline constexpr int kStorages = 6;
inline constexpr int kGoods = 20;  // of a shop; below 81: nothing there
inline constexpr int kMostMoney = 65535;

// The person of the town who keeps it, or a storage: the start of their files' names. Empty: nobody.
const char* KeeperOfShop(int shop);
const char* KeeperOfStorage(int storage);

// Empty: no such shop.
std::span<const int16_t> GetItemShopList(int shop);

// What something costs, or brings when the player sells it; 0: nothing of that number.
int CalItemMoney(int item, int sell);
// The same for all that is fitted to a weapon. It comes on top of the weapon's own price.
int WeaponCalMoney(const WEAPON_HAVE* weapon, int sell);
