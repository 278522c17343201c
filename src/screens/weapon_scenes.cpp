/*
 * Holds the single MenuWepLevelUp and the methods that start, step, draw and sound a weapon's
 * scene. All but HidesWeapon pass their name to NotBuilt, and those that answer add a value: 0 for
 * playing, 1 for over, 1 for a change to take. No method here reads or writes a field, so the
 * order of calls leaves no trace in the object.
 */
#include "screens/weapon_scenes.h"

#include "core/not_built.h"

constinit CWeaponLevelUp MenuWepLevelUp;

void CWeaponLevelUp::Initialize() { NotBuilt("CWeaponLevelUp::Initialize"); }
void CWeaponLevelUp::SetLevelUpValue(WEAPON_HAVE*, CCharacter*, Bytes, int) {
    NotBuilt("CWeaponLevelUp::SetLevelUpValue");
}
void CWeaponLevelUp::SetStatusBreak(WEAPON_HAVE*, CCharacter*, Bytes, int) {
    NotBuilt("CWeaponLevelUp::SetStatusBreak");
}
void CWeaponLevelUp::SetBuildUp(WEAPON_HAVE*, int, CCharacter*, Bytes, int) { NotBuilt("CWeaponLevelUp::SetBuildUp"); }
void CWeaponLevelUp::WepRecover(WEAPON_HAVE*, CCharacter*, Bytes, int) { NotBuilt("CWeaponLevelUp::WepRecover"); }
void CWeaponLevelUp::CureEffect(int, int, Bytes, int, int, int, int) { NotBuilt("CWeaponLevelUp::CureEffect"); }
int CWeaponLevelUp::IsPlaying() const { return NotBuilt("CWeaponLevelUp::IsPlaying", 0); }
int CWeaponLevelUp::IsOver() const { return NotBuilt("CWeaponLevelUp::IsOver", 1); }
void CWeaponLevelUp::Step() { NotBuilt("CWeaponLevelUp::Step"); }
void CWeaponLevelUp::Draw() { NotBuilt("CWeaponLevelUp::Draw"); }
void CWeaponLevelUp::InitSnd() { NotBuilt("CWeaponLevelUp::InitSnd"); }
void CWeaponLevelUp::StepSnd() { NotBuilt("CWeaponLevelUp::StepSnd"); }
void CWeaponLevelUp::CheckSnd() { NotBuilt("CWeaponLevelUp::CheckSnd"); }
void CWeaponLevelUp::FadeSndBack() { NotBuilt("CWeaponLevelUp::FadeSndBack"); }
int CWeaponLevelUp::TakeChange() { return NotBuilt("CWeaponLevelUp::TakeChange", 1); }
// A constant 0: the weapon keeps being drawn, whichever scene was asked for.
int CWeaponLevelUp::HidesWeapon() const { return 0; }
