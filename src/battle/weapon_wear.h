// The weapon in the hero's hand: what it does to hit volumes, and how it wears out.

#pragma once

#include "party/held_item.h"

struct HIT_VOLUME;

// The record of the current member's weapon; null: none is held.
WEAPON_HAVE* EquippedWeapon();
// Once a frame, before anybody strikes: NowWeaponHave (party_status.h) becomes the same as it fights, with all that it
// is fitted with, as worn as it is, and twice as strong for who is strengthened.
void StepWeaponValues();

// The bit that hit volumes carry for an element; 0: for none.
int GetWeaponElementAttr(int element);

// The weapon wears by a blow. 1: it broke, and the member goes on with the starting weapon; 2: with the one after it.
int BattleSubWeaponDmg(float damage, int extra);

// Makes a hit volume the weapon's: its element, its options, what it is good against. `attack` tells the attacks of a
// member apart.
void FillFromWeapon(HIT_VOLUME& hit, int member, int attack);
