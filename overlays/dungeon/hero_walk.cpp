#include "hero_walk.h"

#include <algorithm>
#include <cmath>

#include "actors/hero_steps.h"
#include "actors/poly_query.h"
#include "battle/floor.h"
#include "battle/hero_attack.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "battle/monster_record.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "dungeon/map_definition.h"
#include "graphics/vecmath.h"
#include "monster/monster_frame.h"
#include "sound/effects.h"

// Triangles around somebody, for one question.
static std::span<const CCPoly> GatherPolys(const Vector& at, float radius, float heightScale) {
    static CCPoly polys[2000];
    const int count = NowFloor->setCollisionData(polys, at, radius, heightScale);
    return std::span(polys).first(static_cast<size_t>(count));
}

void HeroWalk::Place(const Vector& pos, float heading) {
    StopHero();
    CharaMain.SetPosition(pos);
    CharaMain.SetRotation(0, heading, 0);
    CharaMain.motionFlags = kMotionRestart;
    CharaMain.ClothStep(-1);
    MainCamera.FollowOn();
    MainCamera.SetAngleSoon(AngleLimit(heading + kPi));
    MainCamera.SetFollow(pos.x, pos.y, pos.z);
    StepCamera(false);
    MainCamera.Step(-1);
    part = 1;
    KeepInSight(false);
    eye = MainCamera.pos;
}

// The stick, as the camera sees it.
static void ReadStick() {
    const float x = GamePad.GetLXf();
    const float y = GamePad.GetLYf();
    const auto [dirX, dirZ] = HeroSteps::WayOf(x, y, MainCamera.GetAngleH());
    BtActStatus.inputStrength = std::min(std::hypot(x, y), 1.0f);
    BtActStatus.inputDirX = dirX;
    BtActStatus.inputDirZ = dirZ;
}

// Forward, back, left or right of where he looks.
int HeroWalk::GuardedStep(float aside) {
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
    speed = speed > 0 ? std::max(speed - change, 0.0f) : std::min(speed + change, 0.0f);
}

// Off the ground, which he can't reach again by walking.
void HeroWalk::Leap() {
    Vector at = CharaMain.GetPosition();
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
    const auto polys = GatherPolys(from, kAround, 40);
    Vector move = wanted;
    move.y = CharaMain.velocity.y;
    MonsterMoveCheck(from, move, 0);
    Vector to = from;
    MoveCheck(to, CharaMain.ground, move, polys, from, 0);
    CheckWidth(to, polys, to, CharaMain.bodyRadius, 0);
    if (to.y < kDeepest) to.y = 0;
    CharaMain.SetPosition(to);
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

    if (CharaMain.motionStatus == kMotionEnds) landing = false;
    if (CharaMain.ground.onGround) {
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

void HeroWalk::StepCamera(bool free) {
    static constexpr float kTurn = 0.035f;
    static constexpr float kRise = 0.8f;
    static constexpr float kLowest = 4;
    static constexpr float kHighest = 70;
    static constexpr float kEyes = 16;  // above his feet
    static constexpr float kHighestGaze = 18, kGazeTurns = 0.05f, kLying = -9;
    if (free) {
        MainCamera.AddAngle(kTurn * -GamePad.GetRXf());
        const float height = MainCamera.GetHeight() + kRise * GamePad.GetRYf();
        MainCamera.SetHeight(std::clamp(height, kLowest, kHighest));
        if (GamePad.Down(kPadL1)) MainCamera.SetAngle(AngleLimit(CharaMain.GetRotation().y + kPi));
    }
    const Vector& hero = CharaMain.GetPosition();
    if (free && GamePad.GetRXf() == 0) DragAlong(BtActStatus.moveVector);
    float above = UserStatus->CheckLife() ? 0 : kLying;
    if (free && BtActStatus.lockTarget >= 0) {
        const Vector& target = MainMonstorUnit.slot[BtActStatus.lockTarget].lockonPos;
        LookPast(target);
        above = std::clamp(target.y - hero.y - kEyes, 0.0f, kHighestGaze);
    }
    // Whom he keeps in view may tower over him.
    gaze += (above - gaze) * kGazeTurns;
    MainCamera.SetFollow(hero.x, hero.y + kEyes + gaze, hero.z);
    if (MainCamera.pos == eye) MainCamera.pos = farEye;
    MainCamera.Step(1);
    KeepInSight(free);
    Shake();
    eye = MainCamera.pos;
}

// The hero stands between the eye and whom he keeps in view.
void HeroWalk::LookPast(const Vector& target) {
    static constexpr float kTurn = 0.06f;
    const Vector& hero = CharaMain.GetPosition();
    const float behind = LevelHeading(target, hero);
    MainCamera.SetAngle(AngleInterpolate(AngleLimit(MainCamera.targetAngle), behind, kTurn, kBySteps));
}

// The ground trembles under a heavy blow.
void HeroWalk::Shake() {
    BT_ACT_STATUS& act = BtActStatus;
    if (act.impactLength <= 0) return;
    const float lift = act.impactLength % 4 < 2 ? act.impactLevel : -act.impactLevel;
    MainCamera.pos.y += lift * 0.25f;
    act.impactLevel *= 1 - act.impactFactor;
    act.impactLength--;
}

// Like something on a string: whoever walks sideways turns it round behind him.
void HeroWalk::DragAlong(const Vector& move) {
    const float angle = MainCamera.targetAngle;
    const float distance = MainCamera.GetDistance();
    const float x = distance * std::sin(angle) - move.x;
    const float z = distance * std::cos(angle) - move.z;
    MainCamera.SetAngle(std::atan2(x, z));
}

// How far one sees from there until a great one is in the way: the eye doesn't belong inside it. Whom it runs over is
// seen all the same.
static float FreeOfGreatOnes(const Vector& from, const Vector& to, float length) {
    static constexpr float kRoundIt = 8;  // what towers over it
    static constexpr float kNearest = 24;
    Vector way;
    Lanes(way) = (Lanes(to) - Lanes(from)) / length;
    float free = length;
    for (int i = 0; i < kMonsters; i++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[i];
        if (!monster.IsThere() || monster.type != MONSTOR_DATA::kBoss) continue;
        const MONSTOR_MOV_COL& body = MainMonstorUnit.movCol[i];
        for (int sphere = 0; sphere < body.count; sphere++) {
            const Vector& middle = body.pos[sphere];
            const Vector toward = {middle.x - from.x, middle.y - from.y, middle.z - from.z, 0};
            const float ahead = toward.x * way.x + toward.y * way.y + toward.z * way.z;
            const float radius = body.radius[sphere] + kRoundIt;
            const float distance = std::hypot(toward.x, toward.y, toward.z);
            const float inside = radius * radius + ahead * ahead - distance * distance;
            if (distance < body.radius[sphere] || inside <= 0 || ahead <= 0) continue;
            free = std::min(free, std::max(ahead - std::sqrt(inside), kNearest));
        }
    }
    return free;
}

// The share of the way from him to the eye that nothing bars. What is as wide as a post hides him, too.
static float FreeShare(std::span<const CCPoly> polys, const Vector& from, const Vector& to) {
    static constexpr float kHalfPost = 4, kOffWall = 4, kNearest = 2;
    const float length = DistVector(from, to);
    const float level = std::max(std::hypot(to.x - from.x, to.z - from.z), 1.0f);
    float free = FreeOfGreatOnes(from, to, length);
    for (const float side : {0.0f, -kHalfPost, kHalfPost}) {
        const float x = side * (to.z - from.z) / level, z = side * (from.x - to.x) / level;
        const Vector start = {from.x + x, from.y, from.z + z, 1};
        Vector hit;
        if (CheckHit(hit, polys, start, {to.x + x, to.y, to.z + z, 1}, 1, 0) < 0) continue;
        free = std::min(free, std::max(DistVector(start, hit) - kOffWall, kNearest));
    }
    return free / length;
}

// Whoever runs toward the eye until a wall is behind it, or stands in a corner, would show nothing but his hair: it
// goes round him, the shorter way to where there is room.
void HeroWalk::GoRound(std::span<const CCPoly> polys, const Vector& from) {
    static constexpr float kNarrow = 0.7f, kOnlyHair = 0.25f, kRoom = 0.8f, kToward = 0.5f;
    static constexpr float kLook = kPi / 8, kTurn = 0.06f;
    const float eyeAngle = MainCamera.GetAngle();
    const float toward = BtActStatus.inputDirX * std::sin(eyeAngle) + BtActStatus.inputDirZ * std::cos(eyeAngle);
    // He looks where he wants to, and runs away from the eye as straight as he means to.
    const bool knowsBetter = GamePad.GetRXf() != 0 || GamePad.Down(kPadL1) || toward < -kToward;
    if (part > kNarrow || BtActStatus.lockTarget >= 0 || knowsBetter) roundWay = 0;
    if (knowsBetter) return;
    const bool begins = part < kOnlyHair || (part <= kNarrow && toward > kToward);
    for (float aside = kLook; begins && roundWay == 0 && aside < kPi; aside += kLook) {
        for (const float way : {1.0f, -1.0f}) {
            const float angle = eyeAngle + way * aside, distance = MainCamera.GetDistance();
            const Vector to = {from.x + distance * std::sin(angle), from.y + MainCamera.GetHeight(),
                               from.z + distance * std::cos(angle), 1};
            if (roundWay == 0 && FreeShare(polys, from, to) > kRoom) roundWay = way;
        }
    }
    MainCamera.AddAngle(roundWay * kTurn);
}

// Nothing stands between him and the eye: it comes as near as it must, and goes back slowly. The camera itself goes on
// from where it would be without walls, or it would tremble before them.
void HeroWalk::KeepInSight(bool free) {
    static constexpr float kBack = 0.02f;
    static constexpr float kRise = 18;
    const Vector from = MainCamera.ref;
    const Vector to = MainCamera.pos;
    const float length = DistVector(from, to);
    farEye = to;
    if (length < 1) return;
    const auto polys = GatherPolys(from, length + 8, 1);
    part = std::min(FreeShare(polys, from, to), part + kBack);
    if (free) GoRound(polys, from);
    // Near him it looks down on him.
    const float rise = kRise * (1 - part);
    MainCamera.pos = {from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part + rise,
                      from.z + (to.z - from.z) * part, 1};
}
