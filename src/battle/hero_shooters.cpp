// Ruda, Osane and Varnholt, who fight from afar. A tap strikes once; held, the attack gathers strength.

#include <cmath>

#include "battle/bombs.h"
#include "battle/hero_attack.h"
#include "battle/hero_attack_local.h"
#include "battle/monster_record.h"
#include "battle/simple_shots.h"
#include "battle/throw_vectors.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/item_numbers.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/thing_rows.h"
#include "sound/effects.h"

namespace {

// The numbers serve as motions, too: StepStates copies attackState into motionRequest, and
// IsMoment compares kTap with motionNo. Changing one changes the clip that plays.
enum State { kPrepare = 13, kHold = 14, kRelease = 15, kTap = 36 };
// Of the member's voice pack: the weapon, and who holds it.
enum Sound { kWeapon = 400, kStrongWeapon = 401, kCall = 420, kStrongCall = 422 };

// The nearest thing that can be hit where the hero looks, however low it stands; null: there is none.
const Vector* FindMark(const Vector& from, const Vector& ahead) {
    // For directions of length 1, a product of 0.94 is an angle of about 20 degrees to either side
    // of where the hero looks.
    static constexpr float kRange = 160, kCone = 0.94f;
    const Vector* mark = nullptr;
    // Starting at the range lets one comparison below turn down both what is out of reach and what
    // is farther than the best so far.
    float nearest = kRange;
    for (int slot = 0; slot < kMonsters; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        if (monster.state != MONSTOR_STATUS::kAwake || !monster.IsThere() || monster.life <= 0) continue;
        const MONSTOR_BODY_COL& body = MainMonstorUnit.bodyCol[slot];
        for (int sphere = 0; sphere < MONSTOR_BODY_COL::kSpheres; sphere++) {
            const Vector& pos = body.pos[sphere];
            const Vector way = LevelDirection(from, pos);
            const float distance = DistVector(from, pos);
            if (!body.used[sphere] || distance >= nearest || sceVu0InnerProduct(way, ahead) < kCone) continue;
            // This points into the bodyCol table itself and is no copy, so the caller must use it
            // at once, before the monsters move.
            mark = &pos;
            nearest = distance;
        }
    }
    return mark;
}

// Where shots leave the weapon, and the way they go.
void HandAndAim(Vector& from, Vector& ahead) {
    static constexpr float kArm = 20;
    getCharacterVector(ahead, 0);
    Vector chest = CharaMain.GetPosition();
    // The search starts from half the member's height above the position, so the result does not
    // hang on how the motion swings the weapon.
    chest.y += MemberHeight(UserStatus->member) / 2;
    const Vector* mark = FindMark(chest, ahead);
    // Who stands too close is hit, too, not shot past.
    if ((mark && DistVector(chest, *mark) < kArm) || !WeaponPoint("dcol1", from)) from = chest;
    // The way is taken from where the shot starts, not from the chest, or a weapon held to one
    // side would shoot past the mark. It has a height as well, so shots rise or dip. Without a
    // mark, the way the hero looks stands.
    if (mark) sceVu0Normalize(ahead, {mark->x - from.x, mark->y - from.y, mark->z - from.z, 0});
}

// Once, when the tap's motion is half over.
bool IsMoment(float time) {
    const MOTION_INFO* clip = CharaMain.GetMotionInfo(kTap);
    if (!clip || BtActStatus.comboMark) return false;
    // While another motion still plays, its time says nothing about this clip. For a clip from 100
    // to 140, the moment comes at 120.
    if (CharaMain.motionNo != kTap || time < static_cast<float>(clip->first + clip->last) / 2) return false;
    // The time stays past the middle for many frames; this mark keeps the tap from striking in
    // each of them.
    BtActStatus.comboMark = 1;
    return true;
}

// The states that all three share: a tap, or what follows when the button stays down for `charge` seconds.
enum Moment {
    kNothing,
    kTapped,
    kHolds,     // each frame
    kReleased,  // after it was charged
};
// In seconds. No hold lasts that long, so chargeLevel is never raised here and ChargeSignal stays
// out.
constexpr float kNeverCharged = 1e9f;
// Moves the attack on by one frame and tells the caller what has just happened; the caller then
// makes the shots and sounds. Since it counts time in sixtieths of a second, it must run exactly
// once a frame.
Moment StepStates(float charge) {
    BT_ACT_STATUS& act = BtActStatus;
    const float time = CharaMain.GetNowTime();
    WatchButton();
    // This comes before the switch, so a state entered below is requested here with the next call.
    act.motionRequest = act.attackState;
    switch (act.attackState) {
        case kTap:
            // The strike is reported before the end is tested. Should both fall into one frame,
            // the blow still goes out and the ending waits for the next.
            if (IsMoment(time)) return kTapped;
            if (!IsAtEnd(kTap, time)) break;
            // The tap has struck by now. Whether the button is still down decides if this was all
            // or if the charge begins.
            if (act.released) {
                EndAttack();
            } else {
                EnterState(kPrepare);
            }
            break;
        case kPrepare:
            // Letting go during the preparation ends the attack without a shot, and nothing is
            // paid for it.
            if (act.released) {
                EndAttack();
            } else if (IsAtEnd(kPrepare, time)) {
                EnterState(kHold);
                act.chargeTime = 0;
            }
            break;
        case kHold:
            // A charge of 0.75 is full after about 45 frames, a charge of 1 after about 60.
            act.chargeTime += 1.0f / 60;
            // The test of chargeLevel lets the signal come once in a hold, though the time stays
            // above the limit.
            if (act.chargeTime >= charge && act.chargeLevel == 0) {
                act.chargeLevel = 1;
                ChargeSignal();
            }
            // In the frame of the release this is skipped, so whatever the caller feeds while
            // holding stops at once.
            if (!act.released) return kHolds;
            EnterState(kRelease);
            // The state has changed already, so a charged release is reported a single time. One
            // that came too early plays the same motion but reports nothing.
            if (act.chargeLevel) return kReleased;
            break;
        case kRelease:
            if (IsAtEnd(kRelease, time)) EndAttack();
            break;
        default: EndAttack(); break;
    }
    return kNothing;
}

// A price is paid in full or not at all: with 59 in the gauge, a price of 60 takes nothing and the
// caller must leave out the attack.
bool Pay(float gauge) {
    if (BtActStatus.attackGauge < gauge) return false;
    BtActStatus.attackGauge -= gauge;
    return true;
}

void Nail(const Vector& from, const Vector& ahead, float turn) {
    static constexpr float kSpeed = 4;
    static constexpr int kFrames = 40;
    const float heading = DirectionHeading(ahead, 0) + turn;
    // Splitting off the level part lets the turn go round the upright axis and keep the climb. For
    // a way of (0, 0.6, 0.8), the level speed is 3.2 and the rise 2.4, together 4.
    const float level = kSpeed * std::hypot(ahead.x, ahead.z);
    ShotData.Set(from, {level * std::sin(heading), kSpeed * ahead.y, level * std::cos(heading), 0}, WeaponPower(),
                 kFrames, 4);
}

}  // namespace

void RudaKey_On() {
    if (!BtActStatus.attacking) StartAttack(kTap);
}

void RudaKey_Play() {
    static constexpr float kFan = kPi * 24 / 180;
    static constexpr int kNailsInFan = 5;
    Vector from, ahead;
    // This happens in each frame, before StepStates, so that start and way are fresh whenever a
    // moment is reported.
    HandAndAim(from, ahead);
    switch (StepStates(0.75f)) {
        case kTapped:
            Nail(from, ahead, 0);
            SwordDmgCheck1(0.3f, 0);
            SndSePlay(kWeapon, -1, 0);
            SndSePlay(kCall, -1, 0);
            break;
        case kReleased:
            if (!Pay(60)) break;
            for (int i = 0; i < kNailsInFan; i++) {
                // From the first to the last nail, the turns are -12, -6, 0, 6 and 12 degrees.
                // Without the cast, the integer division would give 0 for the first four.
                Nail(from, ahead, kFan * (static_cast<float>(i) / (kNailsInFan - 1) - 0.5f));
            }
            SwordDmgCheck1(1, 0);
            SndSePlay(kStrongWeapon, -1, 0);
            SndSePlay(kStrongCall, -1, 0);
            break;
        default: break;
    }
}

void OsaneKey_On() {
    if (!BtActStatus.attacking) StartAttack(kTap);
}

// Her attacks are numbered by the bell's element.
void OsaneKey_Play() {
    Vector from, ahead;
    HandAndAim(from, ahead);
    const int element = NowWeaponHave.mainElement;
    switch (StepStates(1)) {
        case kTapped:
            // The second point is a target, not a direction: one step from the start along the
            // way, hence the 1 in the last lane.
            LaunchShot(from, {from.x + ahead.x, from.y + ahead.y, from.z + ahead.z, 1}, kOsane, element, 1, 0);
            SwordDmgCheck1(0.6f, 0);
            SndSePlay(kWeapon, -1, 0);
            SndSePlay(kCall, -1, 0);
            break;
        case kReleased: {
            if (!Pay(100)) break;
            const HitWindow ring[] = {{0, 1, 1.5f, 26, element, 2, 0.2f}};
            // A time of 0 stands in for the motion's, as the window starts at 0: the ring comes
            // with the release, wherever the clip is.
            PutHits(ring, 0, "dcol0", kOsane);
            const Vector& feet = CharaMain.GetPosition();
            ShockWave.Set({feet.x, feet.y + 1.5f, feet.z, 1}, 0.45f);  // above the floor's stones
            SwordDmgCheck1(1, 0);
            SndSePlay(kStrongWeapon, -1, 0);
            SndSePlay(kStrongCall, -1, 0);
            break;
        }
        default: break;
    }
}

void VarnholtKey_On() {
    if (!BtActStatus.attacking) StartAttack(kTap);
}

void VarnholtKey_Play() {
    static constexpr int kPeriod = 6, kUsualSpeed = 72;
    static constexpr float kFlight = 3;
    Vector from, ahead;
    HandAndAim(from, ahead);
    const int stove = NowWeaponHave.number;
    const bool burns = HasTrait(stove, WeaponTrait::burns);
    switch (StepStates(kNeverCharged)) {
        case kTapped: {
            static constexpr HitWindow kDoor[] = {{0, 1, 1, 8, 0, 1.5f, 0.2f}};
            PutHits(kDoor, 0, "dcol1", kVarnholt);
            SwordDmgCheck1(0.8f, 0);
            SndSePlay(kWeapon, -1, 0);
            SndSePlay(kCall, -1, 0);
            break;
        }
        case kHolds: {
            // The stove he has by default gives nothing when held; this leaves before the wait is
            // counted.
            if (stove == GetDefaultWeaponNo(kVarnholt)) break;  // cold
            BtActStatus.actionState = 10;
            if (burns) {
                // Four fifths in whole numbers, rounded down: a power of 33 gives 26.
                const int heat = WeaponPower() * 4 / 5;
                // Init lights the fire only if none burns; Set then follows in each held frame and
                // moves it along with hand and aim.
                if (!VarnholtFire.Burns()) VarnholtFire.Init(from, ahead, heat, NowWeaponHave.mainElement);
                VarnholtFire.Set(from, ahead, heat, NowWeaponHave.mainElement);
            }
            // Quick stoves spark sooner; a fire has its own pace.
            const int pace = burns ? kUsualSpeed : NowWeaponHave.value[kSpeed];
            // Frames times pace must reach 6 * 72 = 432. A pace of 72 needs 6 frames, 100 needs 5
            // and 36 needs 12. Multiplying avoids a division by a pace of 0, which simply never
            // gets there.
            if (++BtActStatus.shotWait * pace < kPeriod * kUsualSpeed) break;
            BtActStatus.shotWait = 0;
            // A burning stove sends no sparks, but it goes through the check and the sound below
            // at the same beat.
            if (!burns) {
                VarnholtShot.Set(from, {ahead.x * kFlight, ahead.y * kFlight, ahead.z * kFlight, 0},
                                 ToInt(0.35f * static_cast<float>(WeaponPower())), 0);
            }
            SwordDmgCheck1(0.1f, 0);
            SndSePlay(kStrongWeapon, -1, 0);
            break;
        }
        default: break;
    }
}
