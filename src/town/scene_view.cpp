/*
 * Keeps people and camera of a running scene free of the player's buildings by marking parts of
 * the ground as left out. KeepSceneInView() tests each part against the camera's way and the crowd
 * of the frame, while KeepInView() does so ahead of time for a single view. Both bring points into
 * the part's own axes with FromPart(), so that Crosses() can test a straight way against an
 * upright box. The marks live in the parts themselves, and only the last eye is remembered here,
 * to notice a cut. EndSceneView() has to follow an event, or the marks would outlast it.
 */
#include "town/scene_view.h"

#include <algorithm>
#include <cmath>

#include "actors/npc.h"
#include "actors/poly_query.h"
#include "event/event_scene.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/people/villagers.h"
#include "town/town_world.h"

namespace {

struct SceneView {
    Vector eye{};  // in the last frame
};

// Where people stand, and as much of them as has to be seen.
struct Crowd {
    // One place for each villager's slot and one for the hero, so FindCrowd() can't run over the
    // end.
    static constexpr int kMost = kVillagerSlots + 1;
    const CCharacter* who[kMost] = {};
    size_t count = 0;
    std::span<const CCharacter* const> All() const { return std::span(who).first(count); }
};

}  // namespace

static constinit SceneView view;

// Those whom the scene has brought, and the hero.
static Crowd FindCrowd() {
    Crowd crowd;
    for (int i = 0; i < kVillagerSlots; i++) {
        const CNPCharacter& villager = EdVillager[i];
        // LoadVillager() sets infoIndex to -1, and _LOAD_IN_VILLAGER() then gives it the
        // villager's own index where there is one. So townspeople who are merely about don't count
        // here, even if a wall hides them.
        const bool plays = villager.infoIndex < 0 && villager.CheckDraw() && villager.appears;
        if (plays && EventCast.npc_switches[i].draw) crowd.who[crowd.count++] = &villager;
    }
    if (EventCast.main_switches.draw) crowd.who[crowd.count++] = &TownWorld.MainChara;
    return crowd;
}

// As the part sees it: its own box lies along the axes.
static Vector FromPart(const CMapParts& part, const Vector& point) {
    const Vector& at = part.GetPosition();
    const float turn = part.GetRotation().y;
    // Moved first, then turned about the upright axis. With a quarter turn, a point 10 along z
    // from the part comes out at x = -10, z = 0. Lengths stay as they are, so margins hold in both
    // systems.
    const float x = point.x - at.x, z = point.z - at.z;
    return {x * std::cos(turn) - z * std::sin(turn), point.y - at.y, x * std::sin(turn) + z * std::cos(turn), 1};
}

// Whether a way touches a box that is so much larger to all sides.
static bool Crosses(const CBoxVu0& box, const Vector& from, const Vector& to, float margin) {
    // Shares of the way, from 0 at its start to 1 at its end. Each axis narrows the stretch that
    // lies inside. From 0 to 10 with a box from 4 to 6 and a margin of 1, it enters at 0.3 and
    // leaves at 0.7.
    float enters = 0, leaves = 1;
    for (int axis = 0; axis < 3; axis++) {
        const float way = to[axis] - from[axis];
        const float low = box.min[axis] - margin - from[axis], high = box.max[axis] + margin - from[axis];
        // Hardly any movement along this axis: dividing by it would fail, so the start alone
        // decides. A way of no length passes here three times, which makes the function a test for
        // a point in the box.
        if (std::abs(way) < 0.001f) {
            if (low > 0 || high < 0) return false;
            continue;
        }
        enters = std::max(enters, std::min(low / way, high / way));
        leaves = std::min(leaves, std::max(low / way, high / way));
    }
    return enters < leaves;
}

// Ground stays where it is, and so does what the scene is about.
static bool CanBeLeftOut(CMapParts& part) {
    constexpr float kLow = 20, kSame = 1;
    if (part.number < 0 || part.ground_type != kGroundPlain) return false;
    if (part.box.max.y < kLow || part.ChangeAltData() || part.ChangeDigData()) return false;
    // The place from which the script counts, in the world. Height is ignored: a part within 1 of
    // it in x and z is the scene's own and stays.
    const Vector origin = GetWorldPos({0, 0, 0, 1});
    return std::hypot(part.GetPosition().x - origin.x, part.GetPosition().z - origin.z) > kSame;
}

// What one can't see through: walls up to the top of the roof, and crowns above their stems.
static CBoxVu0 BodyOf(const CMapParts& part) {
    constexpr float kCrown = 0.35f;
    CBoxVu0 body = part.walls;
    body.max.y = part.box.max.y;
    if (part.GetWidth() > 1 || part.GetHeight() > 1) return body;
    const float crown = kCrown * part.unit_size;
    for (const int axis : {0, 2}) {
        // Only parts of a single cell come here. The body grows to the crown but never beyond the
        // part's box, and never shrinks. With a unit of 100 the crown is 35: walls to 10 and a box
        // to 50 give 35, a box to 20 gives 20.
        body.max[axis] = std::max(body.max[axis], std::min(crown, part.box.max[axis]));
        body.min[axis] = std::min(body.min[axis], std::max(-crown, part.box.min[axis]));
    }
    return body;
}

// The room that the camera needs to all sides, in the units of positions.
static constexpr float kLens = 12;

// Of a cell. One can stand under eaves, but hardly see past a corner.
static constexpr float kUnderEaves = -0.06f, kPastCorner = 0.03f;

// A gliding camera is soon there, and on the whole way to it.
static bool StopsCamera(const CMapParts& part, const CCamera& camera) {
    return Crosses(BodyOf(part), FromPart(part, camera.pos), FromPart(part, camera.nextPos), kLens);
}

static Vector FaceFromPart(const CMapParts& part, const CCharacter& who) {
    const Vector feet = FromPart(part, who.GetPosition());
    // The height can be added after the turn, as FromPart() turns only about the upright axis.
    return {feet.x, feet.y + who.FaceHeight(), feet.z, 1};
}

static bool StandsInside(const CMapParts& part, const CCharacter& who) {
    // The margin is negative and makes the body smaller: by 6 on each side if the unit is 100. Who
    // stands less deep than that under the edge is not inside.
    return Crosses(BodyOf(part), FromPart(part, who.GetPosition()), FaceFromPart(part, who),
                   kUnderEaves * part.unit_size);
}

// From anywhere on the camera's way, as long as it looks there.
static bool IsHiddenBy(const CMapParts& part, const CCharacter& who, const CCamera& camera) {
    constexpr float kNear = 300, kAside = 0.7f;
    constexpr int kSteps = 8;
    const CBoxVu0 walls = BodyOf(part);
    const Vector& at = who.GetPosition();
    const Vector face = FaceFromPart(part, who);
    // Nine looks, at shares 0, 1/8 and so on up to 1, with eye and target moved by the same share.
    // For a camera that rests they are all alike.
    for (int i = 0; i <= kSteps; i++) {
        const float share = static_cast<float>(i) / kSteps;
        Vector from, look, ref;
        Lanes(from) = Lanes(camera.pos) + (Lanes(camera.nextPos) - Lanes(camera.pos)) * share;
        Lanes(ref) = Lanes(camera.ref) + (Lanes(camera.nextRef) - Lanes(camera.ref)) * share;
        Lanes(look) = Lanes(ref) - Lanes(from);
        const Vector way{at.x - from.x, at.y - from.y, at.z - from.z, 0};
        const float distance = DistVector(way);
        // The inner product is the cosine times both lengths, so 0.7 admits about 45 degrees to
        // each side of the look. Those farther off than 300 or more aside are not worth a house.
        const bool seen = distance < kNear && sceVu0InnerProduct(way, look) > kAside * distance * DistVector(look);
        if (seen && Crosses(walls, FromPart(part, from), face, kPastCorner * part.unit_size)) return true;
    }
    return false;
}

static bool IsInTheWay(const CMapParts& part, const CCamera& camera, const Crowd& crowd) {
    if (StopsCamera(part, camera)) return true;
    if (crowd.count == 1 && crowd.who[0] == &TownWorld.MainChara) return false;  // he may be on its ladder
    return std::ranges::any_of(
        crowd.All(), [&](const CCharacter* who) { return StandsInside(part, *who) || IsHiddenBy(part, *who, camera); });
}

void KeepSceneInView(const CCamera& camera) {
    constexpr float kCut = 40;  // no camera flies so far in a frame
    // Must be measured before the eye is overwritten. A step of 30 belongs to the same shot, one
    // of 50 is a cut.
    const bool isNew = DistVector(camera.pos, view.eye) > kCut;
    view.eye = camera.pos;
    const Crowd crowd = FindCrowd();
    for (CMapParts& part : TownWorld.pEditGround->parts) {
        // At a cut the part stands again and is tested anew at once, so it may be left out for the
        // new shot in the same pass. Within a shot nothing comes back, or houses would flicker as
        // the camera glides. What KeepInView() has marked is not touched.
        if (part.leftOut == CMapParts::kForThisShot && isNew) part.leftOut = CMapParts::kStands;
        if (part.leftOut == CMapParts::kStands && CanBeLeftOut(part) && IsInTheWay(part, camera, crowd))
            part.leftOut = CMapParts::kForThisShot;
    }
}

void KeepInView(const Vector& eye, const Vector& seen) {
    for (CMapParts& part : TownWorld.pEditGround->parts) {
        if (!CanBeLeftOut(part)) continue;
        const CBoxVu0 walls = BodyOf(part);
        const Vector from = FromPart(part, eye);
        // The first test has no length: is the eye in the body, or within the lens's room of it?
        // The second follows the look with no margin. If both points are the same, the first one
        // covers it.
        if (Crosses(walls, from, from, kLens) || Crosses(walls, from, FromPart(part, seen), 0))
            part.leftOut = CMapParts::kForThisEvent;
    }
}

bool IsViewFree(const Vector& eye, const Vector& seen) {
    constexpr float kAround = 2;
    CEditGround& ground = *TownWorld.pEditGround;
    CBoxVu0 box;
    for (int axis = 0; axis < 3; axis++) {
        box.max[axis] = std::max(eye[axis], seen[axis]) + kAround;
        box.min[axis] = std::min(eye[axis], seen[axis]) - kAround;
    }
    CNearPolys polys;
    const auto add = [&](CMapParts& part) {
        CFrameVu1* const frame = part.number >= 0 ? part.GetCollisionFrame() : nullptr;
        if (frame) polys.Add([&](std::span<CCPoly> room) { return frame->PickUpNearPoly(room, box); });
    };
    for (CMapParts& part : ground.parts) {
        // Parts that can be left out are no hindrance, even if they still stand now.
        if (!CanBeLeftOut(part) && part.CheckBox(box)) add(part);
    }
    for (CMapParts& object : ground.mapObject) {
        if (object.number >= 0 && object.CheckBox2(box)) add(object);
    }
    for (const CEditArea* const area : ground.area) {
        if (area) polys.Add([&](std::span<CCPoly> room) { return area->PickUpPoly(room, box); });
    }
    Vector hit;
    // The way has to be free in both directions.
    return CheckHit(hit, polys.All(), eye, seen, 0, 0) < 0 && CheckHit(hit, polys.All(), seen, eye, 0, 0) < 0;
}

void EndSceneView() {
    // Forgotten even without a ground, so that the next event doesn't compare its first picture
    // with this one's last.
    view = {};
    if (!TownWorld.pEditGround) return;
    for (CMapParts& part : TownWorld.pEditGround->parts) part.leftOut = CMapParts::kStands;
}
