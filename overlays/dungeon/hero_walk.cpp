/*
 * Moves the hero one frame at a time and chooses the motion that shows it. Step takes its wish
 * from the stick, or from the drive of an attack or push, and hands it to Move, which tests it
 * against monsters and polygons; a leap goes its own way instead. What the ground says afterwards
 * can replace the motion, and a request in BtActStatus replaces it last. BtActStatus also carries
 * drive, height and landing over to the next frame.
 */
#include "hero_walk.h"

#include <algorithm>
#include <cmath>

#include "actors/hero_steps.h"
#include "actors/poly_query.h"
#include "battle/floor.h"
#include "battle/hero_attack.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "dungeon/map_definition.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "sound/effects.h"

void HeroWalk::Place(const Vector& pos, float heading) {
    StopHero();
    CharaMain.SetPosition(pos);
    CharaMain.SetRotation(0, heading, 0);
    CharaMain.motionFlags = kMotionRestart;
    CharaMain.ClothStep(-1);
}

// The stick, as the camera sees it.
static void ReadStick() {
    const float x = GamePad.GetLXf();
    const float y = GamePad.GetLYf();
    const auto [dirX, dirZ] = HeroSteps::WayOf(x, y, MainCamera.GetAngleH());
    // The cap keeps a diagonal from being faster: (1, 1) has a length of 1.41 and counts as 1.
    BtActStatus.inputStrength = std::min(std::hypot(x, y), 1.0f);
    BtActStatus.inputDirX = dirX;
    BtActStatus.inputDirZ = dirZ;
}

// Forward, back, left or right of where he looks.
int HeroWalk::GuardedStep(float aside) {
    // `aside` has to lie within half a turn to either side, as AngleLimit leaves it in Walk. A
    // quarter turn, 1.57, is between the limits 0.79 and 2.36 and positive, so it gives 19 + 2 =
    // 21.
    if (std::abs(aside) < kPi / 4) return kGuardedStep;
    if (std::abs(aside) > kPi * 3 / 4) return kGuardedStep + 1;
    return kGuardedStep + (aside > 0 ? 2 : 3);
}

// He turns where he goes, unless he keeps a monster in view. Returns his motion.
int HeroWalk::Walk(Vector& move, float& motionSpeed) {
    static constexpr float kQuick = 1.4f;
    static constexpr float kGlued = 0.4f;
    static constexpr float kOnGuardShare = 0.7f;
    const float push = BtActStatus.inputStrength * (StatusErrCheck(kErrorGlue) ? kGlued : 1);
    const bool isOnGuard = BtActStatus.lockTarget >= 0;
    if (push == 0) return isOnGuard ? kOnGuard : kStanding;
    const float heading = std::atan2(BtActStatus.inputDirX, BtActStatus.inputDirZ);
    // The shares multiply: a full push with glue and a monster in view gives 0.4 * 0.7 = 0.28 of
    // run_speed.
    const float speed = run_speed * push * (Session.BtBySpeedFlag ? kQuick : 1) * (isOnGuard ? kOnGuardShare : 1);
    move.x = std::sin(heading) * speed;
    move.z = std::cos(heading) * speed;
    if (isOnGuard) return GuardedStep(AngleLimit(heading - CharaMain.GetRotation().y));
    CharaMain.SetRotation(0, AngleInterpolate(CharaMain.GetRotation().y, heading, HeroSteps::kTurn, kBySteps), 0);
    if (push > HeroSteps::kRuns) return kRunning;
    motionSpeed = HeroSteps::MotionSpeed(push);
    return kWalking;
}

// Who attacks goes forward by himself, and who is pushed backward, until that has worn off.
static void Drive(Vector& move) {
    float& speed = BtActStatus.driveSpeed;
    const float heading = CharaMain.GetRotation().y;
    move.x = std::sin(heading) * speed;
    move.z = std::cos(heading) * speed;
    const float change = BtActStatus.driveChange;
    // Worn down after it was used, and stopped at 0 so that it can't change sign: 1.0 with a
    // change of 0.4 drives 1.0, 0.6, 0.2, then nothing.
    speed = speed > 0 ? std::max(speed - change, 0.0f) : std::min(speed + change, 0.0f);
}

// Off the ground, which he can't reach again by walking.
void HeroWalk::Leap() {
    Vector at = CharaMain.GetPosition();
    // The floor isn't searched for here but follows from the last height: at 10 with 4 below him
    // it is 6, and a drop of 5 ends at 6.
    const float floor = at.y - BtActStatus.heightAboveFloor;
    at.y = std::max(at.y + BtActStatus.leapVelocity.y, floor);
    BtActStatus.leapVelocity.y -= HeroSteps::kGravity;
    BtActStatus.heightAboveFloor = at.y - floor;
    CharaMain.SetPosition(at);
    CharaMain.velocity = {};
}

void HeroWalk::Move(const Vector& wanted) {
    static constexpr float kAround = 24;
    static constexpr float kDeepest = -400;
    const Vector from = CharaMain.GetPosition();
    static CCPoly around[2000];
    const std::span polys(around, static_cast<size_t>(NowFloor->setCollisionData(around, from, kAround, 40)));
    Vector move = wanted;
    // Only the level part of `wanted` counts; up and down come from the fall speed.
    move.y = CharaMain.velocity.y;
    MonsterMoveCheck(from, move, 0);
    Vector to = from;
    MoveCheck(to, CharaMain.ground, move, polys, from, 0);
    CheckWidth(to, polys, to, CharaMain.bodyRadius, 0);
    if (to.y < kDeepest) to.y = 0;
    CharaMain.SetPosition(to);
    // Gravity is added after the move, so it counts from the next frame on.
    CharaMain.velocity.y = std::max(CharaMain.velocity.y - HeroSteps::kGravity, -HeroSteps::kTopSpeed);
    BtActStatus.moveVector = {to.x - from.x, to.y - from.y, to.z - from.z, 0};
    BtActStatus.heightAboveFloor = CharaMain.ground.footFound ? to.y - CharaMain.ground.footPos.y : 0;
}

void HeroWalk::Step(bool free) {
    Vector move{};
    int motion = kStanding;
    float motionSpeed = -1;
    int flags = 0;
    bool& landing = BtActStatus.landing;
    BtActStatus.inputStrength = 0;
    if (free) ReadStick();
    if (IsHeroBusy()) {
        landing = false;
        Drive(move);
    } else if (free && !landing && CharaMain.ground.onGround) {
        motion = Walk(move, motionSpeed);
    }
    if (BtActStatus.leaping) {
        Leap();
    } else {
        Move(move);
    }

    // Tested before a new landing can be set below, or the end of an older motion would cut that
    // one off at once.
    if (CharaMain.motionStatus == kMotionEnds) landing = false;
    if (CharaMain.ground.onGround) {
        // This has to come before the speed is cleared, as it needs what the fall has built up.
        if (CharaMain.velocity.y < -HeroSteps::kLandsHard) {
            landing = true;
            flags = kMotionRestart;
        }
        CharaMain.velocity = {};
    } else if (CharaMain.velocity.y < -HeroSteps::kFalls) {
        motion = kFalling;
    }
    if (landing) {
        motion = kLanding;
        flags |= kMotionHold;
    }
    // The stance after an attack is his own when he goes on.
    const bool isStance = BtActStatus.motionRequest == kOnGuard && !IsHeroBusy();
    // A request wins over walking, falling and landing alike; 0 means there is none.
    if (BtActStatus.motionRequest > 0 && !isStance) motion = BtActStatus.motionRequest;
    if (Session.driveNoInterpolate) flags |= kMotionRestart;
    Session.driveNoInterpolate = 0;
    CharaMain.motionNo = motion;
    CharaMain.motionFlags = flags;
    CharaMain.motionSpeed = motionSpeed;
    CharaMain.Step();
    CharaMain.ShadowStep();
    CharaMain.ClothStep(0);
}
