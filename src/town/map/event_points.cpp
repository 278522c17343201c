/*
 * Turns the function points of parts into event points, such as doors, item boxes, areas and
 * ladder ends, and tells which of them the player has reached. EdInitEventPoint fills a table
 * owned by the caller, completing doors that already wait there and adding the rest in free
 * entries. Searching, drawing and collision then take the same path: CheckEventPoint decides
 * whether a point counts at this hour, and GetPlace carries it along with its part. A point whose
 * part isn't standing is passed over.
 */
#include "town/map/event_points.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "actors/character.h"
#include "actors/part_formats.h"
#include "core/map_numbers.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/dungeon_rows.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/party_status.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"
#include "town/town_mode.h"
#include "town/town_world.h"

// --- Making them

static void CarryWith(ED_EVENT_POINT& point, CMapParts* part) {
    // A part from the catalogue is kept by number and looked up again at each use, so it may be
    // removed or moved. Any other part is kept by pointer and has to outlive the point. With no
    // part, the position is used as it stands.
    const bool built = part && part->catalogue_kind >= 0;
    point.use = 1;
    point.parts_no = built ? part->catalogue_kind : -1;
    point.parts = built ? nullptr : part;
}

static void SetHours(ED_EVENT_POINT& point, const EPARTS_FUNC_DATA& function) {
    point.time_on = ConvertTime(function.time_on);
    point.time_off = ConvertTime(function.time_off);
    // Works as an off switch: once this flag is set, CheckEventPoint turns the point down.
    point.flag = function.flag;
}

// Beside and above a door, toward the side from which it is entered.
static Vector DoorCamera(const Vector& pos, float facing) {
    // For a door at the origin with an angle of 0, the camera stands at 40, 50, -80. Turning about
    // y swings it round the door at the same height.
    const Vector offset{40, 50, -80, 0};
    Matrix turn;
    sceVu0RotMatrixY(turn, kUnitMatrix, facing);
    Vector out;
    sceVu0ApplyMatrix(out, turn, offset);
    return {pos.x + out.x, pos.y + out.y, pos.z + out.z, 1};
}

// A door, its camera and its leaf are separate functions tied by one number, and they may come in
// any order.
static void CompleteDoor(ED_EVENT_POINT& door, CMapParts* part, std::span<const EPARTS_FUNC_DATA> functions) {
    CarryWith(door, part);
    bool hasCamera = false;
    for (const EPARTS_FUNC_DATA& function : functions) {
        if (function.id != door.id) continue;
        switch (function.kind) {
            case kFuncDoor:
                door.pos = function.pos;
                door.rot = function.rot;
                door.size = {10, 10, 10, 0};
                door.param[ED_EVENT_POINT::kDoorEvent] = ToInt(function.value.x);
                door.param[ED_EVENT_POINT::kDoorNeedsWhole] = ToInt(function.value.y);
                SetHours(door, function);
                // Only a stand-by: a camera function read earlier is kept because of hasCamera,
                // and one read later overwrites this.
                if (!hasCamera) door.target = DoorCamera(door.pos, door.rot.y);
                break;
            case kFuncDoorCamera:
                door.target = function.pos;
                hasCamera = true;
                break;
            case kFuncDoorRight:
            case kFuncDoorLeft:
                door.param[ED_EVENT_POINT::kDoorOpening] = function.kind == kFuncDoorRight ? 1 : -1;
                door.param[ED_EVENT_POINT::kDoorKind] = ToInt(function.value.x);
                break;
            default: break;
        }
    }
}

// Entry 0 stays free, so that 0 can mean none. Doors that wait for their part have a kind already.
static ED_EVENT_POINT* GetNewEventPoint(std::span<ED_EVENT_POINT> points) {
    // Taking the smaller of 1 and the size keeps subspan within bounds for an empty table. The
    // entry found counts as free until CarryWith marks it, so that has to happen before the next
    // search.
    for (ED_EVENT_POINT& point : points.subspan(std::min<size_t>(1, points.size()))) {
        if (!point.use && point.kind == ED_EVENT_POINT::kNone) return &point;
    }
    std::printf("event over!!\n");
    return nullptr;
}

static void SetRadius(ED_EVENT_POINT& point, float radius) { point.size = {radius, radius, radius, 0}; }

static void SetLadderEnd(ED_EVENT_POINT& point, const EPARTS_FUNC_DATA& function,
                         std::span<const EPARTS_FUNC_DATA> functions) {
    const bool foot = function.kind == kFuncLadderFoot;
    point.kind = foot ? ED_EVENT_POINT::kLadderFoot : ED_EVENT_POINT::kLadderHead;
    SetRadius(point, 6);
    // Has to follow SetRadius, which sets w to 0.
    point.size.w = function.value.x;
    // Both ends store the pair in the same order, the foot's value first. With 3 at the foot and 5
    // at the head, each of the two points holds 3 and 5.
    point.param[foot ? 0 : 1] = ToInt(function.value.y);
    const int otherKind = foot ? kFuncLadderHead : kFuncLadderFoot;
    const auto other = std::ranges::find_if(
        functions, [&](const EPARTS_FUNC_DATA& f) { return f.kind == otherKind && f.id == function.id; });
    // An end without its counterpart is still made, but its target and the other value are left as
    // they were.
    if (other == functions.end()) return;
    point.target = other->pos;
    point.param[foot ? 1 : 0] = ToInt(other->value.y);
}

int EdInitEventPoint(CMapParts* part, std::span<const int16_t> links, std::span<const EPARTS_FUNC_DATA> functions,
                     std::span<ED_EVENT_POINT> points) {
    for (const int16_t link : links) {
        // Links are indices into the table. Since entry 0 is never used, 0 and below mean no link,
        // and numbers past the end are skipped.
        if (link <= 0 || static_cast<size_t>(link) >= points.size()) continue;
        ED_EVENT_POINT& door = points[static_cast<size_t>(link)];
        if (door.kind == ED_EVENT_POINT::kMapJump) CompleteDoor(door, part, functions);
    }
    int made = 0;
    for (const EPARTS_FUNC_DATA& function : functions) {
        // An area without an event number makes no point, and doors never do: they are only
        // completed through their links.
        const bool wanted = function.kind == kFuncItemBox ||
                            (function.kind == kFuncEventArea && function.value.x > 0) ||
                            function.kind == kFuncLadderFoot || function.kind == kFuncLadderHead;
        if (!wanted) continue;
        ED_EVENT_POINT* const point = GetNewEventPoint(points);
        // A full table doesn't end the loop; the function is just left out of the count returned.
        if (!point) continue;
        CarryWith(*point, part);
        point->id = function.id;
        point->pos = function.pos;
        point->rot = function.rot;
        SetHours(*point, function);
        // The name may fill its field without a closing zero, so it is copied into one byte more.
        char frameName[sizeof function.frame + 1] = {};
        std::memcpy(frameName, function.frame, sizeof function.frame);
        point->frame = part && part->frames[0] && frameName[0] ? part->frames[0]->SearchFrame(frameName) : nullptr;
        switch (function.kind) {
            case kFuncItemBox:
                point->kind = ED_EVENT_POINT::kItemBox;
                SetRadius(*point, 15);
                for (int i = 0; i < 4; i++) point->param[i] = ToInt(function.value[i]);
                break;
            case kFuncEventArea:
                point->kind = ED_EVENT_POINT::kArea;
                point->size = function.size;
                point->param[ED_EVENT_POINT::kAreaEvent] = ToInt(function.value.x);
                point->param[ED_EVENT_POINT::kAreaMarker] = ToInt(function.value.y);
                break;
            default: SetLadderEnd(*point, function, functions); break;
        }
        made++;
    }
    return made;
}

// --- Where they are, and when

static bool FloorReached(int floor) {
    const int dungeon = DungeonOfMap(MapNo);
    // Without a floor number, or on a map outside these dungeons, there is nothing to wait for.
    if (floor <= 0 || !Within(dungeon, kStoryTowns)) return true;
    // The floor after the deepest one counts as reached: with 3 stored, a box for floor 4 shows
    // and one for floor 5 doesn't.
    return Party().deepestFloor[dungeon] + 1 >= floor;
}

// Accepts null. A point counts while its flag is unset, its frame, if it has one, is switched on,
// and the time lies within its hours; item boxes also wait for their floor.
int CheckEventPoint(const ED_EVENT_POINT* point, float time) {
    if (!point || !point->use || point->kind <= ED_EVENT_POINT::kNone) return 0;
    if (EdGetMapFlag(point->flag)) return 0;
    if (point->frame && !(point->frame->attr.drawState & kFrameOn)) return 0;
    if (!EdCheckTime(time, point->time_on, point->time_off)) return 0;
    return point->kind != ED_EVENT_POINT::kItemBox || FloorReached(point->param[ED_EVENT_POINT::kItemFloor]);
}

// Both vectors are read and written: they come in relative to the object and go out in the world,
// the turn reduced to its y angle. Without a frame they stay untouched and 0 is returned.
int GetPosRot(CMapObject* object, Vector& pos, Vector& rot) {
    CFrame* const frame = object ? object->frames[0] : nullptr;
    if (!frame) return 0;
    // The frame has to be put at the object's place first, or the position would be worked out
    // from wherever it was last.
    object->Place(frame);
    frame->GetWorldPosition(pos, pos);
    rot = {0, AngleLimit(rot.y + object->GetRotation().y), 0, 0};
    return 1;
}

namespace {

struct PointPlace {
    bool there = true;  // false: the part that carries the point isn't built
    Vector pos, target, rot;
};

}  // namespace

static PointPlace GetPlace(const ED_EVENT_POINT& point) {
    PointPlace place{.pos = point.pos, .target = point.target, .rot = point.rot};
    CMapObject* part = point.parts;
    if (point.parts_no >= 0) {
        part = TownWorld.pEditGround ? TownWorld.pEditGround->GetPartsObject(point.parts_no) : nullptr;
        place.there = part != nullptr;
    }
    if (!part) return place;
    // GetPosRot adds the part's turn to whatever it is given, so the first call gets a copy. With
    // a point at 0.5 and a part at 1, using place.rot twice would give 2.5 in place of 1.5.
    Vector turned = point.rot;
    GetPosRot(part, place.target, turned);
    GetPosRot(part, place.pos, place.rot);
    return place;
}

static void Fill(ED_EVENT_PARAM& out, const ED_EVENT_POINT& point, const PointPlace& place) {
    out.kind = point.kind;
    out.parts_no = point.parts_no;
    out.pos = place.pos;
    out.target = place.target;
    out.rot = place.rot;
    // Points into the caller's table, so the result must not outlive it. The camera isn't set
    // here; EdGetEvent adds it afterwards.
    out.point = &point;
}

static bool IsReached(const ED_EVENT_POINT& point, const PointPlace& place, const Vector& player, float facing) {
    static constexpr float kSide = 0.8f;
    float distance = DistVector(place.pos, player);
    if (point.kind == ED_EVENT_POINT::kItemBox) {
        // A box counts from 1 below the player's height to 20 above it; at a height of 10 that is
        // 9 to 30. Within that band only the level distance matters.
        if (place.pos.y < player.y - 1 || place.pos.y > player.y + 20) return false;
        distance = std::hypot(place.pos.x - player.x, place.pos.z - player.z);
    }
    if (distance >= point.size.x) return false;
    switch (point.kind) {
        case ED_EVENT_POINT::kMapJump:
        // He must face along the point's angle, give or take 0.8 radians, about 46 degrees.
        case ED_EVENT_POINT::kLadderFoot: return AngleCmp(facing, place.rot.y, kSide) == 0;
        // At the head the sense is reversed: with a point at angle 0 he has to face about 3.14.
        case ED_EVENT_POINT::kLadderHead: return AngleCmp(AngleLimit(facing - 3.14f), place.rot.y, kSide) == 0;
        default: return true;
    }
}

int EdGetEvent(std::span<const ED_EVENT_POINT> points, ED_EVENT_PARAM* out, const Vector& playerPos,
               const Vector& playerRot, float time) {
    const ED_EVENT_POINT* found = nullptr;
    for (const ED_EVENT_POINT& point : points) {
        // Where points overlap, the smallest radius wins, and among equals the earliest. In a door
        // of 10 inside an area of 50, he gets the door. Comparing sizes first spares working out
        // places that can't win.
        if (!CheckEventPoint(&point, time) || (found && point.size.x >= found->size.x)) continue;
        const PointPlace place = GetPlace(point);
        if (!place.there || !IsReached(point, place, playerPos, playerRot.y)) continue;
        found = &point;
        Fill(*out, point, place);
        out->camera = DoorCamera(place.pos, place.rot.y);
    }
    return found != nullptr;
}

// Looks by name and number in the town's own table, wherever the player is. Matches that are off
// or whose part is missing are passed over, so a later one of the same name can still answer. If
// none does, out stays as it was.
int EdSearchEvent(ED_EVENT_PARAM* out, const char* name, int id, float time) {
    for (const ED_EVENT_POINT& point : TownWorld.EditMapInfo->event) {
        if (point.id != id || std::strcmp(point.name, name) != 0 || !CheckEventPoint(&point, time)) continue;
        const PointPlace place = GetPlace(point);
        if (!place.there) continue;
        Fill(*out, point, place);
        return 1;
    }
    return 0;
}

// --- What is seen of them, and felt

// The marker rests for a while, then flares up in four steps.
static float PulseScale() {
    // Each call is one step. At rest the scale is 0 until the count falls below 0; then it goes
    // 0.3, 0.6, 0.9, 1.2, and the next call starts a new rest of random length.
    static constinit float scale = 0;
    static constinit int rest = 0;
    if (scale > 1) {
        scale = 0;
        rest = 10 + RandomBelow(20);
    }
    if (rest < 0) {
        scale += 0.3f;
        rest = 0;
    }
    rest--;
    return scale;
}

void EdEventPointDraw(std::span<const ED_EVENT_POINT> points, float time) {
    if (TownMode.EdDrawOffMap) return;
    // Called once, ahead of the loop, so that all markers pulse together and their number doesn't
    // change the speed.
    const float scale = PulseScale();
    for (const ED_EVENT_POINT& point : points) {
        const bool box = point.kind == ED_EVENT_POINT::kItemBox;
        const bool marker = point.kind == ED_EVENT_POINT::kArea && point.param[ED_EVENT_POINT::kAreaMarker] > 0;
        if ((!box && !marker) || !CheckEventPoint(&point, time)) continue;
        const PointPlace place = GetPlace(point);
        if (!place.there) continue;
        if (box) {
            // One model serves for all boxes, so it is placed and drawn before the next box moves
            // it.
            CFrameVu1* const model = TownWorld.TreasureCursor;
            if (!model) continue;
            model->SetPosition(place.pos);
            model->SetRotation(0, place.rot.y, 0);
            MGDraw(model);
        } else {
            C3DSprite& sprite = TownWorld.SystemEffect[0];
            sprite.position = {place.pos.x, place.pos.y + 1, place.pos.z, 1};
            sprite.width = 2 * scale;
            sprite.height = scale;
            sprite.Draw();
        }
    }
}

int EdEventPointCpPoly(const Vector& playerPos, std::span<const ED_EVENT_POINT> points, std::span<CCPoly> out,
                       float time) {
    static constinit CCharacter body;
    body.bodyRadius = 3;
    size_t count = 0;
    for (const ED_EVENT_POINT& point : points) {
        if (point.kind != ED_EVENT_POINT::kItemBox || !CheckEventPoint(&point, time)) continue;
        const PointPlace place = GetPlace(point);
        if (!place.there) continue;
        body.SetPosition(place.pos.x, place.pos.y, place.pos.z);
        // Each box writes behind the polygons of those before it, into what is left of the room.
        count += static_cast<size_t>(body.PickUpPoly(playerPos, out.subspan(count)));
    }
    return static_cast<int>(count);
}
