// Pell: up to five cuts, one after another. Held, the first becomes a leap, and once it is learnt a whirl.

#include <algorithm>

#include "battle/hero_attack.h"
#include "battle/hero_attack_local.h"
#include "battle/throw_vectors.h"
#include "battle/weapon_trail.h"
#include "party/party_status.h"
#include "sound/effects.h"

namespace {

// The cuts must stay consecutive, as the next one is state + 1, and above the other states, as
// PellKey_Play sends everything from kFirstCut on to StepCuts.
enum State {
    kFallingBlow = 3,
    kCharge = 14,
    kLeap = 15,
    kRise = 16,
    kLand = 17,
    kWhirl = 24,
    kFall = 25,
    kFirstCut = 36,
    kLastCut = 40,
};
enum Attack { kPlain = 0, kLeapAttack = 2, kWhirlAttack = 3 };

// The first five windows belong to the cuts, the sixth to the leap and the seventh to the whirl.
// Time alone selects them, so they must not overlap.
constexpr HitWindow kHits[] = {
    {825, 828, 1, 2.8f, kPlain, 1.2f, 0.2f},     {833, 835, 1, 5.3f, kPlain, 1.2f, 0.2f},
    {842, 844, 1, 6.2f, kPlain, 1.5f, 0.3f},     {851, 854, 1, 6.2f, kPlain, 2, 0.4f},
    {862, 866, 1.8f, 6.2f, kPlain, 3, 0.3f},     {193, 196, 1.5f, 6, kLeapAttack, 3, 0.3f},
    {720, 722, 1.5f, 12, kWhirlAttack, 3, 0.3f},
};
// Entries with the same time sound together, such as 400 and 420 at 825.
constexpr SoundWindow kSounds[] = {{825, 400}, {833, 401}, {842, 400}, {852, 400}, {864, 401}, {193, 401},
                                   {717, 401}, {825, 420}, {833, 421}, {842, 421}, {852, 420}, {864, 422}};
constexpr TrailWindow kTrails[] = {{824, 1, 8, 32, 64},     {832, 1, 10, 32, 32},    {841, 0.5f, 8, 32, 64},
                                   {849, 0.5f, 10, 32, 32}, {861, 0.5f, 14, 24, 32}, {720, 0.5f, 30, 28, 16}};

constexpr float kComboCost = 25;
// In seconds, but counted from the 1 that StartAttack sets: the leap is ready after about 0.5 s of
// charging, the whirl after 1.5 s.
constexpr float kLeapCharge = 1.5f, kWhirlCharge = 2.5f, kMostCharge = 3;

// While this is set, HeroDamageStep passes over hits; EndChargedAttack clears it.
void BeginSpecial() { BtActStatus.specialMove = 1; }

void StepCuts(float time) {
    BT_ACT_STATUS& act = BtActStatus;
    const int state = act.attackState;
    act.motionRequest = state;
    act.comboWindow = state < kLastCut;
    if (state == kFirstCut) {
        WatchButton();
        // He moves forward from here through the later cuts, until the last one stops him at 867.5
        // or the attack ends.
        if (IsWithin(time, 820, 820.5f)) act.driveSpeed = 0.17f, act.driveChange = 0;
    } else if (state < kLastCut) {
        // From the second cut to the fourth he can be turned; the last keeps its heading.
        TurnInCombo();
    }
    if (state == kLastCut && IsWithin(time, 867.5f, 868)) act.driveSpeed = act.driveChange = 0;
    if (!IsAtEnd(state, time)) return;

    // A button held since the press turns the first cut into a charge, even if the gauge was full;
    // the gauge is emptied for it.
    if (state == kFirstCut && !act.released) {
        // This motion is blended in: his arm has a long way from the end of the cut.
        act.attackState = act.motionRequest = kCharge;
        act.attackGauge = act.driveSpeed = 0;
    } else if (act.comboNext && state < kLastCut) {
        // Returns early to leave the combo window open; the other two ways close it below. The
        // angle is taken anew up to the fourth cut: 38 + 1 is below 40, 39 + 1 is not.
        return NextAttack(state + 1, kComboCost, state + 1 < kLastCut);
    } else {
        EndAttack();
        if (state == kFirstCut) act.attackCooldown = 15;
    }
    act.comboWindow = act.comboNext = 0;
}

void Release() {
    BT_ACT_STATUS& act = BtActStatus;
    // Let go too early, the charge comes to nothing, without a blow or a cooldown.
    if (act.chargeTime < kLeapCharge) return EndAttackShortly();
    // Decided before the time is capped at 3, which lies above both thresholds and so changes
    // neither choice.
    const bool whirls = UserStatus->specialSkill[kPell] && act.chargeTime >= kWhirlCharge;
    act.chargeTime = std::min(act.chargeTime, kMostCharge);
    if (whirls) {
        // The result is not needed: the whirl is performed even if no shot could be launched.
        LaunchShot(CharaMain.GetPosition(), {0.0001f, 0.9998f, 0.0001f, 1}, kPell, -1, 1.5f, 45);
        SwordDmgCheck1(3, 0);
        EnterState(kWhirl);
        SndSePlay(423, -1, 0);
    } else {
        EnterState(kLeap);
        SwordDmgCheck1(2, 0);
    }
}

void StepCharge() {
    BT_ACT_STATUS& act = BtActStatus;
    WatchButton();
    act.motionRequest = kCharge;
    act.chargeTime += 1.0f / 60;
    // The level makes the signal come once per threshold instead of on each step beyond it.
    if (act.chargeTime >= kLeapCharge && act.chargeLevel == 0) {
        act.chargeLevel = 1;
        ChargeSignal();
    }
    // Needs level 1 first, so the two signals keep their order.
    if (UserStatus->specialSkill[kPell] && act.chargeTime >= kWhirlCharge && act.chargeLevel == 1) {
        act.chargeLevel = 2;
        ChargeSignal();
    }
    if (act.released) Release();
}

// Straight up.
void TakeOff() {
    static constexpr float kGravity = 0.1f;
    static constexpr float kFrames = 40;
    const Vector& hero = CharaMain.GetPosition();
    BtActStatus.leaping = 1;
    // Start and goal are the same point, so the arc brings him back to the height he left after 40
    // frames.
    ParabolicInitialVector(BtActStatus.leapVelocity, hero, hero, kGravity, kFrames);
}

void StepLeap(float time) {
    static constexpr float kFallsFrom = -0.4f;
    static constexpr float kNearGround = 2;
    BT_ACT_STATUS& act = BtActStatus;
    switch (act.attackState) {
        case kLeap:
            BeginSpecial();
            // The window can span several steps; without the test of `leaping` each of them would
            // launch him anew.
            if (!act.leaping && IsWithin(time, 187, 188)) TakeOff();
            if (IsAtEnd(kLeap, time)) EnterState(kRise);
            break;
        case kRise:
            // The blow waits until he is past the top and falling faster than 0.4 per step.
            if (act.leapVelocity.y > kFallsFrom) break;
            EnterState(kFallingBlow);
            CWeaponFx.Set(20, 16, 64);
            SndSePlay(422, -1, 0);
            break;
        case kFallingBlow:
            if (IsAtEnd(kFallingBlow, time)) EnterState(kFall);
            break;
        case kFall:
            // The landing motion begins a little above the floor, and clearing `leaping` ends the
            // flight.
            if (act.heightAboveFloor >= kNearGround) break;
            EnterState(kLand);
            act.leaping = 0;
            break;
        case kLand:
            if (IsAtEnd(kLand, time)) EndChargedAttack();
            break;
        case kWhirl:
            BeginSpecial();
            if (IsAtEnd(kWhirl, time)) EndChargedAttack();
            break;
    }
}

}  // namespace

void PellKey_On() {
    static constexpr float kLeastGauge = 20;
    BT_ACT_STATUS& act = BtActStatus;
    if (act.attackCooldown > 0) return;
    if (!act.attacking) return StartAttack(kFirstCut);
    // The last cut is left out, as there is none to follow it.
    const bool isCut = act.attackState >= kFirstCut && act.attackState < kLastCut;
    // Less is asked for than a cut costs, so with 20 to 25 in the gauge one more cut is possible
    // and empties it.
    if (!isCut || !act.comboWindow || act.attackGauge < kLeastGauge) return;
    act.comboNext = 1;
}

void PellKey_Play() {
    BT_ACT_STATUS& act = BtActStatus;
    const float time = CharaMain.GetNowTime();
    PutHits(kHits, time, "dcol1", kPell);
    PlaySounds(kSounds, time);
    LeaveTrails(kTrails, time);
    // Tested first, since kCharge lies below kFirstCut and would otherwise reach StepLeap, which
    // has no case for it.
    if (act.attackState == kCharge) return StepCharge();
    if (act.attackState >= kFirstCut) return StepCuts(time);
    StepLeap(time);
}
