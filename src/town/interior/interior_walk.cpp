// The hero inside a house: his steps, its doors, and the cameras that watch him.

#include <algorithm>
#include <cstdio>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "town/hero/ground_contact.h"
#include "town/hero/player_control.h"
#include "town/interior/interior_local.h"
#include "town/town_debug.h"
#include "town/town_mode.h"
#include "town/town_sounds.h"
#include "town/town_world.h"

// --- Points of the house

// The first point for which fits(point, part) is true. Null: none.
template <typename Fits>
static const EPARTS_FUNC_DATA* FindPoint(Fits&& fits) {
    // Parts go by number and points in the order of their file, so the earliest match wins. The
    // pointer leads into the part's own points and holds only while the house is loaded.
    for (const CMapParts& part : Interior.Parts()) {
        for (const EPARTS_FUNC_DATA& point : part.func) {
            if (fits(point, part)) return &point;
        }
    }
    return nullptr;
}

void EnterThroughDoor(CCharacter& hero) {
    const EPARTS_FUNC_DATA* const door = FindPoint([](const EPARTS_FUNC_DATA& point, const CMapParts&) {
        return point.kind == kFuncDoor && point.id == TownMode.EdInteriorJumpID;
    });
    // Without a door of that number he stays where he was.
    if (!door) return;
    std::printf("%f %f %f\n", door->pos.x, door->pos.y, door->pos.z);
    hero.SetPosition(door->pos);
    // A door's angle is the way he faces when he leaves, as FindExit tests it. Half a turn more
    // makes him look into the room: 0 becomes pi, and a quarter turn becomes three quarters, which
    // AngleLimit wraps.
    hero.SetRotation(0, AngleLimit(kPi + door->rot.y), 0);
}

// The exit that he stands at and faces. Its number is that of the town's door.
static const EPARTS_FUNC_DATA* FindExit(const Vector& feet, float heading) {
    // The facing is in radians, so he may be off by about 50 degrees to either side.
    static constexpr float kReach = 10, kFacing = 0.87f;
    const EPARTS_FUNC_DATA* const exit = FindPoint([&](const EPARTS_FUNC_DATA& point, const CMapParts& part) {
        if (point.kind != kFuncDoor) return false;
        Vector place = point.pos;
        // The point is given in the space of its part and has to be carried into the room before
        // distances mean anything. A part without a root frame is taken as it is.
        if (part.frames[0]) part.frames[0]->GetWorldPosition(place, point.pos);
        return DistVector(place, feet) < kReach && AngleCmp(heading, point.rot.y, kFacing) == 0;
    });
    // Going out by another door than he came in by changes the number. If no exit is found, that
    // of the entrance stays.
    if (exit) TownMode.EdInteriorJumpID = exit->id;
    return exit;
}

// --- Walking

// He opens the door and goes out while the picture fades.
static void LeaveThroughDoor(CMainChara& hero, const EPARTS_FUNC_DATA* exit) {
    // The count outlasts the fade by 40 frames, so the picture is dark before it runs out.
    static constexpr int kDoorFrames = 140, kFadeFrames = 100;
    EdMoveCharaInit();
    Vector pos = hero.GetPosition(), rot = hero.GetRotation();
    int motion = 0;
    // The exit and its moving leaf are separate points with the same number. If there is no exit
    // or no leaf, he keeps his place and turn and motion 0.
    const EPARTS_FUNC_DATA* const door =
        !exit ? nullptr : FindPoint([&](const EPARTS_FUNC_DATA& point, const CMapParts&) {
            return (point.kind == kFuncDoorRight || point.kind == kFuncDoorLeft) && point.id == exit->id;
        });
    if (door) {
        // The motion starts from the leaf's own place, so he is moved there from wherever within
        // reach he stood.
        pos = door->pos;
        rot = door->rot;
        TownMode.EdInteriorDoorSound = ToInt(door->value.x);
        // The same value picks both the sound and the motion; the motion also depends on the side
        // on which the leaf hangs.
        motion = EdGetDoorMotion(TownMode.EdInteriorDoorSound, door->kind == kFuncDoorRight);
    }
    Interior.door_open_cnt = kDoorFrames;
    Interior.doorPos = pos;
    Interior.doorRot = rot;
    hero.motionNo = motion;
    hero.motionFlags = kMotionHold | kMotionRestart;
    hero.motionSpeed = -1;
    hero.SetPosition(pos);
    hero.SetRotation(rot);
    hero.Step();
    hero.ClothStep(-1);
    Interior.mode = kInDoor;
    EdFadeOut(kFadeFrames, 0, 0, 0);
}

// For development: a camera behind the hero.
static void FollowFreely(const CCharacter& hero) {
    static constexpr float kEyeHeight = 14, kTurn = 0.04f, kDegree = kPi / 180;
    static constexpr float kDistances[] = {20, 60, 100};
    CCameraFollow& camera = Interior.MainCamera;
    const Vector& at = hero.GetPosition();
    camera.FollowOn();
    camera.SetFollow(at.x, at.y + kEyeHeight, at.z);
    camera.AddHeight(-EdGetRYf(kKeysWalk));
    camera.AddAngle(-kTurn * EdGetRXf(kKeysWalk));
    if (EdPadOn(kPadR1, kKeysWalk)) camera.AddAngle(-kDegree);
    if (EdPadOn(kPadL1, kKeysWalk)) camera.AddAngle(kDegree);
    // Goes from 60 to 100, then to 20 and back to 60.
    if (EdPadDown(kPadTriangle, kKeysWalk)) Interior.freeDistance = (Interior.freeDistance + 1) % 3;
    camera.SetDistance(kDistances[Interior.freeDistance]);
}

// EdMoveChara moves him and reports in the same structure what he ran into. The order of the
// checks below decides what wins: a system event, then an event, then a door.
void WalkInside() {
    CMainChara& hero = TownWorld.MainChara;
    ED_MOVE_CHARA_INFO walk;
    walk.time = Interior.time;
    walk.chara = &hero;
    walk.camera = &Interior.MainCamera;
    walk.view_camera = &Interior.ViewCamera;
    walk.interior = 1;
    walk.parts = Interior.Parts();
    walk.points = Interior.house.event;
    EdMoveChara(walk);
    if (EdDebugCameraFlag && GamePad.Down2(kPadCircle)) Interior.freeCamera = !Interior.freeCamera;
    if (Interior.freeCamera) {
        FollowFreely(hero);
    } else {
        // Following has to be off for the position that ChooseFixedCamera sets to hold.
        Interior.MainCamera.FollowOff();
    }

    if (walk.system_event_no > 0) return RunSystemEvent(walk.system_event_no);
    if (walk.event_no > 0) RunEvent(walk.event_no);
    // An event that began in this frame ends it, so the same press can't also open a door.
    if (walk.event_no > 0 || walk.busy) return;
    if (DevelopmentKey(kPadSelect)) return LeaveThroughDoor(hero, nullptr);  // from anywhere
    if (!EdPadDown(kPadCross | kPadSelect, kKeysWalk)) return;
    const EPARTS_FUNC_DATA* const exit = FindExit(hero.GetPosition(), hero.GetRotation().y);
    if (exit) LeaveThroughDoor(hero, exit);
}

// --- Cameras

namespace {

// A camera of the house. It watches a box, in its own space.
struct FixedCamera {
    // Leads from the camera's space to the room's. Its fourth row is where the camera stands.
    Matrix place;
    Vector min, max;
    int number;  // 0: for wherever no other one looks

    // Taking the point into the box's space lets a turned box be tested by plain comparisons,
    // borders included. For a box moved by 100 along x, a hero at 105 is tested as 5. The point
    // needs a w of 1, or the shift would be lost.
    bool Sees(const Vector& point) const {
        Matrix inverse;
        sceVu0InversMatrix(inverse, place);
        Vector at;
        sceVu0ApplyMatrix(at, inverse, point);
        return at.x >= min.x && at.x <= max.x && at.y >= min.y && at.y <= max.y && at.z >= min.z && at.z <= max.z;
    }
};

struct FixedCameras {
    static constexpr int kMost = 8;
    FixedCamera camera[kMost];
    int count = 0;
};

}  // namespace

static void CollectCameras(FixedCameras& out) {
    // FindPoint serves as a loop here: false goes on to the next point, and true stops it when the
    // list is full, before a ninth could be written. What it returns isn't needed.
    FindPoint([&](const EPARTS_FUNC_DATA& point, const CMapParts& part) {
        if (point.kind != kFuncCamera) return false;
        FixedCamera& camera = out.camera[out.count++];
        // The point's size and value are two corners here, the lower and the upper one.
        camera = {point.matrix, point.size, point.value, point.id};
        CFrame* const frame = part.frames[0] ? part.frames[0]->SearchFrame(point.frame) : nullptr;
        if (frame) {
            Matrix world;
            frame->GetLWMatrix(world);
            // If the point names a frame that the part has, its matrix is relative to that frame;
            // otherwise it is used as it stands.
            MulMatrix(camera.place, world, point.matrix);
        }
        return out.count == FixedCameras::kMost;
    });
}

// The first camera that sees him wins at once. One numbered 0 is only remembered, and the last
// such one serves if no other sees him. With numbers 0, 3 and 5 and the hero in both boxes, index
// 1 is returned. None at all gives -1.
static int ChooseCamera(const FixedCameras& cameras, const Vector& hero) {
    int chosen = -1;
    for (int i = 0; i < cameras.count; i++) {
        if (cameras.camera[i].number == 0) {
            chosen = i;
        } else if (cameras.camera[i].Sees(hero)) {
            return i;
        }
    }
    return chosen;
}

void ChooseFixedCamera() {
    static constexpr int kHoldFrames = 20;  // so that the picture doesn't flicker on a border
    static constexpr float kLooksAt = 17;
    // Collected anew at each call, always in the same order, so activeCamera can stay a plain
    // index from one call to the next.
    FixedCameras cameras;
    CollectCameras(cameras);
    const Vector& hero = TownWorld.MainChara.GetPosition();
    const int chosen = ChooseCamera(cameras, hero);
    if (chosen < 0) return;
    int& active = Interior.activeCamera;
    int& hold = Interior.cameraHoldFrames;
    if (!Within(active, cameras.count) || hold <= 0) {
        active = chosen;
        hold = 0;
    }
    // While the choice stays the same, the hold is refilled to 20. When another camera is chosen
    // it falls by one a call, reaches 0 after 20 calls, and the 21st switches. Stepping back in
    // between fills it again.
    hold = chosen == active ? kHoldFrames : hold - 1;
    // Uses the active camera, not the chosen one, which may still be waiting.
    Interior.MainCamera.SetPos(cameras.camera[active].place[3]);
    Interior.MainCamera.SetRef(hero.x, hero.y + kLooksAt, hero.z);
}

// --- Events

void KeepOnRoomsFloor() {
    PutEverybodyOnFloor([](const Vector& at, CNearPolys& polys) {
        // A column two units wide and 2000 high around each character, so that only polygons near
        // him are gathered from each part.
        const CBoxVu0 box{{at.x + 1, 1000, at.z + 1, 1}, {at.x - 1, -1000, at.z - 1, 1}};
        for (CMapParts& part : Interior.Parts()) {
            CFrameVu1* const frame = part.GetCollisionFrame();
            if (frame) polys.Add([&](std::span<CCPoly> room) { return frame->PickUpNearPoly(room, box); });
        }
    });
}
