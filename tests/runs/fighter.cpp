/*
 * Plays the fights on a floor frame by frame, reading the monsters' state and answering with the
 * pad. Fight goes in rounds: loot, guard, relieve, choose the nearest foe through Menace, walk up,
 * strike, and note whether it lost life. Two pieces of state outlive a call: outOfReach, which
 * Fight sets and Menace obeys, and the blow that NoticedBlow watches for whoever asks. Since
 * waiting hands frames back to the game, the floor may be gone after any of them, and so
 * WalksOnFloor is asked again and again.
 */
#include "runs/fighter.h"

#include <algorithm>
#include <cmath>

#include "actors/poly_query.h"
#include "battle/battle_frame.h"
#include "battle/monster_record.h"
#include "game/mode_machine_local.h"
#include "monster/monster_frame.h"
#include "party/dungeon_rows.h"
#include "platform/clock.h"
#include "runs/dungeon_player.h"
#include "support/dungeon_run.h"

static constexpr float kMenacing = 130;  // whoever is awake and as near is fought
static constexpr float kTooNear = 13;    // blows go past whoever is nearer
static constexpr float kClose = 22;      // nothing comes between him and whoever is as near

Habits PlayerHabits;
std::function<void()> LookAfterThings;

namespace {

// How the six are played.
struct Manner {
    float arm;        // what they hit from there
    int hold, pause;  // frames: the button, and until the next time
};
// By member number. The second presses for 2 frames and lets go for 26, so a blow takes 28. The
// first one's pause of 8 gives way to PlayerHabits.rhythm in StrikeAt.
constexpr Manner kManners[kMembers] = {{22, 2, 8}, {60, 2, 26}, {22, 2, 40}, {50, 2, 28}, {26, 2, 12}, {50, 50, 10}};

const Manner& MannerOfMember() { return kManners[std::clamp<int>(UserStatus->member, 0, kMembers - 1)]; }
bool StrikesFromNear() { return UserStatus->member % 2 == 0; }

// Who can't be reached is left alone for a while.
struct {
    int monster = -1;
    int64_t until = 0;  // a vertical blank
} outOfReach;

// Over boxes, not through walls: whoever ran at those behind one would never get round it.
bool IsInSight(const Vector& at) {
    constexpr float kEyes = 14;
    static CCPoly polys[2000];
    if (NowDngMap->randomFloor != 1) return true;
    const Vector& hero = CharaMain.GetPosition();
    const Vector eyes = {hero.x, hero.y + kEyes, hero.z, 1}, there = {at.x, eyes.y, at.z, 1};
    const Vector middle = {(eyes.x + there.x) / 2, eyes.y, (eyes.z + there.z) / 2, 1};
    // Walls are gathered around the middle of the line, half of kMenacing to either side. That is
    // enough because Menace asks only about monsters nearer than kMenacing; for a longer line the
    // walls at its ends could be missed.
    const int count = NowFloor->setCollisionData(polys, middle, kMenacing / 2, 1);
    Vector hit;
    return CheckHit(hit, std::span(polys).first(static_cast<size_t>(count)), eyes, there, 0, 0) < 0;
}

const Vector& PlaceOf(int slot) { return MainMonstorUnit.slotModel[slot][0].GetPosition(); }

// --- blows that are announced

// It glows, or has begun a blow that would hit him here.
bool IsAboutToStrike(int slot) {
    constexpr float kHero = 5, kGlowIsNear = 45;
    const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    if (monster.state != MONSTOR_STATUS::kAwake || !monster.IsThere() || monster.life <= 0) return false;
    const float distance = DistanceTo(PlaceOf(slot));
    const bool glows = monster.flashCount > 0 && monster.flashColor.y > 100 && monster.flashColor.z < 100;
    if (glows && distance < kGlowIsNear) return true;

    CCharacter& model = MainMonstorUnit.slotModel[slot][0];
    const MOTION_INFO* clip = model.GetMotionInfo(model.motionNo);
    if (!clip) return false;
    const float now = model.GetNowTime();
    const MONSTOR_DMG_COL& blows = MainMonstorUnit.dmgCol[slot];
    for (int i = 0; i < MONSTOR_DMG_COL::kSpheres; i++) {
        // The blow must belong to the clip that is playing and not be over yet, so the swing
        // before it counts as a warning, too. A sphere of 8 on a body of 5 threatens him within 8
        // + 5 + 10 = 23.
        const bool isOfClip = blows.frameFrom[i] >= static_cast<float>(clip->first) &&
                              blows.frameFrom[i] < static_cast<float>(clip->last) && now < blows.frameTo[i];
        if (blows.used[i] && isOfClip && distance < blows.radius[i] + monster.bodyRadius + 2 * kHero) return true;
    }
    return false;
}

// Whose blow he sees coming, a moment after it was announced; -1: nobody's.
int NoticedBlow() {
    constexpr int64_t kReaction = 12;
    constexpr int kMissesOneOf = 3;
    static struct {
        int slot = -1;
        int64_t since = 0;
        int count = 0;
    } watched;
    int striker = -1;
    for (int slot = 0; slot < kMonsters && striker < 0; slot++) {
        if (IsAboutToStrike(slot)) striker = slot;
    }
    // A change of striker starts the clock and counts a new blow; the third, sixth and so on go
    // unnoticed. Time is taken from the vertical blanks, so several questions in one frame don't
    // shorten his reaction. While one monster is about to strike, those in higher slots aren't
    // looked at.
    if (striker != watched.slot) watched = {striker, VBlankCount(), watched.count + (striker >= 0)};
    const bool isSeen = PlayerHabits.guards && watched.count % kMissesOneOf != 0;
    return isSeen && VBlankCount() - watched.since >= kReaction ? striker : -1;
}

// With his face to it.
Play GuardAgainst(int slot) {
    constexpr int kLongest = 90;
    // The stick turns him first, because the frames with the guard button leave it alone.
    for (int i = 0; i < 2; i++) co_await NextFrame{Toward(PlaceOf(slot))};
    for (int i = 0; i < kLongest && WalksOnFloor() && IsAboutToStrike(slot); i++) {
        co_await NextFrame{{.buttons = kPadR1}};
    }
}

Play StepBack(const Vector& from, int frames) {
    const Vector& hero = CharaMain.GetPosition();
    // The foe's place mirrored at the hero: he at 10 and it at 4 make 16. It is taken once, so he
    // keeps to one direction.
    const Vector back = {2 * hero.x - from.x, 0, 2 * hero.z - from.z, 1};
    for (int i = 0; i < frames && WalksOnFloor(); i++) co_await NextFrame{Toward(back)};
}

// One blow after the other, until he has to look after himself.
Play StrikeAt(const Vector& at, float reach) {
    constexpr int kBlows = 5;
    const Manner& manner = MannerOfMember();
    const int pause = UserStatus->member == 0 ? PlayerHabits.rhythm - manner.hold : manner.pause;
    for (int i = 0; i < kBlows && WalksOnFloor() && DistanceTo(at) <= reach; i++) {
        for (int k = 0; k < manner.hold + pause; k++) {
            // Breaks off even between two blows, so that Fight can guard in its next round.
            if (NoticedBlow() >= 0) co_return;
            co_await NextFrame{Toward(at, k < manner.hold ? kPadCross : 0)};
        }
    }
}

}  // namespace

bool SeesBlow() { return NoticedBlow() >= 0; }

Play Guard() {
    // Takes no frame if nothing is coming, so it can be asked in every round.
    if (const int striker = NoticedBlow(); striker >= 0) co_await GuardAgainst(striker);
}

float ArmOfMember() { return MannerOfMember().arm; }

int Menace() {
    if (!WalksOnFloor()) return -1;  // the floor may be gone
    int nearest = -1;
    float least = kMenacing;
    for (int slot = 0; slot < kMonsters; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        const bool isIgnored = slot == outOfReach.monster && VBlankCount() < outOfReach.until;
        if (monster.state != MONSTOR_STATUS::kAwake || !monster.IsThere() || monster.life <= 0 || isIgnored) continue;
        const float distance = DistanceTo(PlaceOf(slot));
        // Distance first: the look through the walls is the costly part, and whoever is farther
        // than the nearest so far doesn't need it.
        if (distance >= least || !IsInSight(PlaceOf(slot))) continue;
        nearest = slot;
        least = distance;
    }
    return nearest;
}

Play Fight() {
    constexpr int kNearer = 3, kEnough = 9;  // rounds without a hit: a corner or a box is between them
    int detours = 0, last = -1, inVain = 0;
    for (int round = 0; round < 90 && WalksOnFloor(); round++) {
        if (last >= 0 && MainMonstorUnit.slot[last].life <= 0) {
            co_await PickUpAt(PlaceOf(last));
            last = -1;
        }
        co_await Guard();
        if (LookAfterThings && WalksOnFloor()) LookAfterThings();
        co_await Relieve();
        const int foe = Menace();
        if (foe < 0) co_return;
        if (foe != last) inVain = 0;
        const Vector& at = PlaceOf(foe);
        // After three rounds in vain even an arm of 60 is cut to 22, to get past whatever stands
        // between.
        const float arm = inVain < kNearer ? ArmOfMember() : std::min(ArmOfMember(), kClose);
        const float before = DistanceTo(at);
        for (int i = 0; i < 30 && DistanceTo(at) > arm && NoticedBlow() < 0; i++) co_await NextFrame{Toward(at)};
        if (NoticedBlow() >= 0) continue;
        if (DistanceTo(at) > arm) {
            // More than 4 nearer means the way is open and he was only short of frames. Otherwise
            // he is stuck and goes around, farther each time: 16 frames to the right, 32 to the
            // left, 48 to the right. At the sixth time the foe is left alone for 1200 blanks,
            // about 20 seconds.
            if (before - DistanceTo(at) > 4) continue;
            if (++detours == 6) outOfReach = {foe, VBlankCount() + 1200};
            co_await StepAside(at, detours % 2 ? 1 : -1, 16 * detours);
            continue;
        }
        if (PlayerHabits.stepsBack && StrikesFromNear() && DistanceTo(at) < kTooNear) {
            co_await StepBack(at, 12);
            for (int i = 0; i < 2; i++) co_await NextFrame{Toward(at)};
        }
        const int life = MainMonstorUnit.slot[foe].life;
        co_await StrikeAt(at, arm);
        last = foe;
        // Only rounds in a row count: one hit, or another foe, starts again from 0.
        inVain = MainMonstorUnit.slot[foe].life == life ? inVain + 1 : 0;
        if (inVain == kEnough) outOfReach = {foe, VBlankCount() + 1200};
    }
}

Play FightOne(int slot) {
    const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    const Vector& at = PlaceOf(slot);
    const float reach = ArmOfMember() + MainMonstorUnit.kindData[monster.kind].radius;
    for (int frame = 0; WalksOnFloor() && monster.life > 0; frame++) {
        // Two frames pressed in each rhythm: at 10 these are 0, 1, 10, 11 and so on. The gaps
        // matter, as a button held down is a single press.
        const bool strikes = DistanceTo(at) <= reach && frame % PlayerHabits.rhythm < 2;
        co_await NextFrame{Toward(at, strikes ? kPadCross : 0)};
    }
}

// --- who fights

Play ChangeMember(int who) {
    constexpr int kTurn = 26;  // frames of the wheel
    const CUserStatus& party = *UserStatus;
    if (who == party.member || who >= party.partySize || party.life[who] <= 0 || Within(party.zone, kMembers))
        co_return;
    // Adding the size keeps the difference from going below 0: in a party of four, from 3 to 1 is
    // (1 - 3 + 4) % 4 = 2 turns.
    const int turns = (who - party.member + party.partySize) % party.partySize;
    co_await Press(kPadSelect);
    co_await Wait(60);
    for (int i = 0; i < turns; i++) {
        co_await Press(kPadLeft);
        co_await Wait(kTurn);
    }
    co_await Press(kPadCross);
    co_await Wait(60);
    // Whoever falls at once has to be replaced: the wheel stays.
    const auto isOver = [&party] {
        // He need not walk again: a scene, another mode or a fall of the new member also ends the
        // pressing, which would otherwise wait for a walk that doesn't come.
        return WalksOnFloor() || mode != kModeDungeon || Session.BtEventMode || party.life[party.member] <= 0;
    };
    co_await PressUntil(kPadCircle, isOver, "the other member");
    co_await Wait(20);
}

static float Share(int who) {
    return static_cast<float>(UserStatus->life[who]) / static_cast<float>(UserStatus->maxLife[who]);
}

Play Relieve() {
    constexpr float kNearlyDown = 0.25f, kBetterOff = 0.6f;
    if (!PlayerHabits.eats || !WalksOnFloor()) co_return;
    const bool isThirsty = UserStatus->water[UserStatus->member] <= 0;
    if (!isThirsty && Share(UserStatus->member) > kNearlyDown) co_return;
    // Eating comes first only against thirst or where ChangeMember would refuse because of the
    // zone. Otherwise a fresh member is the remedy.
    if (isThirsty || Within(UserStatus->zone, kMembers)) co_await Refresh();
    if (Share(UserStatus->member) > kNearlyDown) co_return;
    int best = UserStatus->member;
    for (int who = 0; who < UserStatus->partySize; who++) {
        if (Share(who) > Share(best)) best = who;
    }
    // With shares of 0.2, 0.5 and 0.7 the last takes over. If 0.5 were the best, the one in hand
    // would stay, since a change would soon be due again.
    if (Share(best) >= kBetterOff) co_await ChangeMember(best);
}
