/*
 * Turns the player's buttons into what the hero does, apart from walking. HeroControlStep runs the
 * counters and the view of a monster first, then lets stone or a running action take the whole
 * step; if neither does, it handles turning, guarding and items, and passes on to HeroAttackStep.
 * Actions start through Begin and are carried on by StepAction, which counts frames and waits for
 * motions. StopHero cuts everything short, and falling and staggering go through it before they
 * begin.
 */
#include "battle/hero_control.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/battle_messages.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/hero_attack.h"
#include "battle/hero_status.h"
#include "battle/item_models.h"
#include "battle/monster_record.h"
#include "battle/throw_vectors.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/thing_rows.h"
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
enum Sound { kEatSound = 110, kThrowSound = 106 };

constexpr int16_t kFindsHisFeet = 20;  // frames in which nothing hurts him, after having got up

// The frame count restarts with the action, because StepAction times its moments by it and
// IsMotionOver relies on it.
void Begin(HERO_ACTION::Mode mode, int motion) {
    BtActStatus.actionMode = mode;
    BtActStatus.frames = 0;
    ShowHeroMotion(motion);
}

void EndAction() {
    BtActStatus.actionMode = HERO_ACTION::kNothing;
    BtActStatus.motionRequest = 0;
}

bool IsMotionOver(int motion) {
    // A motion that the model lacks counts as over, so no action waits for it forever. Otherwise
    // the end is believed from the second step on, as the status may still tell of an earlier
    // motion.
    return !CharaMain.GetMotionInfo(motion) ||
           (BtActStatus.frames > 1 && CharaMain.motionNo == motion && CharaMain.motionStatus == kMotionEnds);
}

// --- a monster in view

bool MayKeepInView(int slot) {
    if (!Within(slot, kMonsters)) return false;
    const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    // Each monster has its own distance from which it can be kept in view, so a target is lost
    // when he walks too far off.
    return monster.state == MONSTOR_STATUS::kAwake && monster.IsThere() && monster.life > 0 && monster.lockonSw &&
           DistVector(CharaMain.GetPosition(), monster.lockonPos) <= monster.lockonDist;
}

int NearestTarget() {
    int nearest = -1;
    float least = 0;
    for (int i = 0; i < kMonsters; i++) {
        if (!MayKeepInView(i)) continue;
        const float distance = DistVector(CharaMain.GetPosition(), MainMonstorUnit.slot[i].lockonPos);
        // The first candidate is taken whatever its distance; of two equally near, the lower slot
        // wins.
        if (nearest >= 0 && distance >= least) continue;
        nearest = i;
        least = distance;
    }
    return nearest;
}

void KeepInView() {
    int& target = BtActStatus.lockTarget;
    if (GamePad.Down(kPadCircle)) target = target >= 0 ? -1 : NearestTarget();
    // A target that died or went out of reach is replaced by the nearest other one, or by -1.
    // After this line a target that is not negative is a valid slot, which TurnToTarget relies on.
    if (target >= 0 && !MayKeepInView(target)) target = NearestTarget();
    Session.lockOnTargetFlag = target >= 0;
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
        // The selection counts from 1, the pack from 0. Adding kActive keeps the remainder from
        // going negative: from 1 with step -1 it wraps to kActive.
        selected = (selected - 1 + step + ITEM_PACK::kActive) % ITEM_PACK::kActive + 1;
        // Empty slots are passed over. If all are empty, the loop has gone once around and the
        // selection is back where it was.
        if (UserStatus->pack.active[selected - 1] >= kFirstItem) return;
    }
}

// On, or off again. Each has a time of its own.
void Wear(int slot) {
    int32_t& left = UserStatus->activeValue[slot];
    // The time left is kept when he takes it off; it is filled anew only once it has run out.
    if (left <= 0) left = ItemDataToHaveCopy(BtActStatus.item);
    Session.BtBySpeedFlag = !Session.BtBySpeedFlag;
}

// It works as long as it is at hand, until its time is over.
void StepWorn() {
    if (!Session.BtBySpeedFlag) return;
    const int slot = UserStatus->CheckActItemSlot(ThingFor(ThingRole::quickens));
    // The count runs down here as part of the test: from 2 it falls to 1 and the effect goes on,
    // from 1 it falls to 0 and the effect ends.
    if (slot >= 0 && --UserStatus->activeValue[slot] > 0) return;
    Session.BtBySpeedFlag = 0;
    // If the item is no longer at hand, the slot is negative and only the flag had to go.
    // DelActiveItem counts from 1.
    if (slot >= 0) DelActiveItem(slot + 1);
}

void UseItem() {
    const int slot = activeItem.selected - 1;
    // Pressing with an empty slot selected moves on to the next filled one and uses nothing yet.
    if (!Within(slot, ITEM_PACK::kActive) || UserStatus->pack.active[slot] < kFirstItem) return SelectItem(1);
    // Remembered so that HasLostItem can later tell whether the slot still holds the same item.
    BtActStatus.item = activeItem.item[slot] = UserStatus->pack.active[slot];
    switch (CheckStatusType(activeItem)) {
        case kToThrow:
            mainItemModel.SetHandModel(activeItem.model[slot]);
            Begin(HERO_ACTION::kThrows, kThrowing);
            break;
        case kToEat:
        case kToDrink:
            // When the check refuses the item, no action begins and the item stays.
            if (!checkItemUsed(slot)) break;
            mainItemModel.SetHandModel(activeItem.model[slot]);
            Begin(HERO_ACTION::kEats, kDrinking);
            break;
        case kToWear: Wear(slot); break;
        default: {
            static constexpr int kTime = 200;
            const ThingRole role = GetThingRow(BtActStatus.item).role;
            if (role == ThingRole::saves_tool || role == ThingRole::wards_off) break;  // they work by themselves
            DngMessMan.Show(CDngMessageMan::kUsedInMenu, kTime, GetCommonItemDataSystemMsg(BtActStatus.item));
        }
    }
}

void Throw() {
    static constexpr float kSpeed = 1.7f, kUpward = -0.6f;
    static constexpr float kGravity = 0.12f, kFlight = 22;
    const int slot = activeItem.selected - 1;
    CFrame* hand = CharaMain.model ? CharaMain.model->SearchFrame("item") : nullptr;
    Vector from = CharaMain.GetPosition();
    // Without a hand to throw from, the flight starts at the member's height above his position.
    from.y += MemberHeight(UserStatus->member);
    if (hand) hand->GetWorldPosition(from, {0, 0, 0, 1});
    // At whom he keeps in view, or ahead.
    Vector velocity;
    setShotVector(velocity, kSpeed, CharaMain.GetRotation().y, kUpward);
    // Tested again because the target may have gone since the throw began; the velocity set above
    // then stands.
    if (MayKeepInView(BtActStatus.lockTarget)) {
        const Vector& target = MainMonstorUnit.slot[BtActStatus.lockTarget].lockonPos;
        ParabolicInitialVector(velocity, from, target, kGravity, kFlight);
    }
    mainItemModel.AllReleasItem();
    mainItemModel.SetThrowModel(activeItem.model[slot], from, velocity);
    SndSePlay(kThrowSound, -1, 0);
    // Comes last, since the slot and its model are still read above.
    DelActiveItem(slot + 1);
}

void Eat() {
    usedActiveItem(UserStatus, BtActStatus.item);
    SndSePlay(kEatSound, -1, 0);
    mainItemModel.AllReleasItem();
    DelActiveItem(activeItem.selected);
}

// What he has in his hand may have left it in a menu.
bool HasLostItem() {
    const int slot = activeItem.selected - 1;
    return !Within(slot, ITEM_PACK::kActive) || UserStatus->pack.active[slot] != BtActStatus.item;
}

void StepAction() {
    static constexpr int kThrowMoment = 12;
    static constexpr int kDownTime = 60;
    // Counted before use, so an action's first step sees 1.
    const int frames = ++BtActStatus.frames;
    const bool isDown = BtActStatus.actionMode == HERO_ACTION::kLies || BtActStatus.actionMode == HERO_ACTION::kGetsUp;
    // Renewed on every step that he is down or getting up, so the 20 frames run from the last of
    // these. The maximum keeps a longer protection, such as the one after a blow.
    if (isDown) BtActStatus.unhurtable = std::max(BtActStatus.unhurtable, kFindsHisFeet);
    switch (BtActStatus.actionMode) {
        case HERO_ACTION::kThrows:
            // Checked up to and including the step of the throw, so Throw finds the item in place.
            // Later the check would stop him wrongly, because Throw itself has taken the item from
            // the slot.
            if (frames <= kThrowMoment && HasLostItem()) return StopHero();
            if (frames == kThrowMoment) Throw();
            if (frames > kThrowMoment && IsMotionOver(kThrowing)) EndAction();
            break;
        case HERO_ACTION::kEats:
            if (HasLostItem()) return StopHero();
            if (!IsMotionOver(kDrinking)) break;
            // The item works and is used up only now; if he is struck before, he keeps it.
            Eat();
            EndAction();
            break;
        case HERO_ACTION::kSuffers:
            if (IsMotionOver(kStruck)) EndAction();
            break;
        case HERO_ACTION::kLies:
            // The test of the request makes this change happen once: after it, kLying is requested
            // and the condition fails.
            if (BtActStatus.motionRequest == kThrownDown && IsMotionOver(kThrownDown))
                BtActStatus.motionRequest = kLying;
            // Without life he stays down, and the condition is tried again on each step.
            if (frames >= kDownTime && UserStatus->CheckLife()) Begin(HERO_ACTION::kGetsUp, kGettingUp);
            break;
        case HERO_ACTION::kGetsUp:
            if (IsMotionOver(kGettingUp)) EndAction();
            break;
        default: break;
    }
}

// He stands as he was struck: true as long as it lasts.
bool IsStiff() {
    const bool wasStiff = BtActStatus.motionRequest == kStiff;
    const bool isStiff = StatusErrCheck(kErrorStone) != 0;
    // Both turning stiff and coming free stop him, so nothing begun before is carried over the
    // change.
    if (wasStiff != isStiff) StopHero();
    if (isStiff) BtActStatus.motionRequest = kStiff;
    return isStiff;
}

}  // namespace

void StopHero() {
    BT_ACT_STATUS& act = BtActStatus;
    if (act.heightAboveFloor > 0) {
        Vector ground = CharaMain.GetPosition();
        // Reads the height and sets it to 0 in one go, so he is lowered to the floor once, even if
        // StopHero is called again.
        ground.y -= std::exchange(act.heightAboveFloor, 0.0f);
        CharaMain.SetPosition(ground);
    }
    // Assigning through the base resets what belongs to HERO_ACTION and leaves the rest of
    // BT_ACT_STATUS as it is.
    static_cast<HERO_ACTION&>(act) = {};
    ResetMovePower();
    mainItemModel.AllReleasItem();
    CharaMain.motionNo = CharaMain.motionFlags = 0;
    CharaMain.motionSpeed = -1;
}

void SpareHero() { BtActStatus.specialMove = 1; }

void ShowHeroMotion(int motion) {
    BtActStatus.motionRequest = motion;
    Session.driveNoInterpolate = 1;
}

void ClearHeroControl() {
    StopHero();
    BtActStatus.lockTarget = -1;
    BtActStatus.unhurtable = 0;
    Session.lockOnTargetFlag = 0;
}

int IsHeroBusy() {
    return BtActStatus.actionMode || BtActStatus.guards || BtActStatus.attacking || StatusErrCheck(kErrorStone);
}

void HeroFalls() {
    // Has to come before Begin, or it would undo the action just begun.
    StopHero();
    Begin(HERO_ACTION::kLies, kThrownDown);
}

void HeroStaggers() {
    StopHero();
    Begin(HERO_ACTION::kSuffers, kStruck);
}

void HeroControlStep() {
    BT_ACT_STATUS& act = BtActStatus;
    if (act.bombStun > 0) act.bombStun--;
    if (act.guardCounter > 0) act.guardCounter--;
    // This and KeepInView run even while he is stiff or busy, so a worn item's time goes on and
    // the target stays up to date.
    StepWorn();
    KeepInView();
    if (IsStiff()) return;
    // The attack step is not reached during an action: the gauge does not refill then, and the
    // cooldown stands still.
    if (act.actionMode) return StepAction();
    const bool isFree = !act.attacking && act.bombStun == 0;
    if (isFree) TurnToTarget();
    const bool guarded = act.guards;
    act.guards = isFree && GamePad.On(kPadR1);
    // The motion is requested on a change alone, so that an attack's own request is not
    // overwritten on each step.
    if (act.guards != guarded) act.motionRequest = act.guards ? kOnGuard : 0;
    if (isFree && !act.guards) {
        if (GamePad.Down(kPadRight)) SelectItem(1);
        if (GamePad.Down(kPadLeft)) SelectItem(-1);
        if (GamePad.Down(kPadSquare)) UseItem();
    }
    // Whoever stands at a box opens it.
    const bool opens = Session.iventInfo == MAP_EVENT::kBox;
    // Called even when he may not attack, because the gauge, the cooldown and a running attack
    // depend on it. An item used just above already counts as an action here.
    HeroAttackStep(!act.actionMode && !act.guards && act.bombStun == 0 && !opens);
}
