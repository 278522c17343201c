/*
 * Holds what the heroes' attacks share and the step that drives them. HeroAttackStep refills the
 * gauge, remembers a press for a while, and calls the current member's `on` and `play` functions.
 * Those start, chain and end states through the functions here, and hand their window tables to
 * PutHits, PlaySounds and LeaveTrails. The state between frames lies in BtActStatus, with the
 * weapon's values in NowWeaponHave.
 */
#include "battle/hero_attack.h"

#include <algorithm>
#include <cmath>

#include "actors/scene_map.h"
#include "battle/hero_attack_local.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "battle/monster_record.h"
#include "battle/shot_effect.h"
#include "battle/throw_vectors.h"
#include "battle/weapon_trail.h"
#include "battle/weapon_wear.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/party_status.h"
#include "sound/effects.h"

// --- windows

bool IsAtEnd(int motion, float time, float width) {
    const MOTION_INFO* clip = CharaMain.GetMotionInfo(motion);
    // Without the motion there is nothing to wait for.
    if (!clip) return true;
    const float end = static_cast<float>(clip->last);
    // The motion number is checked too, because a requested motion may not be the current one yet
    // and the time would then belong to its predecessor.
    return CharaMain.motionNo == motion && IsWithin(time, end - width, end);
}

void PlaySounds(std::span<const SoundWindow> sounds, float time, float width) {
    for (const SoundWindow& sound : sounds) {
        // Both ends count, so if the timeline moves by less than the width per step, the sound can
        // start twice.
        if (IsWithin(time, sound.at, sound.at + width)) SndSePlay(sound.sound, -1, 0);
    }
}

void LeaveTrails(std::span<const TrailWindow> trails, float time) {
    for (const TrailWindow& trail : trails) {
        if (IsWithin(time, trail.at, trail.at + trail.width)) CWeaponFx.Set(trail.hold, trail.segFade, trail.fadeRate);
    }
}

// --- hits

bool WeaponPoint(const char* name, Vector& out) {
    CFrame* frame = NowWeapon && NowWeapon->model ? NowWeapon->model->SearchFrame(name) : nullptr;
    // Without such a frame `out` is left unset, so callers must heed the result.
    if (frame) frame->GetWorldPosition(out, {0, 0, 0, 1});
    return frame != nullptr;
}

void PutHits(std::span<const HitWindow> windows, float time, const char* frame, int member) {
    for (const HitWindow& window : windows) {
        Vector point;
        if (!IsWithin(time, window.from, window.to) || !WeaponPoint(frame, point)) continue;
        // The rate scales the power before rounding: power 50 at rate 1.5 gives 75.
        const int damage = ToInt(static_cast<float>(WeaponPower()) * window.rate);
        const int volume =
            CColData.Set({.pos = point, .damage = damage, .radius = window.radius, .time = 1, .mask = kHitsMonsters});
        // The two calls below name no volume by index, so they must be skipped when none was
        // placed.
        if (volume < 0) continue;
        FillFromWeapon(*CColData.Last(), member, window.attack);
        if (window.push > 0) CColData.SetKickBack(CharaMain.GetPosition(), window.push, window.lift);
    }
}

bool LaunchShot(const Vector& from, const Vector& to, int member, int attack, float rate, int wait) {
    // The setters below take no index either, so they have to follow a successful Set directly.
    if (CharaMainEffect.Set(from, to, member, attack, 0, nullptr, -1) < 0) return false;
    CharaMainEffect.SetVsMonster(NowWeaponHave.monster);
    CharaMainEffect.SetWepStatus(NowWeaponHave.options);
    CharaMainEffect.SetDmg(ToInt(static_cast<float>(WeaponPower()) * rate));
    CharaMainEffect.SetWait(wait);
    CharaMainEffect.SetAttribute(GetWeaponElementAttr(NowWeaponHave.mainElement));
    return true;
}

// --- states

// Far from every window.
static constexpr float kNowhere = 136;

static void SetMotionTime(int motion, float time) {
    if (MotionParam* param = CharaMain.GetMotionParam(motion)) param->state.time = time;
}

void EnterState(int state) {
    BtActStatus.attackState = BtActStatus.motionRequest = state;
    Session.driveNoInterpolate = 1;
}

// Whoever keeps a monster in view strikes at it.
static void FaceTarget() {
    // A target of -1 means that nobody is in view; he then keeps his heading.
    if (!Within(BtActStatus.lockTarget, kMonsters)) return;
    const Vector& target = MainMonstorUnit.slot[BtActStatus.lockTarget].lockonPos;
    CharaMain.SetRotation(0, LevelHeading(CharaMain.GetPosition(), target), 0);
}

void StartAttack(int state) {
    BT_ACT_STATUS& act = BtActStatus;
    act.released = act.chargeLevel = 0;
    act.comboWindow = act.comboNext = act.comboMark = 0;
    act.attacking = 1;
    // Charging starts from 1, not 0, so a threshold of 1.5 is reached after half a second of
    // holding.
    act.chargeTime = 1;
    FaceTarget();
    // Read after FaceTarget, so that the remembered angle is the one he has just turned to.
    act.turnAngle = CharaMain.GetRotation().y;
    // `play` runs in the same step as this, while the old motion may still be current; its time
    // must not fall into a window.
    SetMotionTime(CharaMain.motionNo, kNowhere);
    EnterState(state);
}

void TurnInCombo() {
    if (BtActStatus.inputStrength <= 0 || !CharaMain.model) return;
    CharaMain.SetRotation(0, unitRotation(*CharaMain.model, BtActStatus.turnAngle), 0);
}

void NextAttack(int state, float cost, bool turns) {
    BT_ACT_STATUS& act = BtActStatus;
    // A blow may begin with less than it costs: with 20 in the gauge and a cost of 25, the gauge
    // ends at 0.
    act.attackGauge = std::max(act.attackGauge - cost, 0.0f);
    act.comboMark = act.comboNext = 0;  // the window stays open: the next press counts at once
    // Angle 0 points along +z, hence x comes first. TurnInCombo later turns him toward this angle.
    if (turns && act.inputStrength > 0) act.turnAngle = std::atan2(act.inputDirX, act.inputDirZ);
    EnterState(state);
}

void EndAttackShortly() {
    // With a monster in view he goes back to the guard motion instead of 0.
    BtActStatus.motionRequest = Session.lockOnTargetFlag ? kOnGuard : 0;
    BtActStatus.actionMode = HERO_ACTION::kNothing;
    BtActStatus.attacking = 0;
    BtActStatus.actionState = 0;
}

void EndAttack() {
    EndAttackShortly();
    BtActStatus.driveSpeed = BtActStatus.driveChange = 0;
}

void EndChargedAttack() {
    EndAttackShortly();
    // HeroDamageStep lets nothing hurt him while this is set, so a special move has to end here.
    BtActStatus.specialMove = 0;
}

void ChargeSignal() { setUnitAmbientAnime(15, 1, 0, 122, 208); }

// --- whoever is in hand

void HeroAttackStep(bool mayAttack) {
    // Each frame brings the weapon's speed / `breath` of the gauge back. Tesk needs all of it for every blow.
    static constexpr struct {
        void (*on)();
        void (*play)();
        float breath = 60;
    } kHeroes[kMembers] = {{PellKey_On, PellKey_Play},     {RudaKey_On, RudaKey_Play},
                           {TeskKey_On, TeskKey_Play, 17}, {OsaneKey_On, OsaneKey_Play},
                           {MorvikKey_On, MorvikKey_Play}, {VarnholtKey_On, VarnholtKey_Play}};
    BT_ACT_STATUS& act = BtActStatus;
    const int member = UserStatus->member;
    if (!Within(member, kMembers)) return;
    // Speed 60 brings back 1 per frame at breath 60, and about 3.5 at Tesk's 17.
    const float gain = static_cast<float>(NowWeaponHave.value[kSpeed]) / kHeroes[member].breath;
    act.attackGauge = std::min(act.attackGauge + gain, kFullGauge);
    if (act.attackCooldown > 0) act.attackCooldown--;
    Vector ahead;
    getCharacterVector(ahead, 0);
    act.facing = ahead;

    // A press shortly before the next blow can begin counts then.
    static constexpr int kPressLasts = 24;
    // A new press starts the count at 24 again; otherwise it runs down to 0. A press made during
    // the cooldown can thus still count.
    act.wantsBlow = GamePad.Down(Session.PadInput_OK) ? kPressLasts : std::max(act.wantsBlow - 1, 0);
    if (!mayAttack) act.wantsBlow = 0;
    if (act.wantsBlow && act.attackCooldown == 0 && (member != kTesk || CanTeskStrike())) {
        // The press is spent even if `on` refuses it, for instance because the gauge is too low.
        act.wantsBlow = 0;
        kHeroes[member].on();
    }
    // Not bound to mayAttack: a running attack goes on when new presses are refused. A blow
    // started above gets its first step in this same frame.
    if (act.attacking) kHeroes[member].play();
}
