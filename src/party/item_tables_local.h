// The tables behind item_tables.h, complete and in the order of their numbers.

#pragma once

#include <array>
#include <cstddef>

#include "party/item_tables.h"

inline constexpr int kAttachments = 50;     // 81 to 130
inline constexpr int kOrdinaryItems = 124;  // 132 to 255
inline constexpr int kWeapons = kWeaponEnd - kFirstWeapon;

extern const std::array<ATTACH_LIST, kAttachments> AttachList;
extern const std::array<ITEM_LIST, kOrdinaryItems> ItemList;
extern const std::array<WEAPON_LIST, kWeapons> WeaponList;
