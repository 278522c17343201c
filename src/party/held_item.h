// What the party holds: weapons, attachments, and the bag. These records lie in the save file as they are.

#pragma once

#include <cstdint>

// Item numbers: 81 to 131 attachments, 132 to 256 ordinary items, 257 to 376 weapons. Anything less is nothing.
inline constexpr int kFirstAttachment = 81;
inline constexpr int kFirstItem = 132;
inline constexpr int kFirstWeapon = 257;
inline constexpr int kWeaponEnd = 377;

inline constexpr int kMembers = 6;

// What a weapon does besides: bits of its options.
enum WeaponOption : uint16_t {
    kSavesWater = 0x8,  // of the member who holds it
    kWastesWater = 0x10,
    kWearsFast = 0x100,
    kWearsSlowly = 0x200,
};

struct ATTACH_LIST {
    int16_t number;      // below 81: empty
    int16_t weapon;      // attachment 90: the weapon it was made from
    int16_t options;     // attachment 90: what it gives to its weapon
    int16_t message;     // attachment 90: the value shown with its name
    int16_t value[4];    // power, damage, speed, magic: added to the weapon's
    int8_t element[5];   // fire, ice, thunder, wind, holy
    int8_t monster[10];  // against monster families, in the order of the attachments 111 to 120
    int8_t reserved;
};
static_assert(sizeof(ATTACH_LIST) == 32);

struct WEAPON_HAVE {
    int16_t number;  // below 257: empty
    int16_t level;
    int16_t value[4];  // power, damage, speed, magic
    int16_t maxDurability;
    int16_t reserved0;
    float durability;
    int16_t experience;
    int8_t mainElement;  // the highest element, the first of equals; 5: none
    int8_t element[5];
    int8_t monster[10];
    int16_t reserved1;
    ATTACH_LIST attach[6];
    int8_t slotState[6];  // 3: the slot counts twice
    uint16_t options;     // WeaponOption
    int32_t starPoints;
    int32_t reserved2;
};
static_assert(sizeof(WEAPON_HAVE) == 248);

// The bag: slots 0 to capacity - 1, and kBeyond after them for what was received when it was full.
struct ITEM_PACK {
    static constexpr int kMostCapacity = 100;
    static constexpr int kBeyond = 3;
    static constexpr int kSlots = kMostCapacity + kBeyond;

    uint8_t capacity;
    uint8_t count;           // items held
    int16_t active[3];       // items at hand in the dungeon; below 132: none
    int16_t activeCount[3];  // how many of each
    int16_t number[kSlots];  // below 132: empty
    int16_t value[kSlots];   // a use count or a time, by item
};
static_assert(sizeof(ITEM_PACK) == 426);
