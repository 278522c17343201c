#include "town/hero/town_cameras.h"

#include <algorithm>
#include <cmath>

#include "actors/character.h"
#include "actors/poly_query.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/place_rows.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/hero/player_control_local.h"
#include "town/town_debug.h"

static constexpr float kEyeHeight = 14;
static constexpr float kNearDistance = 70, kFarDistance = 80;
static constexpr float kLowest = 5, kHighest = 60;
static constexpr float kLooksDown = 35;  // on narrow ground, and over low walls
static constexpr float kDegree = kPi / 180;

namespace {

struct TownCameras {
    int viewMode = 0;
    float viewHeading = 0;
    float viewPitch = 0;
    int turnFrames = 0;    // left of a turn behind the hero
    float raised = 0;      // by development keys, while the height is free
    bool changed = false;  // sides, and since then it has always had something around it
    Vector changedAt{};
};

}  // namespace

static constinit TownCameras cameras;

// --- Through the hero's eyes

int EdCheckViewMode() { return cameras.viewMode; }
void EdViewModeOff() { cameras.viewMode = 0; }
float EdAGetViewAngleH() { return cameras.viewHeading; }
float EdAGetViewAngleV() { return cameras.viewPitch; }
void EdASetViewAngle(float heading, float pitch) {
    cameras.viewHeading = heading;
    cameras.viewPitch = pitch;
}

void EdEyeCamera(CCamera& view, const CCharacter& hero) {
    static constexpr float kAhead = 10;
    const Vector& feet = hero.GetPosition();
    const Vector eye{feet.x, feet.y + kEyeHeight, feet.z, 1};
    const float level = std::cos(cameras.viewPitch) * kAhead;
    view.SetPos(eye);
    view.SetRef(eye.x + std::sin(cameras.viewHeading) * level, eye.y - std::sin(cameras.viewPitch) * kAhead,
                eye.z + std::cos(cameras.viewHeading) * level);
}

void SwitchView(const CCameraFollow& camera, CCamera& view, const CCharacter& hero) {
    cameras.viewMode = !cameras.viewMode;
    if (!cameras.viewMode) return;
    view.SetPos(camera.pos);
    view.SetRef(camera.ref);
    EdASetViewAngle(hero.GetRotation().y, 0);
}

// In a town the left stick looks around. In a house it walks and turns him, and the right one looks up and down.
void EyeCamera(CCamera& view, const CCharacter& hero, int interior) {
    static constexpr float kTurn = 0.02f, kDown = 0.65f, kUp = -1;
    const float x = interior ? 0 : GetLXf();
    const float y = interior ? -GetRYf() : -GetLYf();
    cameras.viewHeading = AngleLimit(cameras.viewHeading - kTurn * x);
    if (y > 0 ? cameras.viewPitch < kDown : cameras.viewPitch > kUp) cameras.viewPitch += kTurn * y;
    EdEyeCamera(view, hero);
}

// --- Behind the hero

void EdInitCameraParam(CCameraFollow* camera) {
    if (!camera) return;
    camera->SetDistance(kNearDistance);
    camera->SetHeight(kLowest);
}

namespace {

// What the surroundings allow the camera in this frame. Left and right are those of the picture.
struct Freedom {
    bool open = true;  // nothing stands between it and the hero, or behind it
    bool turnLeft = true;
    bool turnRight = true;
};

// How far a wall is on either side of the eye.
struct Clearance {
    float left = 1e6f;
    float right = 1e6f;
};

}  // namespace

static Vector Difference(const Vector& a, const Vector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z, 0}; }
static Vector Level(const Vector& v) { return {v.x, 0, v.z, 0}; }
static Vector Normalized(const Vector& v) {
    Vector out;
    sceVu0Normalize(out, v);
    return out;
}

// Swings the camera to where an obstacle lets it see the hero, on the side with more room.
static void CameraAutoMove(CCameraFollow& camera, const Vector& point, const Clearance& clearance) {
    const Vector way = Level(Difference(point, camera.ref));
    const float distance = DistVector(way) + 0.1f;
    const float excess = distance - kNearDistance;
    float turn = std::clamp(excess < 0 ? -excess / 10 : excess / 15, 0.05f, 2.0f);
    if (excess < 0) turn *= 2;
    camera.SetDistance(distance);
    camera.SetAngle(std::atan2(way.x, way.z));
    camera.AddAngle(clearance.left < clearance.right ? -0.2f * turn : 0.2f * turn);
    if (distance < 0.8f * kNearDistance) camera.AddHeight(1);
}

static void KeepFromWall(CCameraFollow& camera, std::span<const CCPoly> polys, Freedom& freedom) {
    Vector clear;
    if (!CheckCameraWidth(clear, polys, camera.pos, 10, 0)) return;
    const Vector now = Normalized(Level(Difference(camera.ref, camera.pos)));
    const Vector wanted = Normalized(Level(Difference(camera.ref, clear)));
    Vector turn;
    sceVu0OuterProduct(turn, now, wanted);
    camera.SetAngleSoon(std::atan2(-wanted.x, -wanted.z));
    if (turn.y > 0) freedom.turnLeft = false;
    if (turn.y < 0) freedom.turnRight = false;
}

// How far the wall on one side is. One that is seen from behind is no obstacle, but it can't be gone through either.
static void LookAside(const Vector& eye, const Vector& side, std::span<const CCPoly> polys, float& clearance,
                      bool& mayTurn) {
    static constexpr float kReach = 100, kTooClose = 5;
    const Vector way = Normalized(side);
    const Vector to{eye.x + way.x * kReach, eye.y, eye.z + way.z * kReach, 1};
    Vector hit;
    const int index = CheckHit(hit, polys, eye, to, 1, 0);
    if (index < 0) return;
    const float distance = DistVector(hit, eye);
    const Vector normal = Normalized(polys[static_cast<size_t>(index)].normal);
    if (sceVu0InnerProduct(way, normal) > 0.001f) {
        clearance = distance;
    } else if (distance < kTooClose) {
        mayTurn = false;
    }
}

// Walls between the hero and the camera, and as far again behind it. True: there are any.
static bool GoRoundObstacles(CCameraFollow& camera, std::span<const CCPoly> polys, Freedom& freedom) {
    const Vector eye = camera.pos;
    const Vector ahead = Difference(camera.ref, eye);
    const Vector behind{eye.x - ahead.x, eye.y - ahead.y, eye.z - ahead.z, 1};

    Clearance clearance;
    LookAside(eye, {ahead.z, 0, -ahead.x, 0}, polys, clearance.left, freedom.turnLeft);
    LookAside(eye, {-ahead.z, 0, ahead.x, 0}, polys, clearance.right, freedom.turnRight);

    PolyHit hits[32];
    const int count = CheckHits(hits, polys, camera.ref, behind, 1, 0);
    if (count == 0) return false;
    const auto facing = [&](int i) {
        return sceVu0InnerProduct(polys[static_cast<size_t>(hits[i].index)].normal, ahead);
    };
    int inFront = 0;  // of the eye, from the hero on
    while (inFront < count && sceVu0InnerProduct(Difference(hits[inFront].pos, eye), ahead) >= 0) inFront++;
    if (inFront == 0) {
        if (facing(0) < 0) {
            CameraAutoMove(camera, hits[0].pos, clearance);
            freedom.open = false;
        }
        return true;
    }
    freedom.open = false;
    for (int i = 0; i < inFront; i++) {  // in front of the first wall that the hero sees
        if (facing(i) > 0) {
            CameraAutoMove(camera, hits[i].pos, clearance);
            break;
        }
    }
    return true;
}

static void StayAboveFloor(CCameraFollow& camera, std::span<const CCPoly> polys) {
    static constexpr float kProbe = 15, kAbove = 18;
    const Vector from{camera.pos.x, camera.pos.y + kProbe, camera.pos.z, 1};
    Vector floor;
    const int index = CheckHitVertical(floor, polys, from, -100, 0);
    if (index < 0 || std::abs(Normalized(polys[static_cast<size_t>(index)].normal).y) <= 0.5f) return;
    if (camera.pos.y >= floor.y + kAbove) return;
    camera.pos.y = floor.y + kAbove;
    camera.SetHeight(camera.pos.y - camera.ref.y - 0.01f);
}

// Walls that he looks over would hide him up to the neck if the camera were low.
static bool IsBehindLowWall(const CCameraFollow& camera, const Vector& feet, std::span<const CCPoly> polys) {
    static constexpr float kKnees = 5;
    const Vector knees{feet.x, feet.y + kKnees, feet.z, 1};
    Vector hit;
    const int index = CheckHit(hit, polys, knees, {camera.pos.x, camera.ref.y + kLowest, camera.pos.z, 1}, 1, 0);
    return index >= 0 && polys[static_cast<size_t>(index)].groundKind == kFloorNarrow;
}

// When it was pushed too close or too high, it looks from the other side. Where that is no better, it puts up with it
// until the hero has gone on.
static void ChangeSides(CCameraFollow& camera) {
    constexpr float kGoneOn = 50;
    if (camera.GetDistance() >= 0.5f * kNearDistance && camera.GetHeight() <= kHighest) return;
    if (cameras.changed && DistVector(camera.ref, cameras.changedAt) < kGoneOn) return;
    cameras.changed = true;
    cameras.changedAt = camera.ref;
    camera.SetDistance(kNearDistance);
    camera.SetHeight(10);
    camera.SetAngleSoon(camera.GetAngle());
    camera.AddAngle(3.14f);
    const float wall = GetPlaceRow(MapNo).wall;
    if (wall > 0 && camera.pos.z > wall) camera.SetAngleSoon(3.14f);
    camera.Step(-1);
}

// The right stick or the shoulder buttons. False: neither turns it.
static bool TurnByHand(CCameraFollow& camera, const Freedom& freedom) {
    const float x = GetRXf(), y = GetRYf();
    if (EdDebugCameraFlag || camera.GetHeight() < 30) camera.AddHeight(-y);
    if (x != 0) {
        if (x > 0 ? freedom.turnLeft : freedom.turnRight) camera.AddAngle(-0.03f * x);
        return true;
    }
    if (freedom.turnLeft && PadOn(kPadR1)) {
        camera.AddAngle(-kDegree);
    } else if (freedom.turnRight && PadOn(kPadL1)) {
        camera.AddAngle(kDegree);
    } else {
        return false;
    }
    return true;
}

// It comes along when the hero walks sideways, and swings round when he walks toward it.
static void TurnByWalk(CCameraFollow& camera, const Stick& stick, float walked, const Freedom& freedom) {
    static constexpr float kFullSpeed = 1.6f;
    float side = stick.x;
    if (stick.y > 0.05f) {
        side = stick.x >= 0 ? std::max(stick.x, 0.5f) : std::min(stick.x, -0.5f);
        if (!freedom.turnLeft) side = 0.5f;
        if (!freedom.turnRight) side = -0.5f;
    }
    const float pull = side * walked / kFullSpeed / 2;
    if (pull > 0.1f && freedom.turnLeft) camera.AddAngle(-2 * kDegree * std::clamp(stick.x, 0.4f, 1.0f));
    if (pull < -0.1f && freedom.turnRight) camera.AddAngle(-2 * kDegree * std::clamp(stick.x, -1.0f, -0.4f));
}

static void KeepDistance(CCameraFollow& camera) {
    const float distance = camera.GetDistance();
    if (distance > kFarDistance) camera.AddDistance((kFarDistance - distance) / 10);
    if (distance < kNearDistance) camera.AddDistance((kNearDistance - distance) / 10);
}

static void KeepHeight(CCameraFollow& camera, float lowest) {
    if (EdDebugCameraFlag) {
        if (GamePad.On2(kPadR1)) cameras.raised += 2;
        if (GamePad.On2(kPadL1)) cameras.raised -= 2;
        return;
    }
    camera.SetHeight(std::clamp(camera.GetHeight(), lowest, kHighest));
    if (camera.GetHeight() > kLowest) camera.AddHeight(-std::clamp((camera.GetHeight() - lowest) * 0.05f, 0.15f, 0.5f));
}

static void TurnBehindHero(CCameraFollow& camera, const CCharacter& hero, const Freedom& freedom) {
    static constexpr int kFrames = 30;
    static constexpr float kTurn = 0.1f;
    if (PadOn(kPadCircle)) cameras.turnFrames = kFrames;
    if (cameras.turnFrames <= 0) return;
    const int side = AngleCmp(hero.GetRotation().y - kPi, camera.GetAngle(), kTurn);
    const bool mayTurn = side < 0 ? freedom.turnLeft : side > 0 && freedom.turnRight;
    if (mayTurn) camera.AddAngle(static_cast<float>(side) * kTurn);
    cameras.turnFrames = mayTurn ? cameras.turnFrames - 1 : 0;
}

void EdStayInRoom(CCameraFollow& camera, CEditGround& ground) {
    static constexpr float kShare = 0.8f;  // of the way to there
    if (!GetPlaceRow(MapNo).rooms) return;
    const Vector &eye = camera.pos, &hero = camera.ref;
    CBoxVu0 box;
    VectorMax(box.max, eye, hero);
    VectorMin(box.min, eye, hero);
    CNearPolys polys;
    polys.Add([&](std::span<CCPoly> room) { return ground.PickUpCameraPoly(room, box, 0xFFFF); });
    Vector hit;
    if (CheckHit(hit, polys.All(), hero, eye, 1, 0) < 0) return;
    Lanes(camera.pos) = Lanes(hero) + (Lanes(hit) - Lanes(hero)) * kShare;
    camera.pos.w = 1;
}

void FollowHero(const ED_MOVE_CHARA_INFO& info, const WalkedWay& way) {
    static constexpr float kRise = 1;  // a frame
    CCameraFollow& camera = *info.camera;
    const Vector step = Difference(way.to, way.from);
    camera.FollowOn();
    camera.SetFollow(way.to.x + 7 * step.x, way.to.y + 2 * step.y + cameras.raised + kEyeHeight, way.to.z + 7 * step.z);

    const MoveCheckInfo& ground = info.chara->ground;
    const bool narrow = ground.onGround && ground.footPoly.groundKind == kFloorNarrow;
    float lowest = narrow ? kLooksDown : kLowest;
    Freedom freedom;
    if (!EdDebugMoveFlag) {
        const float reach = 2 * DistVector(camera.pos, camera.ref);
        const Vector& eye = camera.pos;
        const CBoxVu0 box{{eye.x + reach, eye.y + 100, eye.z + reach, 1},
                          {eye.x - reach, eye.y - 100, eye.z - reach, 1}};
        CNearPolys polys;
        polys.Add([&](std::span<CCPoly> room) {
            return info.ground->PickUpCameraPoly(room, box, info.fishing ? 1 : 0xFFFF);
        });
        KeepFromWall(camera, polys.All(), freedom);
        const bool obstacles = GoRoundObstacles(camera, polys.All(), freedom);
        StayAboveFloor(camera, polys.All());
        if (IsBehindLowWall(camera, way.to, polys.All()))
            lowest = std::clamp(camera.GetHeight() + kRise, lowest, kLooksDown);
        if (obstacles && !narrow) ChangeSides(camera);
        if (!obstacles) cameras.changed = false;
    }
    const bool byHand = TurnByHand(camera, freedom);
    KeepDistance(camera);
    if (!byHand) TurnByWalk(camera, way.stick, DistVector(step), freedom);
    if (freedom.open) camera.SetDistance(kNearDistance);
    KeepHeight(camera, lowest);
    TurnBehindHero(camera, *info.chara, freedom);
}
