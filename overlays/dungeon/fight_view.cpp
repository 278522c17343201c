#include "fight_view.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "sight_lines.h"

// Who stands where.

FightView::Figure FightView::Hero() { return {CharaMain.GetPosition(), 19, 4}; }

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
FightView::Figure FightView::Monster(int slot) {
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
float FightView::Figure::ShareBehind(const Figure& other, const Vector& eye) const {
    const float x = foot.x - eye.x, z = foot.z - eye.z;
    const float otherX = other.foot.x - eye.x, otherZ = other.foot.z - eye.z;
    const float far = std::hypot(x, z), near = std::max(std::hypot(otherX, otherZ), 1.0f);
    if (near >= far) return 1;
    const float scale = far / near;
    const float beside = std::abs(x * otherZ - z * otherX) / near - other.halfWidth * scale + halfWidth;
    const float shadow = eye.y - (eye.y - other.foot.y - other.height) * scale;
    return std::clamp(std::max(beside / (2 * halfWidth), (foot.y + height - shadow) / height), 0.0f, 1.0f);
}

// Of the way between two points, as much as lies in a box.
static float ShareInside(const CBoxVu0& box, const Vector& from, const Vector& to) {
    float enters = 0, leaves = 1;
    for (int axis = 0; axis < 3; axis++) {
        const float way = to[axis] - from[axis];
        const float toMin = SafeDivide(box.min[axis] - from[axis], way);
        const float toMax = SafeDivide(box.max[axis] - from[axis], way);
        enters = std::max(enters, std::min(toMin, toMax));
        leaves = std::min(leaves, std::max(toMin, toMax));
    }
    return std::max(leaves - enters, 0.0f);
}

// The same in one part of a model.
static float ShareInside(CFrame& part, const Vector& from, const Vector& to) {
    Vector start, end;
    const Matrix& inverse = part.GetInverseMatrix();
    sceVu0ApplyMatrix(start, inverse, from);
    sceVu0ApplyMatrix(end, inverse, to);
    float most = ShareInside(part.box, start, end);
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

// Places on the hero, as the eye sees him.
using Places = std::array<Vector, 6>;
static Places PlacesOnHero(const Vector& eye) {
    static constexpr float kAside = 2.5f, kHeights[] = {6, 11, 16};
    static constexpr float kAtHim = 2;  // what is as near is at his side
    const Vector& feet = CharaMain.GetPosition();
    const Vector way = LevelDirection(feet, eye);
    Places places;
    for (size_t i = 0; i < places.size(); i++) {
        const float aside = i % 2 ? kAside : -kAside;
        places[i] = {feet.x + aside * way.z + kAtHim * way.x, feet.y + kHeights[i / 2],
                     feet.z - aside * way.x + kAtHim * way.z, 1};
    }
    return places;
}

// Which of them the parts of a model hide, a bit each. A part's box has corners where the part may have none, so the
// way there has to lead through some of it.
static uint32_t Hidden(CFrame& part, const Vector& eye, const Places& places) {
    static constexpr float kCorner = 2, kAlmost = 0.9f;
    const Vector &min = part.box.min, &max = part.box.max;
    const float thick = std::min({max.x - min.x, max.y - min.y, max.z - min.z, kCorner}) * kAlmost;
    const Matrix& inverse = part.GetInverseMatrix();
    Vector from, to;
    sceVu0ApplyMatrix(from, inverse, eye);
    uint32_t hidden = 0;
    for (size_t i = 0; i < places.size(); i++) {
        sceVu0ApplyMatrix(to, inverse, places[i]);
        if (ShareInside(part.box, from, to) * DistVector(from, to) > thick) hidden |= 1u << i;
    }
    for (CFrame* child = part.child; child; child = child->brother) hidden |= Hidden(*child, eye, places);
    return hidden;
}

// Whoever hides most of him becomes faint, with whatever hangs on it, but never so much that one misses what it does.
static void LookThrough(int slot, const Places& places) {
    static constexpr int kMost = 4;  // of the places
    static constexpr float kFaint = 0.4f;
    static constexpr float kGoes = 0.08f, kComes = 0.04f;  // a frame
    MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
    CFrame* model = MainMonstorUnit.slotModel[slot][0].model;
    if (!model) return;
    uint32_t hidden = Hidden(*model, MainCamera.pos, places);
    if (model->parent) {
        while (model->parent) model = model->parent;
        hidden |= Hidden(*model, MainCamera.pos, places);
    }
    const bool isInTheWay = std::popcount(hidden) >= kMost;
    monster.shown = std::clamp(isInTheWay ? kFaint : 1, monster.shown - kGoes, monster.shown + kComes);
}

// He fights whom he keeps in view, or the nearest that no wall hides from him. Another one has to be clearly nearer.
// The other ones that he sees count less: one of them is next.
void FightView::LookAround(std::span<const CCPoly> wallsAround, bool free) {
    static constexpr float kStays = 0.85f;   // of its distance counts for whom he fights already
    static constexpr float kAtHisSide = 80;  // who is as near counts behind a wall, too
    static constexpr float kNext = 0.5f;
    const Vector eyes = HeroEyes();
    const Places places = PlacesOnHero(MainCamera.pos);
    walls = wallsAround;
    awakeCount = 0;
    foe = -1;
    int nearest = -1;
    float least = kFight;
    for (int slot = 0; slot < kMonsters && free; slot++) {
        const MONSTOR_STATUS& monster = MainMonstorUnit.slot[slot];
        if (monster.state != MONSTOR_STATUS::kAwake || !monster.IsThere()) continue;
        LookThrough(slot, places);
        if (monster.life <= 0) continue;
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

// From where one sees both.

static bool IsInPicture(const Vector& point, const Vector& eye, const Vector& middle) {
    const Vector ahead = {middle.x - eye.x, middle.y - eye.y, middle.z - eye.z, 0};
    const Vector way = {point.x - eye.x, point.y - eye.y, point.z - eye.z, 0};
    const float level = std::max(std::hypot(ahead.x, ahead.z), 1.0f), length = std::max(DistVector(ahead), 1.0f);
    const float forward = (way.x * ahead.x + way.z * ahead.z) / level;
    const float depth = (forward * level + way.y * ahead.y) / length;
    const float aside = (way.x * ahead.z - way.z * ahead.x) / level;
    const float up = (way.y * level - forward * ahead.y) / length;
    return depth > 0 && std::abs(aside) < kPictureHalfWidth * depth && std::abs(up) < kPictureHalfHeight * depth;
}

// Half of it is the hero, half whom he fights and will fight.
float FightView::SightFrom(float angle) const {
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
float FightView::WorthOf(int there, float angle, float best) const {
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
void FightView::LookFromPlaces() {
    static constexpr int kLooks = 2;  // a frame
    for (int looks = anew ? kPlaces : kLooks; looks > 0; looks--) {
        place = (place + 1) % kPlaces;
        sight[place] = SightFrom(AngleOf(place));
    }
}

// The one from which one sees clearly more than now, if there is one. Where one sees badly for long, a little more is
// enough. It stays chosen until the eye is there, or sees as well on the way.
void FightView::ChoosePlace(float angle, float sees, float best, bool mayGo) {
    static constexpr float kWell = 0.75f;                 // less is badly
    static constexpr float kMore = 0.2f, kLittle = 0.4f;  // clearly more, and the share of it that is enough later,
    static constexpr float kLong = 60;                    // after so many frames
    static constexpr float kThere = 0.01f;                // radians
    badly = sees < kWell ? badly + 1 : 0;
    const float more = kMore * std::max(1 - static_cast<float>(badly) / kLong, kLittle);
    const auto worth = [&](int there) { return WorthOf(there, angle, best); };
    const bool isThere = goal >= 0 && std::abs(AngleLimit(AngleOf(goal) - angle)) < kThere;
    if (!mayGo || isThere || (goal >= 0 && sees > worth(goal) + more)) goal = -1;
    for (int there = 0; there < kPlaces && mayGo; there++) {
        if (worth(there) <= (goal >= 0 ? worth(goal) : sees) + more) continue;
        goal = there;
        badly = 0;
    }
}

// Goes to the place it has chosen, the quicker the less one sees. Else it stays, or about behind him who keeps a
// monster in view.
void FightView::GoRound(bool mayGo) {
    static constexpr float kAbout = 0.5f;                     // radians
    static constexpr float kLess = 0.05f;                     // clearly less than now
    static constexpr float kSlowly = 0.02f, kQuickly = 0.2f;  // radians a frame
    if (foe < 0) return;
    LookFromPlaces();
    const float angle = AngleLimit(MainCamera.targetAngle), now = LevelHeading(MainCamera.ref, MainCamera.pos);
    const float sees = std::min(SightFrom(angle), SightFrom(now));  // it lags behind while he runs round a monster
    const bool keepsInView = BtActStatus.lockTarget >= 0;
    const float best = keepsInView ? LevelHeading(awake[foe].foot, CharaMain.GetPosition()) : angle;
    ChoosePlace(angle, sees, best, mayGo);
    float to = best + std::clamp(AngleLimit(angle - best), -kAbout, kAbout);
    if (goal >= 0) {
        to = AngleOf(goal);
    } else if (keepsInView && SightFrom(to) < sees - kLess) {
        to = angle;
    }
    MainCamera.SetAngle(AngleInterpolate(angle, to, std::lerp(kQuickly, kSlowly, sees), kBySteps));
}
