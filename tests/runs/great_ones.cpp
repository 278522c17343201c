// What the great ones' signs mean to a player.
//
// Most of them can be hurt only at times and in one place, which is also where one looks who keeps them in view. So
// whoever knows nothing else waits at a distance until it opens, runs there, and strikes. A fight that wants more has
// tactics of its own: a row of kTactics below, whose function is called again and again until one of the two has
// fallen. It does one thing each time: a walk, a blow, a change of member.

#include <algorithm>
#include <cmath>

#include "battle/dungeon_services.h"
#include "battle/hit_volumes.h"
#include "battle/monster_record.h"
#include "game/mode_machine_local.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "party/item_tables.h"
#include "platform/clock.h"
#include "runs/dungeon_player.h"

namespace {

bool IsGoing(int slot) {
    constexpr int kGoes = 1;  // a motion of all monsters
    return MainMonstorUnit.slotModel[slot][0].motionNo == kGoes;
}

bool IsUp(const MONSTOR_STATUS& monster, int slot) {
    constexpr float kBelow = -200;  // where helpers wait
    return monster.IsThere() && monster.life > 0 && MainMonstorUnit.slotModel[slot][0].GetPosition().y > kBelow;
}

// Where the member in hand could hurt it now; null: nowhere.
const Vector* OpenPlace(int slot) {
    const MONSTOR_BODY_COL& body = MainMonstorUnit.bodyCol[slot];
    const float now = MainMonstorUnit.slotModel[slot][0].GetNowTime();
    for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
        const bool isThere = body.frameFrom[i] == 0 || (now > body.frameFrom[i] && now <= body.frameTo[i]);
        if (body.used[i] && isThere && body.charaRate[i][UserStatus->member] > 0) return &body.pos[i];
    }
    return nullptr;
}

// The one that matters: what can be hurt comes first, if he looks for it, then whoever stands in the lowest slot.
int Opponent(bool looks = true) {
    int first = -1;
    for (int slot = 0; slot < kMonsters; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        if (!IsUp(monster, slot) || !monster.lockonSw) continue;
        if (looks && OpenPlace(slot)) return slot;
        if (first < 0) first = slot;
    }
    return first;
}

// Round it, at a distance from which one sees what comes, and out of corners past it.
Play KeepOff(int slot, bool waits = false, float distanceKept = 95) {
    constexpr float kCornered = 2;
    const Vector& at = MainMonstorUnit.slotModel[slot][0].GetPosition();
    const Vector& hero = CharaMain.GetPosition();
    const Vector from = hero;
    for (int i = 0; i < 12 && WalksOnFloor() && (waits || !OpenPlace(slot)); i++) {
        const float dx = hero.x - at.x, dz = hero.z - at.z;
        const float distance = std::max(std::hypot(dx, dz), 1.0f);
        const float away = std::clamp((distanceKept - distance) / 20, -1.0f, 1.0f) / distance;
        const float round = 1 / distance;
        co_await NextFrame{
            Toward({hero.x + 50 * (dx * away - dz * round), 0, hero.z + 50 * (dz * away + dx * round), 1})};
    }
    if (waits && WalksOnFloor() && DistanceTo(from) < kCornered) co_await Hold(Toward(at), 40);
}

Play StrikeWhereItIsOpen(int slot) {
    for (int frame = 0; frame < 40 && WalksOnFloor(); frame++) {
        const Vector* place = OpenPlace(slot);
        if (!place || SeesBlow()) co_return;
        const MONSTOR_BODY_COL& body = MainMonstorUnit.bodyCol[slot];
        const bool isNear = DistanceTo(*place) <= ArmOfMember() + 0.8f * body.radius[place - body.pos] ||
                            MainMonstorUnit.slot[slot].viewDist <= ArmOfMember();
        co_await NextFrame{Toward(*place, isNear && frame % PlayerHabits.rhythm < 2 ? kPadCross : 0)};
    }
}

Play WaitAndStrike() {
    co_await Guard();
    const int slot = Opponent();
    constexpr float kAcrossTheHall = 220, kFromThere = 160;
    if (slot < 0) {
        co_await Wait(10);
    } else if (const Vector& at = MainMonstorUnit.slotModel[slot][0].GetPosition(); DistanceTo(at) > kAcrossTheHall) {
        co_await WalkOnFloor(at, kFromThere);
    } else if (OpenPlace(slot)) {
        co_await StrikeWhereItIsOpen(slot);
    } else {
        co_await KeepOff(slot);
    }
}

// Its sail hangs over one of its sides, and comes down there when it has run aground. Until then one keeps out of its
// way; without the sail it only drifts.
Play FightFerry() {
    constexpr int kFerry = 0, kSail = 1;
    constexpr float kLow = 14;  // a blow reaches as high
    const Vector& ferry = MainMonstorUnit.slotModel[kFerry][0].GetPosition();
    if (!IsUp(MainMonstorUnit.slot[kSail], kSail)) {
        co_await WaitAndStrike();
        co_return;
    }
    const auto isWithinReach = [&](const Vector& place) {
        return place.y < kLow && DistanceTo(place) < DistanceTo(ferry) && !IsGoing(kFerry);
    };
    const MONSTOR_BODY_COL& moths = MainMonstorUnit.bodyCol[kSail];
    const Vector* const lowest = std::ranges::min_element(
        std::begin(moths.pos), std::begin(moths.pos) + std::ranges::count(moths.used, 1), {}, &Vector::y);
    if (!isWithinReach(*lowest)) {
        constexpr float kFar = 170;
        if (DistanceTo(ferry) > kFar) {
            co_await Hold(Toward(ferry), 10);
        } else {
            co_await KeepOff(kFerry);
        }
        co_return;
    }
    for (int frame = 0; frame < 40 && WalksOnFloor() && isWithinReach(*lowest); frame++) {
        const bool isNear = DistanceTo(*lowest) <= ArmOfMember() + 4;
        co_await NextFrame{Toward(*lowest, isNear && frame % PlayerHabits.rhythm < 2 ? kPadCross : 0)};
    }
}

// At the end of the road most blows come from helpers: who stands on a mark leaves it, and against what flies or goes
// out from the great one a guard helps. In between one stays near, since it opens only for a while.
constexpr int kStrike = 3;  // a clip of all monsters

const Vector* MarkUnderHim(const Vector& great) {
    constexpr float kTooNear = 24;
    for (int slot = 1; slot < kMonsters; slot++) {
        const Vector& at = MainMonstorUnit.slotModel[slot][0].GetPosition();
        const MONSTOR_STATUS& helper = MainMonstorUnit.slot[slot];
        const bool falls = IsUp(helper, slot) && !helper.lockonSw && helper.motionNo == kStrike;
        if (falls && DistanceTo(at) < kTooNear && DistVector(at, great) > kTooNear) return &at;
    }
    return nullptr;
}

bool SeesShot() {
    constexpr float kSoon = 60;
    for (int i = 0; i < CCollisionData::kVolumes; i++) {
        const HIT_VOLUME& hit = CColData.volume[i];
        if (CColData.active[i] && (hit.mask & kHitsHero) && hit.user < 0 && DistanceTo(hit.pos) < kSoon) return true;
    }
    return false;
}

Play FightAtTheRoadsEnd() {
    constexpr float kNear = 34;
    const int slot = Opponent();
    if (slot < 0) {
        co_await Wait(10);
        co_return;
    }
    const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    const Vector& at = MainMonstorUnit.slotModel[slot][0].GetPosition();
    if (BtActStatus.lockTarget != slot) co_await Press(kPadCircle);
    for (int frame = 0; frame < 40 && WalksOnFloor(); frame++) {
        const Vector* const open = OpenPlace(slot);
        if (const Vector* mark = MarkUnderHim(at)) {
            const Vector& hero = CharaMain.GetPosition();
            const Vector away = {2 * hero.x - mark->x + 1, 0, 2 * hero.z - mark->z, 1};
            co_await NextFrame{Toward(away)};
        } else if (SeesShot() || (monster.motionNo == kStrike && monster.viewDist < 2 * kNear)) {
            co_await NextFrame{{.buttons = kPadR1}};
        } else if (open && monster.viewDist <= kNear) {
            co_await NextFrame{Toward(*open, frame % PlayerHabits.rhythm < 2 ? kPadCross : 0)};
        } else {
            co_await NextFrame{monster.viewDist > kNear ? Toward(at) : PadInput{}};
        }
    }
}

// Its mouth is open while it breathes, too, but only a fool stands there before it is out of breath.
Play WaitForItsBreath() {
    constexpr float kBreathesIn = 220, kOutOfBreath = 276;
    const float now = MainMonstorUnit.slotModel[0][0].GetNowTime();
    if (now > kBreathesIn && now < kOutOfBreath) {
        co_await KeepOff(0, true);
    } else {
        co_await WaitAndStrike();
    }
}

// The Winter Clock sends cracks, marks, a whirl and its breath to wherever one stands: who sees them goes, and against
// snow he guards. While ice stands round it, its hands fly, which only bells break; then anybody can strike it, but not
// while it lets its weights drop.
class ClockFight {
public:
    Play Go() const {
        const bool ice = IsThere(kIce);
        const int wanted = ice ? int{kOsane} : UserStatus->member == kOsane ? int{kPell} : int{UserStatus->member};
        if (wanted != UserStatus->member && !IsInDanger()) co_await ChangeMember(wanted);
        for (int i = 0; i < 4 && WalksOnFloor(); i++) {
            co_await NextFrame{SeesShot() ? PadInput{.buttons = kPadR1} : ice ? BreakHands() : StrikeClock()};
        }
    }

private:
    enum Slot { kClock, kIce, kFirstHand, kFirstSpell = 5, kWhirl = 8, kLastSpell };
    enum Motion { kDives = 1, kStrikes = 3 };

    static const Vector& Place(int slot) { return MainMonstorUnit.slotModel[slot][0].GetPosition(); }
    static int MotionOf(int slot) { return MainMonstorUnit.slotModel[slot][0].motionNo; }
    static bool IsThere(int slot) { return IsUp(MainMonstorUnit.slot[slot], slot); }

    // Away from a place, turned to the side by so much.
    static PadInput Leave(const Vector& at, float aside = 0) {
        const Vector& hero = CharaMain.GetPosition();
        const float x = hero.x - at.x + 0.1f, z = hero.z - at.z;
        const float s = std::sin(aside), c = std::cos(aside);
        return Toward({hero.x + 50 * (x * c + z * s), 0, hero.z + 50 * (z * c - x * s), 1});
    }
    static bool IsInDanger() {
        PadInput way;
        return SeesDanger(way);
    }
    static bool SeesDanger(PadInput& way) {
        constexpr float kNear = 26, kNearWhirl = 45, kNearHand = 50, kAcross = 1.5f;
        for (int slot = kFirstHand; slot <= kLastSpell; slot++) {
            const bool isHand = slot < kFirstSpell;
            if (!IsThere(slot) || (isHand && MotionOf(slot) != kDives)) continue;
            const bool comes = isHand || slot == kWhirl;
            if (DistanceTo(Place(slot)) > (isHand ? kNearHand : comes ? kNearWhirl : kNear)) continue;
            way = Leave(Place(slot), comes ? kAcross : 0.4f);
            return true;
        }
        return false;
    }
    static PadInput BreakHands() {
        constexpr float kRing = 75, kTooNear = 20;
        PadInput way;
        if (SeesDanger(way)) return way;
        int hand = -1;
        for (int slot = kFirstHand; slot < kFirstSpell; slot++) {
            if (IsThere(slot) && (hand < 0 || DistanceTo(Place(slot)) < DistanceTo(Place(hand)))) hand = slot;
        }
        if (hand < 0) return DistanceTo(Place(kClock)) < 90 ? Leave(Place(kClock)) : PadInput{};
        const int64_t beat = VBlankCount() % 24;
        if (DistanceTo(Place(hand)) > kRing) return Toward(Place(hand));
        if (DistanceTo(Place(hand)) < kTooNear && beat > 12) return Leave(Place(hand));
        return Toward(Place(hand), beat < 3 ? kPadCross : 0);
    }
    static PadInput StrikeClock() {
        constexpr float kWeights = 75, kArm = 36;
        PadInput way;
        if (SeesDanger(way)) return way;
        const float distance = DistanceTo(Place(kClock));
        if (MotionOf(kClock) == kStrikes && distance < kWeights) return Leave(Place(kClock));
        if (distance > kArm) return Toward(Place(kClock));
        return Toward(Place(kClock), VBlankCount() % PlayerHabits.rhythm < 2 ? kPadCross : 0);
    }
};
Play FightClock() { co_await ClockFight().Go(); }

// The Coach drives over whoever stands before it, and holds its right door open where it stops: one has to be on that
// side.
Play FightCoach() {
    constexpr int kCoach = 0;
    constexpr float kHalfWidth = 20, kHalfLength = 75, kTrack = 55, kSteps = 50, kAcrossTheHall = 220;
    const CCharacter& coach = MainMonstorUnit.slotModel[kCoach][0];
    const float heading = coach.GetRotation().y;
    const Vector at = coach.GetPosition(), hero = CharaMain.GetPosition();
    const float sine = std::sin(heading), cosine = std::cos(heading);
    const float ahead = (hero.x - at.x) * sine + (hero.z - at.z) * cosine;
    const float right = (hero.x - at.x) * cosine - (hero.z - at.z) * sine;
    const auto go = [&](float forward, float aside) {
        return Toward({hero.x + forward * sine + aside * cosine, 0, hero.z + forward * cosine - aside * sine, 1});
    };
    if (DistanceTo(at) > kAcrossTheHall) {
        co_await WaitAndStrike();
    } else if (OpenPlace(kCoach)) {
        if (right > kHalfWidth) {
            co_await StrikeWhereItIsOpen(kCoach);
        } else {  // round it, by the nearer end
            co_await Hold(std::abs(ahead) < kHalfLength ? go(ahead < 0 ? -kSteps : kSteps, 0) : go(0, kSteps), 4);
        }
    } else if (ahead > 0 && std::abs(right) < kTrack && !OpenPlace(kCoach) && coach.motionNo != 0) {
        co_await Hold(go(0, right < 0 ? -kSteps : kSteps), 4);
    } else {
        co_await KeepOff(kCoach);
    }
}

// With life, and with a tool that can take some more blows.
bool IsArmed(int who) {
    constexpr float kWorn = 0.3f;
    const WEAPON_HAVE* const tool = UserStatus->EquippedWeapon(who);
    return 4 * UserStatus->life[who] > UserStatus->maxLife[who] && tool && tool->number != GetDefaultWeaponNo(who) &&
           tool->durability > kWorn * static_cast<float>(tool->maxDurability);
}

// The Drowned Bell hears nothing from behind, where its crack is: one runs round it until it looks elsewhere, and
// strikes there, from outside its wall of sound. Its bronze wears out a blade in a few blows; then others go on.
Play FightBell() {
    constexpr int kBell = 0, kRings = 6, kThrow = 30;
    constexpr float kFar = 170, kWall = 42, kBehind = 10, kCrack = 8;
    co_await Guard();
    if (!IsArmed(UserStatus->member)) {
        for (const int who : {kOsane, kRuda, kVarnholt, kPell, kTesk, kMorvik}) {  // who throws or rings comes first
            if (!IsArmed(who)) continue;
            co_await ChangeMember(who);
            break;
        }
    }
    if (BtActStatus.lockTarget != kBell) co_await Press(kPadCircle);

    CCharacter& bell = MainMonstorUnit.slotModel[kBell][0];
    const Vector& at = bell.GetPosition();
    const Vector* const crack = OpenPlace(kBell);
    if (!crack || DistanceTo(at) > kFar) {
        co_await Hold(Toward(at), 10);
    } else if (DistanceTo(*crack) + kBehind > DistanceTo(at) || (bell.motionNo == kRings && DistanceTo(at) < kWall)) {
        co_await KeepOff(kBell, true);
    } else if (DistanceTo(*crack) > ArmOfMember() + kCrack) {
        co_await Hold(Toward(*crack), 2);
    } else {
        co_await Hold(Toward(*crack, kPadCross), 2);
        co_await Wait(UserStatus->member % 2 ? kThrow : PlayerHabits.rhythm - 2);
    }
}

// Below half its life the Winch lets go only of those whom it hasn't wound in: they run when it throws its stones.
Play FightWinch() {
    constexpr int kWinch = 0;
    constexpr float kOutOfReach = 190;
    const MONSTOR_STATUS& winch = MainMonstorUnit.slot[kWinch];
    if (2 * winch.life > winch.maxLife || OpenPlace(kWinch)) {
        co_await WaitAndStrike();
    } else {
        co_await KeepOff(kWinch, true, kOutOfReach);
    }
}

Play FightInTheWell() { return ThisDungeon().IsLast(UserStatus->floor) ? FightBell() : FightWinch(); }

using Tactics = Play (*)();
constexpr Tactics kTactics[kDungeons] = {
    WaitForItsBreath, FightCoach, FightClock, FightFerry, WaitAndStrike, FightAtTheRoadsEnd, FightInTheWell,
};

}  // namespace

// It, or one of its helpers.
static bool GreatOneLives() {
    return std::ranges::any_of(MainMonstorUnit.slot, [](const MONSTOR_STATUS& monster) {
        return monster.state != MONSTOR_STATUS::kFree && monster.type == MONSTOR_DATA::kBoss && monster.life > 0 &&
               monster.lockonSw;
    });
}

Play FightGreatOne() {
    constexpr int kLongest = 10 * 3600;
    constexpr int kMoment = 90;
    const int floor = UserStatus->floor;
    int quiet = 0;
    for (int64_t end = VBlankCount() + kLongest; mode == kModeDungeon && UserStatus->floor == floor;) {
        // Some have another form, which comes a moment later.
        if (AsksWhoFollows()) co_await SeeItThrough();
        quiet = GreatOneLives() ? 0 : quiet + 1;
        if (quiet > kMoment || (quiet > 0 && !WalksOnFloor())) co_return;
        if (quiet > 0) {
            co_await NextFrame();
            continue;
        }
        if (!WalksOnFloor()) {
            co_await SeeItThrough();
            continue;
        }
        if (VBlankCount() > end) co_return co_await FollowThreadHome();  // who could have hurt it has fallen
        co_await Refresh();
        co_await Relieve();
        if (PlayerHabits.guards) {
            co_await kTactics[Session.selectMapNo]();
        } else if (const int slot = Opponent(false); slot >= 0) {
            co_await FightOne(slot);
        } else {
            co_await Wait(10);
        }
    }
}
