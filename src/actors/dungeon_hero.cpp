/*
 * Holds the hero's shared state and passes calls on to the dungeon module through DungeonModule.
 * While that pointer is null, the forwarding functions return without effect, so callers needn't
 * ask whether a dungeon runs. The state lives here and not in the module, so it can be read at any
 * time, and ResetDungeonHero clears it for a new dungeon.
 */
#include "actors/dungeon_hero.h"

#include <algorithm>

#include "core/renew.h"

// constinit has these objects ready before any constructor runs at startup, so other globals can
// use them whatever the order of initialization.
constinit BT_ACT_STATUS BtActStatus;
constinit CMainChara CharaMain;
constinit CCharacter DefaultWeapon;
constinit CCharacter MainWeapon;
constinit CCharacter* NowWeapon = &DefaultWeapon;
constinit int CharaMainHandViewFlag = 0;
constinit CActiveItemPack activeItem;
constinit DungeonServices* DungeonModule = nullptr;

// A member out of range gets the height of the first or last one.
float MemberHeight(int member) { return kMemberRows[std::clamp(member, 0, kMembers - 1)].height; }

void LoadChara2(int member, int mode, Bytes pack, Bytes weapon0, Bytes weapon1, Bytes equipped) {
    if (DungeonModule) DungeonModule->LoadChara2(member, mode, pack, weapon0, weapon1, equipped);
}

void LoadWeapon2(Bytes weapon0, Bytes weapon1, Bytes equipped, int member, int mode) {
    if (DungeonModule) DungeonModule->LoadWeapon2(weapon0, weapon1, equipped, member, mode);
}

void EquipWeaponFrame(CCharacter* weapon, int member, int handView) {
    if (DungeonModule) DungeonModule->EquipWeaponFrame(weapon, member, handView);
}

void SetWeaponColor() {
    if (DungeonModule) DungeonModule->SetWeaponColor();
}

BT_SHOT_EFFECT* Get_Main_EffectPtr(int member, int element) {
    // Shared by all calls without a module: callers get a valid pointer, but what one writes there
    // the next one finds.
    static constinit BT_SHOT_EFFECT none;
    return DungeonModule ? DungeonModule->Get_Main_EffectPtr(member, element) : &none;
}

void MainChara_Effect(BT_SHOT_EFFECT* effect, Bytes file, int flag) {
    if (DungeonModule) DungeonModule->MainChara_Effect(effect, file, flag);
}

void DelActiveItem(int slot) {
    if (DungeonModule) DungeonModule->DelActiveItem(slot);
}

void SetTempTexture(int block, Bytes image) {
    if (DungeonModule) DungeonModule->SetTempTexture(block, image);
}

void SwordDmgCheck1(float amount, int hardness) {
    if (DungeonModule) DungeonModule->SwordDmgCheck1(amount, hardness);
}

void setUnitAmbientAnime(float length, float strength, float r, float g, float b) {
    if (DungeonModule) DungeonModule->setUnitAmbientAnime(length, strength, r, g, b);
}

void LockOffTargte() {
    if (DungeonModule) DungeonModule->LockOffTargte();
}

void ResetMovePower() {
    if (DungeonModule) DungeonModule->ResetMovePower();
}

void autoCamTrial() {
    if (DungeonModule) DungeonModule->autoCamTrial();
}

void ResetStatusInfo() {
    if (DungeonModule) DungeonModule->ResetStatusInfo();
}

void SetMIniMapStatus(int on) {
    if (DungeonModule) DungeonModule->SetMIniMapStatus(on);
}

void FloorTitleOn() {
    if (DungeonModule) DungeonModule->FloorTitleOn();
}

void BtCleatRandomMap() {
    if (DungeonModule) DungeonModule->BtCleatRandomMap();
}

void BtCleatFreeMap() {
    if (DungeonModule) DungeonModule->BtCleatFreeMap();
}

void BtLoadMonstor(int mode) {
    if (DungeonModule) DungeonModule->BtLoadMonstor(mode);
}

void BtArrengeMonstor() {
    if (DungeonModule) DungeonModule->BtArrengeMonstor();
}

void ResetDungeonHero() {
    Renew(BtActStatus, CharaMain, DefaultWeapon, MainWeapon, CharaMainHandViewFlag, activeItem);
    // Has to point at one of the two weapons, so it is set by hand. DungeonModule is left alone,
    // since the module registers itself.
    NowWeapon = &DefaultWeapon;
}
