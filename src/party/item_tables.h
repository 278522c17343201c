// What the game knows of items and weapons: data of the game.

#pragma once

#include <cstdint>

#include "party/held_item.h"

// A weapon as it is made. Values as in WEAPON_HAVE.
struct WEAPON_LIST {
    int16_t maxDurability;
    int16_t value[4];
    int8_t slots;  // for attachments
    int8_t element[5];
    int8_t monster[10];
    int16_t experience;      // for the first level
    int16_t experienceStep;  // more for each further one
    uint16_t options;
    int16_t powerCap;
    int16_t magicCap;
};

// Weapons once had the numbers 1 to 80: those become today's.
constexpr int WeaponNumber(int item) { return item >= 1 && item < kFirstAttachment ? item + kFirstWeapon - 1 : item; }
// Null: no weapon.
const WEAPON_LIST* GetWeaponData(int item);

// The weapons that the members start with. Each member's weapons follow in a row.
inline constexpr int defWeapon[kMembers] = {257, 299, 314, 331, 347, 363};
// Whose starting weapon, or the one after it, this is; -1: nobody's.
int IsDefaultWeapon(int item);

// What all items have.
struct ComItemInfo {
    int16_t kind;   // 0 attachment, 1 item, 2 weapon
    int16_t index;  // in the table of its kind
    int16_t icon;   // negative: none
    int16_t message;
};
// Null: no such item.
const ComItemInfo* GetCommonItemInfo(int item);
