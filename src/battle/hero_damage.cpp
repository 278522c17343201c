/*
 * Looks once a frame for a hit volume that touches the hero and decides what comes of it.
 * Protection from earlier blows, special moves, scenes and death are ruled out first; then a parry
 * ends the matter with sparks and weapon wear. Otherwise life, ailments and vibration follow, and
 * hero_control's HeroFalls or HeroStaggers takes over his motion.
 */
#include "battle/hero_damage.h"

#include <cmath>

#include "battle/damage_numbers.h"
#include "battle/dungeon_services.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "battle/hit_marks.h"
#include "battle/hit_volumes.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "sound/effects.h"

static constexpr int kUnhurtable = 60;   // frames after a blow,
static constexpr int16_t kParries = 30;  // and after one that he has parried: what was thrown bursts meanwhile

enum { kGuardSound = 109, kHurtSound = 404 };

static bool IsParried(const HIT_VOLUME& hit) {
    if (!BtActStatus.guards) return false;
    const Vector& hero = CharaMain.GetPosition();
    // A shot touches him where he stands: its way tells where it came from.
    const bool isUponHim = hit.pos.x == hero.x && hit.pos.z == hero.z;
    // The heading from the direction to the origin is the reversed way: a shot flying along +z
    // came from -z.
    const float from = isUponHim ? LevelHeading(hit.direction, {}) : LevelHeading(hero, hit.pos);
    // He parries what comes from the half before him. The difference must be wrapped: from 3.1 to
    // -3.1 is 6.2 apart as numbers, but about 0.08 as an angle.
    return std::abs(AngleLimit(from - CharaMain.GetRotation().y)) < kPi / 2;
}

static void CatchAilments(int attr) {
    static constexpr struct {
        int attr, error;
    } kAilments[] = {{kCausesStone, kErrorStone},
                     {kCausesPoison, kErrorPoison},
                     {kCausesCurse, kErrorCurse},
                     {kCausesGlue, kErrorGlue}};
    // The bits are tested one by one, so one blow can bring several ailments.
    for (const auto& [bit, error] : kAilments) {
        if (attr & bit) BtSetStatusErr(error);
    }
}

// The number beside the shield takes the edge off a blow: at 99 nearly half of it.
static int Softened(int damage, int member) { return damage - damage * UserStatus->memberValue[member] / 200; }

void HeroDamageStep() {
    static constexpr float kRate = 10;
    int16_t& unhurtable = BtActStatus.unhurtable;
    // Counted down before the test below, so after a blow he can be hit again on the sixtieth
    // step.
    if (unhurtable > 0) unhurtable--;
    const int member = UserStatus->member;
    const Vector& hero = CharaMain.GetPosition();
    const int found = CColData.CheckHitUser(hero, kHitsHero, CharaMain.bodyHeight);
    if (found < 0 || unhurtable > 0 || BtActStatus.specialMove || BtActStatus.inScene || !UserStatus->CheckLife()) {
        return;
    }
    const HIT_VOLUME hit = CColData.volume[found];
    // A volume meant for him alone is used up by the touch, parried or not; one with a wider mask
    // stays for the others.
    if (hit.mask == kHitsHero) CColData.active[found] = 0;

    Vector chest = hero;
    chest.y += MemberHeight(member) * 0.7f;
    const Vector away = LevelDirection(hit.pos, hero);
    if (IsParried(hit)) {
        ShowSparks(kParriedSparks, chest, away, hero.y);
        SndSePlay(kGuardSound, -1, 0);
        SwordDmgCheck1(0.1f, 0);
        unhurtable = kParries;
        return;
    }
    const int damage = Softened(hit.damage, member);
    UserStatus->AddNowLife(member, -damage, kRate);
    HitValueEntry({0, MemberHeight(member), 0, 0}, damage, CHitValue::kSuffered, CharaMain.model);
    ShowSparks(kHurtSparks, chest, away, hero.y);
    MyHitPointMark.Set(chest);
    SndSePlay(kHurtSound, -1, 0);
    GamePad.SetVibration(1, 128, 10);
    CatchAilments(hit.attr);
    unhurtable = kUnhurtable;
    if (hit.reaction == kThrowsDown) {
        HeroFalls();
        // The direction (1, 0) in x and z is taken as none given; he is then pushed straight away
        // from the volume.
        const bool ownWay = hit.direction.x != 1 || hit.direction.z != 0;
        const Vector& push = ownWay ? hit.direction : away;
        // He is turned against the push, so the negative speed below carries him backwards along
        // it.
        CharaMain.SetRotation(0, std::atan2(-push.x, -push.z), 0);
        BtActStatus.driveSpeed = -1.2f;
        BtActStatus.driveChange = 0.04f;
    } else {
        HeroStaggers();
    }
}
