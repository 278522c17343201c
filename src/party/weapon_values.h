// What a weapon is worth as it is: its own values with those of its attachments, its options and its element.

#pragma once

#include "party/held_item.h"

class CFrame;

// --- values

// How strongly it strikes. One weapon is strongest when it is almost worn out.
float GetNowWeaponRate(const WEAPON_HAVE* weapon);
// Shows the one of that weapon's two blades that it strikes with. Nothing for other weapons.
void MenuWeaponSpSet(CFrame* model, const WEAPON_HAVE* weapon);
// A copy of the weapon with all that it is fitted with. `ignoreRate`: as if it were like the others.
void WeaponAllValueSet(const WEAPON_HAVE* weapon, WEAPON_HAVE* result, int ignoreRate);
// The same for what the current member fights with. Nothing when that is nothing.
void SetWeaponAttachStatus(WEAPON_HAVE* result);
// What its explanation tells: its power with all that it is fitted with. Without a record: as it is made.
int GetWeaponPower(int number, const WEAPON_HAVE* weapon = nullptr);

void PlusAttachmentVolume(ATTACH_LIST* sum, const ATTACH_LIST* add, float rate);
// How many there are.
int GetNowWeaponAttachNum(const WEAPON_HAVE* weapon);
// The number shown with an attachment's name; 0: none.
int GetAttachVolumeForMsg(const ATTACH_LIST* attachment);
// The one on its icon: a keepsake shows the weapon that it was made from.
int GetAttachIconNumber(const ATTACH_LIST& attachment);

// The name of a weapon, as a system message: 0 without a record, 999 for an empty one.
int GetWeaponMsgNo(const WEAPON_HAVE* weapon);
// Rounds up: something is left.
int GetDispVolumeForFloat(float value);

// --- options

// Options that contradict each other go.
int CheckWeaponOptionStatus(int options);
// All that it has, from its attachments too.
int GetWeaponOptions(const WEAPON_HAVE& weapon);
int IsWeaponOptionGoodOrBad(int option);  // 1: good. By number, 0 to 13
int DefaultWeaponOptionSet(int weapon);   // as it is made; 1: no weapon

// --- elements

void SetWeaponElementStatus(WEAPON_HAVE* weapon);  // chooses its strongest
int EnableWeaponElemNone(int weapon);              // not 0: it can't be without one
// After attachments moved: an element that is gone is put out. `effective` is made by WeaponAllValueSet().
void WeaponMenuCheckElemValue(WEAPON_HAVE* weapon, const WEAPON_HAVE* effective);
// The player chooses an element; the one that burns already is put out.
enum ElementChoice { kElementChosen, kElementNotThere, kElementMustStay };
ElementChoice WeaponMenuCheckEnableSetElem(WEAPON_HAVE* weapon, const WEAPON_HAVE* effective, int element);
