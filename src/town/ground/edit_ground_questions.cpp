// What the town asks its ground.

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/camera.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/town_rows.h"
#include "town/ground/edit_ground.h"

// --- By place

int CEditGround::GetAreaCode(const Vector& point) const {
    // The areas are filled from the front, so the first null ends the search. If several hold the
    // point, the first one wins.
    for (int i = 0; i < kAreas && area[i]; i++) {
        if (area[i]->CheckArea(point)) return i;
    }
    return -1;
}

float CEditGround::GetAlt(const Vector& point) const {
    const int areaNo = GetAreaCode(point);
    return areaNo < 0 ? 0 : area[areaNo]->GetAlt(point);
}

int CEditGround::GetAlt_i(const Vector& point) const {
    const int areaNo = GetAreaCode(point);
    return areaNo < 0 ? 0 : area[areaNo]->GetAlt_i(point);
}

int CEditGround::GetPartsID(const Vector& point) const {
    const int areaNo = GetAreaCode(point);
    return areaNo < 0 ? -1 : area[areaNo]->SearchPartsID(point);
}

CMapParts* CEditGround::GetParts(const Vector& point) {
    const int slot = GetPartsID(point);
    return slot < 0 ? nullptr : &parts[slot];
}

CMapParts* CEditGround::GetPartsObject(int kind) {
    // Looks only among the player's parts, never among the map's fixed objects, and takes the
    // lowest slot.
    const auto found = std::ranges::find_if(
        parts, [&](const CMapParts& part) { return part.number >= 0 && part.catalogue_kind == kind; });
    return found == std::end(parts) ? nullptr : found;
}

int CEditGround::GetNearParts(std::span<CMapParts*> out, const CBoxVu0& box, const CBoxVu0* objectBox) {
    size_t count = 0;
    for (CMapParts& part : parts) {
        // When the list is full, further finds are dropped without a sign. The player's parts come
        // first, so fixed objects are the ones to go missing.
        if (count < out.size() && part.number >= 0 && part.CheckBox(box)) out[count++] = &part;
    }
    for (CMapParts& object : mapObject) {
        if (count < out.size() && object.number >= 0 && object.CheckBox2(objectBox ? *objectBox : box))
            out[count++] = &object;
    }
    return static_cast<int>(count);
}

void CEditGround::MakePartsBox() {
    for (CEditArea* const each : area) {
        if (each) each->MakePartsBox();
    }
}

void CEditGround::GetPartsBox(CBoxVu0& box, const Vector& point) const {
    const int areaNo = GetAreaCode(point);
    // Outside the areas the box shrinks to a single point at the origin.
    box = areaNo < 0 ? CBoxVu0{{0, 0, 0, 1}, {0, 0, 0, 1}} : area[areaNo]->GetPartsBox();
}

// --- Places for people

int CEditGround::GetRandomPlanePos(Vector& out, std::span<const Vector> avoid, const Vector& centre) const {
    constexpr int kBorder = 2;  // cells that stay free at the edge
    struct Candidate {
        int areaNo, x, z;
    };
    // Has room for each cell of each area, so the count needs no check as long as no side is
    // longer than kMaxSide.
    Candidate candidates[kAreas * CEditArea::kMaxSide * CEditArea::kMaxSide];
    int count = 0;
    for (int i = 0; i < kAreas; i++) {
        if (!area[i]) continue;
        const CEditArea& ground = *area[i];
        // An area 20 cells wide offers 2 to 17.
        for (int x = kBorder; x < ground.GetWidth() - kBorder; x++) {
            for (int z = kBorder; z < ground.GetHeight() - kBorder; z++) {
                // A road counts as free, other parts don't.
                if (ground.GetPartsNo(x, z) >= 0 && ground.GetPartsExtra(x, z) != kGroundRoad) continue;
                // Only ground at step 0 is offered, so raised or lowered cells drop out.
                if (ground.GetAlt_i(x, z) != 0) continue;
                const Vector corner = ground.GetPos(x, 0, z);
                if (centre.w > 0 && DistVector(corner, centre) > centre.w) continue;
                // Each entry brings its own distance in w: with 300, cells nearer than 300 to it
                // are refused.
                if (std::ranges::any_of(avoid, [&](const Vector& v) { return DistVector(corner, v) < v.w; })) continue;
                candidates[count++] = {i, x, z};
            }
        }
    }
    // Also keeps the remainder below from dividing by zero.
    if (count == 0) return 0;
    // All cells are gathered first, so a single random number decides, and it can't hit a
    // forbidden one.
    const auto [areaNo, x, z] = candidates[GameRand() % count];
    const float half = 0.5f * area[areaNo]->GetUnitSize();
    out = area[areaNo]->GetPos(x, 0, z);
    // GetPos gives the corner of the cell; half a unit each way leads to its middle.
    out.x += half;
    out.z += half;
    return 1;
}

void CEditGround::AddPeoplePoint(const EPARTS_FUNC_DATA& point, CMapParts& owner) {
    // Keeps pointers, so the point and its owner must outlive this object's use of them. Points
    // beyond the 128th are dropped. Clear leaves the list alone; Initialize empties it.
    if (peopleCount < kPeoplePoints) people[peopleCount++] = {&point, &owner};
}

const EPARTS_FUNC_DATA* CEditGround::GetPeoplePos(int id, Vector& out) {
    for (const auto& [point, owner] : std::span(people, static_cast<size_t>(peopleCount))) {
        if (point->kind != kFuncPeople || point->id != id) continue;
        // An owner with a catalogue kind only stands for that kind, and the place is where the
        // first such part was built. Without a kind, the owner itself is the place.
        CMapParts* const part = owner->catalogue_kind >= 0 ? GetPartsObject(owner->catalogue_kind) : owner;
        // The first matching point decides: if its part isn't built, later points with the same id
        // aren't tried.
        if (!part || !part->frames[0]) return nullptr;
        // The frame must stand where the part does before a point in it can be turned into world
        // coordinates.
        part->Place(part->frames[0]);
        part->frames[0]->GetWorldPosition(out, point->pos);
        // The point's heading is relative to its part, so the part's own turn is added.
        out.w = AngleLimit(part->GetRotation().y + point->rot.y);
        return point;
    }
    return nullptr;
}

// --- Triangles

static int PickUpFrame(std::span<CCPoly> out, CFrameVu1* frame, const CBoxVu0& box) {
    return frame ? frame->PickUpNearPoly(out, box) : 0;
}

int CEditGround::PickUpPoly(std::span<CCPoly> out, const Vector& point) {
    // The larger corner comes first in a box. This one reaches 30 to each side and 100 up and
    // down.
    const CBoxVu0 box{{point.x + 30, point.y + 100, point.z + 30, 1}, {point.x - 30, point.y - 100, point.z - 30, 1}};
    return PickUpPoly(out, box, 0);
}

int CEditGround::PickUpPoly(std::span<CCPoly> out, const CBoxVu0& box, int typedOnly) {
    int count = 0;
    // The space behind what has been written, so each source appends to the one before.
    const auto rest = [&] { return out.subspan(static_cast<size_t>(count)); };
    for (CMapParts& part : parts) {
        // Plain parts are the buildings that typedOnly leaves out; roads, rivers and the like stay
        // in.
        if (part.number < 0 || part.leftOut || (typedOnly && part.ground_type == kGroundPlain)) continue;
        if (!part.CheckBox(box)) continue;
        count += PickUpFrame(rest(), part.GetCollisionFrame(), box);
    }
    for (CMapParts& object : mapObject) {
        if (object.number >= 0 && object.CheckBox2(box)) count += PickUpFrame(rest(), object.GetCollisionFrame(), box);
    }
    // The ground comes last, so in a list that is too short its triangles are the first to be
    // missing.
    for (const CEditArea* const ground : area) {
        if (ground) count += ground->PickUpPoly(rest(), box);
    }
    return count;
}

int CEditGround::PickUpEditAreaPoly(std::span<CCPoly> out, const Vector& point) const {
    const int areaNo = GetAreaCode(point);
    return areaNo < 0 ? 0 : area[areaNo]->PickUpPoly(out, point);
}

static int PickUpCameraFrame(std::span<CCPoly> out, const CMapParts& part, const CBoxVu0& box) {
    CFrameVu1* const frame = part.cameraCollisionFrame;
    if (part.number < 0 || !frame || !part.CheckBox(box)) return 0;
    // Pieces of river of one shape share this frame too, so it is moved to the part before its
    // triangles are read.
    part.Place(frame);
    return frame->PickUpNearPoly(out, box);
}

int CEditGround::PickUpCameraPoly(std::span<CCPoly> out, const CBoxVu0& box, int flags) {
    int count = 0;
    const auto rest = [&] { return out.subspan(static_cast<size_t>(count)); };
    if (flags & kCameraParts) {
        for (const CMapParts& part : parts) count += PickUpCameraFrame(rest(), part, box);
    }
    if (flags & kCameraObjects) {
        for (const CMapParts& object : mapObject) count += PickUpCameraFrame(rest(), object, box);
    }
    // The ground is asked by point, not by box, and whatever the flags say.
    const Vector centre{(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, (box.min.z + box.max.z) / 2, 1};
    for (const CEditArea* const ground : area) {
        if (ground) count += ground->PickUpPoly(rest(), centre);
    }
    return count;
}

// --- The view

// How far a point lies outside a box, seen from above. From a corner, heights count too.
static float DistanceFromArea(const Vector& point, const CBoxVu0& box) {
    const bool insideX = point.x >= box.min.x && point.x <= box.max.x;
    const bool insideZ = point.z >= box.min.z && point.z <= box.max.z;
    const float nearX = std::clamp(point.x, box.min.x, box.max.x);
    const float nearZ = std::clamp(point.z, box.min.z, box.max.z);
    if (insideX && insideZ) return 0;
    if (insideX) return std::abs(point.z - nearZ);
    if (insideZ) return std::abs(point.x - nearX);
    // For a box from 0 to 100 each way, the point (130, 0, 140) is 30 and 40 off the corner, so 50
    // away; (130, 0, 50) lies beside an edge and is 30 away.
    return DistVector(point, {nearX, 0, nearZ, 1});
}

void CEditGround::EditAreaClip(const CCamera* camera, float limit) {
    constexpr float kAhead = 500;  // where somebody outside looks
    const TownRow& town = GetTownRow(mapNo);
    Vector eye{}, ref{};
    if (camera) {
        camera->GetPos(eye);
        camera->GetRef(ref);
        // From outside, the distances are measured from a point 500 ahead of the eye; from inside,
        // from the camera's own reference point.
        if (GetAreaCode(eye) < 0) {
            Vector direction{ref.x - eye.x, 0, ref.z - eye.z, 0};
            sceVu0Normalize(direction, direction);
            ref = {eye.x + direction.x * kAhead, eye.y, eye.z + direction.z * kAhead, 1};
        }
    }

    // -1 stays with areas out of view, so the rules below can tell them from those at distance 0.
    float distance[kAreas] = {-1, -1, -1, -1};
    int count = 0;
    for (; count < kAreas && area[count]; count++) {
        const CEditArea& ground = *area[count];
        const Vector& corner = ground.GetOffset();
        const float unit = ground.GetUnitSize();
        const float step = ground.GetUnitAlt();
        // Reaches from 2 steps below the area's base to 30 above it, so that what stands there
        // counts as well.
        const CBoxVu0 box{{corner.x + unit * static_cast<float>(ground.GetWidth()), corner.y + 30 * step,
                           corner.z + unit * static_cast<float>(ground.GetHeight()), 1},
                          {corner.x, corner.y - 2 * step, corner.z, 1}};
        areaShown[count] = !MGClipBox(box);
        if (!areaShown[count]) continue;
        distance[count] = DistanceFromArea(ref, box);
        if (limit > 0 && distance[count] > limit) areaShown[count] = 0;
    }
    // Leaves just the test against the view: the town's own rules are skipped, and a clip radius
    // set elsewhere is dropped.
    if (limit < 0) {
        clipRadius = -1;
        return;
    }

    if (town.otherAreas > 0) {
        int nearest = -1;
        for (int i = 0; i < count; i++) {
            if (!areaShown[i] || distance[i] < 0) continue;
            // The best distance so far is cut to a whole number: after 120.7, an area at 120.2
            // doesn't take over, one at 119.9 does.
            if (nearest < 0 || distance[i] < std::trunc(distance[nearest])) nearest = i;
        }
        for (int i = 0; i < count; i++)
            areaShown[i] = i == nearest || (distance[i] > 0 && distance[i] < town.otherAreas);
    }
    if (town.eitherArea >= 0) {
        const int either = town.eitherArea, other = town.orArea;
        // Of these two areas at most one stays. At 300 against 200 the first is hidden if the
        // second is shown; at equal distances the first stays. This runs after the rule above
        // because it reads its results.
        if (distance[either] > distance[other] && areaShown[other]) {
            areaShown[either] = 0;
        } else if (areaShown[either]) {
            areaShown[other] = 0;
        }
    }
    if (town.farParts > 0) {
        const bool isEvents = clipRadius > 0 && clipRadius != town.farParts;  // it wants to see less, from elsewhere
        if (isEvents) return;
        clipCentre = eye;
        // A limit of 0 draws parts at any distance; above 0, they end at farParts from the eye,
        // which is followed anew with each call.
        clipRadius = limit > 0 ? town.farParts : -1;
    }
}
