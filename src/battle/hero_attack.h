// How the six fight.
//
// Whoever attacks runs through states, which are also the motions to be shown. What happens in a blow is bound to
// frames of the motion's timeline: the hit volume, the sound, the weapon's trail. So each window in the tables must be
// met by a motion's steps. All of it lies in BtActStatus (actors/dungeon_hero.h), which the dungeon's loop plays and
// moves.

#pragma once

#include "platform/vu0.h"

// Once a frame: the attack button, for whoever is in hand.
void HeroAttackStep(bool mayAttack);

// The attack button, pressed; and a frame of an attack.
void PellKey_On();
void PellKey_Play();
void TeskKey_On();
void TeskKey_Play();
void MorvikKey_On();
void MorvikKey_Play();
void RudaKey_On();
void RudaKey_Play();
void OsaneKey_On();
void OsaneKey_Play();
void VarnholtKey_On();
void VarnholtKey_Play();
