#include "battle/battle_frame.h"

#include "battle/battle_messages.h"
#include "battle/bombs.h"
#include "battle/damage_numbers.h"
#include "battle/dungeon_services.h"
#include "battle/floor_items.h"
#include "battle/hit_marks.h"
#include "battle/hit_volumes.h"
#include "battle/shot_effect.h"
#include "battle/weapon_element.h"
#include "battle/weapon_trail.h"
#include "core/not_built.h"

void InitBattle() {
    ShotEffect.Initialize();
    CharaMainEffect.Initialize();
    for (CSHOT_EFFECT& effect : MasekiEffect) effect.Initialize();
    StealItem.Initialize(nullptr);
    ClearBattle();
}

void ClearBattle() {
    CColData.Clear();
    RandomItem.Clear();
    ClearGateKeyStack();
    ShotEffect.Initialize();  // other monsters bring other shots
    CharaMainEffect.OffEffect(-1);
    for (CSHOT_EFFECT& effect : MasekiEffect) effect.OffEffect(-1);
    for (CHitValue& value : HitValue) value.on = 0;
    for (CHitMark& mark : HitMark) mark.Initialize();
    for (CItemBombEffect& bomb : CBomb) bomb.Initialize();
    for (CWeaponElement& burst : CWeaponElFx) burst.Initialize();
    ShockWave.on = 0;
}

void LoadBoxScenes(Bytes) { NotBuilt("LoadBoxScenes"); }

void HeroAttacks() { NotBuilt("HeroAttacks"); }

void ChalkRing(int) { NotBuilt("ChalkRing"); }

// Volumes grow old first: what is put there from now on is still found by the monsters' next step.
void StepBattle() {
    CColData.Step();
    if (!Session.CEffectHold) {
        ShotEffect.Step();
        CharaMainEffect.Step();
        for (CSHOT_EFFECT& effect : MasekiEffect) effect.Step();
        for (CItemBombEffect& bomb : CBomb) bomb.Step();
        ShockWave.Step();
        CWeaponFx.Step();
        for (CWeaponElement& burst : CWeaponElFx) burst.Step();
        for (CHitMark& mark : HitMark) mark.Step();
        for (CHitPointMark& mark : HitPointMark) mark.Step();
        MyHitPointMark.Step();
    }
    RandomItem.Step();
    StealItem.Step();
    for (CHitValue& value : HitValue) value.Step();
    DngMessMan.Step();
}

void DrawBattleScene() {
    RandomItem.Draw();
    StealItem.Draw();
    if (Session.CEffectHyde) return;
    ShotEffect.Draw();
    CharaMainEffect.Draw();
    for (CSHOT_EFFECT& effect : MasekiEffect) effect.Draw();
}

void DrawBattleEffects() {
    if (Session.CEffectHyde) return;
    CWeaponFx.Draw();
    for (CItemBombEffect& bomb : CBomb) bomb.Draw(*NowCamera);
    ShockWave.Draw();
    for (CWeaponElement& burst : CWeaponElFx) burst.Draw();
    for (CHitMark& mark : HitMark) mark.Draw();
    for (CHitPointMark& mark : HitPointMark) mark.Draw();
    MyHitPointMark.Draw();
}

void DrawBattleScreen() {
    for (CHitValue& value : HitValue) value.Draw();
    DngMessMan.Draw();
}
