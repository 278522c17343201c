#include "hero_camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "actors/poly_query.h"
#include "battle/battle_models.h"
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
    Figure figure = {foot, std::max(1.0f, box.max.y - foot.y), width};  // 1, too, where a damaged model has no number
    if (MainMonstorUnit.slot[slot].type == MONSTOR_DATA::kBoss) figure.great = monster.model;
    return figure;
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

// Of the way between two points, as much as lies in one part of a model.
static float ShareInside(CFrame& part, const Vector& from, const Vector& to) {
    Vector start, end;
    const Matrix& inverse = part.GetInverseMatrix();
    sceVu0ApplyMatrix(start, inverse, from);
    sceVu0ApplyMatrix(end, inverse, to);
    float enters = 0, leaves = 1;
    for (int axis = 0; axis < 3; axis++) {
        const float way = end[axis] - start[axis];
        const float toMin = SafeDivide(part.box.min[axis] - start[axis], way);
        const float toMax = SafeDivide(part.box.max[axis] - start[axis], way);
        enters = std::max(enters, std::min(toMin, toMax));
        leaves = std::min(leaves, std::max(toMin, toMax));
    }
    float most = std::max(leaves - enters, 0.0f);
    for (CFrame* child = part.child; child; child = child->brother) {
        most = std::max(most, ShareInside(*child, from, to));
    }
    return most;
}

// A great one is long, and he gets under it: the less of it lies between, the more one sees of him.
static float ShareBeyond(CFrame& great, const Vector& eye, const Vector& point) {
    static constexpr float kThick = 16;  // hides him
    return std::max(1 - ShareInside(great, eye, point) * DistVector(eye, point) / kThick, 0.0f);
}

// He fights whom he keeps in view, or the nearest that no wall hides from him. Another one has to be clearly nearer.
// The other ones that he sees count less: one of them is next.
void HeroCamera::LookAround(bool free) {
    static constexpr float kStays = 0.85f;   // of its distance counts for whom he fights already
    static constexpr float kAtHisSide = 80;  // who is as near counts behind a wall, too
    static constexpr float kNext = 0.5f;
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
        if (distance >= least || (distance > kAtHisSide && isBehindWall)) continue;
        foe = awakeCount - 1;
        nearest = slot;
        least = distance;
    }
    anew = nearest != foeSlot;
    foeSlot = nearest;
    if (foe >= 0) {
        awake[foe].weight = 1;
    } else {
        goal = -1;
    }
}

// What bars the view.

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
    static constexpr float kOffWall = 4, kLeast = 2;
    const float length = std::max(DistVector(from, to), 1.0f);
    const float wall = std::max(WallAhead(walls, from, to) - kOffWall, kLeast);
    return std::min(wall, length) / length;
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
    LookAround(free);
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
    if (free && foe >= 0) GoRound();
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
    if (foe >= 0) {
        Vector way;
        Lanes(way) = Lanes(awake[foe].Middle()) - Lanes(eyes);
        const float angle = MainCamera.GetAngle(), level = std::hypot(way.x, way.z);
        const float share = std::min(kToFoe, kFarthest / std::max(level, 1.0f));
        const float beyond = std::max(-way.x * std::sin(angle) - way.z * std::cos(angle), 0.0f) * kBeyond;
        middle = {(way.x + beyond * std::sin(angle)) * share, std::clamp(way.y * kToFoe, 0.0f, kUp),
                  (way.z + beyond * std::cos(angle)) * share, 0};
        const float aside = std::abs(way.x * std::cos(angle) - way.z * std::sin(angle)) * (1 - share);
        wanted = std::max((aside + kBeside) / kHalfWidth, awake[foe].height / 2 / kHalfHeight);
    }
    Lanes(lead) += (Lanes(middle) - Lanes(lead)) * kGlide;
    back += (std::clamp(wanted - kUsual, 0.0f, kMostBack) - back) * kGlide;
    MainCamera.SetFollow(eyes.x + lead.x, eyes.y + lead.y, eyes.z + lead.z);
    MainCamera.SetDistance(kUsual + back);
}

static Vector EyeAt(const Vector& middle, float angle) {
    const float distance = MainCamera.GetDistance();
    return {middle.x + distance * std::sin(angle), middle.y + MainCamera.GetHeight(),
            middle.z + distance * std::cos(angle), 1};
}

// Round corners.

// Nobody whom he fights is near yet.
bool HeroCamera::IsOnTheWay() const {
    static constexpr float kNear = 80;
    return foe < 0 || DistVector(CharaMain.GetPosition(), awake[foe].foot) > kNear;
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

// In a fight.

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
    Vector from = EyeAt(middle, angle);
    const float room = FreeShare(walls, eyes, from);
    Lanes(from) = Lanes(eyes) + (Lanes(from) - Lanes(eyes)) * room;
    float ofHero = std::min(room / kRoom, 1.0f);
    float missed = 0;
    for (int i = 0; i < awakeCount; i++) {
        const float beyond = awake[i].great ? ShareBeyond(*awake[i].great, from, hero.Middle()) : 1;
        ofHero *= std::min(hero.ShareBehind(awake[i], from), beyond);
        if (awake[i].weight == 0) continue;
        const Vector target = awake[i].Middle();
        const bool isHidden = !IsInPicture(target, from, middle) || WallAhead(walls, target, from) < kNoWall;
        missed += awake[i].weight * (isHidden ? 1 : 1 - awake[i].ShareBehind(hero, from));
    }
    return (ofHero + 1 - std::min(missed, 1.0f)) / 2;
}

// Of a place, for an eye at that angle which would best be at another one. Wide openings last longer, and the way there
// shouldn't lead past places from which one doesn't even see the hero.
float HeroCamera::WorthOf(int there, float angle, float best) const {
    static constexpr float kOwn = 0.7f, kEachSide = 0.15f;  // how much the place counts, and each one beside it
    static constexpr float kFar = 0.06f;                    // what a radian from the best angle costs,
    static constexpr float kBlindly = 0.15f, kHalf = 0.5f;  // and a place on the way from which one sees less than half
    const float beside = sight[(there + 1) % kPlaces] + sight[(there + kPlaces - 1) % kPlaces];
    float worth = kOwn * sight[there] + kEachSide * beside - kFar * std::abs(AngleLimit(AngleOf(there) - best));
    const int here = ToInt(std::round(angle / kStep)) + kPlaces;
    const bool isLeft = (there - here + 2 * kPlaces) % kPlaces > kPlaces / 2;
    for (int way = here; (way - there) % kPlaces != 0; way += isLeft ? -1 : 1) {
        if (way != here) worth -= kBlindly * std::max(kHalf - sight[way % kPlaces], 0.0f);
    }
    return worth;
}

// From some of them, round and round.
void HeroCamera::LookFromPlaces() {
    static constexpr int kLooks = 2;  // a frame
    for (int looks = anew ? kPlaces : kLooks; looks > 0; looks--) {
        place = (place + 1) % kPlaces;
        sight[place] = SightFrom(AngleOf(place));
    }
}

// The one from which one sees clearly more than now, if there is one. Where one sees badly for long, a little more is
// enough. It stays chosen until the eye is there, or sees as well on the way.
void HeroCamera::ChoosePlace(float angle, float sees, float best) {
    static constexpr float kWell = 0.75f;                 // less is badly
    static constexpr float kMore = 0.2f, kLittle = 0.4f;  // clearly more, and the share of it that is enough later,
    static constexpr float kLong = 60;                    // after so many frames
    static constexpr float kThere = 0.01f;                // radians
    badly = sees < kWell ? badly + 1 : 0;
    const float more = kMore * std::max(1 - static_cast<float>(badly) / kLong, kLittle);
    const auto worth = [&](int there) { return WorthOf(there, angle, best); };
    const bool isThere = goal >= 0 && std::abs(AngleLimit(AngleOf(goal) - angle)) < kThere;
    if (patience > 0 || isThere || (goal >= 0 && sees > worth(goal) + more)) goal = -1;
    for (int there = 0; there < kPlaces && patience == 0; there++) {
        if (worth(there) <= (goal >= 0 ? worth(goal) : sees) + more) continue;
        goal = there;
        badly = 0;
    }
}

// Goes to the place it has chosen, the quicker the less one sees. Else it stays, or about behind him who keeps a
// monster in view.
void HeroCamera::GoRound() {
    static constexpr float kAbout = 0.5f;                     // radians
    static constexpr float kLess = 0.05f;                     // clearly less than now
    static constexpr float kSlowly = 0.02f, kQuickly = 0.2f;  // radians a frame
    LookFromPlaces();
    const float angle = AngleLimit(MainCamera.targetAngle), now = LevelHeading(MainCamera.ref, MainCamera.pos);
    const float sees = std::min(SightFrom(angle), SightFrom(now));  // it lags behind while he runs round a monster
    const bool keepsInView = BtActStatus.lockTarget >= 0;
    const float best = keepsInView ? LevelHeading(awake[foe].foot, CharaMain.GetPosition()) : angle;
    ChoosePlace(angle, sees, best);
    float to = best + std::clamp(AngleLimit(angle - best), -kAbout, kAbout);
    if (goal >= 0) {
        to = AngleOf(goal);
    } else if (keepsInView && SightFrom(to) < sees - kLess) {
        to = angle;
    }
    MainCamera.SetAngle(AngleInterpolate(angle, to, std::lerp(kQuickly, kSlowly, sees), kBySteps));
}

// Nothing stands between him and the eye for longer than a moment, in which it may swing past, unseen. It comes as near
// as it must, looks down on him there, and goes back slowly.
void HeroCamera::KeepBeforeWalls() {
    static constexpr float kIn = 0.12f, kOut = 0.04f;  // of the way, a frame
    static constexpr float kSudden = 0.12f;            // what takes so much away at once may pass
    static constexpr int kMoment = 8;                  // within so many frames
    static constexpr float kAbove = 24;                // his eyes, but below the arches that he goes through
    const Vector from = HeroEyes(), to = MainCamera.pos;
    farEye = to;
    farRef = MainCamera.ref;
    const float free = FreeShare(walls, from, to);
    barred = part - free > kSudden ? barred + 1 : 0;
    if (std::exchange(cuts, false)) {
        part = free;
    } else if (barred == 0 || barred > kMoment) {
        part = std::clamp(free, part - kIn, part + kOut);
    }
    Lanes(MainCamera.pos) = Lanes(from) + (Lanes(to) - Lanes(from)) * part;
    MainCamera.pos.y += kAbove * (1 - part);
    Lanes(MainCamera.ref) = Lanes(from) + (Lanes(MainCamera.ref) - Lanes(from)) * part;
    LookDownOnHim();
    between = part > free ? LookPast((part - free) * DistVector(from, to)) : 0;
}

// What stands right before the eye would fill the picture, and is left out of it. A post near him may hide him for that
// moment, and the floor stays whole.
float HeroCamera::LookPast(float barrier) const {
    static constexpr float kBeforeEye = 40;
    static constexpr float kLowerEdge = 0.3f;  // of the picture, at a distance of 1
    const Vector &pos = MainCamera.pos, &ref = MainCamera.ref;
    if (WallAhead(walls, pos, HeroEyes()) > kBeforeEye) return 0;
    const float level = std::hypot(ref.x - pos.x, ref.z - pos.z), down = pos.y - ref.y;
    const float above = pos.y - CharaMain.GetPosition().y;
    return std::min(barrier, above * std::hypot(level, down) / std::max(down + kLowerEdge * level, 1.0f));
}

// Whoever lies there has his head low, and nearer to the eye: it stays in the picture.
void HeroCamera::LookDownOnHim() {
    static constexpr float kBelow = 0.18f;  // radians from the middle of the picture to its lower part
    const Vector& pos = MainCamera.pos;
    Vector &ref = MainCamera.ref, head = HeroEyes();
    getFramePos(CharaMain.model, "head", head);
    const float down = std::atan2(pos.y - head.y, std::hypot(pos.x - head.x, pos.z - head.z)) - kBelow;
    const float highest = pos.y - std::hypot(pos.x - ref.x, pos.z - ref.z) * std::tan(std::max(down, 0.0f));
    ref.y = std::min(ref.y, highest);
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
