/*
 * Works out, frame by frame, what one monster deals and takes. CheckDmg is the way in for a slot:
 * it puts the monster's attack spheres into CColData, counts its ailments down, then tries its
 * body spheres against the volumes that hit monsters. What it finds becomes a friendly hit, a
 * parry or, in TakeHit, a real one, where ailments, damage, loss of life and the shown number
 * follow in that order. The state lies in the slot's records in unit and in CColData; the sphere
 * positions must have been placed from the model's pose beforehand.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>

#include "battle/damage_numbers.h"
#include "battle/dungeon_services.h"
#include "battle/floor_items.h"
#include "battle/hero_status.h"
#include "battle/hit_marks.h"
#include "battle/hit_volumes.h"
#include "battle/weapon_element.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "monster/monster_unit.h"
#include "party/party_status.h"
#include "party/weapon_values.h"
#include "sound/effects.h"

static constinit CMonstorUnit& unit = MainMonstorUnit;

namespace {

enum HitSound { kElementSound = 101, kStrongSound = 111, kNoDamageSound = 159, kDamageSound = 160, kGuardSound = 162 };

constexpr Vector kUp{0, 1, 0, 0};

// Counted in calls of CheckDmg for the slot, so this is also the wait between two losses to
// poison.
constexpr int kPoisonTime = 180;
constexpr int kStopTime = 300;
// Runs in bin2Timer: meanwhile the monster's attacks deal double and it takes half damage.
constexpr int kStrongTime = 1800;
constexpr int kGlueTime = 180;

bool IsMember(int user) { return Within(user, kMembers); }
// Those who strike with a weapon in hand, and those who shoot.
bool Strikes(int user) { return user == 0 || user == 2 || user == 4; }
bool Shoots(int user) { return user == 1 || user == 3 || user == 5; }

// The match is exact: attr 1 gives element 0, but 3, with two bits set, gives kNoElement.
int ElementOf(int attr) {
    for (int element = 0; element < kElements; element++) {
        if (attr == 1 << element) return element;
    }
    return kNoElement;
}

// PalletSet uses the tint once and switches it off, so it has to be given anew each frame.
void Tint(MONSTOR_STATUS& monster, const Vector& colour) {
    monster.statusColor = colour;
    monster.statusColorOn = 1;
}

// One flash is a rise and a fall: PalletStep adds 0.08 up to 1 and takes it off again, 13 steps
// each way. A new hit starts over from 0.
void Flash(MONSTOR_STATUS& monster, const Vector& colour) {
    monster.flashColor = colour;
    monster.flashCount = 1;
    monster.flashStep = 0.08f;
    monster.flashRate = 0;
}

// --- attacks

// Degrees from where the monster looks; 0: toward the hero.
Vector PushDirection(const CCharacter& model, float angle) {
    if (angle == 0) return LevelDirection(model.GetPosition(), CharaMain.GetPosition());
    // The turn is measured from the z axis: with the model at 0, an angle of 90 pushes along +x.
    const float heading = AngleLimit(angle * kPi / 180 + model.GetRotation().y);
    return {std::sin(heading), 0, std::cos(heading), 0};
}

// Puts out the spheres whose window is open, both ends excluded. The origin tells slot and sphere:
// sphere 2 of slot 3 gets user 215 and user2 2.
void PutAttacks(int slot, CCharacter& model, float frame) {
    static constexpr int kFirstUser = 200, kUsersOfSlot = 5;
    const MONSTOR_DMG_COL& attacks = unit.dmgCol[slot];
    const bool isStrong = unit.slot[slot].bin2Timer > 0;
    for (int i = 0; i < MONSTOR_DMG_COL::kSpheres; i++) {
        if (!attacks.used[i] || frame <= attacks.frameFrom[i] || frame >= attacks.frameTo[i]) continue;
        HIT_VOLUME hit{.pos = attacks.pos[i],
                       .damage = isStrong ? 2 * attacks.damage[i] : attacks.damage[i],
                       .radius = attacks.radius[i],
                       .time = 2,
                       .mask = kHitsHero,
                       .reaction = attacks.reaction[i],
                       .attr = attacks.attr[i],
                       .user = kFirstUser + kUsersOfSlot * slot,
                       .user2 = i};
        if (hit.reaction == kThrowsDown) hit.direction = PushDirection(model, attacks.angle[i]);
        if (CColData.Set(hit) < 0) return;
    }
}

// --- ailments

void Fall(MONSTOR_STATUS& monster) {
    monster.life = 0;
    // Must happen once for each monster: CheckDmg returns early when life is below 1, so a fallen
    // one doesn't get here again.
    unit.liveCount--;
    UserStatus->AddKills();
    if (monster.eventNo != -1) monster.eventDone = 1;
}

// Sets the timer again before it takes a tenth of the full life, so poison goes on until something
// else clears it or the monster falls: with maxLife 250 it costs 25 every 180 calls.
DamageResult SufferPoison(MONSTOR_STATUS& monster, const CCharacter& model) {
    monster.poisonTimer = kPoisonTime;
    const int loss = ToInt(0.1f * static_cast<float>(monster.maxLife));
    monster.life -= loss;
    const Vector& pos = model.GetPosition();
    HitValueEntry({pos.x, pos.y + model.bodyHeight, pos.z, 1}, loss, CHitValue::kDealt, nullptr);
    if (monster.life >= 1) return kHurt;
    Fall(monster);
    return kKilled;
}

// Each Tint overwrites the one before, so poison shows over strength, and strength over glue.
// slowTimer is only read here, not counted down.
DamageResult StepAilments(MONSTOR_STATUS& monster, const CCharacter& model) {
    if (monster.stopTimer > 0) {
        Tint(monster, {160, 160, 160, 0});
        if (--monster.stopTimer == 0) monster.motionRestore = 1;
    }
    if (monster.slowTimer > 0) Tint(monster, {25, 37.5f, 63.75f, 0});
    if (monster.bin2Timer > 0) {
        Tint(monster, {127.5f, 80, 15, 0});
        monster.bin2Timer--;
    }
    if (monster.poisonTimer <= 0) return kUnharmed;
    Tint(monster, {47, 0.5f, 63.75f, 0});
    return --monster.poisonTimer == 0 ? SufferPoison(monster, model) : kUnharmed;
}

void Poison(MONSTOR_STATUS& monster) {
    monster.poisonTimer = kPoisonTime;
    monster.slowTimer = 0;
}

// Who stands still already is let go.
void StopOrRelease(MONSTOR_STATUS& monster) {
    if (monster.stopTimer > 0) {
        monster.stopTimer = 0;
        monster.motionRestore = 1;
        return;
    }
    monster.stopTimer = kStopTime;
    monster.poisonTimer = monster.bin2Timer = monster.slowTimer = 0;
    monster.moveSpeed = 0;
}

// False: something was tried in vain.
bool TakeAilments(MONSTOR_STATUS& monster, const HIT_VOLUME& hit) {
    static constexpr float kPoisonChance = 10, kStopChance = 4;
    // Drawn once for the whole hit, so both weapon effects meet the same resistance, though each
    // has its own roll of chance.
    const float resistance = GameRandom.Percentage();
    const bool canAil = monster.ailmentRate > 0;
    bool worked = true;
    const auto attempt = [&](bool isTried, bool succeeds, auto&& effect) {
        if (!isTried) return;
        if (succeeds) {
            effect(monster);
        } else {
            worked = false;
        }
    };
    const auto succeeds = [&](float chance) {
        return GameRandom.Percentage() <= chance && resistance < static_cast<float>(monster.ailmentRate);
    };
    if (hit.wepStatus & kPoisonsMonsters) attempt(true, succeeds(kPoisonChance), Poison);
    if (hit.wepStatus & kStopsMonsters) attempt(true, succeeds(kStopChance), StopOrRelease);
    // What attr carries needs no roll: an ailmentRate above 0 is enough. The timers are read
    // afresh for each attempt, so a stop that has just worked makes glue in the same hit fail.
    attempt(hit.attr & kHitPoisons, canAil && monster.stopTimer <= 0 && monster.bin2Timer <= 0, Poison);
    attempt(hit.attr & kHitStops, canAil, StopOrRelease);
    attempt(hit.attr & kHitGlues,
            canAil && monster.stopTimer <= 0 && monster.poisonTimer <= 0 && monster.bin2Timer <= 0,
            [](MONSTOR_STATUS& glued) { glued.slowTimer = kGlueTime; });
    // A failure counts only for hits without a user (-1); for the others the result is true
    // whatever happened.
    return worked || hit.user != -1;
}

// --- hits

void KickBack(MONSTOR_STATUS& monster, const HIT_VOLUME& hit, const Vector& pos, float strength) {
    if (hit.kickPush == 0) return;
    monster.knockDir = LevelDirection(hit.kickFrom, pos);
    monster.knockSpeed = hit.kickPush * strength * monster.knockRate;
    monster.knockDecay = hit.kickLift * strength * monster.knockRate;
}

// Off something hard.
void Parry(MONSTOR_STATUS& monster, const HIT_VOLUME& hit, const Vector& pos, const Vector& point) {
    static constexpr float kStrength = 1.5f, kWear = 0.1f;
    KickBack(monster, hit, pos, kStrength);
    // TakeHit passes 1 here; a parry passes 0.1, but kicks half as hard again.
    if (hit.user2 == 0 && Strikes(hit.user)) SwordDmgCheck1(kWear, monster.hardness);
    HitPointMark[ShowSparks(kParriedSparks, point, kUp, monster.floorY)].Set(point);
    SndSePlay(kGuardSound, -1, 0);
}

void MarkHit(const MONSTOR_STATUS& monster, const Vector& point) {
    HitPointMark[ShowSparks(kHurtSparks, point, kUp, monster.floorY)].Set(point);
}

// As it fights, with what it is fitted with. All zeros: nobody's.
WEAPON_HAVE WeaponOf(int member) {
    WEAPON_HAVE weapon{};
    WeaponAllValueSet(UserStatus->EquippedWeapon(member), &weapon, 0);
    return weapon;
}

// The level comes from the weapon's main element, even when the hit's element is another. With no
// burst free, the first is taken over.
void BurstElement(const MONSTOR_STATUS& monster, int element, int member, const Vector& point) {
    const WEAPON_HAVE weapon = WeaponOf(member);
    const int level = Within(weapon.mainElement, kElements) ? weapon.element[weapon.mainElement] : 0;
    CWeaponElement* burst = std::ranges::find(CWeaponElFx, 0, &CWeaponElement::active);
    if (burst == std::end(CWeaponElFx)) burst = CWeaponElFx;
    burst->Set(&point, point, static_cast<float>(level), element, monster.bodyRadius);
}

void Steal(MONSTOR_STATUS& monster, const Vector& pos) {
    static constexpr int kChance = 10;
    static constexpr float kAbove = 12;
    // The chance is 10 in 100 for each hit; a success sets stealItem to -1, so a monster yields
    // its item once.
    if (RandomBelow(100) >= kChance || UserStatus->CheckItemGet(monster.stealItem)) return;
    StealItem.Set({pos.x, pos.y + kAbove, pos.z, 1}, monster.stealItem);
    monster.stealItem = -1;
}

// What shooters do depends on how near they are.
float DistanceFactor(const Vector& point) {
    static constexpr float kNear = 20, kFar = 50, kRange = 100;
    const float distance = DistVector(CharaMain.GetPosition(), point);
    if (distance <= kNear) return 1.5f;
    // From 50 on it falls by a hundredth per unit: 80 gives 0.7, and 100 or more stays at 0.5.
    return distance < kFar ? 1 : std::max(0.5f, (kRange - (distance - kFar)) / kRange);
}

struct Damage {
    float value = 0;
    bool hurts = true;  // false: it can't

    // Nothing is left of it.
    void Scale(float factor) {
        // A factor of 0 clears hurts; a small one leaves a fraction, which TakeHit rounds up to 1.
        if (value > 0 && value * factor <= 0) hurts = false;
        value = std::max(value * factor, 0.0f);
    }
};

// Defence comes off first, with at least 1 left, and the factors follow. For a striker other than
// kOsane with charaRate 100: damage 60 against defence 20 leaves 40; magic 40 and element 50
// multiply it by 1.4 to 56; the monster's elem of 50 halves it to 28; a vsMonster of 10 adds 15
// percent, 32.2, which TakeHit rounds up to 33.
Damage ReckonDamage(const MONSTOR_STATUS& monster, const HIT_VOLUME& hit, int element, int charaRate) {
    static constexpr float kForMagic = 0.005f, kForElement = 0.004f, kForFamily = 0.015f;
    const int member = IsMember(hit.user) ? hit.user : -1;
    Damage damage{.value = static_cast<float>(hit.damage)};
    if (Shoots(member)) {
        const float factor = DistanceFactor(hit.pos);
        if (factor != 1) std::printf("c_dist = %.3f\n", static_cast<double>(factor));
        damage.value *= factor;
    }
    const float defence = static_cast<float>(monster.defence);
    damage.value -= member == kOsane ? defence / 2 : defence;
    if (damage.value <= 0) damage.value = 1;

    if (element != kNoElement) {
        const WEAPON_HAVE weapon = WeaponOf(member);
        damage.value *= 1 + kForMagic * static_cast<float>(weapon.value[kMagic]) +
                        kForElement * static_cast<float>(weapon.element[element]);
        damage.Scale(0.01f * static_cast<float>(monster.elem[element]));
    }
    if (hit.vsMonster && Within(monster.race, kFamilies)) {
        damage.value += damage.value * kForFamily * static_cast<float>(hit.vsMonster[monster.race]);
    }
    if (member != -1) damage.Scale(0.01f * static_cast<float>(charaRate));
    if (hit.onlyKind != -1 && hit.onlyKind != monster.race) damage = {0, false};
    if (monster.bin2Timer > 0) damage.value /= 2;
    if (member == -1) damage.value *= 0.01f * static_cast<float>(monster.dmgRate);
    damage.value = std::max(damage.value, 0.0f);
    return damage;
}

// Some only notice a volley when it ends; the great ones of two places notice each shot.
bool IsNoticed(const HIT_VOLUME& hit) {
    static constexpr int kSpark = 6;
    const bool isVolley = hit.user == 1 || (hit.user == 5 && hit.user2 == kSpark);
    return !isVolley || UserStatus->floor + 1 == ThisDungeon().hearsShots;
}

DamageResult TakeHit(int slot, int sphere, HIT_VOLUME& hit) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    MONSTOR_BODY_COL& body = unit.bodyCol[slot];
    const Vector& pos = unit.slotModel[slot][0].GetPosition();
    const Vector& point = body.pos[sphere];
    const int element = ElementOf(hit.attr);
    body.lastHitCol = sphere;
    body.lastOption = hit.wepStatus;
    monster.dmgId = (hit.user != -1 ? 10 * hit.user : -1) + (hit.user2 != -1 ? hit.user2 : 0);
    monster.dmgElem = element;
    std::printf("element = %d\n", hit.attr);

    if (monster.stealItem != -1 && (hit.wepStatus & kSteals)) Steal(monster, pos);
    if (Strikes(hit.user)) SwordDmgCheck1(1, monster.hardness);
    // kUnharmed means only unnoticed here: the hit still costs life, and a kill overrides it.
    DamageResult result = IsNoticed(hit) ? kHurt : kUnharmed;
    KickBack(monster, hit, pos, 1);
    MarkHit(monster, point);
    if (element != kNoElement) BurstElement(monster, element, hit.user, point);
    // Has to come before the damage: a stop that works clears bin2Timer, so the same hit is no
    // longer halved.
    const bool tookAilments = TakeAilments(monster, hit);

    // Those who aren't members get member 0's rate just to keep the index valid; ReckonDamage
    // doesn't use it for them.
    Damage damage = ReckonDamage(monster, hit, element, body.charaRate[sphere][IsMember(hit.user) ? hit.user : 0]);
    damage.hurts = damage.hurts && tookAilments;
    int loss = ToInt(std::ceil(damage.value));
    static constexpr float kWorthDrinking = 100;
    // From 100 damage on, one percent is at least a whole point: 300 heals 3. A member without
    // life isn't revived this way.
    if ((hit.wepStatus & kGivesLife) && damage.value >= kWorthDrinking && IsMember(hit.user) &&
        UserStatus->life[hit.user] > 0) {
        HealMember(hit.user, ToInt(0.01f * damage.value), 255);
    }
    // About one such hit in a hundred. The loss equals the life left, so the kill goes through
    // Fall like the others.
    if ((hit.wepStatus & kFellsAtOnce) && monster.type != MONSTOR_DATA::kBoss && GameRandom.Percentage() < 1) {
        loss = monster.life;
    }
    if (loss > 0 && Strikes(hit.user) && element != kNoElement) SndSePlay(kElementSound + element, -1, 0);

    monster.life -= loss;
    if (monster.life < 1) {
        monster.killer = hit.user;
        Fall(monster);
        result = kKilled;
    }
    // hurts chooses only what is shown and heard; the loss has been taken from life already.
    HitValueEntry(point, damage.hurts ? loss : 0, damage.hurts ? CHitValue::kDealt : CHitValue::kNoDamage, nullptr);
    Flash(monster, damage.hurts ? Vector{255, 0, 0, 0} : Vector{255, 255, 255, 0});
    SndSePlay(damage.hurts ? kDamageSound : kNoDamageSound, -1, 0);
    return result;
}

int FindVolume(const Vector& centre, float radius) {
    for (int i = 0; i < CCollisionData::kVolumes; i++) {
        const HIT_VOLUME& hit = CColData.volume[i];
        if (!CColData.active[i] || !(hit.mask & kHitsMonsters)) continue;
        if (DistVector(hit.pos, centre) <= radius + hit.radius) return i;
    }
    return -1;
}

// One monster's shot doesn't hurt another, but it can make it strong.
void TakeFriendlyHit(MONSTOR_STATUS& monster, const HIT_VOLUME& hit) {
    const float resistance = GameRandom.Percentage();
    // ailmentRate works as a chance: 30 lets about 30 in 100 through. One that is strong already
    // doesn't get its time renewed.
    if (!(hit.attr & kHitStrengthens) || resistance >= static_cast<float>(monster.ailmentRate) || monster.bin2Timer) {
        return;
    }
    monster.bin2Timer = kStrongTime;
    monster.poisonTimer = monster.slowTimer = 0;
    SndSePlay(kStrongSound, -1, 0);
}

bool IsGuarded(const MONSTOR_GUARD& guard, float frame) {
    for (int i = 0; i < MONSTOR_GUARD::kWindows; i++) {
        if (guard.on[i] && guard.from[i] <= frame && frame <= guard.to[i]) return true;
    }
    return false;
}

}  // namespace

int CheckDmg(int slot) {
    MONSTOR_STATUS& monster = unit.slot[slot];
    CCharacter& model = unit.slotModel[slot][0];
    const MONSTOR_BODY_COL& body = unit.bodyCol[slot];
    const float frame = model.GetNowTime();
    if (monster.stopTimer < 1) PutAttacks(slot, model, frame);
    if (monster.life < 1) {
        // StepModels holds a model still while stopTimer runs, so a fallen monster has to be let
        // go or it would stay frozen.
        if (monster.stopTimer > 0) monster.motionRestore = 1;
        monster.stopTimer = 0;
        return kUnharmed;
    }
    monster.dmgId = -1;
    const DamageResult poison = StepAilments(monster, model);
    // mutekiTimer keeps hits off, not poison, which has been counted by now.
    if (poison == kKilled || monster.mutekiTimer > 0) return poison;
    monster.mutekiLock = 0;

    for (int i = 0; i < MONSTOR_BODY_COL::kSpheres; i++) {
        if (!body.used[i]) continue;
        // A frameFrom of 0 means always open. Otherwise the window leaves out its start and
        // includes its end: 10 to 20 is open at 20, not at 10.
        if (body.frameFrom[i] != 0 && (frame <= body.frameFrom[i] || frame > body.frameTo[i])) continue;
        const int number = FindVolume(body.pos[i], body.radius[i]);
        if (number < 0) continue;
        HIT_VOLUME& hit = CColData.volume[number];
        if (hit.exclude != -1) {
            if (hit.exclude != slot) TakeFriendlyHit(monster, hit);
            continue;
        }
        if (IsGuarded(unit.guard[slot], frame)) {
            Parry(monster, hit, model.GetPosition(), body.pos[i]);
            continue;
        }
        const DamageResult result = TakeHit(slot, i, hit);
        // A volume that hits only monsters is spent on the first; one that also hits the hero
        // stays active.
        if (hit.mask != (kHitsHero | kHitsMonsters)) CColData.active[number] = 0;
        // Relies on DamageResult rising from kUnharmed over kHurt to kKilled, so a loss to poison
        // still counts when the hit goes unnoticed.
        return std::max(result, poison);
    }
    return poison;
}
