// The six members of the party, a row each: what is true of one and not of another. How they fight stands in
// battle/hero_*.cpp.

#pragma once

#include <cstdint>

#include "party/item_numbers.h"

inline constexpr int kMembers = 6;
enum Member : int8_t { kPell, kRuda, kTesk, kOsane, kMorvik, kVarnholt };

struct MemberRow {
    const char* name;    // until the player writes another
    const char* number;  // of their files: "c01", with a letter behind it
    char body;           // that letter, for the one who goes below
    float height;
    int16_t life, mostLife;
    int16_t skill;        // memberValue at first
    int16_t toolsSpeed;   // of their first tier
    int16_t firstWeapon;  // with which they come. Their others follow in a row
};
inline constexpr MemberRow kMemberRows[kMembers] = {
    {"Pell", "01", 'd', 16, 70, 170, 3, 70, Item::SnappedPruner},
    {"Ruda", "04", 'b', 14, 60, 140, 1, 40, Item::TornBellows},
    {"Tesk", "06", 'b', 16, 100, 170, 12, 30, Item::SplitMallet},
    {"Osane", "05", 'a', 16, 90, 140, 23, 55, Item::CrackedBell},
    {"Morvik", "10", 'b', 18, 110, 180, 38, 60, Item::BentBoathook},
    {"Varnholt", "18", 'a', 15, 100, 160, 46, 66, Item::ColdStove},
};
