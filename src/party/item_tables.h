// What the game knows of items, attachments and weapons.
//
// They come from demo/things.rows. Any number may be asked for, from scripts and saved games too; what isn't there is
// null, 0 or -1 as said.

#pragma once

#include <bit>
#include <cstdint>
#include <string>

#include "party/held_item.h"

// What explains a thing is a message of the menus: the number of its name, and so much.
inline constexpr int kThingExplains = 500;

// What all things have.
struct ComItemInfo {
    enum Kind : uint8_t { kAttachment, kItem, kWeapon };

    uint8_t kind;
    int16_t index;    // among its kind; attachments and items count together
    int16_t icon;     // cell of 32 x 32 pixels, eight in a row, in the picture of weapons and attachments or of items
    int16_t message;  // its name: this + 100 in the system messages
};
const ComItemInfo* GetCommonItemInfo(int item);
int GetCommonItemDataMsg(int item);
int GetCommonItemDataSystemMsg(int item);

// --- ordinary items

// How the bag is sorted.
enum ItemClass : int16_t { kSpare, kFood, kCures, kMissiles, kTools, kKeeps, kPapers, kErrands, kItemClasses = 9 };

enum ItemUse : uint16_t {
    kUsed = 0x1,      // on a member, or on a weapon
    kThrown = 0x2,    // and does the same to who eats it
    kEaten = 0x4,     // or drunk
    kCarried = 0x8,   // works or waits in the bag
    kKept = 0x10,     // can't be thrown away or sold
    kFromHome = 0x20  // for one member alone
};

enum ItemEffect : uint32_t {
    kForGood = 0x20,  // raises a limit
    kRestoresLife = 0x40,
    kRestoresWater = 0x80,
    kCausesStone = 0x100,
    kCausesPoison = 0x200,
    kCausesCurse = 0x400,
    kCausesGlue = 0x800,
    kStrengthens = 0x1000,
    kCuresStone = 0x4000,
    kCuresPoison = 0x8000,
    kCuresCurse = 0x10000,
    kCuresGlue = 0x20000,
    kCuresAll = kCuresStone | kCuresPoison | kCuresCurse | kCuresGlue,
};

// How an item may lie at hand in the dungeon.
enum ActiveKind : int8_t { kStacks, kSingle, kNotAtHand };

// What happens to one at hand when its button is pressed there.
enum ItemPurpose : int8_t { kNoPurpose, kToThrow, kToDrink, kToWear, kToEat };

struct ITEM_LIST {
    ItemClass itemClass;
    uint16_t uses;
    uint32_t effects;
    // Of its effects: life, water, then any other. The first is also what a new item starts with: a count or a time.
    int16_t value[3];
    ActiveKind activeKind;
    ItemPurpose purpose = kNoPurpose;

    constexpr int ValueOf(ItemEffect effect) const {
        const uint32_t before = effect == kRestoresLife    ? 0
                                : effect == kRestoresWater ? kRestoresLife
                                                           : kRestoresLife | kRestoresWater;
        return value[std::popcount(effects & before)];
    }
};
const ITEM_LIST* GetItemData(int item);

// --- attachments

// As they are found. Those that raise one of the four values get their own by level.
const ATTACH_LIST* GetAttachData(int item);
int GetAddAttachItem(int item);  // 1 for those
// What is left of a weapon that was given up.
constexpr bool IsKeepsake(int item) { return item == Item::Keepsake; }

// --- weapons

// A weapon as it is made. Values as in WEAPON_HAVE.
struct WEAPON_LIST {
    int16_t maxDurability;
    int16_t value[kWeaponValues];
    int8_t owner;
    int8_t tier;   // 1 to 7: how far into the journey it belongs
    int8_t slots;  // for attachments
    int8_t element[kElements];
    int8_t monster[kFamilies];
    int16_t experience;      // for the first level
    int16_t experienceStep;  // more for each further one
    uint16_t options;
    int16_t becomes[2];  // what it can be built up into; 0: nothing
    int16_t powerCap;
    int16_t magicCap;

    // A weapon's first slot keeps its state for good, the others can become double. 0: no slot.
    int SlotKind(int slot) const { return slot >= slots ? 0 : slot == 0 ? 2 : 1; }
};
const WEAPON_LIST* GetWeaponData(int item);

// Scripts may use the weapons' old numbers, 1 to 80. Others stay as they are.
int TransWepNo(int number);
int TransWepNoNewToOld(int number);

int GetDefaultWeaponNo(int member);  // MemberRow::firstWeapon
// Whose starting weapon, or the one after it, this is; -1: nobody's. Mending makes the second of the first.
int IsDefaultWeapon(int item);

// --- questions

enum ItemKind { kNoKind = -1, kOrdinaryItem, kWeaponItem, kAttachmentItem };
int WhatIsKindofItem(int item);
// The base name of its model and picture in dun/item/main_data/; null: it has none. Weapons have theirs elsewhere.
const char* GetItemModelName(int item);
// The path of any item's model and picture, without their extensions. What has none looks like another thing.
std::string GetItemModelPath(int item);
// How a weapon's files are called: by who can hold it, and how many come before it there. Empty: it is no weapon.
std::string GetWeaponModelName(int weapon);
std::string WeaponModelName(int owner, int index);
int WhoIsWeaponEquip(int item);  // -1: nobody
int GetWeaponHoleNum(int item);  // its slots for attachments
int GetWeaponMsgNo2(int item);   // the name's message; 0: no such thing
