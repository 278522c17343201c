// Scenes over the menus: a weapon gains a level, breaks into a keepsake, becomes another one, is mended; a member is
// cured.

#pragma once

#include "actors/character.h"
#include "party/held_item.h"
#include "platform/reader.h"

class CWeaponLevelUp {
public:
    void Initialize();
    void SetLevelUpValue(WEAPON_HAVE* weapon, CCharacter* model, Bytes buffer, int textureBlock);
    void SetStatusBreak(WEAPON_HAVE* weapon, CCharacter* model, Bytes buffer, int textureBlock);
    void SetBuildUp(WEAPON_HAVE* weapon, int target, CCharacter* model, Bytes buffer, int textureBlock);
    void WepRecover(WEAPON_HAVE* weapon, CCharacter* model, Bytes buffer, int textureBlock);
    // Kinds 4 to 13. What is said after it: a message or a member, and by how much something rose.
    void CureEffect(int x, int y, Bytes buffer, int textureBlock, int kind, int message = -1, int amount = 0);
    // 1 once, in the middle of a weapon's scene: now it changes.
    int TakeChange();
    // While a scene shows the weapon itself, or nothing of it.
    int HidesWeapon() const;
    int IsPlaying() const;
    int IsOver() const;  // the cure's motion has ended: Initialize() takes it away

    void Step();
    void Draw();

    // The music sinks while a scene runs. CheckSnd() brings it back at once, when a menu closes.
    void InitSnd();
    void StepSnd();
    void FadeSndBack();
    void CheckSnd();
};
extern CWeaponLevelUp MenuWepLevelUp;
