/*
 * Simulates a fish: what it wants, how it swims, and what it is worth. Each Step() first decides
 * on interest in the bait and on movement, lets the state override the heading and speed, and then
 * turns, animates and moves the figure against the walls. Two models, one for swimming and one for
 * the landed fish, share position and rotation, and `landed` picks which of them is animated.
 * LoadFish() has to come first, since it resets everything, a landed model included.
 */
#include "fishing/fish.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "actors/poly_query.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"

// The text is in a static buffer and holds until the next call. Kind 0 gives "chara/f01a.chr"; a
// kind out of range gives null.
const char* GetFishFileName(int kind) {
    static char name[32];
    if (!Within(kind, kFishKinds)) return nullptr;
    std::snprintf(name, sizeof name, "chara/f%02da.chr", kind + 1);
    return name;
}

// A chance of 0.3 passes for 300 of the 1000 possible values.
static bool rand_check(float chance) { return GameRand() % 1000 < ToInt(1000 * chance); }
// 20 to 119 frames; the one below gives 20 to 49.
static int GetActCnt() { return 20 + GameRand() % 100; }
static int GetActCnt2() { return 20 + GameRand() % 30; }

void CFish::Initialize() {
    *this = CFish();
    swimModel.Initialize();
    landedModel.Initialize();
}

// About as large as its kind is, seldom much larger.
static float DrawSize(const FISH_INFO& info) {
    const float n = nrnd(), range = info.sizeMax - info.sizeMin;
    // With sizes from 40 to 120, an n of 1 gives 60 and an n of -1 gives 30. The result is kept
    // between 20, half the least size, and 120.
    return std::clamp(info.sizeMin + n * range / (n >= 0 ? 4.0f : 8.0f), 0.5f * info.sizeMin, info.sizeMax);
}

void CFish::LoadFish(int newKind, Bytes pack, int textureBlock, CDataAlloc2& arena, int keepBlock) {
    if (!Within(newKind, kFishKinds)) return;
    constexpr float kSwimmingLength = 25;
    Initialize();
    swimModel.LoadPackData3(pack, "info.cfg", arena, textureBlock, &arena, keepBlock, 0);
    // Set only after loading, as Step() and Draw() take a negative kind for no fish.
    kind = newKind;
    size = DrawSize(GetFishInfo(kind));
    landedScale = size / GetFishInfo(kind).baseLength;
    // The two models have different lengths, so each needs its own scale to show the same size: 50
    // makes the swimming one twice as large.
    swimScale = size / kSwimmingLength;
}

void CFish::LoadLandedModel(Bytes pack, int textureBlock, CDataAlloc2& arena) {
    landedModel.LoadPackData3(pack, "info.cfg", arena, textureBlock, &arena, 0, 0);
}

void CFish::SetFoodPos(int newBait, const Vector& place, float newRadius) {
    bait = newBait;
    food = place;
    radius = newRadius;
}

void CFish::SetAngleMode() {
    state = kHangs;
    // Lasts until swimTimer runs out and DecideMovement() picks anew.
    movement = kStruggles;  // for a while
    targetSpeed = 0;
    landed = true;
}

void CFish::SetBattleMode() { state = kFights; }

void CFish::CalmDown() {
    state = kIdle;
    // Makes the next choice in DecideMovement() swimming rather than resting.
    movement = kNotStarted;
    landed = false;
}

// Both are kept together, so the fish stays in place when the other model is shown.
void CFish::SetPosition(const Vector& place) {
    swimModel.SetPosition(place);
    landedModel.SetPosition(place);
}

void CFish::SetReference(CFrame* frame) {
    for (const CCharacter* figure : {&swimModel, &landedModel}) {
        if (figure->model) figure->model->SetReference(frame);
    }
}

void CFish::DeleteReference() {
    for (const CCharacter* figure : {&swimModel, &landedModel}) {
        if (figure->model) figure->model->DeleteReference();
    }
}

// With sizes from 40 to 120 and points from 10 to 50, a size of 60 gives 20. Below the least size
// it falls towards half of the least points: 20 gives 5.
int CFish::GetFP() const {
    const FISH_INFO& info = GetFishInfo(kind);
    const auto least = static_cast<float>(info.pointsMin), most = static_cast<float>(info.pointsMax);
    if (size >= info.sizeMin)
        return ToInt(least + (most - least) * (size - info.sizeMin) / (info.sizeMax - info.sizeMin));
    return ToInt(least - 0.5f * least * (info.sizeMin - size) / (0.5f * info.sizeMin));
}

// --- What it decides

float CFish::Appetite() const { return Within(bait, kBaits) ? GetFishInfo(kind).appetite[bait] : 0; }

float CFish::FoodDistance() const {
    const Vector place = swimModel.GetPosition();
    return std::hypot(food.x - place.x, food.y - place.y, food.z - place.z);
}

bool CFish::IsTempted(float reach, float eagerness) const {
    // The distance is tested before chance, so bait out of reach draws no random number.
    return bait >= 0 && radius > 0 && FoodDistance() <= reach && rand_check(eagerness * Appetite());
}

bool CFish::LosesInterest() const { return bait < 0 || rand_check(0.1f); }

void CFish::DecideInterest() {
    constexpr float kMouth = 1;
    // An idle fish looks for bait at every step; in the other states it waits until the timer is
    // below 0.
    if (interestTimer >= 0 && state != kIdle) return;
    interestTimer = GetActCnt2();
    switch (state) {
        case kIdle:
            if (IsTempted(radius, 0.3f)) state = kApproaches;
            break;
        case kApproaches:
            if (IsTempted(kMouth, 0.5f)) state = kNibbles;
            // Comes after the temptation and overrides it: a fish that has just begun to nibble
            // can still leave.
            if (LosesInterest()) {
                state = kLeaves;
                interestTimer /= 2;
            }
            break;
        case kNibbles:
            if (IsTempted(kMouth, 0.5f)) state = kHooked;
            if (LosesInterest()) state = kLeaves;
            break;
        case kHooked:  // nobody has noticed
            state = kLeaves;
            // It stays away longer than usual, 40 to 98 frames; one that lost interest on its way
            // leaves for only 10 to 24.
            interestTimer *= 2;
            break;
        case kLeaves: state = kIdle; break;
        // Fighting and hanging fish aren't changed here; that is up to SetBattleMode(),
        // SetAngleMode() and CalmDown().
        default: break;
    }
}

void CFish::DecideMovement() {
    if (swimTimer > 0) return;
    movement = movement == kNotStarted || GameRand() % 2 ? kSwims : kRests;
    swimTimer = GetActCnt();
    targetSpeed = 0;
    if (movement == kRests) return;
    heading = AngleLimit(2 * kPi * rnd());
    // Swimming lasts 50 to 149 frames, resting 20 to 119.
    swimTimer += 30;
    targetSpeed = 0.2f + 0.5f * rnd();
}

// Runs after DecideMovement() and replaces its heading and speed, except when idle or hanging.
void CFish::Steer(float* turn, float* acceleration) {
    const Vector place = swimModel.GetPosition();
    const float toFood = LevelHeading(place, food);
    switch (state) {
        case kApproaches:
            heading = toFood;
            targetSpeed = FoodDistance() < 1 ? 0 : 0.1f;
            break;
        case kNibbles:
            heading = toFood;
            targetSpeed = 0;
            break;
        case kHooked:
            heading = AngleLimit(toFood + 0.2f * rnd());
            targetSpeed = 0;
            break;
        case kFights:
            // A new direction at every step, with turning and acceleration doubled, makes it
            // thrash about.
            heading = AngleLimit(2 * kPi * rnd());
            targetSpeed = 0.5f;
            *turn *= 2;
            *acceleration *= 2;
            break;
        case kLeaves:
            heading = AngleLimit(toFood - kPi);
            targetSpeed = 0.5f;
            break;
        default: break;
    }
}

void CFish::Move(std::span<const CCPoly> walls) {
    constexpr float kReach = 10, kWidth = 2;
    constexpr int kMostNear = 256;
    if (!walls.data()) return;  // the place isn't ready yet
    const float angle = swimModel.GetRotation().y;
    const Vector place = swimModel.GetPosition();
    const CBoxVu0 around{{place.x + kReach, place.y + kReach, place.z + kReach, 1},
                         {place.x - kReach, place.y - kReach, place.z - kReach, 1}};
    // Shared by all fish and overwritten by each call, so `found` is good only within this one.
    static CCPoly near[kMostNear];
    const std::span<const CCPoly> found(near, static_cast<size_t>(PickUpNearPoly(near, around, walls)));
    Vector next{place.x + speed * std::sin(angle), place.y, place.z + speed * std::cos(angle), 1}, hit;
    // A wall in the way cancels the step. CheckWidth() then keeps the body clear of walls, by more
    // for a larger fish.
    if (CheckHit(hit, found, place, next, 0, 0) >= 0) next = place;
    Vector free = next;
    CheckWidth(free, found, next, kWidth * landedScale, 0);
    SetPosition(free);
}

void CFish::Step(std::span<const CCPoly> walls) {
    constexpr int kMotionSwims = 0, kMotionStruggles = 1, kMotionRests = 6;
    if (kind < 0) return;
    float turn = 0.05f, acceleration = 0.01f;
    DecideInterest();
    DecideMovement();
    Steer(&turn, &acceleration);
    swimTimer--;
    interestTimer--;

    const float angle = AngleInterpolate(swimModel.GetRotation().y, heading, turn, kBySteps);
    const bool struggles = state == kHooked || state == kFights || movement == kStruggles;
    for (CCharacter* figure : {&swimModel, &landedModel}) {
        figure->SetRotation(0, angle, 0);
        figure->motionNo = struggles ? kMotionStruggles : movement == kRests ? kMotionRests : kMotionSwims;
    }
    // Approaches the target by at most one acceleration and stops exactly there: from 0.5 down to
    // 0.1 at 0.01 takes about 40 steps.
    speed =
        speed < targetSpeed ? std::min(speed + acceleration, targetSpeed) : std::max(speed - acceleration, targetSpeed);
    landedModel.SetScale(landedScale, landedScale, landedScale);
    swimModel.SetScale(swimScale, swimScale, swimScale);
    (landed ? landedModel : swimModel).Step();

    // A hanging fish doesn't swim. It goes to the origin without rotation, undoing the angle set
    // above, so that its place comes from the frame given to SetReference().
    if (state != kHangs) return Move(walls);
    SetPosition({0, 0, 0, 1});
    for (CCharacter* figure : {&swimModel, &landedModel}) figure->SetRotation(0, 0, 0);
}

void CFish::Draw() {
    if (kind < 0) return;
    (landed && HasOwnModel() ? landedModel : swimModel).Draw();
}
