// Models of members and their weapons in menus, and what the hero's hand gets after a change.

#pragma once

#include "actors/character.h"
#include "party/held_item.h"
#include "platform/reader.h"

// The member who stands on the item screen; the world map uses the same object for its model.
extern CCharacter MenuCharaFrame;

// --- the weapon screen's models: ten slots

int StartReadWepMDS(Bytes buffer, int member);  // 0: a file can't be queued
int EnterWeaponModel(int member, int block, int slot);
CCharacter* GetMenuWeaponModelData(int i);

// --- the item screen's member

int StartLoadCharaMDS(Bytes buffer, int member, int readSlot);  // 0: queued
void MenuCharaMDSBuild2(int member, int block);
void SetNowCharaMotionNo(int member);
void SetItemMenuColor(int member);  // the ambient colour by what the member suffers from
void SetItemMenuOldAmbient();

// --- another member takes over, in the dungeon

int CharaChangeInitToGL(Bytes buffer, int member);  // starts to load
void BtMenuLoadChara();
void CharaChangeInitToGL2(int withIcons);
void BtMenuLoad2(int withIcons);
