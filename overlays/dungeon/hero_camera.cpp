#include "hero_camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "battle/floor.h"
#include "battle/hero_status.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "encounters.h"
#include "graphics/vecmath.h"
#include "sight_lines.h"

static std::span<const CCPoly> GatherWalls() {
    static CCPoly walls[4000];
    return {walls, static_cast<size_t>(NowFloor->setCollisionData(walls, HeroEyes(), FightView::kFight, 1))};
}

void HeroCamera::Place() {
    *this = HeroCamera();
    const Vector eyes = HeroEyes();
    MainCamera.FollowOn();
    MainCamera.SetAngleSoon(AngleLimit(CharaMain.GetRotation().y + kPi));
    MainCamera.SetDistance(kUsual);
    MainCamera.SetFollow(eyes.x, eyes.y, eyes.z);
    MainCamera.Step(-1);
    walls = GatherWalls();
    KeepBeforeWalls();
    eye = MainCamera.pos;
}

void HeroCamera::Step(bool free) {
    walls = GatherWalls();
    fight.LookAround(walls, free);
    if (free) Turn();
    Follow();
    // It goes on from where it would be without walls, or it would tremble before them.
    if (MainCamera.pos == eye) {
        MainCamera.pos = farEye;
        MainCamera.ref = farRef;
    }
    if (cuts) {  // whoever stands with his back to a wall is seen from aside
        MainCamera.SetAngleSoon(AngleLimit(MainCamera.targetAngle + TurnToSee(HeroEyes(), kPi)));
        MainCamera.Step(-1);
    }
    fight.GoRound(patience == 0);
    Swing(free && IsOnTheWay() ? TurnRoundCorner() : 0);
    MainCamera.Step(1);
    LetHandFollow();
    KeepBeforeWalls();
    Shake();
    eye = MainCamera.pos;
}

// As the player wants it. Else it is like something on a string: whoever walks sideways turns it round behind him.
void HeroCamera::Turn() {
    static constexpr float kTurn = 0.035f, kRise = 0.8f;  // a frame
    static constexpr float kLowest = 4, kHighest = 70;    // above his eyes
    static constexpr int kPatience = 60;
    const float height = MainCamera.GetHeight() + kRise * GamePad.GetRYf();
    MainCamera.SetHeight(std::clamp(height, kLowest, kHighest));
    patience = std::max(patience - 1, 0);
    if (GamePad.GetRXf() != 0 || GamePad.Down(kPadL1)) {
        patience = kPatience;
        MainCamera.AddAngle(kTurn * -GamePad.GetRXf());
        if (GamePad.Down(kPadL1)) MainCamera.SetAngle(AngleLimit(CharaMain.GetRotation().y + kPi));
        return;
    }
    const float angle = MainCamera.targetAngle, distance = MainCamera.GetDistance();
    const Vector& move = BtActStatus.moveVector;
    MainCamera.SetAngle(std::atan2(distance * std::sin(angle) - move.x, distance * std::cos(angle) - move.z));
}

// In a fight the middle of the picture lies between the two, and the eye is as far away as it takes to see both. It
// doesn't look far beyond him, or the picture would end at his knees.
void HeroCamera::Follow() {
    static constexpr float kGlide = 0.08f;                  // of the way, a frame
    static constexpr float kToFoe = 0.45f, kFarthest = 28;  // of the way to whom he fights, but no farther
    static constexpr float kBeyond = 0.4f;                  // of that, as far as it leads away from the eye
    static constexpr float kUp = 8, kLying = -9;
    static constexpr float kBeside = 20, kMostBack = 46;  // what one sees beside them, and how far the eye goes for it
    const Vector eyes = HeroEyes();
    Vector middle = {0, UserStatus->CheckLife() ? 0 : kLying, 0, 0};
    float wanted = 0;  // from the middle
    if (const FightView::Figure* const foe = fight.Foe()) {
        Vector way;
        Lanes(way) = Lanes(foe->Middle()) - Lanes(eyes);
        const float angle = MainCamera.GetAngle(), level = std::hypot(way.x, way.z);
        const float share = std::min(kToFoe, kFarthest / std::max(level, 1.0f));
        const float beyond = std::max(-way.x * std::sin(angle) - way.z * std::cos(angle), 0.0f) * kBeyond;
        middle = {(way.x + beyond * std::sin(angle)) * share, std::clamp(way.y * kToFoe, 0.0f, kUp),
                  (way.z + beyond * std::cos(angle)) * share, 0};
        const float aside = std::abs(way.x * std::cos(angle) - way.z * std::sin(angle)) * (1 - share);
        wanted = std::max((aside + kBeside) / kPictureHalfWidth, foe->height / 2 / kPictureHalfHeight);
    }
    Lanes(lead) += (Lanes(middle) - Lanes(lead)) * kGlide;
    back += (std::clamp(wanted - kUsual, 0.0f, kMostBack) - back) * kGlide;
    MainCamera.SetFollow(eyes.x + lead.x, eyes.y + lead.y, eyes.z + lead.z);
    MainCamera.SetDistance(kUsual + back);
}

// Round corners.

// Nobody whom he fights is near yet.
bool HeroCamera::IsOnTheWay() const {
    static constexpr float kWithinReach = 80;
    return !fight.Foe() || DistVector(CharaMain.GetPosition(), fight.Foe()->foot) > kWithinReach;
}

// How far it has to turn, on the way to behind him, until nothing bars the view of his eyes when they are there.
float HeroCamera::TurnToSee(const Vector& eyes, float toBehind) const {
    static constexpr float kTry = 0.12f;                    // radians, from one try to the next
    static constexpr float kFree = 0.8f, kClearly = 0.05f;  // of the way to the eye: enough, and worth a turn
    float turn = 0, most = 0;
    for (float next = 0; most < kFree && next < std::abs(toBehind) + kTry; next += kTry) {
        const float there = std::copysign(std::min(next, std::abs(toBehind)), toBehind);
        const float share = FreeShare(walls, eyes, EyeAt(eyes, MainCamera.targetAngle + there));
        if (share < most + kClearly) continue;
        turn = there;
        most = share;
    }
    return turn;
}

// A corner would hide whoever runs round it. So the eye has to go after him as soon as it does, or will in a moment.
float HeroCamera::TurnRoundCorner() const {
    static constexpr float kSoon = 26, kBody = 8;  // so far he runs meanwhile, but not into a wall
    if (patience > 0 || BtActStatus.inputStrength == 0) return 0;
    const Vector eyes = HeroEyes();
    const float heading = CharaMain.GetRotation().y, toBehind = AngleLimit(heading + kPi - MainCamera.targetAngle);
    const auto ahead = [&](float way) {
        return Vector{eyes.x + way * std::sin(heading), eyes.y, eyes.z + way * std::cos(heading), 1};
    };
    const float room = WallAhead(walls, eyes, ahead(kSoon + kBody)) - kBody;
    const float now = TurnToSee(eyes, toBehind), soon = TurnToSee(ahead(std::clamp(room, 0.0f, kSoon)), toBehind);
    return std::abs(now) > std::abs(soon) ? now : soon;
}

// At once, without the lag with which it glides after him: that would be too late.
void HeroCamera::Swing(float turn) {
    static constexpr float kShare = 0.3f, kFastest = 0.07f;  // a frame: of the turn, and radians
    static constexpr float kGently = 0.2f;                   // so much of a change of speed, a frame
    swing += (std::clamp(kShare * turn, -kFastest, kFastest) - swing) * kGently;
    const Vector& ref = MainCamera.ref;
    const float x = MainCamera.pos.x - ref.x, z = MainCamera.pos.z - ref.z;
    MainCamera.pos.x = ref.x + x * std::cos(swing) + z * std::sin(swing);
    MainCamera.pos.z = ref.z + z * std::cos(swing) - x * std::sin(swing);
    MainCamera.angle += swing;
    MainCamera.targetAngle += swing;
}

// The thumb needs a moment to follow the swing. Until then the stick means what it meant, or he would run in a curve.
void HeroCamera::LetHandFollow() {
    static constexpr float kLags = 0.9f;  // so much is left a frame later
    unfollowed = unfollowed * kLags + swing;
    MainCamera.angleH = AngleLimit(MainCamera.angleH - unfollowed);
}

// Before a wall it comes nearer, as long as he fits into the picture. Where that isn't enough, and until it is there,
// it looks through the wall.
void HeroCamera::KeepBeforeWalls() {
    static constexpr float kGlide = 0.03f;  // of the way, a frame
    static constexpr float kNearest = 60;
    const Vector from = HeroEyes(), to = MainCamera.pos;
    farEye = to;
    farRef = MainCamera.ref;
    const float free = FreeShare(walls, from, to);
    const float wanted = std::max(free, std::min(kNearest / std::max(DistVector(from, to), 1.0f), 1.0f));
    const bool atOnce = std::exchange(cuts, false);
    part = atOnce ? wanted : std::clamp(wanted, part - kGlide, part + kGlide);
    Lanes(MainCamera.pos) = Lanes(from) + (Lanes(to) - Lanes(from)) * part;
    Lanes(MainCamera.ref) = Lanes(from) + (Lanes(MainCamera.ref) - Lanes(from)) * part;
    VuSight next = {.eye = MainCamera.pos, .feet = CharaMain.GetPosition()};
    OpenWalls(next, part > free);
    if (!atOnce) FadeFrom(sight, next);
    sight = next;
}

// Those from right behind the eye to him, also a bit aside: in a corner it stands behind two. Beside a wall it is among
// the things there. What he could open stays in sight.
void HeroCamera::OpenWalls(VuSight& next, bool isBarred) const {
    static constexpr float kAside = 8.5f, kBesideHim = 5, kBehind = 6;
    static constexpr float kFaint = 0.6f;
    const Vector eyes = HeroEyes(), &pos = MainCamera.pos, way = LevelDirection(pos, eyes);
    for (const int side : {0, -1, 1}) {
        const float x = static_cast<float>(side) * way.z, z = static_cast<float>(-side) * way.x;
        const Vector from = {pos.x + kAside * x - kBehind * way.x, pos.y, pos.z + kAside * z - kBehind * way.z, 1};
        const Vector to = {eyes.x + kBesideHim * x, eyes.y, eyes.z + kBesideHim * z, 1};
        PolyHit hits[8];
        const int count = CheckHits(hits, walls, from, to, 0, 0);
        for (int i = 0; i < count; i++) Open(next, walls[static_cast<size_t>(hits[i].index)], isBarred);
    }
    if (!StandsAtDoor(next.feet)) return;
    for (VuOpenWall& wall : std::span(next.openWall, static_cast<size_t>(next.openWalls))) {
        wall.wall = std::max(wall.wall, kFaint);
        wall.things = kFaint;
    }
}

static constexpr float kThick = 18;   // a wall, as a rack
static constexpr float kFace = 2.5f;  // how far its stones stand out

// While the eye is before a wall, only the things there are in its way: all of them, or a jar would hang in the air
// without its shelf. Of parallel walls the one next to him counts.
void HeroCamera::Open(VuSight& next, const CCPoly& poly, bool isBarred) {
    static constexpr float kThings = 16;  // how far they stand out
    static constexpr float kParallel = 0.95f;
    const float length = std::hypot(poly.normal.x, poly.normal.z);
    if (length <= std::abs(poly.normal.y)) return;
    float x = poly.normal.x / length, z = poly.normal.z / length;
    const auto along = [&](const Vector& point) { return x * point.x + z * point.z; };
    if (along(HeroEyes()) < along(poly.vertex[0])) x = -x, z = -z;
    const float at = along(poly.vertex[0]), face = at + kFace;
    const bool isBehind = along(next.eye) < at;
    if (isBehind && !isBarred) return;
    const VuOpenWall wall = {x, z, at - kThick, face, at + kThings, isBehind ? 0.0f : 1.0f, 0};
    int slot = 0;
    while (slot < next.openWalls && x * next.openWall[slot].x + z * next.openWall[slot].z < kParallel) slot++;
    if (slot == kMaxOpenWalls || (slot < next.openWalls && next.openWall[slot].face >= face)) return;
    next.openWall[slot] = wall;
    next.openWalls = std::max(next.openWalls, slot + 1);
}

// Also from its other side.
static bool IsSame(const VuOpenWall& wall, const VuOpenWall& other) {
    static constexpr float kSame = 0.999f;
    const float turn = wall.x * other.x + wall.z * other.z;
    const float at = (other.face - kFace) * std::copysign(1.0f, turn);
    return std::abs(turn) > kSame && std::abs(wall.face - kFace - at) < kThick;
}

// No wall vanishes or comes back at once.
void HeroCamera::FadeFrom(const VuSight& last, VuSight& next) {
    static constexpr float kGoes = 0.15f, kComes = 0.1f;  // a frame
    const auto toward = [](float wanted, float was) { return std::clamp(wanted, was - kGoes, was + kComes); };
    const std::span before(last.openWall, static_cast<size_t>(last.openWalls));
    const std::span now(next.openWall, static_cast<size_t>(next.openWalls));
    for (VuOpenWall& wall : now) {
        const auto was = std::ranges::find_if(before, [&](const VuOpenWall& other) { return IsSame(wall, other); });
        wall.wall = toward(wall.wall, was == before.end() ? 1 : was->wall);
        wall.things = toward(wall.things, was == before.end() ? 1 : was->things);
    }
    for (VuOpenWall wall : before) {
        wall.wall = toward(1, wall.wall);
        wall.things = toward(1, wall.things);
        const bool isOpen = std::ranges::any_of(now, [&](const VuOpenWall& other) { return IsSame(wall, other); });
        if (!isOpen && wall.things < 1 && next.openWalls < kMaxOpenWalls) next.openWall[next.openWalls++] = wall;
    }
}

// The ground trembles under a heavy blow.
void HeroCamera::Shake() {
    BT_ACT_STATUS& act = BtActStatus;
    if (act.impactLength <= 0) return;
    const float lift = act.impactLength % 4 < 2 ? act.impactLevel : -act.impactLevel;
    MainCamera.pos.y += lift * 0.25f;
    act.impactLevel *= 1 - act.impactFactor;
    act.impactLength--;
}
