#include "hero_camera.h"

#include <algorithm>
#include <cmath>

#include "actors/poly_query.h"
#include "battle/floor.h"
#include "battle/hero_status.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"

static constexpr float kEyes = 16;    // of the hero, above his feet
static constexpr float kFight = 170;  // whoever is awake and as near
// Of the picture, at a distance of 1.
static constexpr float kHalfWidth = 0.37f, kHalfHeight = 0.26f;

static Vector HeroEyes() {
    const Vector& feet = CharaMain.GetPosition();
    return {feet.x, feet.y + kEyes, feet.z, 1};
}

static std::span<const CCPoly> GatherWalls() {
    static CCPoly walls[4000];
    return {walls, static_cast<size_t>(NowFloor->setCollisionData(walls, HeroEyes(), kFight, 1))};
}

// Who stands where.

HeroCamera::Figure HeroCamera::Hero() { return {CharaMain.GetPosition(), 19, 4}; }

static void Enclose(CBoxVu0& around, CFrame& frame) {
    Matrix place;
    CBoxVu0 own;
    frame.GetLWMatrix(place);
    TransformBox(own, place, frame.box);
    VectorMax(around.max, around.max, own.max);
    VectorMin(around.min, around.min, own.min);
    for (CFrame* child = frame.child; child; child = child->brother) Enclose(around, *child);
}

// An umbrella opens and shuts: its place in the picture stays as wide as it has been lately.
HeroCamera::Figure HeroCamera::Monster(int slot) {
    static constexpr float kForgets = 0.997f;
    CCharacter& monster = MainMonstorUnit.slotModel[slot][0];
    const Vector& foot = monster.GetPosition();
    CBoxVu0 box{foot, foot};
    if (monster.model) Enclose(box, *monster.model);
    Vector size;
    Lanes(size) = Lanes(box.max) - Lanes(box.min);
    float& width = halfWidth[slot];
    width = std::max({width * kForgets, (size.x + size.z) / 4, 1.0f});
    return {foot, std::max(1.0f, box.max.y - foot.y), width};  // 1, too, where a damaged model has no number
}

// What another one leaves to see of it: beside itself, or above.
float HeroCamera::Figure::ShareBehind(const Figure& other, const Vector& eye) const {
    const float x = foot.x - eye.x, z = foot.z - eye.z;
    const float otherX = other.foot.x - eye.x, otherZ = other.foot.z - eye.z;
    const float far = std::hypot(x, z), near = std::max(std::hypot(otherX, otherZ), 1.0f);
    if (near >= far) return 1;
    const float scale = far / near;
    const float beside = std::abs(x * otherZ - z * otherX) / near - other.halfWidth * scale + halfWidth;
    const float shadow = eye.y - (eye.y - other.foot.y - other.height) * scale;
    return std::clamp(std::max(beside / (2 * halfWidth), (foot.y + height - shadow) / height), 0.0f, 1.0f);
}

// He fights whom he keeps in view, or the nearest that no wall hides from him. Another one has to be clearly nearer.
// The other ones that he sees count less: one of them is next.
void HeroCamera::LookAround(bool free) {
    static constexpr float kStays = 0.85f, kBeside = 80, kNext = 0.5f;
    const Vector eyes = HeroEyes();
    walls = GatherWalls();
    awakeCount = 0;
    foe = -1;
    int nearest = -1;
    float least = kFight;
    for (int slot = 0; slot < kMonsters && free; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        if (monster.state != MONSTOR_STATUS::kAwake || !monster.IsThere() || monster.life <= 0) continue;
        float distance = DistVector(CharaMain.GetPosition(), MainMonstorUnit.slotModel[slot][0].GetPosition());
        if (distance > kFight) continue;
        Figure figure = Monster(slot);
        Vector hit;
        const bool isBehindWall = CheckHit(hit, walls, eyes, figure.Middle(), 0, 0) >= 0;
        figure.weight = isBehindWall ? 0 : kNext;
        awake[awakeCount++] = figure;
        if (slot == foeSlot) distance *= kStays;
        if (slot == BtActStatus.lockTarget) distance = 0;
        if (distance >= least || (distance > kBeside && isBehindWall)) continue;
        foe = awakeCount - 1;
        nearest = slot;
        least = distance;
    }
    anew = nearest != foeSlot;
    foeSlot = nearest;
    if (foe >= 0) awake[foe].weight = 1;
}

// What bars the view.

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

static constexpr float kNoWall = 1e9f;

// How far the nearest wall on the way is, also a bit aside.
static float WallAhead(std::span<const CCPoly> walls, const Vector& from, const Vector& to) {
    static constexpr float kAside = 4;
    const Vector way = LevelDirection(from, to);
    float nearest = kNoWall;
    for (const float side : {0.0f, -kAside, kAside}) {
        const float x = side * way.z, z = -side * way.x;
        const Vector start = {from.x + x, from.y, from.z + z, 1};
        Vector hit;
        if (CheckHit(hit, walls, start, {to.x + x, to.y, to.z + z, 1}, 1, 0) < 0) continue;
        nearest = std::min(nearest, DistVector(start, hit));
    }
    return nearest;
}

// The share of the way from the hero to the eye that nothing bars.
static float FreeShare(std::span<const CCPoly> walls, const Vector& from, const Vector& to) {
    static constexpr float kOffWall = 4, kNearest = 2;
    const float length = std::max(DistVector(from, to), 1.0f);
    const float wall = std::max(WallAhead(walls, from, to) - kOffWall, kNearest);
    return std::min({wall, FreeOfGreatOnes(from, to, length), length}) / length;
}

// What bars the way is no wider than a post.
static bool IsBarredByPost(std::span<const CCPoly> walls, const Vector& from, const Vector& to) {
    static constexpr float kAside = 16;
    const Vector way = LevelDirection(from, to);
    Vector hit;
    for (const float side : {-kAside, kAside}) {
        const Vector end = {to.x + side * way.z, to.y, to.z - side * way.x, 1};
        if (CheckHit(hit, walls, from, end, 0, 0) >= 0) return false;
    }
    return true;
}

void HeroCamera::Place() {
    *this = HeroCamera();
    const Vector eyes = HeroEyes();
    MainCamera.FollowOn();
    MainCamera.SetAngleSoon(AngleLimit(CharaMain.GetRotation().y + kPi));
    MainCamera.SetFollow(eyes.x, eyes.y, eyes.z);
    MainCamera.Step(-1);
    walls = GatherWalls();
    KeepBeforeWalls();
    eye = MainCamera.pos;
}

void HeroCamera::Step(bool free) {
    LookAround(free);
    if (free) Turn();
    Follow();
    if (free) GoRound();
    // It goes on from where it would be without walls, or it would tremble before them.
    if (MainCamera.pos == eye) {
        MainCamera.pos = farEye;
        MainCamera.ref = farRef;
    }
    MainCamera.Step(1);
    KeepBeforeWalls();
    Shake();
    eye = MainCamera.pos;
}

// As the player wants it. Else it is like something on a string: whoever walks sideways turns it round behind him.
void HeroCamera::Turn() {
    static constexpr float kTurn = 0.035f, kRise = 0.8f, kLowest = 4, kHighest = 70;
    static constexpr int kPatience = 60;
    const float height = MainCamera.GetHeight() + kRise * GamePad.GetRYf();
    MainCamera.SetHeight(std::clamp(height, kLowest, kHighest));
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
    static constexpr float kGlide = 0.08f, kShare = 0.45f, kFarthest = 28, kHighest = 8, kLying = -9;
    static constexpr float kBeyond = 0.6f, kAround = 14, kMostBack = 32;
    const Vector eyes = HeroEyes();
    Vector middle = {0, UserStatus->CheckLife() ? 0 : kLying, 0, 0};
    float wanted = 0;  // from the middle
    if (foe >= 0) {
        Vector way;
        Lanes(way) = Lanes(awake[foe].Middle()) - Lanes(eyes);
        const float angle = MainCamera.GetAngle(), level = std::hypot(way.x, way.z);
        const float share = std::min(kShare, kFarthest / std::max(level, 1.0f));
        const float beyond = std::max(-way.x * std::sin(angle) - way.z * std::cos(angle), 0.0f) * (1 - kBeyond);
        middle = {(way.x + beyond * std::sin(angle)) * share, std::clamp(way.y * kShare, 0.0f, kHighest),
                  (way.z + beyond * std::cos(angle)) * share, 0};
        const float aside = std::abs(way.x * std::cos(angle) - way.z * std::sin(angle)) * (1 - share);
        wanted = std::max((aside + kAround) / kHalfWidth, awake[foe].height / 2 / kHalfHeight);
    }
    Lanes(lead) += (Lanes(middle) - Lanes(lead)) * kGlide;
    MainCamera.SetFollow(eyes.x + lead.x, eyes.y + lead.y, eyes.z + lead.z);
    const float usual = MainCamera.GetDistance() - back;
    back += (std::clamp(wanted - usual, 0.0f, kMostBack) - back) * kGlide;
    MainCamera.SetDistance(usual + back);
}

static bool IsInPicture(const Vector& point, const Vector& eye, const Vector& middle) {
    const Vector ahead = {middle.x - eye.x, middle.y - eye.y, middle.z - eye.z, 0};
    const Vector way = {point.x - eye.x, point.y - eye.y, point.z - eye.z, 0};
    const float level = std::max(std::hypot(ahead.x, ahead.z), 1.0f), length = std::max(DistVector(ahead), 1.0f);
    const float forward = (way.x * ahead.x + way.z * ahead.z) / level;
    const float depth = (forward * level + way.y * ahead.y) / length;
    const float aside = (way.x * ahead.z - way.z * ahead.x) / level;
    const float up = (way.y * level - forward * ahead.y) / length;
    return depth > 0 && std::abs(aside) < kHalfWidth * depth && std::abs(up) < kHalfHeight * depth;
}

// Half of it is the hero, half whom he fights and will fight.
float HeroCamera::SightFrom(float angle) const {
    static constexpr float kRoom = 0.8f;  // nearer, he fills the picture
    const Figure hero = Hero();
    const Vector eyes = HeroEyes(), &middle = MainCamera.followPos;
    const float distance = MainCamera.GetDistance();
    Vector from = {middle.x + distance * std::sin(angle), middle.y + MainCamera.GetHeight(),
                   middle.z + distance * std::cos(angle), 1};
    const float room = FreeShare(walls, eyes, from);
    Lanes(from) = Lanes(eyes) + (Lanes(from) - Lanes(eyes)) * room;
    float ofHero = std::min(room / kRoom, 1.0f);
    float missed = 0;
    for (int i = 0; i < awakeCount; i++) {
        ofHero *= hero.ShareBehind(awake[i], from);
        if (awake[i].weight == 0) continue;
        const Vector target = awake[i].Middle();
        const bool isHidden = !IsInPicture(target, from, middle) || WallAhead(walls, target, from) < kNoWall;
        missed += awake[i].weight * (isHidden ? 1 : 1 - awake[i].ShareBehind(hero, from));
    }
    return foe < 0 ? ofHero : (ofHero + 1 - std::min(missed, 1.0f)) / 2;
}

// Of a place, for an eye at that angle which would best be at another one. Wide openings last longer, and the way there
// shouldn't lead past places from which one doesn't even see the hero.
float HeroCamera::WorthOf(int there, float angle, float best) const {
    static constexpr float kCost = 0.06f, kBlindly = 0.15f;
    const float beside = sight[(there + 1) % kPlaces] + sight[(there + kPlaces - 1) % kPlaces];
    float worth =
        0.7f * sight[there] + 0.15f * beside - kCost * std::abs(AngleLimit(kStep * static_cast<float>(there) - best));
    const int here = ToInt(std::round(angle / kStep)) + kPlaces;
    const bool isLeft = (there - here + 2 * kPlaces) % kPlaces > kPlaces / 2;
    for (int way = here; (way - there) % kPlaces != 0; way += isLeft ? -1 : 1) {
        if (way != here) worth -= kBlindly * std::max(0.5f - sight[way % kPlaces], 0.0f);
    }
    return worth;
}

// Where one sees clearly more it goes, the quicker the less one sees, and then stays. Where one sees badly for long, a
// little more is enough.
void HeroCamera::GoRound() {
    static constexpr float kThere = 0.01f;
    static constexpr int kLooks = 2;  // a frame
    static constexpr float kWorthIt = 0.2f, kNoLess = 0.05f;
    static constexpr float kBadly = 0.75f, kLong = 60, kLeast = 0.4f;
    static constexpr float kAway = 0.5f;
    static constexpr float kSlowly = 0.02f, kQuickly = 0.2f;
    static constexpr float kBehind = 0.5f;  // as far from behind him it stays who keeps a monster in view
    for (int looks = anew ? kPlaces : kLooks; looks > 0; looks--) {
        place = (place + 1) % kPlaces;
        sight[place] = SightFrom(kStep * static_cast<float>(place));
    }
    const float angle = AngleLimit(MainCamera.targetAngle), now = SightFrom(angle);
    badly = now < kBadly ? badly + 1 : 0;
    const float worthIt = kWorthIt * std::max(1 - static_cast<float>(badly) / kLong, kLeast);
    float to = angle, best = angle;
    if (BtActStatus.lockTarget >= 0 && foe >= 0) {
        best = LevelHeading(awake[foe].foot, CharaMain.GetPosition());
        to = best + std::clamp(AngleLimit(angle - best), -kBehind, kBehind);
        if (SightFrom(to) < now - kNoLess) to = angle;
    }
    // Whoever only runs away from the eye runs as straight as he means to.
    const float toward = BtActStatus.inputDirX * std::sin(angle) + BtActStatus.inputDirZ * std::cos(angle);
    if (foe < 0 && toward < -kAway) patience = std::max(patience, 1);
    const bool isThere = goal >= 0 && std::abs(AngleLimit(kStep * static_cast<float>(goal) - angle)) < kThere;
    if (patience > 0 || isThere || (goal >= 0 && now > WorthOf(goal, angle, best) + worthIt)) goal = -1;
    for (int there = 0; there < kPlaces && patience == 0; there++) {
        if (WorthOf(there, angle, best) <= (goal >= 0 ? WorthOf(goal, angle, best) : now) + worthIt) continue;
        goal = there;
        badly = 0;
    }
    if (goal >= 0) to = kStep * static_cast<float>(goal);
    patience = std::max(patience - 1, 0);
    MainCamera.SetAngle(AngleInterpolate(angle, to, kSlowly + (kQuickly - kSlowly) * (1 - now), kBySteps));
}

// Nothing stands between him and the eye: it comes as near as it must, and goes back slowly.
void HeroCamera::KeepBeforeWalls() {
    static constexpr float kBack = 0.04f, kIn = 0.12f, kSudden = 0.12f, kRise = 18;
    static constexpr int kMoment = 15;
    const Vector from = HeroEyes(), to = MainCamera.pos;
    farEye = to;
    farRef = MainCamera.ref;
    // What passes between them for a moment isn't worth a move.
    const float free = FreeShare(walls, from, to);
    const bool isPost = part - free > kSudden && IsBarredByPost(walls, from, to);
    barred = isPost ? barred + 1 : 0;
    if (!isPost || barred > kMoment) part = std::clamp(free, part - kIn, part + kBack);
    Lanes(MainCamera.pos) = Lanes(from) + (Lanes(to) - Lanes(from)) * part;
    MainCamera.pos.y += kRise * (1 - part);  // near him it looks down on him
    Lanes(MainCamera.ref) = Lanes(from) + (Lanes(MainCamera.ref) - Lanes(from)) * part;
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
