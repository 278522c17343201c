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
    void CureEffect(int x, int y, Bytes buffer, int textureBlock, int kind);  // kinds 4 to 13
    int IsPlaying() const;

    void Step();
    void Draw();

    // The music sinks while a scene runs. CheckSnd() brings it back at once, when a menu closes.
    void InitSnd();
    void StepSnd();
    void CheckSnd();
};
extern CWeaponLevelUp MenuWepLevelUp;
