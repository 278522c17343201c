// Models of members and their weapons in menus, and what the hero's hand gets after a change.

#pragma once

#include "actors/character.h"
#include "party/held_item.h"
#include "platform/reader.h"

// The member who stands on the item screen; the world map uses the same object for its model.
extern CCharacter MenuCharaFrame;

// --- the weapon screen's models
//
//     StartReadWepMDS(buffer, member);                  // when a member's weapons are to be shown
//     if (ReadBGSync()) return;                         // each frame
//     EnterWeaponModel(member, block);
//     CCharacter* model = GetMenuWeaponModel(number);

void StartReadWepMDS(Bytes buffer, int member);
void EnterWeaponModel(int member, int block);
// The same from what has been read, after a weapon has become another one.
void WeaponModelBuildFunc(int member, int block);
// Of a weapon that the member holds. Null: there is none.
CCharacter* GetMenuWeaponModel(int weapon);
// Free memory behind the models, for scenes.
Bytes WepMenuEffectBuffer();

// --- the item screen's member

int StartLoadCharaMDS(Bytes buffer, int member);  // 0: queued
void MenuCharaMDSBuild2(int member, int block);
Bytes MenuCharaFreeBuffer();  // behind the member's model, for scenes
void SetNowCharaMotionNo(int member);
void SetItemMenuColor(int member);  // the ambient colour by what the member suffers from
void SetItemMenuOldAmbient();
