// Tesk: one blow, for which he needs all his strength. Held, it shakes the ground.

#include "battle/hero_attack.h"
#include "battle/hero_attack_local.h"
#include "battle/hit_volumes.h"
#include "sound/effects.h"

namespace {

// These are motion numbers as well: the steps below hand them to motionRequest.
enum State { kCharge = 13, kHeavyBlow = 14, kBlow = 36 };

// One table serves both blows, because their motions lie apart in time: the plain one strikes
// around 100, the heavy one from 462.
constexpr HitWindow kHits[] = {{99, 102, 1, 5, 0, 2.5f, 0.1f}, {462, 482, 1.5f, 5, 1, 0, 0}};
constexpr SoundWindow kSounds[] = {{98, 420}};
constexpr SoundWindow kHeavySounds[] = {{471, 421}, {471, 402}, {478, 402}, {481, 403}};
constexpr float kHeavySoundWidth = 0.4f;
constexpr TrailWindow kTrails[] = {{96, 0.5f, 10, 32, 32}, {460, 0.5f, 24, 16, 32}};

void Shake(float level, float factor, int frames) {
    BtActStatus.impactLevel = level;
    BtActStatus.impactFactor = factor;
    BtActStatus.impactLength = frames;
}

// The mallet meets the ground.
void Strike(float time) {
    static constexpr float kWidth = 0.4f;
    // The time moves in steps that may miss 103 itself, so a narrow span is tested instead.
    if (time >= 103 && time < 103 + kWidth) Shake(2, 0.01f, 20);
    Vector point;
    if (time < 482 || time >= 482 + kWidth || !WeaponPoint("dcol0", point)) return;
    LaunchShot(point, {0.001f, 1, 0.001f, 1}, kTesk, -1, 1.2f, 45);
    // SetKickBack changes the volume that was set last, so nothing that sets another may come
    // between. The push goes away from the hero, not from the mallet.
    CColData.SetKickBack(CharaMain.GetPosition(), 2.5f, 0.1f);
    Shake(8, 0.1f, 30);
}

void StepBlow(float time) {
    BT_ACT_STATUS& act = BtActStatus;
    act.motionRequest = kBlow;
    act.comboWindow = 1;
    WatchButton();
    if (IsWithin(time, 94.5f, 95)) act.driveSpeed = 0.25f, act.driveChange = 0.01f;
    // At 95 the blow is decided: with the button still down it turns into the charge, otherwise it
    // runs on to its hit at 99.
    if (IsWithin(time, 95, 95.5f) && !act.released) {
        EnterState(kCharge);
        // From here on, released counts the frames of the charge; StepCharge does not call
        // WatchButton, which works with the same field.
        act.released = 0;
        act.driveSpeed = act.driveChange = 0;
    } else if (IsAtEnd(kBlow, time)) {
        EndAttack();
        act.comboWindow = act.comboNext = 0;
    }
}

void StepCharge() {
    static constexpr int kCharged = 45;
    static constexpr float kCost = 15;
    BT_ACT_STATUS& act = BtActStatus;
    act.motionRequest = kCharge;
    // Equality, so that the signal comes once, in the 45th frame.
    if (++act.released == kCharged) ChargeSignal();
    if (!IsButtonUp()) return;
    // Let go too early, the plain blow starts over, and with the button up it passes 95 and
    // strikes.
    if (act.released < kCharged) {
        act.attackGauge -= kCost;
        StartAttack(kBlow);
        return;
    }
    EnterState(kHeavyBlow);
    act.attackGauge = 0;
    act.specialMove = 1;
    SwordDmgCheck1(2, 0);
    SndSePlay(264, -1, 0);
}

}  // namespace

bool CanTeskStrike() { return !BtActStatus.attacking && BtActStatus.attackGauge >= kFullGauge; }

void TeskKey_On() {
    if (!CanTeskStrike()) return;
    StartAttack(kBlow);
    BtActStatus.attackGauge = 0;
}

void TeskKey_Play() {
    // Read once, ahead of the state's step, so hits, sounds and trails all go by the same time
    // even if the state changes below.
    const float time = CharaMain.GetNowTime();
    PutHits(kHits, time, "dcol0", kTesk);
    PlaySounds(kSounds, time);
    PlaySounds(kHeavySounds, time, kHeavySoundWidth);
    LeaveTrails(kTrails, time);
    Strike(time);
    switch (BtActStatus.attackState) {
        case kBlow: return StepBlow(time);
        case kCharge: return StepCharge();
        case kHeavyBlow:
            BtActStatus.motionRequest = kHeavyBlow;
            if (IsAtEnd(kHeavyBlow, time)) EndChargedAttack();
            break;
    }
}
