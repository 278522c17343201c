/*
 * Sets up, clears, steps and draws the effects, shots, finds and messages of a battle.
 * InitBattle() renews the longer-lived objects and then goes through ClearBattle(), which can also
 * be called alone. StepBattle() moves everything by a frame, and three functions draw it in
 * layers: with the scene, as effects, and on the screen. Two flags of the session act apart from
 * each other: CEffectHold stops steps, CEffectHyde stops drawing.
 */
#include "battle/battle_frame.h"

#include <algorithm>

#include "battle/battle_messages.h"
#include "battle/bombs.h"
#include "battle/damage_numbers.h"
#include "battle/dungeon_services.h"
#include "battle/floor_items.h"
#include "battle/heal_effect.h"
#include "battle/hero_control.h"
#include "battle/hero_damage.h"
#include "battle/hero_shots.h"
#include "battle/hero_status.h"
#include "battle/hit_marks.h"
#include "battle/hit_volumes.h"
#include "battle/item_models.h"
#include "battle/monster_record.h"
#include "battle/shot_effect.h"
#include "battle/simple_shots.h"
#include "battle/status_display.h"
#include "battle/weapon_element.h"
#include "battle/weapon_trail.h"
#include "battle/weapon_wear.h"
#include "core/renew.h"
#include "party/prices.h"
#include "party/weapon_growth.h"
#include "script/system_notices.h"

void InitBattle() {
    // ClearBattle() doesn't renew these; it only switches off CharaMainEffect and MasekiEffect.
    Renew(CharaMainEffect, MasekiEffect, CWeaponFx, StealItem, mainItemModel, DngMessMan);
    ItemModels = &mainItemModel;
    BtStatusAlarmInit();
    ClearBattle();
    LoadJarShots();
}

void ClearBattle() {
    Renew(CColData, RandomItem, HealEffect);
    Renew(ShotEffect, ShotData, VarnholtShot, VarnholtShotEffect, VarnholtFire, CBomb, ShockWave, CWeaponElFx);
    Renew(HitValue, HitMark, HitPointMark, MyHitPointMark);
    ClearHeroControl();
    ClearGateKeyStack();
    CharaMainEffect.OffEffect(-1);
    for (CSHOT_EFFECT& effect : MasekiEffect) effect.OffEffect(-1);
}

void ChalkRing(int kind) {
    static constexpr int kPoisons = 7;
    // The two special kinds are handled first, so they never reach the weapon change below, which
    // does nothing when no weapon is equipped.
    if (kind == kPoisons) return BtSetStatusErr(kErrorPoison);
    if (kind == kRingWeaponKinds) return MainMonstorUnit.AllBin2();
    if (WEAPON_HAVE* weapon = EquippedWeapon()) WeaponDataChangeByRGate(weapon, kind);
}

int TakeFind() {
    const int money = RandomItem.CheckPosition();
    // The sum is an int and is limited before the cast: 65000 + 1000 is compared as 66000 and
    // doesn't wrap to 464. kMostMoney itself has to fit 16 bits.
    UserStatus->money = static_cast<uint16_t>(std::min(UserStatus->money + money, kMostMoney));
    if (const int missing = RandomItem.checkErr()) DontGetItemMes(missing);
    const int item = RandomItem.checkEvent();
    // Item 0 counts as a find; only a negative number passes the question on. StealItem isn't
    // asked while the floor yields something, so its own find waits for a later call.
    return item >= 0 ? item : StealItem.checkEvent();
}

// Volumes grow old first: what is put there from now on is still found by the monsters' next step.
void StepBattle() {
    HeroDamageStep();
    CColData.Step();
    BtStatusErrStep();
    BtStatusAlarmAnime();
    StepHeroLight();
    // The hold covers only this block. Hero damage, hit volumes, status, floor items, damage
    // numbers and messages go on.
    if (!Session.CEffectHold) {
        ShotEffect.Step();
        CharaMainEffect.Step();
        for (CSHOT_EFFECT& effect : MasekiEffect) effect.Step();
        mainItemModel.Step();
        ShotData.step();
        VarnholtShot.Step();
        VarnholtShotEffect.Step();
        VarnholtFire.Step();
        for (CItemBombEffect& bomb : CBomb) bomb.Step();
        ShockWave.Step();
        CWeaponFx.Step();
        for (CWeaponElement& burst : CWeaponElFx) burst.Step();
        for (CHitMark& mark : HitMark) mark.Step();
        for (CHitPointMark& mark : HitPointMark) mark.Step();
        MyHitPointMark.Step();
        StealItem.Step();
        HealEffect.Step();
    }
    RandomItem.Step();
    for (CHitValue& value : HitValue) value.Step();
    DngMessMan.Step();
}

void DrawBattleScene() {
    mainItemModel.Draw();
    RandomItem.Draw();
    // Comes after the item model and the floor items, so these stay visible when effects are
    // hidden. StepBattle() doesn't look at this flag: hidden effects still run on.
    if (Session.CEffectHyde) return;
    StealItem.Draw();
    ShotEffect.Draw();
    CharaMainEffect.Draw();
    for (CSHOT_EFFECT& effect : MasekiEffect) effect.Draw();
}

void DrawBattleEffects() {
    if (Session.CEffectHyde) return;
    CWeaponFx.Draw();
    ShotData.draw();
    VarnholtShot.Draw();
    VarnholtShotEffect.Draw();
    VarnholtFire.Draw();
    // NowCamera is dereferenced, so it must be set before effects are drawn.
    for (CItemBombEffect& bomb : CBomb) bomb.Draw(*NowCamera);
    ShockWave.Draw();
    for (CWeaponElement& burst : CWeaponElFx) burst.Draw();
    for (CHitMark& mark : HitMark) mark.Draw();
    for (CHitPointMark& mark : HitPointMark) mark.Draw();
    MyHitPointMark.Draw();
    HealEffect.Draw();
}

// Looks at neither flag, so status, damage numbers and messages are drawn even while effects are
// hidden. UserStatus must be set.
void DrawBattleScreen() {
    topStatusInfo(32, activeItem.selected, UserStatus->floor);
    BtStatusErrDraw(32);
    for (CHitValue& value : HitValue) value.Draw();
    DngMessMan.Draw();
}
