// How weapons get better, or worse: levels, keepsakes, building up, chalk rings.
//
// A level takes in what the weapon is fitted with. A weapon of level 5 can be broken into a keepsake, which gives
// another weapon part of it. One that is as good as its successor can be built up into that.

#pragma once

#include "party/held_item.h"

// --- levels

inline constexpr int kMostLevel = 99;

// The experience that the next level takes.
int GetWeaponMaxExp(const WEAPON_HAVE* weapon);
// Adds attachments up, or one to a keepsake, within the limits of the weapon that it was made from.
void AttachMentValuePlus(ATTACH_LIST* target, const ATTACH_LIST* source, float rate);
// What the weapon will be like after a level: the caller then raises its level and empties its slots.
void WeaponLevelUpValueCalc(const WEAPON_HAVE* source, WEAPON_HAVE* result);
// A level gained by experience: all of it.
void LevelUpWeapon(WEAPON_HAVE* weapon);

// --- keepsakes

int WeaponStatusBreakEnable(const WEAPON_HAVE* weapon);
ATTACH_LIST MakeKeepsake(const WEAPON_HAVE& weapon);
// What is left of the weapon after that. 1: it was a starting weapon, which begins anew.
int BreakWeapon(WEAPON_HAVE* weapon);

// --- building up

struct WEP_BUILDUP_INFO {
    int16_t target = -1;   // -1: the end of the list
    int16_t possible = 0;  // 1: the weapon is good enough
};
inline constexpr int kBuildUps = 5;

// 0: no weapon.
int EnableBuildUpModel(WEP_BUILDUP_INFO (&list)[kBuildUps], const WEAPON_HAVE* weapon);
// 1: with all that it is fitted with, the weapon is as good as the other one when new.
int CompareBuildUpModelData2(int target, const WEAPON_HAVE* weapon);
// How many things it could become, and in addition to `ready` how many it can become now.
int WeaponStatusBuildUp(const WEAPON_HAVE* weapon, int& ready);
int IsLastWeapon(int weapon);
int IsNotBuildUpWeapon(int item);
// What the weapon takes along into its new shape.
void SetWeaponBuildValue(WEAPON_HAVE* weapon, int target);
// All of it: the weapon is the other one now.
void BuildUpWeapon(WEAPON_HAVE* weapon, int target);

// --- chalk rings

enum RingKind { kRingLearns, kRingWeakens, kRingHardens, kRingSoftens, kRingMends, kRingBreaks, kRingWeaponKinds };
// -1: no weapon. Starting weapons are mostly spared. The caller shows what changed.
int WeaponDataChangeByRGate(WEAPON_HAVE* weapon, int kind);
