// Morvik: three sweeps with both ends of the hook. Held, a wave every half second.

#include "battle/hero_attack.h"
#include "battle/hero_attack_local.h"
#include "battle/shot_effect.h"
#include "battle/throw_vectors.h"
#include "party/party_status.h"
#include "sound/effects.h"

namespace {

// The values are motion numbers as well. The sweeps must stay consecutive and above the shot
// states, as the code steps by state + 1 and tells the two kinds apart by kFirstSweep.
enum State { kPrepare = 13, kFire = 14, kStop = 15, kFirstSweep = 37, kSecondSweep = 38, kLastSweep = 39 };

// The windows are told apart by time alone, not by state; each is put at both ends of the weapon.
constexpr HitWindow kHits[] = {
    {674, 677, 1, 6, 0, 1.2f, 0.1f}, {686, 692, 1, 6, 0, 1.5f, 0.1f}, {700, 704, 1, 6, 0, 2, 0.1f}};
constexpr SoundWindow kSounds[] = {{675, 420}, {687, 421}, {700, 421}};
constexpr TrailWindow kTrails[] = {{674, 0.5f, 16, 16, 64}, {686, 0.5f, 16, 16, 64}, {699, 0.5f, 16, 16, 64}};
constexpr float kComboCost = 20;

void Shoot() {
    CFrame* hand = CharaMain.model ? CharaMain.model->SearchFrame("weapon") : nullptr;
    if (!hand) return;
    SndSeSeqPlayStop(402, 30, 1);
    Vector from, ahead;
    hand->GetWorldPosition(from, {0, 0, 0, 1});
    getCharacterVector(ahead, 0);
    // It must be able to hit all the way; whom it meets ends it.
    LaunchShot(from, {from.x + ahead.x, from.y + ahead.y, from.z + ahead.z, 1}, kMorvik, 2, 1.5f, 0);
    SwordDmgCheck1(0.8f, 0);
}

void StepSweeps(float time) {
    BT_ACT_STATUS& act = BtActStatus;
    const int state = act.attackState;
    WatchButton();
    act.motionRequest = state;
    // Presses count during the whole of a sweep, not just near its end.
    act.comboWindow = 1;
    // The drive begun here lasts into the last sweep, where the next line stops it.
    if (state == kSecondSweep && IsWithin(time, 679, 679.5f)) act.driveSpeed = 0.25f, act.driveChange = 0;
    if (state == kLastSweep && IsWithin(time, 699, 699.5f)) act.driveSpeed = act.driveChange = 0;
    if (!IsAtEnd(state, time, state == kSecondSweep ? 0.5f : 1)) return;
    // Holding the button through the first sweep leads to the shots, unless a second press has
    // already asked for the next sweep.
    if (state == kFirstSweep && !act.comboNext && !act.released) return EnterState(kPrepare);
    if (act.comboNext && state != kLastSweep) {
        // Just the second sweep can take a new direction; the third keeps the angle.
        NextAttack(state + 1, kComboCost, state == kFirstSweep);
    } else {
        EndAttack();
        // The pause follows a lone first sweep. After a longer combo he may start again at once.
        if (state == kFirstSweep) act.attackCooldown = 20;
    }
}

void StepShots(float time) {
    static constexpr int kPeriod = 30;
    BT_ACT_STATUS& act = BtActStatus;
    act.motionRequest = act.attackState;
    WatchButton();
    switch (act.attackState) {
        case kPrepare:
            // Letting go before the hook is ready ends the attack without a wave.
            if (act.released) return EndAttackShortly();
            if (!IsAtEnd(kPrepare, time, 2)) break;
            EnterState(kFire);
            SndSePlay(422, -1, 0);
            break;
        case kFire:
            // With the count at 0, the first wave leaves on the thirtieth step of firing, half a
            // second at 60 steps per second.
            if (++act.shotWait >= kPeriod) {
                Shoot();
                act.shotWait = 0;
            }
            // Looked at after the shot, so a wave due on this very step still leaves.
            if (act.released) EnterState(kStop);
            break;
        case kStop:
            if (!IsAtEnd(kStop, time, 2)) break;
            EndAttackShortly();
            // The waves still in the air end together with the attack.
            CharaMainEffect.EndEffect();
            break;
    }
}

}  // namespace

void MorvikKey_On() {
    static constexpr float kLeastGauge = 40;
    BT_ACT_STATUS& act = BtActStatus;
    if (act.attackCooldown > 0) return;
    UserStatus->specialSkill[kMorvik] = 1;
    if (!act.attacking) return StartAttack(kFirstSweep);
    const bool mayFollow = act.attackState == kFirstSweep || act.attackState == kSecondSweep;
    // Twice the cost of a sweep is asked for: from 40, at least 20 remains after NextAttack takes
    // its share.
    if (!mayFollow || !act.comboWindow || act.attackGauge < kLeastGauge) return;
    act.comboNext = 1;
}

void MorvikKey_Play() {
    const float time = CharaMain.GetNowTime();
    PutHits(kHits, time, "dcol0", kMorvik);
    PutHits(kHits, time, "dcol1", kMorvik);
    PlaySounds(kSounds, time);
    LeaveTrails(kTrails, time);
    // Relies on the sweeps having the highest state numbers.
    if (BtActStatus.attackState >= kFirstSweep) {
        StepSweeps(time);
    } else {
        StepShots(time);
    }
}
