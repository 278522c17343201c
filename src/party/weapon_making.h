// How weapons are made: one is its line and its tier, and what it can be built up into; the rest follows. For the table
// of things alone.

#pragma once

#include <algorithm>
#include <array>

#include "party/item_tables_local.h"

struct WeaponLine {
    Element element;
    Family family;
    bool allElements = false;  // a little of the others, too
    float weight = 1;          // of its blows
    bool burns = false;
};

struct WeaponTier {
    int16_t power, toughness, magic, durability;
    int8_t slots;
    int16_t experience, experienceStep;
    int8_t element, family;  // how much of those of its line
};

// Whoever takes care of one tool brings it to the next tier in one dungeon: the levels of a third of what is learned
// there, and from the third tier on one fitting, which gives 3. It is one that towns sell by then.
inline constexpr WeaponTier kWeaponTiers[] = {
    {6, 30, 2, 48, 2, 32, 8, 4, 4},     {14, 34, 6, 50, 2, 8, 1, 6, 6},   {24, 38, 12, 52, 3, 10, 1, 6, 6},
    {38, 43, 20, 55, 3, 8, 1, 9, 6},    {56, 49, 32, 60, 4, 4, 1, 12, 6}, {76, 56, 45, 67, 4, 15, 1, 12, 9},
    {112, 64, 70, 76, 5, 40, 2, 15, 9},
};

constexpr int OwnerOf(int weapon) {
    int owner = kMembers - 1;
    while (weapon < kMemberRows[owner].firstWeapon) owner--;
    return owner;
}

constexpr WEAPON_LIST MakeWeapon(int number, const WeaponLine& line, int tierNumber) {
    const WeaponTier& tier = kWeaponTiers[tierNumber - 1];
    const int owner = OwnerOf(number);
    const int speed = kMemberRows[owner].toolsSpeed + 2 * (tierNumber - 1);
    WEAPON_LIST data{};
    data.maxDurability = tier.durability;
    data.value[kPower] = static_cast<int16_t>(static_cast<float>(tier.power) * line.weight);
    data.value[kToughness] = tier.toughness;
    data.value[kSpeed] = static_cast<int16_t>(speed);
    data.value[kMagic] = tier.magic;
    data.owner = static_cast<int8_t>(owner);
    data.tier = static_cast<int8_t>(tierNumber);
    data.slots = tier.slots;
    data.experience = tier.experience;
    data.experienceStep = tier.experienceStep;
    constexpr int8_t kOfTheOthers = 4;
    if (line.allElements) std::ranges::fill(data.element, kOfTheOthers);
    data.element[line.element] = tier.element;
    data.monster[line.family] = tier.family;
    return data;
}

using Weapons = std::array<WEAPON_LIST, kWeapons>;

constexpr WEAPON_LIST& At(Weapons& weapons, int number) {
    return weapons.at(static_cast<size_t>(number - kFirstWeapon));
}

// How far a weapon can grow, if its row doesn't say it: always far enough for what it can become.
constexpr void SetCaps(Weapons& weapons) {
    for (WEAPON_LIST& weapon : weapons) {
        if (weapon.powerCap > 0) continue;
        weapon.powerCap = static_cast<int16_t>(weapon.value[kPower] * 3 / 2 + 16);
        weapon.magicCap = static_cast<int16_t>(weapon.value[kMagic] * 3 / 2 + 21);
        for (const int16_t next : weapon.becomes) {
            if (next == 0) continue;
            const WEAPON_LIST& target = At(weapons, next);
            weapon.powerCap = std::max(weapon.powerCap, static_cast<int16_t>(target.value[kPower] + 4));
            weapon.magicCap = std::max(weapon.magicCap, static_cast<int16_t>(target.value[kMagic] + 4));
        }
    }
}

// A worn-out weapon is what is left of the one after it, until it is mended.
constexpr void WearOut(Weapons& weapons, int number) {
    WEAPON_LIST& weapon = At(weapons, number);
    weapon = At(weapons, number + 1);
    weapon.value[kPower] = 1;
    weapon.value[kToughness] = weapon.value[kMagic] = 0;
    weapon.slots = 0;
    std::ranges::fill(weapon.element, int8_t{0});
    std::ranges::fill(weapon.monster, int8_t{0});
    std::ranges::fill(weapon.becomes, int16_t{0});
}
