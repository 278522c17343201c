/*
 * Moves and draws the fishing line as points held together by fixed distances: a chain from the
 * rod tip, a triangle for the hook, a tetrahedron for the float. FishLineInit lays them out and
 * measures the distances. In a frame callers first say where float or hook is drawn to and how
 * hard it is pulled; FishLineStep then lets the points fall, corrects their distances, derives new
 * speeds and forgets those requests. FishLineDraw shows the result in two passes, below and above
 * the water. The points are shared in rope; water, ground and walls come from FishingWater, the
 * models from FishingTackle.
 */
#include "fishing/line.h"

#include <algorithm>
#include <cmath>

#include "actors/poly_query.h"
#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/mglib.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

constinit FISHING_WATER FishingWater;
constinit FISHING_TACKLE FishingTackle;

namespace {

// The float is tied on 18 segments below the rod tip, after 30 units of line, and the hook hangs
// another 5 segments or 8.3 units lower.
constexpr int kPoints = 24, kFloatPoint = 18, kHookPoint = 23;
constexpr float kSegment = 1.6666666f;
constexpr float kGravity = 0.1f;

// speed is the way of one frame, taken from pos and before once the distances are corrected, so
// whatever the corrections did becomes motion.
struct Point {
    Vector pos{}, before{}, speed{};
};

struct Link {
    int a, b;
};
constexpr Link kHookLinks[] = {{0, 1}, {0, 2}, {1, 2}};
constexpr Link kFloatLinks[] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {2, 3}, {3, 1}};

// Where something is drawn to in this frame.
struct Target {
    bool on = false;
    Vector place{};
};

struct FishLine {
    Point line[kPoints], hook[3], uki[4];  // uki: the float, its top first
    float hookLength[std::size(kHookLinks)] = {};
    float floatLength[std::size(kFloatLinks)] = {};
    Target floatTarget, hookTarget;
    float pull = 0;  // up, on the hook
};
constinit FishLine rope;

Vector Plus(const Vector& a, const Vector& b, float part = 1) {
    return {a.x + part * b.x, a.y + part * b.y, a.z + part * b.z, 1};
}
Vector Minus(const Vector& a, const Vector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z, 0}; }
float Length(const Vector& v) { return std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z); }

// Brings two points nearer to their distance; `share` is that of the second one.
void Pull(Vector& a, Vector& b, float distance, float share) {
    // Leads from b to a. For a at 0 and b at 2 with distance 1.5, part is 0.25; a share of 0.5
    // moves them to 0.25 and 1.75, one of 0.9 to 0.05 and 1.55. Points too near give a negative
    // part and are pushed apart.
    const Vector way = Minus(a, b);
    const float length = Length(way);
    if (length == 0) return;
    const float part = (length - distance) / length;
    a = Plus(a, way, -(1 - share) * part);
    b = Plus(b, way, share * part);
}

void Damp(Vector& speed, float across, float upright) {
    speed.x *= across;
    speed.z *= across;
    speed.y *= upright;
}

// How fast it went, and whether it lies on the ground.
void Land(Point& point, float ground, float across, float upright) {
    // Measured before the point is lifted to the ground, so it is the speed of the fall. A
    // negative upright turns it round: falling at -1 with -0.6, it leaves at 0.6.
    point.speed = Minus(point.pos, point.before);
    if (point.pos.y >= ground) return;
    point.pos.y = ground;
    Damp(point.speed, across, upright);
}

}  // namespace

void FishLineInit(const Vector& rodTip) {
    rope = FishLine();
    for (int i = 0; i < kPoints; i++) {
        rope.line[i].pos = {rodTip.x, rodTip.y - kSegment * static_cast<float>(i), rodTip.z, 1};
    }
    const Vector end = rope.line[kHookPoint].pos, tie = rope.line[kFloatPoint].pos;
    rope.hook[0].pos = end;
    rope.hook[1].pos = {end.x - 1, end.y - 2, end.z, 1};
    rope.hook[2].pos = {end.x + 1, end.y - 2, end.z, 1};
    rope.uki[0].pos = tie;
    rope.uki[1].pos = {tie.x, tie.y - 0.866f, tie.z + 1.005f, 1};
    rope.uki[2].pos = {tie.x + 0.866f, tie.y - 0.866f, tie.z - 0.5f, 1};
    rope.uki[3].pos = {tie.x - 0.866f, tie.y - 0.866f, tie.z - 0.5f, 1};
    // Without this, before would be zero and the first FishLineStep would take each point's whole
    // position for its speed.
    const auto rest = [](std::span<Point> points) {
        for (Point& point : points) point.before = point.pos;
    };
    rest(rope.line);
    rest(rope.hook);
    rest(rope.uki);
    for (size_t i = 0; i < std::size(kHookLinks); i++) {
        rope.hookLength[i] = Length(Minus(rope.hook[kHookLinks[i].a].pos, rope.hook[kHookLinks[i].b].pos));
    }
    for (size_t i = 0; i < std::size(kFloatLinks); i++) {
        rope.floatLength[i] = Length(Minus(rope.uki[kFloatLinks[i].a].pos, rope.uki[kFloatLinks[i].b].pos));
    }
}

static void SetTarget(Target& target, const Vector& from, const Vector& to, float part) {
    // A part of 0 is still on and holds the thing where it is; 1 puts it on the target. From 10
    // towards 20, a part of 0.25 gives 12.5.
    target.on = part >= 0;
    if (target.on) target.place = Plus(from, Minus(to, from), part);
}

void FishLineSetUki(const Vector& target, float part) { SetTarget(rope.floatTarget, rope.uki[0].pos, target, part); }
void FishLineSetHook(const Vector& target, float part) { SetTarget(rope.hookTarget, rope.hook[0].pos, target, part); }
void FishPullHook(float up) { rope.pull = up; }
void FishLineGetUki(Vector& out) { out = rope.line[kFloatPoint].pos; }
void FishLineGetHook(Vector& out) { out = rope.line[kHookPoint].pos; }
void GetHookPos(Vector& out) { out = rope.hook[0].pos; }

int FishingCheckUkiHook() {
    constexpr float kAboveWater = 5;
    const CBoxVu0& area = FishingWater.area;
    const auto isOut = [&](const Vector& p) {
        const bool inside = p.x <= area.max.x && p.y <= area.max.y && p.z <= area.max.z && p.x >= area.min.x &&
                            p.y >= area.min.y && p.z >= area.min.z;
        return !inside || p.y > FishingWater.level + kAboveWater;
    };
    return isOut(rope.line[kFloatPoint].pos) || isOut(rope.line[kHookPoint].pos);
}

// --- A frame

// The ground under a point, where the walls of the place have one.
static float GroundUnder(const Vector& point, float above) {
    constexpr float kProbe = 40, kSlope = 0.2f;
    const std::span<const CCPoly> walls = FishingWater.walls;
    Vector hit;
    const int index =
        CheckHit(hit, walls, {point.x, point.y + kProbe, point.z, 1}, {point.x, point.y - kProbe, point.z, 1}, 0, 0);
    if (index < 0) return FishingWater.ground;
    const Vector& normal = walls[static_cast<size_t>(index)].normal;
    // A wall steeper than about 78 degrees isn't ground to lie on, so the general ground counts
    // there, without the addition of above.
    return std::abs(SafeDivide(normal.y, Length(normal))) > kSlope ? hit.y + above : FishingWater.ground;
}

static void Fall(std::span<Point> points, float lift) {
    for (Point& point : points) {
        point.speed.y += lift - kGravity;
        point.pos = Plus(point.pos, point.speed);
    }
}

static void KeepTogether(const Vector& rodTip) {
    FishLine& r = rope;
    // Done again in each pass, since the first Pull shares its correction and draws this point off
    // the tip.
    r.line[0].pos = r.line[0].before = rodTip;
    for (int i = 1; i < kPoints; i++) {
        Pull(r.line[i - 1].pos, r.line[i].pos, kSegment, i == kHookPoint ? 0.9f : 0.5f);
    }
    r.hook[0].pos = r.line[kHookPoint].pos;
    for (size_t i = 0; i < std::size(kHookLinks); i++) {
        Pull(r.hook[kHookLinks[i].a].pos, r.hook[kHookLinks[i].b].pos, r.hookLength[i], 0.5f);
    }
    const Vector way = Minus(r.line[kFloatPoint].pos, r.uki[0].pos);
    // The two shares make up the whole way, so both meet in one point, nearer to the float: a line
    // point at 10 and a float at 5 meet at 6.
    r.line[kFloatPoint].pos = Plus(r.line[kFloatPoint].pos, way, -0.8f);
    r.uki[0].pos = Plus(r.uki[0].pos, way, 0.2f);
    for (size_t i = 0; i < std::size(kFloatLinks); i++) {
        Pull(r.uki[kFloatLinks[i].a].pos, r.uki[kFloatLinks[i].b].pos, r.floatLength[i], 0.5f);
    }
    // Comes last, so that a target wins over the distances; the next pass lets the neighbours
    // follow.
    if (r.hookTarget.on) r.line[kHookPoint].pos = r.hook[0].pos = r.hookTarget.place;
    if (r.floatTarget.on) r.line[kFloatPoint].pos = r.uki[0].pos = r.floatTarget.place;
}

static void SettleLine(float ground) {
    const float water = FishingWater.level;
    for (int i = 0; i < kPoints; i++) {
        Point& point = rope.line[i];
        point.speed = Minus(point.pos, point.before);
        const float keeps = i == kHookPoint ? 0.999f : 0.96f;
        Damp(point.speed, keeps, keeps);
        if (point.pos.y < ground) {
            point.pos.y = ground;
            Damp(point.speed, 0.4f, -0.4f);
        }
        if (point.pos.y < water) {
            Damp(point.speed, 0.4f, 0.4f);
            // Makes up for the next frame's gravity, so the line as far as the float stays up,
            // while the five points below it sink.
            if (i <= kFloatPoint) point.speed.y += 0.1f;
        }
        point.before = point.pos;
    }
}

// Whatever of the float is under water is lifted.
static void SettleFloat(float ground) {
    constexpr float kLift = 0.3f, kLevel = 0.001f;
    const float water = FishingWater.level;
    // A reference: the loop settles the top first, so the other three are compared with its
    // corrected height. The top gets no lift of its own and is carried by its links.
    const Vector& top = rope.uki[0].pos;
    for (Point& point : rope.uki) {
        Land(point, ground, 0.6f, -0.8f);
        const bool below = point.pos.y < water, topBelow = top.y < water;
        const float height = std::abs(top.y - point.pos.y);
        if (&point != &rope.uki[0] && below && topBelow) {
            Damp(point.speed, 0.6f, 0.6f);
            point.speed.y += kLift;
        } else if (topBelow && !below) {
            Damp(point.speed, 0.6f, 1);
            // Lifts by the part of this edge that is under water: with the water at 0, the top at
            // -0.5 and the point at 0.5, it is half of kLift, 0.15. Edges that lie almost level
            // get none, as height is the divisor.
            if (height > kLevel) point.speed.y += kLift * (water - top.y) / height;
        } else if (below && !topBelow && height > kLevel) {
            point.speed.y += kLift * (water - point.pos.y) / height;
        }
        point.before = point.pos;
        Damp(point.speed, 0.999f, 0.999f);
    }
}

void FishLineStep(const Vector& rodTip) {
    constexpr int kPasses = 16;
    const float hookGround = GroundUnder(rope.line[kHookPoint].pos, 0.2f);
    const float floatGround = GroundUnder(rope.line[kFloatPoint].pos, 1);

    Fall(rope.line, 0);
    // The line falls without lift, so the pull moves its end directly; hook and float get it as
    // speed.
    rope.line[kHookPoint].pos.y += rope.pull;
    Fall(rope.hook, rope.pull);
    Fall(rope.uki, rope.pull);
    for (int pass = 0; pass < kPasses; pass++) KeepTogether({rodTip.x, rodTip.y, rodTip.z, 1});

    // One ground for the whole line, the lower one, so that a higher ledge under float or hook
    // doesn't lift the rest.
    SettleLine(std::min(hookGround, floatGround));
    for (Point& point : rope.hook) {
        Land(point, hookGround, 0.8f, -0.6f);
        point.before = point.pos;
        Damp(point.speed, 0.99f, 0.99f);
    }
    SettleFloat(floatGround);
    // Requests last for one frame: whoever holds the float or the hook has to set them again
    // before the next step.
    rope.floatTarget.on = rope.hookTarget.on = false;
    rope.pull = 0;
}

// --- Drawing

enum LinePass { kUnderWater = 0, kAboveWater = 1 };

// One pixel wide.
static void DrawPiece(GsRegisterWriter& gs, const ScreenPoint& a, const ScreenPoint& b) {
    static constexpr int kHalf = 8;
    const bool isFlat = std::abs(a.x - b.x) > std::abs(a.y - b.y);
    // Widened across its main direction, by half a pixel each way: the GS counts in sixteenths of
    // a pixel.
    const int x = isFlat ? 0 : kHalf, y = isFlat ? kHalf : 0;
    gs.Add(kGsPRIM, kPrimTriangleStrip | kPrimBlend);
    gs.Add(kGsRGBAQ, GsRgbaq(128, 128, 128, 128));
    for (const ScreenPoint* const end : {&a, &b}) {
        const uint8_t vertex = end == &a ? kGsXYZ3 : kGsXYZ2;
        const auto z = static_cast<uint32_t>(end->z);
        gs.Add(vertex, GsXyz(end->x - x, end->y - y, z));
        gs.Add(vertex, GsXyz(end->x + x, end->y + y, z));
    }
}

static void DrawRope(int pass) {
    GsRegisterWriter gs(GetVif1Packet());
    ScreenPoint before;
    bool wasSeen = false;
    for (const Point& point : rope.line) {
        ScreenPoint place;
        const bool seen = MGRotTransPers(place, point.pos, 0) != 0;
        const bool above = point.pos.y > FishingWater.level;
        // A piece belongs to the pass of its later point, so one that crosses the surface isn't
        // drawn twice.
        const bool inPass = pass == kAboveWater ? above : !above && FishingWater.clear;
        if (seen && wasSeen && inPass) DrawPiece(gs, before, place);
        before = place;
        wasSeen = seen;
    }
}

static bool IsDrawn(std::span<const Point> points, int pass) {
    // The highest point decides for the whole thing: a float that sticks out of the water is drawn
    // entirely in the upper pass. points must not be empty.
    const float highest = std::ranges::max_element(points, {}, [](const Point& p) { return p.pos.y; })->pos.y;
    if (pass == kAboveWater) return highest >= FishingWater.level;
    return highest <= FishingWater.level && FishingWater.clear;
}

static Vector Unit(const Vector& v) {
    Vector unit;
    sceVu0Normalize(unit, v);
    return unit;
}

static Vector Cross(const Vector& a, const Vector& b) {
    Vector out;
    sceVu0OuterProduct(out, a, b);
    return out;
}

static void DrawTackle(CFrameVu1* model, const Vector& up, const Vector& forward, const Vector& place) {
    const Matrix axes{Cross(up, forward), up, forward, {0, 0, 0, 1}};
    CFrameVu1 holder;
    holder.Initialize();
    holder.SetTransMatrix(axes);
    holder.SetPosition(place);
    // holder lives only as long as this call, so the model has to let go of it before the return.
    model->SetReference(&holder);
    MGDraw(model);
    model->DeleteReference();
}

static Vector Middle(std::initializer_list<const Point*> points) {
    Vector sum{};
    for (const Point* point : points) sum = Plus(sum, point->pos, 1 / static_cast<float>(points.size()));
    return sum;
}

void FishLineDraw(int pass) {
    const FISHING_TACKLE& tackle = FishingTackle;
    if (!tackle.hook) return;
    TexManager.ReloadTexture(GetVif1Packet(), tackle.block);
    DrawRope(pass);
    if (tackle.float_ && IsDrawn(rope.uki, pass)) {
        const Vector below = Middle({&rope.uki[1], &rope.uki[2], &rope.uki[3]});
        DrawTackle(tackle.float_, Unit(Minus(rope.uki[0].pos, below)), Unit(Minus(below, rope.uki[1].pos)),
                   rope.uki[0].pos);
    }
    if (!IsDrawn(rope.hook, pass)) return;
    const Vector top = rope.hook[0].pos;
    const Vector up = Unit(Minus(top, Middle({&rope.hook[1], &rope.hook[2]})));
    // The normal of the hook's triangle; in the layout of FishLineInit it looks along +z, with up
    // along +y.
    const Vector forward = Unit(Cross(Minus(rope.hook[1].pos, top), Minus(rope.hook[2].pos, top)));
    DrawTackle(tackle.hook, up, forward, top);
    if (!tackle.bait) return;
    static constexpr float kOnHook = 0.45f;  // things are made for hands
    tackle.bait->SetScale({kOnHook, kOnHook, kOnHook, 1});
    TexManager.ReloadTexture(GetVif1Packet(), tackle.baitBlock);
    DrawTackle(tackle.bait, up, forward, Middle({&rope.hook[0], &rope.hook[1], &rope.hook[2]}));
}
