#include "battle/hero_control.h"

#include <algorithm>
#include <cmath>

#include "battle/damage_numbers.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/hero_attack.h"
#include "battle/hero_status.h"
#include "battle/hit_marks.h"
#include "battle/hit_volumes.h"
#include "battle/item_models.h"
#include "battle/monster_record.h"
#include "battle/throw_vectors.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "sound/effects.h"

namespace {

enum Motion {
    kThrowing = 4,
    kDrinking = 5,
    kStruck = 6,
    kThrownDown = 7,
    kGettingUp = 10,
    kLying = 11,
    kStiff = 12,
    kOnGuard = 18
};
enum Action { kNone, kThrows, kEats, kSuffers, kLies, kGetsUp };
enum Sound { kGuardSound = 109, kHurtSound = 404, kEatSound = 110, kThrowSound = 106 };

constexpr int kUnhurtable = 60;  // frames after a blow

struct HeroControl {
    int action = kNone;
    int timer = 0;       // frames of the action
    int unhurtable = 0;  // frames left
    bool guards = false;
} control;

void Begin(int action, int motion) {
    control.action = BtActStatus.actionMode = action;
    control.timer = 0;
    BtActStatus.motionRequest = motion;
    Session.driveNoInterpolate = 1;
}

void EndAction() {
    control.action = BtActStatus.actionMode = kNone;
    BtActStatus.motionRequest = 0;
}

bool IsMotionOver(int motion) {
    return !CharaMain.GetMotionInfo(motion) ||
           (control.timer > 1 && CharaMain.motionNo == motion && CharaMain.motionStatus == kMotionEnds);
}

// --- a monster in view

bool MayKeepInView(int slot) {
    if (!Within(slot, kMonsters)) return false;
    const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    return monster.state == MONSTOR_STATUS::kAwake && monster.IsThere() && monster.life > 0 && monster.lockonSw &&
           DistVector(CharaMain.GetPosition(), MainMonstorUnit.slotModel[slot][0].GetPosition()) <= monster.lockonDist;
}

int NearestTarget() {
    int nearest = -1;
    float least = 0;
    for (int i = 0; i < kMonsters; i++) {
        if (!MayKeepInView(i)) continue;
        const float distance = DistVector(CharaMain.GetPosition(), MainMonstorUnit.slotModel[i][0].GetPosition());
        if (nearest >= 0 && distance >= least) continue;
        nearest = i;
        least = distance;
    }
    return nearest;
}

void KeepInView() {
    int& target = BtActStatus.lockTarget;
    if (GamePad.Down(kPadCircle)) target = target >= 0 ? -1 : NearestTarget();
    if (target >= 0 && !MayKeepInView(target)) target = NearestTarget();
    Session.lockOnTargetFlag = target >= 0;
    BtActStatus.nextTarget = target;
}

// He keeps his face to whom he has in view.
void TurnToTarget() {
    static constexpr float kTurn = 0.15f;
    if (BtActStatus.lockTarget < 0) return;
    const Vector& target = MainMonstorUnit.slot[BtActStatus.lockTarget].lockonPos;
    const float heading = LevelHeading(CharaMain.GetPosition(), target);
    CharaMain.SetRotation(0, AngleInterpolate(CharaMain.GetRotation().y, heading, kTurn, kBySteps), 0);
}

// --- what is at hand

void SelectItem(int step) {
    int& selected = activeItem.selected;
    for (int i = 0; i < ITEM_PACK::kActive; i++) {
        selected = (selected - 1 + step + ITEM_PACK::kActive) % ITEM_PACK::kActive + 1;
        if (UserStatus->pack.active[selected - 1] >= kFirstItem) return;
    }
}

void UseItem() {
    const int slot = activeItem.selected - 1;
    if (!Within(slot, ITEM_PACK::kActive) || UserStatus->pack.active[slot] < kFirstItem) return SelectItem(1);
    activeItem.item[slot] = UserStatus->pack.active[slot];
    switch (CheckStatusType(activeItem)) {
        case kToThrow:
            mainItemModel.SetHandModel(activeItem.model[slot]);
            Begin(kThrows, kThrowing);
            break;
        case kToEat:
        case kToDrink:
            if (!checkItemUsed(slot)) break;
            mainItemModel.SetHandModel(activeItem.model[slot]);
            Begin(kEats, kDrinking);
            break;
        case kToWear: Session.BtBySpeedFlag = !Session.BtBySpeedFlag; break;
        default: break;
    }
}

void Throw() {
    static constexpr float kSpeed = 1.7f, kUpward = -0.6f;
    static constexpr float kGravity = 0.12f, kFlight = 22;
    const int slot = activeItem.selected - 1;
    CFrame* hand = CharaMain.model ? CharaMain.model->SearchFrame("item") : nullptr;
    Vector from = CharaMain.GetPosition();
    from.y += MemberHeight(UserStatus->member);
    if (hand) hand->GetWorldPosition(from, {0, 0, 0, 1});
    // At whom he keeps in view, or ahead.
    Vector velocity;
    setShotVector(velocity, kSpeed, CharaMain.GetRotation().y, kUpward);
    if (MayKeepInView(BtActStatus.lockTarget)) {
        Vector target = MainMonstorUnit.slotModel[BtActStatus.lockTarget][0].GetPosition();
        target.y += 6;
        ParabolicInitialVector(velocity, from, target, kGravity, kFlight);
    }
    mainItemModel.AllReleasItem();
    mainItemModel.SetThrowModel(activeItem.model[slot], from, velocity);
    SndSePlay(kThrowSound, -1, 0);
    DelActiveItem(slot + 1);
}

void StepAction() {
    static constexpr int kThrowMoment = 12;
    static constexpr int kDownTime = 60;
    if (BtActStatus.motionRequest == 0) return EndAction();  // a scene has taken him out of it
    control.timer++;
    switch (control.action) {
        case kThrows:
            if (control.timer == kThrowMoment) Throw();
            if (control.timer > kThrowMoment && IsMotionOver(kThrowing)) EndAction();
            break;
        case kEats:
            if (!IsMotionOver(kDrinking)) break;
            usedActiveItem(UserStatus, UserStatus->pack.active[activeItem.selected - 1]);
            SndSePlay(kEatSound, -1, 0);
            mainItemModel.AllReleasItem();
            DelActiveItem(activeItem.selected);
            EndAction();
            break;
        case kSuffers:
            if (IsMotionOver(kStruck)) EndAction();
            break;
        case kLies:
            if (BtActStatus.motionRequest == kThrownDown && IsMotionOver(kThrownDown))
                BtActStatus.motionRequest = kLying;
            if (control.timer < kDownTime || !UserStatus->CheckLife()) break;
            Begin(kGetsUp, kGettingUp);
            break;
        case kGetsUp:
            if (IsMotionOver(kGettingUp)) EndAction();
            break;
        default: break;
    }
}

}  // namespace

void ClearHeroControl() {
    control = {};
    BtActStatus.lockTarget = -1;
    Session.lockOnTargetFlag = 0;
    mainItemModel.AllReleasItem();
}

int IsHeroBusy() {
    return control.action != kNone || control.guards || BtActStatus.attacking || StatusErrCheck(kErrorStone);
}

// Whatever he does ends.
static void LetGo() {
    BreakAttack();
    mainItemModel.AllReleasItem();
    control.guards = false;
}

void HeroFalls() {
    LetGo();
    Begin(kLies, kThrownDown);
}

void HeroControlStep() {
    if (BtActStatus.bombStun > 0) BtActStatus.bombStun--;
    if (BtActStatus.guardCounter > 0) BtActStatus.guardCounter--;
    KeepInView();
    if (StatusErrCheck(kErrorStone)) {
        BreakAttack();
        control.action = kNone;
        BtActStatus.motionRequest = kStiff;
        return;
    }
    if (BtActStatus.motionRequest == kStiff) BtActStatus.motionRequest = 0;
    if (control.action != kNone) {
        StepAction();
        return;
    }
    const bool isFree = !BtActStatus.attacking && BtActStatus.bombStun == 0;
    if (isFree) TurnToTarget();
    const bool guarded = control.guards;
    control.guards = isFree && GamePad.On(kPadR1);
    if (control.guards != guarded) BtActStatus.motionRequest = control.guards ? kOnGuard : 0;
    if (isFree && !control.guards) {
        if (GamePad.Down(kPadRight)) SelectItem(1);
        if (GamePad.Down(kPadLeft)) SelectItem(-1);
        if (GamePad.Down(kPadSquare)) UseItem();
    }
    // Whoever stands at a box opens it.
    const bool opens = Session.iventInfo == MAP_EVENT::kBox;
    HeroAttackStep(control.action == kNone && !control.guards && BtActStatus.bombStun == 0 && !opens);
}

// --- what is done to him

static bool IsParried(const HIT_VOLUME& hit) {
    if (!control.guards) return false;
    const Vector& hero = CharaMain.GetPosition();
    const float from = std::atan2(hit.pos.x - hero.x, hit.pos.z - hero.z);
    return std::abs(AngleLimit(from - CharaMain.GetRotation().y)) < kPi / 2;
}

static void CatchAilments(int attr) {
    static constexpr struct {
        int attr, error;
    } kAilments[] = {{kCausesStone, kErrorStone},
                     {kCausesPoison, kErrorPoison},
                     {kCausesCurse, kErrorCurse},
                     {kCausesGlue, kErrorGlue}};
    for (const auto& [bit, error] : kAilments) {
        if (attr & bit) BtSetStatusErr(error);
    }
}

void HeroDamageStep() {
    static constexpr float kRate = 10;
    static constexpr int kPushes = 3;
    if (control.unhurtable > 0) control.unhurtable--;
    const int member = UserStatus->member;
    const Vector& hero = CharaMain.GetPosition();
    const int found = CColData.CheckHitUser(hero, kHitsHero, CharaMain.bodyHeight);
    if (found < 0 || control.unhurtable > 0 || BtActStatus.specialMove || BtActStatus.inScene ||
        !UserStatus->CheckLife()) {
        return;
    }
    const HIT_VOLUME hit = CColData.volume[found];
    if (hit.mask == kHitsHero) CColData.active[found] = 0;

    Vector chest = hero;
    chest.y += MemberHeight(member) * 0.7f;
    Vector away;
    sceVu0Normalize(away, {hero.x - hit.pos.x, 0, hero.z - hit.pos.z, 0});
    if (IsParried(hit)) {
        HitMark[NextHitMark()].Set(chest, away, 2, 0.8f, 0.005f, 0.02f, 1.3f, 32, hero.y);
        SndSePlay(kGuardSound, -1, 0);
        SwordDmgCheck1(0.1f, 0);
        control.unhurtable = 10;
        return;
    }
    UserStatus->AddNowLife(member, -hit.damage, kRate);
    HitValueEntry({0, MemberHeight(member), 0, 0}, hit.damage, CHitValue::kSuffered, CharaMain.model);
    HitMark[NextHitMark()].Set(chest, away, 0, 0.5f, 0.01f, 0.02f, 1, 32, hero.y);
    MyHitPointMark.Set(chest);
    SndSePlay(kHurtSound, -1, 0);
    GamePad.SetVibration(1, 128, 10);
    CatchAilments(hit.attr);
    control.unhurtable = kUnhurtable;
    if (hit.reaction == kPushes) {
        HeroFalls();
        const bool ownWay = hit.direction.x != 1 || hit.direction.z != 0;
        const Vector& push = ownWay ? hit.direction : away;
        CharaMain.SetRotation(0, std::atan2(-push.x, -push.z), 0);
        BtActStatus.driveSpeed = -1.2f;
        BtActStatus.driveChange = 0.04f;
    } else {
        LetGo();
        Begin(kSuffers, kStruck);
    }
}
