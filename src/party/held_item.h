// What the party holds: weapons, attachments, and the bag. These records lie in the save file as they are.

#pragma once

#include <cstdint>

#include "party/item_numbers.h"
#include "party/members.h"

// Item numbers: 81 to 131 attachments, 132 to 255 ordinary items, 257 to 376 weapons. Anything less is nothing.
inline constexpr int kFirstAttachment = 81;
inline constexpr int kFirstItem = 132;
inline constexpr int kFirstWeapon = 257;
inline constexpr int kWeaponEnd = 377;

constexpr bool IsAttachmentNumber(int item) { return item >= kFirstAttachment && item < kFirstItem; }
constexpr bool IsItemNumber(int item) { return item >= kFirstItem && item < kFirstWeapon; }
constexpr bool IsWeaponNumber(int item) { return item >= kFirstWeapon && item < kWeaponEnd; }

// The four values of a weapon, its elements, and what it is good against: the races of monsters.
enum WeaponValue { kPower, kToughness, kSpeed, kMagic, kWeaponValues };
enum Element { kFire, kIce, kThunder, kWind, kHoly, kElements, kNoElement = kElements };
enum Family { kTimber, kCloth, kWater, kStone, kGarden, kHide, kAir, kMetal, kBoxes, kGlass, kFamilies };

// What a weapon does besides: bits of its options. Their names are system messages from 70 on.
enum WeaponOption : uint16_t {
    kHasLearned = 0x1,  // has gained a level: no option that shows
    kMoreMoney = 0x2,
    kLessMoney = 0x4,
    kSavesWater = 0x8,         // of the member who holds it
    kThirstsForFights = 0x10,  // twice as thirsty, but each monster that falls is a drink
    kPoisonsMonsters = 0x20,
    kStopsMonsters = 0x40,
    kSteals = 0x80,
    kWearsFast = 0x100,
    kWearsSlowly = 0x200,
    kGivesLife = 0x400,
    kFellsAtOnce = 0x1000,
    kLearnsFaster = 0x2000,
};
inline constexpr int kWeaponOptions = 14;  // bits

inline constexpr int kMostOfWeapons = 99;  // of most of their values
inline constexpr int kAttachSlots = 6;     // of a weapon; none opens more than five
inline constexpr int8_t kDoubled = 3;

struct ATTACH_LIST {
    int16_t number;                // below 81: empty
    int16_t weapon;                // a keepsake: the weapon it was made from
    int16_t options;               // a keepsake: what it gives to its weapon
    int16_t message;               // a keepsake: the value shown with its name
    int16_t value[kWeaponValues];  // added to the weapon's, like the next two
    int8_t element[kElements];
    int8_t monster[kFamilies];
    int8_t reserved;
};
static_assert(sizeof(ATTACH_LIST) == 32);

struct WEAPON_HAVE {
    int16_t number;  // below 257: empty
    int16_t level;
    int16_t value[kWeaponValues];
    int16_t maxDurability;
    int16_t reserved0;
    float durability;
    int16_t experience;
    int8_t mainElement;  // the one it strikes with; kNoElement: none
    int8_t element[kElements];
    int8_t monster[kFamilies];
    int16_t reserved1;
    ATTACH_LIST attach[kAttachSlots];
    int8_t slotState[kAttachSlots];  // kDoubled: what lies there counts twice
    uint16_t options;                // WeaponOption
    int32_t starPoints;
    int32_t reserved2;
};
static_assert(sizeof(WEAPON_HAVE) == 248);

// The bag: slots 0 to capacity - 1, and kBeyond after them for what was received when it was full.
struct ITEM_PACK {
    static constexpr int kMostCapacity = 100;
    static constexpr int kBeyond = 3;
    static constexpr int kSlots = kMostCapacity + kBeyond;
    static constexpr int kActive = 3;
    static constexpr int kMostOfOne = 9;  // of one active item

    uint8_t capacity;
    uint8_t count;                 // items held; menus count them anew
    int16_t active[kActive];       // items at hand in the dungeon; below 132: none
    int16_t activeCount[kActive];  // how many of each
    int16_t number[kSlots];        // below 132: empty
    int16_t value[kSlots];         // a use count or a time, by item
};
static_assert(sizeof(ITEM_PACK) == 426);
