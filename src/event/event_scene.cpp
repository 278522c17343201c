/*
 * Gives scripts and the event runtime their hold on characters, parts of the map and single
 * frames, and turns points and angles between the world and a scene's own coordinates. Numbers are
 * checked here, and one out of range gives null or 0 instead of an entry. An object handle stands
 * either for a whole part or character or for bare frames; the functions that move it ask for the
 * whole first and go through the frames only without one. Handles merely point, so the runtime
 * clears their frames when memory goes.
 */
#include "event/event_scene.h"

#include <algorithm>

#include "core/numbers.h"
#include "event/event_local.h"
#include "graphics/vecmath.h"

// Characters.

CNPCharacter* GetNPC(int actor) {
    const std::span<CNPCharacter> actors = EdEventInfo.npc;
    return Within(actor, actors.size()) ? &actors[static_cast<size_t>(actor)] : nullptr;
}

// Exactly -1 is the player. Other negative numbers give null, like those past the last actor.
CCharacter* GetChara(int who) { return who == -1 ? EdEventInfo.main_chara : GetNPC(who); }

VILLAGER_INFO* GetVillagerInfo(int villager) {
    return EdEventInfo.villager_info && Within(villager, kMapVillagers) ? &EdEventInfo.villager_info[villager]
                                                                        : nullptr;
}

// True only if the model is a reference and has a parent; a frame of another model's own tree
// doesn't count.
bool IsAttached(const CCharacter* chara) {
    return chara && chara->model && chara->model->isReference && chara->model->parent;
}

void ResetMotion(CCharacter& chara) {
    chara.motionNo = 0;
    chara.motionFlags = 0;
    chara.motionSpeed = -1;
}

void turn_chara(CCharacter& chara, const Vector& target, float step) {
    const Vector& pos = chara.GetPosition();
    const Vector& rot = chara.GetRotation();
    // The height of the target is left out, so only the heading turns; the other two angles stay
    // as they are.
    const float heading = DirectionHeading({target.x - pos.x, 0, target.z - pos.z, 0}, rot.y);
    chara.SetRotation(rot.x, AngleInterpolate(rot.y, heading, step, kBySteps), rot.z);
}

// A frame of the model's own tree keeps its place in it.
static void Release(CFrame* frame) {
    if (frame && frame->isReference) frame->DeleteReference();
}

void ReleaseModels(CCharacter& chara) {
    Release(chara.model);
    Release(chara.shadowModel);
}

// Coordinates.

namespace {
// world_local takes local points to the world, local_world takes them back. Both are kept, so that
// the inverse is reckoned once for each new frame and not for each point.
struct WORLD_FRAME {
    Vector rot{};
    Matrix world_local = kUnitMatrix;
    Matrix local_world = kUnitMatrix;
};
constinit WORLD_FRAME worldFrame;
}  // namespace

void SetWorldCoord(const Vector& pos, const Vector& rot) {
    worldFrame.rot = rot;
    // Only the turn round y goes into the matrix. With pos 100, 0, 50 and no turn, the local point
    // 1, 0, 2 is at 101, 0, 52 in the world.
    sceVu0RotMatrixY(worldFrame.world_local, kUnitMatrix, rot.y);
    worldFrame.world_local[3] = {pos.x, pos.y, pos.z, 1};
    sceVu0InversMatrix(worldFrame.local_world, worldFrame.world_local);
}

// Both matrices are unit again: local and world are the same until a script sets a frame.
void ResetWorldCoord() { worldFrame = {}; }

static Vector Transform(const Matrix& matrix, Vector point) {
    // With w at 0 the matrix would turn the point but not move it.
    point.w = 1;
    sceVu0ApplyMatrix(point, matrix, point);
    return point;
}

Vector GetWorldPos(const Vector& local) { return Transform(worldFrame.world_local, local); }
Vector GetLocalPos(const Vector& world) { return Transform(worldFrame.local_world, world); }
// Adding is enough because the frame turns round y alone.
float GetWorldRotY(float yaw) { return AngleLimit(yaw + worldFrame.rot.y); }
float GetLocalRotY(float yaw) { return AngleLimit(yaw - worldFrame.rot.y); }
Vector GetWorldRot(const Vector& local) { return {local.x, GetWorldRotY(local.y), local.z, 0}; }
Vector GetLocalRot(const Vector& world) { return {world.x, GetLocalRotY(world.y), world.z, 0}; }

bool GetRotation(const CScriptArgs& args, int first, Vector& rot) {
    // The rotation has to be the last of the arguments. With first at 2, three arguments give the
    // heading only and five give all three angles; four give false, and rot stays as it was.
    const int count = args.Count() - first;
    if (count != 1 && count != 3) return false;
    rot = count == 3 ? args.Xyz(first, 0) : Vector{0, args.Float(first), 0, 0};
    return true;
}

// Object handles.

static constinit OBJ_HANDLE ObjHandle[kObjHandles];

OBJ_HANDLE* GetObjHandle(int handle) { return Within(handle, kObjHandles) ? &ObjHandle[handle] : nullptr; }

void ClearObjHandles() { std::ranges::fill(ObjHandle, OBJ_HANDLE()); }

CFrame* OBJ_HANDLE::FirstFrame() const {
    // The order in which SetObjHandle() lists the frames decides which one answers for the handle.
    const auto found = std::ranges::find_if(frame, [](const CFrame* f) { return f != nullptr; });
    return found == std::end(frame) ? nullptr : *found;
}

// False: the handle is for the frames of that name, not for the whole thing.
static bool IsWhole(OBJ_HANDLE& handle, const char* name) {
    if (!*name) return true;
    // Each tree is searched by itself, and one without that name leaves a null. If none has it,
    // the handle is empty, and moving it does nothing.
    for (CFrame*& frame : handle.frame) frame = frame ? frame->SearchFrame(name) : nullptr;
    return false;
}

int SetObjHandle(int handle, CMapObject* part, CFrame* model, const char* name) {
    OBJ_HANDLE* object = GetObjHandle(handle);
    if (!object || !part || !name) return 0;
    if (part->cameraCollisionFrame) part->Place(part->cameraCollisionFrame);
    *object = {.frame = {part->frames[0], part->frames[1], part->frames[2], part->frames[3], part->GetCollisionFrame(),
                         part->shadowFrame, part->shadeFrame, part->cameraCollisionFrame, model}};
    // With a name, parts stays null, so that later calls change the named frames and not the whole
    // part.
    if (IsWhole(*object, name)) object->parts = part;
    return 1;
}

int SetObjHandle(int handle, CCharacter* chara, const char* name) {
    OBJ_HANDLE* object = GetObjHandle(handle);
    if (!object || !chara || !name) return 0;
    *object = {.frame = {chara->model, chara->shadowModel}};
    if (IsWhole(*object, name)) object->chara = chara;
    return 1;
}

int SetObjHandle(int handle, CFrame* frame) {
    OBJ_HANDLE* object = GetObjHandle(handle);
    if (!object || !frame) return 0;
    *object = {.frame = {frame}};
    return 1;
}

// At most one of the two is set, since each SetObjHandle() begins with a fresh handle.
static CObject* Whole(const OBJ_HANDLE& handle) {
    if (handle.parts) return handle.parts;
    return handle.chara;
}

template <typename Change>
static void ForEachFrame(OBJ_HANDLE& handle, Change change) {
    for (CFrame* frame : handle.frame) {
        if (frame) change(*frame);
    }
}

void obj_draw(OBJ_HANDLE& handle, int on) {
    // Only a whole part has one switch for everything. A character, even a whole one, is switched
    // through its frames.
    if (handle.parts) {
        handle.parts->shown = on;
        return;
    }
    ForEachFrame(handle, [on](CFrame& frame) {
        frame.collisionState = on ? kFrameOn : kFrameSkipped;
        frame.attr.drawState = on ? kFrameOn : kFrameNoChildren;
    });
}

void set_obj_pos(OBJ_HANDLE& handle, const Vector& pos) {
    if (CObject* object = Whole(handle)) return object->SetPosition(pos);
    // Each frame gets the same position, within its own parent.
    ForEachFrame(handle, [&](CFrame& frame) { frame.SetPosition(pos); });
}

void set_obj_rot(OBJ_HANDLE& handle, const Vector& rot) {
    if (CObject* object = Whole(handle)) return object->SetRotation(rot);
    ForEachFrame(handle, [&](CFrame& frame) {
        frame.SetRotType(2);
        frame.SetRotation(rot.x, rot.y, rot.z);
    });
}

void set_obj_scale(OBJ_HANDLE& handle, const Vector& scale) {
    if (CObject* object = Whole(handle)) return object->SetScale(scale);
    ForEachFrame(handle, [&](CFrame& frame) { frame.SetScale(scale); });
}

Vector get_obj_pos(const OBJ_HANDLE& handle) {
    if (const CObject* object = Whole(handle)) return object->GetPosition();
    const CFrame* frame = handle.FirstFrame();
    // The place within the parent. Where the frame is in the world, get_obj_world_pos() tells.
    return frame ? frame->position : Vector{0, 0, 0, 1};
}

Vector get_obj_world_pos(const OBJ_HANDLE& handle) {
    Vector pos{0, 0, 0, 1};
    // A character can hang on a frame of something else, and its own position then isn't where it
    // is seen.
    if (handle.chara) {
        handle.chara->GetWorldPosition(pos);
    } else if (handle.parts) {
        pos = handle.parts->GetPosition();
    } else if (CFrame* frame = handle.FirstFrame()) {
        frame->GetWorldPosition(pos, {0, 0, 0, 1});
    }
    return pos;
}

Vector get_obj_rot(const OBJ_HANDLE& handle) {
    if (const CObject* object = Whole(handle)) return object->GetRotation();
    Vector rot{};
    if (const CFrame* frame = handle.FirstFrame()) frame->GetRotation(rot);
    return rot;
}

Vector get_obj_scale(const OBJ_HANDLE& handle) {
    if (const CObject* object = Whole(handle)) return object->GetScale();
    const CFrame* frame = handle.FirstFrame();
    // An empty handle has the scale 1, so that reckoning with it changes nothing.
    return frame ? frame->scale : Vector{1, 1, 1, 0};
}

// What else there is.

CFrameVu1* GetItemFrame(int slot) { return slot == 0 ? EventState.item_frame : nullptr; }

void DeleteItemFrame(int slot) {
    if (slot != 0) return;
    // Taken off its parent while the pointer is still known. The memory isn't freed here: it
    // belongs to the arena it lies in.
    Release(EventState.item_frame);
    EventState.item_frame = nullptr;
}

// Nothing here empties these when an event or a place begins, so a value lasts from one event to
// the next until it is set again.
static constinit int work_flag[32] = {};

int SetWorkFlag(int flag, int value) {
    if (!Within(flag, std::size(work_flag))) return 0;
    work_flag[flag] = value;
    return 1;
}

// A number outside 0 to 31 reads as 0, just like a flag that isn't set.
int GetWorkFlag(int flag) { return Within(flag, std::size(work_flag)) ? work_flag[flag] : 0; }
