// What scripts can do with the camera. Points and headings count in the script's coordinates.
//
// An event has no camera when it leaves the picture as it is: then these functions refuse.

#include <algorithm>

#include "actors/character.h"
#include "event/event_local.h"
#include "event/event_picture.h"
#include "graphics/camera.h"
#include "graphics/vecmath.h"
#include "script/event_functions.h"

// No longer following anybody: whoever asks for it wants it where he says.
static CCameraFollow* GetCamera() {
    // Every caller of GetCamera ends the following, those that only read included, such as
    // GET_CAMERA_ANGLE. GET_CAMERA_POS and GET_CAMERA_REF read EdEventInfo.camera directly and so
    // leave it on.
    if (EdEventInfo.camera) EdEventInfo.camera->FollowOff();
    return EdEventInfo.camera;
}

static CCameraFollow* LeaveFollowing() {
    // Forgetting the character as well keeps CAMERA_STEP from feeding its position to the camera
    // again. After a plain GetCamera the character stays noted, and the ADD_CAMERA functions can
    // take the following up where it was.
    if (EdEventInfo.camera) EventState.follow_chara = nullptr;
    return GetCamera();
}

// The height is added to the character's y: SET_FOLLOW_CAMERA starts with 0, CAMERA_STEP uses a
// share of the body height.
static void Follow(CCameraFollow& camera, const CCharacter& chara, float height) {
    const Vector& pos = chara.GetPosition();
    camera.SetFollow(pos.x, pos.y + height, pos.z);
}

// A camera with a speed up to 1 is there at once.
static void SetSpeed(CCameraFollow& camera, float speed) {
    // Speeds below 1 count as 1. A speed of 0 gives SetSpeed(1) and the immediate step, a speed of
    // 8 only SetSpeed(8).
    camera.SetSpeed(std::max(speed, 1.0f));
    // This step works with the goals set so far, so callers must set theirs before they call
    // SetSpeed.
    if (speed <= 1) camera.Step(-1);
}

// 416 SET_CAMERA(x, y, z, refX, refY, refZ, speed)
int EventFunctions::_SET_CAMERA(const CScriptArgs& args) {
    CCameraFollow* camera = LeaveFollowing();
    if (!camera) return 0;
    const Vector eye = GetPosition(args, 0);
    const Vector ref = GetPosition(args, 3);
    camera->SetNextPos(eye.x, eye.y, eye.z);
    camera->SetNextRef(ref.x, ref.y, ref.z);
    SetSpeed(*camera, args.Float(6));
    return 1;
}

// 417 SET_FOLLOW_CAMERA(whoOrX, heightOrY, distanceOrZ, angleOrHeight, speedOrDistance, angle?, speed?)
int EventFunctions::_SET_FOLLOW_CAMERA(const CScriptArgs& args) {
    CCameraFollow* camera = EdEventInfo.camera;
    if (!camera) return 0;
    // The number of arguments picks the form: with 7 the first three are a point, with fewer the
    // first is a character.
    const bool isCharacter = args.Count() < 7;
    // If no such character is found, neither branch below sets a point to follow, but height,
    // distance, angle and speed are still taken over. The point form clears the character, so that
    // CAMERA_STEP leaves the point alone.
    EventState.follow_chara = isCharacter ? GetChara(args.Int(0)) : nullptr;
    if (EventState.follow_chara) {
        Follow(*camera, *EventState.follow_chara, 0);
    } else if (!isCharacter) {
        const Vector point = GetPosition(args, 0);
        camera->SetFollow(point.x, point.y, point.z);
    }
    // Index of the height; distance, angle and speed come after it. The character form reads them
    // from 1 to 4, the point form from 3 to 6.
    const int next = isCharacter ? 1 : 3;
    camera->FollowOn();
    camera->SetHeight(args.Float(next));
    camera->SetDistance(args.Float(next + 1));
    camera->SetAngleSoon(GetWorldRotY(args.Float(next + 2)));
    // Last, because a speed up to 1 steps the camera at once, and that step needs the height,
    // distance and angle from above.
    SetSpeed(*camera, args.Float(next + 3));
    return 1;
}

// Makes one change to the following camera and then switches the following on, even if a function
// that went through GetCamera had switched it off. Who is followed does not change here.
template <typename Change>
static int ChangeFollowing(Change change) {
    CCameraFollow* camera = EdEventInfo.camera;
    if (!camera) return 0;
    change(*camera);
    camera->FollowOn();
    return 1;
}

// 418 ADD_CAMERA_ANGLE(amount)
int EventFunctions::_ADD_CAMERA_ANGLE(const CScriptArgs& args) {
    return ChangeFollowing([&](CCameraFollow& camera) { camera.AddAngle(args.Float(0)); });
}

// 419 ADD_CAMERA_HEIGHT(amount)
int EventFunctions::_ADD_CAMERA_HEIGHT(const CScriptArgs& args) {
    return ChangeFollowing([&](CCameraFollow& camera) { camera.AddHeight(args.Float(0)); });
}

// 420 ADD_CAMERA_DIST(amount)
int EventFunctions::_ADD_CAMERA_DIST(const CScriptArgs& args) {
    return ChangeFollowing([&](CCameraFollow& camera) { camera.AddDistance(args.Float(0)); });
}

// 421 CAMERA_STEP()
int EventFunctions::_CAMERA_STEP(const CScriptArgs&) {
    const CCharacter* chara = EventState.follow_chara;
    // Renews the followed point from where the character is now, so a script has to call this
    // again as the character moves. A body height of 20 puts the point 16 above its position.
    // Without a camera or a character nothing happens, and the script still gets 1.
    if (EdEventInfo.camera && chara) Follow(*EdEventInfo.camera, *chara, 0.8f * chara->bodyHeight);
    return 1;
}

// 422 SET_CAMERA_POS(x, y, z)
int EventFunctions::_SET_CAMERA_POS(const CScriptArgs& args) {
    CCameraFollow* camera = LeaveFollowing();
    if (!camera) return 0;
    const Vector eye = GetPosition(args, 0);
    // Sets only the goal of the eye: the point looked at keeps its own goal, and the speed set
    // last still applies.
    camera->SetNextPos(eye.x, eye.y, eye.z);
    return 1;
}

// 424 SET_CAMERA_REF(x, y, z)
int EventFunctions::_SET_CAMERA_REF(const CScriptArgs& args) {
    CCameraFollow* camera = LeaveFollowing();
    if (!camera) return 0;
    const Vector ref = GetPosition(args, 0);
    camera->SetNextRef(ref.x, ref.y, ref.z);
    return 1;
}

// 423 GET_CAMERA_POS(&float x, &float y, &float z)
int EventFunctions::_GET_CAMERA_POS(const CScriptArgs& args) {
    const CCameraFollow* camera = EdEventInfo.camera;
    // All three results must have a place, or none is written.
    if (!camera || !args.Has(2)) return 0;
    // This is where the camera is now, not its goal, so during a flight the script gets a point on
    // the way.
    args.Return(0, GetLocalPos(camera->pos));
    return 1;
}

// 425 GET_CAMERA_REF(&float x, &float y, &float z)
int EventFunctions::_GET_CAMERA_REF(const CScriptArgs& args) {
    const CCameraFollow* camera = EdEventInfo.camera;
    if (!camera || !args.Has(2)) return 0;
    args.Return(0, GetLocalPos(camera->ref));
    return 1;
}

// 426 SET_CAMERA_SPEED(speed)
int EventFunctions::_SET_CAMERA_SPEED(const CScriptArgs& args) {
    if (!EdEventInfo.camera) return 0;
    // The speed is read as a whole number and raised to at least 1. Unlike SET_CAMERA, a speed of
    // 1 does not make the camera jump here.
    EdEventInfo.camera->SetSpeed(static_cast<float>(std::max(args.Int(0), 1)));
    return 1;
}

// 427 SET_PROJECTION(distance)
int EventFunctions::_SET_PROJECTION(const CScriptArgs& args) {
    EventPicture.projection = args.Float(0);
    return 1;
}

// 428 ITEM_GET_CAMERA(distance)
int EventFunctions::_ITEM_GET_CAMERA(const CScriptArgs& args) {
    CCameraFollow* camera = EdEventInfo.camera;
    const CCharacter* player = GetChara(-1);
    if (!camera || !player) return 0;
    // A negative distance leaves the camera alone and still counts as success.
    if (args.Float(0) < 0) return 1;
    const float distance = std::max(args.Float(0), 10.0f);
    // Builds the player's own frame, his heading and then his position, so that eye and target can
    // be given relative to him. With heading 0, position (100, 0, 50) and distance 30, the eye
    // comes to (100, 16, 80) and looks at (100, 15, 50). The 1 in the fourth component makes the
    // position count.
    Matrix place;
    sceVu0RotMatrixY(place, kUnitMatrix, player->GetRotation().y);
    place[3] = player->GetPosition();
    Vector eye, ref;
    sceVu0ApplyMatrix(eye, place, {0, 16, distance, 1});
    sceVu0ApplyMatrix(ref, place, {0, 15, 0, 1});
    camera->FollowOff();
    camera->SetPos(eye);
    camera->SetRef(ref);
    EventPicture.findEye = eye;
    return 1;
}

// 429 SET_CAMERA_ANGLE(yaw, pitch?)
int EventFunctions::_SET_CAMERA_ANGLE(const CScriptArgs& args) {
    CCameraFollow* camera = GetCamera();
    if (!camera || !args.Has(0)) return 0;
    const bool hasPitch = args.Count() == 2;
    const float yaw = GetLocalRotY(AngleLimit(args.Float(0)));
    const float pitch = hasPitch ? AngleLimit(args.Float(1)) : 0;
    // The eye stays and the point looked at swings round it at the same distance. Without a pitch
    // only the level distance counts: for an offset of (3, 4, 0) it is 3, with a pitch 5.
    const float distance = DistVector(Vector{
        camera->ref.x - camera->pos.x, hasPitch ? camera->ref.y - camera->pos.y : 0, camera->ref.z - camera->pos.z, 0});
    Matrix turn;
    // The pitch goes in before the yaw, so it tilts about the level axis and the yaw then swings
    // the tilted direction round.
    sceVu0RotMatrixX(turn, kUnitMatrix, pitch);
    sceVu0RotMatrixY(turn, turn, yaw);
    Vector way;
    sceVu0ApplyMatrix(way, turn, {0, 0, distance, 0});
    // Without a pitch the point looked at keeps its height.
    camera->SetRef(camera->pos.x + way.x, hasPitch ? camera->pos.y + way.y : camera->ref.y, camera->pos.z + way.z);
    return 1;
}

// 430 GET_CAMERA_ANGLE(&float yaw, &float pitch?)
int EventFunctions::_GET_CAMERA_ANGLE(const CScriptArgs& args) {
    const CCameraFollow* camera = GetCamera();
    if (!camera) return 0;
    Vector way{};
    camera->GetDir(way);
    args.Return(0, GetLocalRotY(DirectionHeading(way, 0)));
    args.Return(1, DirectionPitch(way));
    return 1;
}

// 431 SET_CAMERA_ROTATE(yaw)
int EventFunctions::_SET_CAMERA_ROTATE(const CScriptArgs& args) {
    CCameraFollow* camera = GetCamera();
    if (!camera) return 0;
    const float yaw = GetWorldRotY(AngleLimit(args.Float(0)));
    // The reverse of SET_CAMERA_ANGLE: the point looked at stays and the eye goes round it,
    // keeping its height and level distance. With that point at (0, 5, 0), the eye at (0, 15, -40)
    // and a world yaw of 0, the eye moves to (0, 15, 40).
    const float distance = DistVector(Vector{camera->ref.x - camera->pos.x, 0, camera->ref.z - camera->pos.z, 0});
    Matrix turn;
    sceVu0RotMatrixY(turn, kUnitMatrix, yaw);
    Vector way;
    sceVu0ApplyMatrix(way, turn, {0, 0, distance, 0});
    camera->SetPos(camera->ref.x + way.x, camera->pos.y, camera->ref.z + way.z);
    return 1;
}

// 432 GET_CAMERA_ROTATE() -> float
int EventFunctions::_GET_CAMERA_ROTATE(const CScriptArgs& args) {
    const CCameraFollow* camera = GetCamera();
    if (!camera) return 0;
    // Measured from the point looked at towards the eye, the same direction that SET_CAMERA_ROTATE
    // takes. The height is left out.
    args.Return(
        0, GetLocalRotY(DirectionHeading({camera->pos.x - camera->ref.x, 0, camera->pos.z - camera->ref.z, 0}, 0)));
    return 1;
}

// 441 SET_CAMERA_ROLL(roll)
int EventFunctions::_SET_CAMERA_ROLL(const CScriptArgs& args) {
    CCameraFollow* camera = GetCamera();
    if (!camera) return 0;
    camera->SetRoll(args.Float(0));
    return 1;
}

// 442 GET_CAMERA_ROLL() -> float
int EventFunctions::_GET_CAMERA_ROLL(const CScriptArgs& args) {
    const CCameraFollow* camera = GetCamera();
    if (!camera) return 0;
    args.Return(0, camera->GetRoll());
    return 1;
}

// --- What the place's camera does when the event has ended

// 433 RESET_CAMERA(mode)
int EventFunctions::_RESET_CAMERA(const CScriptArgs& args) {
    // Only noted for the time after the event; the camera does not move now. The angle that goes
    // with the mode is half a turn.
    EventAfter.camera_reset = {args.Int(0), 3.141592f};
    return 1;
}

// 436 RESET_CAMERA_ANGLE(angle)
int EventFunctions::_RESET_CAMERA_ANGLE(const CScriptArgs& args) {
    // Fills the same record as RESET_CAMERA, with mode 1, so the later of the two calls counts.
    EventAfter.camera_reset = {1, AngleLimit(args.Float(0))};
    return 1;
}

// --- Ties. They hold until they are released, or the event ends

static void SetOffset(const CScriptArgs& args) {
    // The offset is taken only when all three components are given; otherwise it goes back to
    // zero, so nothing is left from an earlier tie. Character and object ties share it, and the
    // last one made decides.
    EventState.sync_camera_ref_offset = args.Count() == 4 ? args.Xyz(1, 0) : Vector{};
}

// 434 SYNC_CAMERA_REF_CHARA(who, x?, y?, z?)
int EventFunctions::_SYNC_CAMERA_REF_CHARA(const CScriptArgs& args) {
    // If nobody is found the tie becomes null, just as after a release.
    EventState.sync_camera_ref_chara = GetChara(args.Int(0));
    SetOffset(args);
    return 1;
}

// 435 RELEASE_CAMERA_REF_CHARA()
int EventFunctions::_RELEASE_CAMERA_REF_CHARA(const CScriptArgs&) {
    // Only the character tie ends. The offset stays until the next tie sets it, and a tie to an
    // object is not touched.
    EventState.sync_camera_ref_chara = nullptr;
    return 1;
}

// 437 SYNC_CAMERA_REF_OBJ(handle, x?, y?, z?)
int EventFunctions::_SYNC_CAMERA_REF_OBJ(const CScriptArgs& args) {
    EventState.sync_camera_ref_obj = GetObjHandle(args.Int(0));
    SetOffset(args);
    return 1;
}

// 438 RELEASE_CAMERA_REF_OBJ()
int EventFunctions::_RELEASE_CAMERA_REF_OBJ(const CScriptArgs&) {
    EventState.sync_camera_ref_obj = nullptr;
    return 1;
}

// 439 SYNC_CAMERA_POS_OBJ(handle)
int EventFunctions::_SYNC_CAMERA_POS_OBJ(const CScriptArgs& args) {
    // Ties the eye, not the point looked at, and takes no offset.
    EventState.sync_camera_pos_obj = GetObjHandle(args.Int(0));
    return 1;
}

// 440 RELEASE_CAMERA_POS_OBJ()
int EventFunctions::_RELEASE_CAMERA_POS_OBJ(const CScriptArgs&) {
    EventState.sync_camera_pos_obj = nullptr;
    return 1;
}
