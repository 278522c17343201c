// What a thing does when it is used from a menu.

#pragma once

#include "party/item_tables.h"
#include "party/party_status.h"

enum UseMode { kUseOnMember = 1, kUseOnWeapon = 2, kUseOnWeaponInItsMenu = 4 };
enum UseResult { kNotUsable, kItemUsed, kWeaponMended };

// The caller takes the item away when it was used. The weapon, if any, belongs to the member.
UseResult ItemUseFunc(CUserStatus* status, int item, int member, int mode, WEAPON_HAVE* weapon);
// The ailments that it takes away, as bits of a member's statusError.
uint32_t ErrorsCuredBy(const ITEM_LIST& data);
// What an item can be used on: a member, as it is here in town or below, or a weapon.
bool IsForMembers(int item);
bool IsForWeapons(int item);
// Whether a master's mark can raise the level of a member's weapon.
bool CanRaiseLevel(const WEAPON_HAVE& weapon, int member);
// What the last use raised by how much, or to what, for its message.
int GetMenuItemUseVolume();
// 1: the last use harmed who ate it, which is heard (effect 107).
int MenuItemUseHarmed();
