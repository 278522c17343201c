// The names of fish; the rare ones, and the knife that the counter keeps for who has caught one.
//
// The record counts all that were ever caught, and apart from them those since the knife was taken: they teach it.

#pragma once

int GetFishMsgNo(int kind);  // the system message with its name; 0: no such fish

int GetVostelTirevunFlag();  // ever caught
void CatchRareFish();

enum RareFishWeapon { kWeaponTaken = 0, kWeaponWaits = 1, kNoRareFish = 2 };
int AlreadyGetVostelWeapon();
void SetAlreadyGetVostelWeapon(int taken);

int GetFishVostelTirevunNum();  // since the knife was taken
void SetFishVostelTirevunNum(int more);
void ClearFishVostelTirevunNum();
