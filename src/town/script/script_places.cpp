// Scripts and the town itself: its houses, ground, water, clock and sounds.

#include <algorithm>

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "event/event_scene.h"
#include "party/day_time.h"
#include "party/parts_catalogue.h"
#include "script/event_functions.h"
#include "town/ground/edit_ground.h"
#include "town/interior/interior.h"
#include "town/map/map_parts.h"
#include "town/scene_view.h"
#include "town/town_effects.h"
#include "town/town_mode.h"
#include "town/town_world.h"

// --- Houses

// 256 CHECK_COMPLETE_PARTS(part) -> int
int EventFunctions::_CHECK_COMPLETE_PARTS(const CScriptArgs& args) {
    args.Return(1, EditPartsInfo.CheckComplete(args.Int(0)));
    // The call fails if the script gave no variable for the answer.
    return args.Has(1);
}

// 270 CHECK_PARTS(part, thing?) -> int
int EventFunctions::_CHECK_PARTS(const CScriptArgs& args) {
    const EDITPARTS_INFO* const part = EditPartsInfo.GetPartsInfo(args.Int(0));
    // The answer goes to the last argument, whose place tells the two forms apart. With (part,
    // answer) it is 1 and no thing is asked for; with (part, thing, answer) it is 2, and argument
    // 1 is the thing.
    const int result = args.Count() - 1;
    const auto isBack = [&](const auto& element) { return element.id == args.Int(1) && element.done; };
    // The part has to be placed at least once. If a thing is named, it must also be among the
    // part's elements and done.
    args.Return(result, part && part->placed > 0 && (result < 2 || std::ranges::any_of(part->elem, isBack)));
    return 1;
}

// 259 SGET_CMP_EVENT(part) -> int
int EventFunctions::_SGET_CMP_EVENT(const CScriptArgs& args) {
    args.Return(1, EditPartsInfo.GetCompEvent(args.Int(0)));
    return 1;
}

// 260 SSET_CMP_EVENT(part, value)
int EventFunctions::_SSET_CMP_EVENT(const CScriptArgs& args) {
    EditPartsInfo.SetCompEvent(args.Int(0), args.Int(1));
    return 1;
}

// 268 SCHECK_REQUEST(part) -> int
int EventFunctions::_SCHECK_REQUEST(const CScriptArgs& args) {
    args.Return(1, EditPartsInfo.GetRequest(args.Int(0)));
    return 1;
}

// 257 GET_EDIT_PARTS_POS(part, &float x, &float y, &float z, &float rx?, &float ry?, &float rz?)
int EventFunctions::_GET_EDIT_PARTS_POS(const CScriptArgs& args) {
    if (!EdEventInfo.ground || args.Count() < 4) return 0;
    const CMapParts* part = EdEventInfo.ground->GetPartsObject(args.Int(0));
    if (!part) return 0;
    // Fills three variables, 1 to 3. The rotation goes to 4 to 6, and only if all three are there:
    // with five or six arguments it is left out.
    args.Return(1, part->GetPosition());
    if (args.Count() == 7) args.Return(4, part->GetRotation());
    return 1;
}

// 269 DELETE_ROBO_PARTS()
int EventFunctions::_DELETE_ROBO_PARTS(const CScriptArgs&) {
    EdDeleteE05RoboParts();
    return 1;
}

// 263 CHECK_PLACE() -> int
int EventFunctions::_CHECK_PLACE(const CScriptArgs& args) {
    args.Return(0, TownMode.EdInteriorFlag);
    return 1;
}

// --- Handles on them

// handle, part, text frame
static int BindPart(const CScriptArgs& args, std::span<CMapParts> parts) {
    // No parts at all counts as done, so the script goes on. A number outside the list is a
    // failure, and so is a missing one, which becomes -1.
    if (parts.empty()) return 1;
    if (!Within(args.Int(1, -1), parts.size())) return 0;
    CMapParts& part = parts[static_cast<size_t>(args.Int(1))];
    return SetObjHandle(args.Int(0, -1), &part, part.water_frame, args.Text(2, ""));
}

// 320 HOBJ_FIXPARTS(handle, part, text frame)
int EventFunctions::_HOBJ_FIXPARTS(const CScriptArgs& args) {
    return EdEventInfo.ground ? BindPart(args, EdEventInfo.ground->mapObject) : 1;
}

// 321 HOBJ_EDITPARTS(handle, part, text frame)
int EventFunctions::_HOBJ_EDITPARTS(const CScriptArgs& args) {
    if (!EdEventInfo.ground) return 1;
    // Its model may not have been drawn yet where it stands.
    CMapParts* const part = EdEventInfo.ground->GetPartsObject(args.Int(1));
    // Has to happen before the handle is bound, so that the script finds the frames where the part
    // stands.
    if (part && part->frames[0]) part->Place(part->frames[0]);
    // The number is checked again, now against the length of ObjParts.
    return BindPart(args, {TownWorld.ObjParts, TOWN_WORLD::kObjParts});
}

// 322 HOBJ_INTERIORPARTS(handle, part, text frame)
int EventFunctions::_HOBJ_INTERIORPARTS(const CScriptArgs& args) {
    return EdEventInfo.ground ? BindPart(args, GetInteriorParts()) : 1;
}

// --- Ground and water

// 507 SET_CLIP_POINT(x, y, z, distance)
int EventFunctions::_SET_CLIP_POINT(const CScriptArgs& args) {
    if (!EdEventInfo.ground) return 1;
    EdEventInfo.ground->clipCentre = GetPosition(args, 0);
    // Holds until the event is over: PutGroundBack() in place_events.cpp then sets the radius to
    // -1.
    EdEventInfo.ground->clipRadius = args.Float(3);
    return 1;
}

// 531 CHECK_GROUND(x, y, z) -> int
int EventFunctions::_CHECK_GROUND(const CScriptArgs& args) {
    const CMapParts* const part = EdEventInfo.ground ? EdEventInfo.ground->GetParts(GetPosition(args, 0)) : nullptr;
    // 1 for a road and also where no part lies, or where there is no ground at all; 0 for any
    // other part.
    args.Return(3, !part || part->ground_type == kGroundRoad);
    return args.Has(3);
}

// 532 CHECK_VIEW(x, y, z, refX, refY, refZ) -> int
int EventFunctions::_CHECK_VIEW(const CScriptArgs& args) {
    const bool outdoors = EdEventInfo.ground && !TownMode.EdInteriorFlag;
    // In a room, or without a ground, each view counts as free, and nothing is measured.
    args.Return(6, !outdoors || IsViewFree(GetPosition(args, 0), GetPosition(args, 3)));
    return args.Has(6);
}

// 530 CLEAR_VIEW(x, y, z, refX?, refY?, refZ?)
int EventFunctions::_CLEAR_VIEW(const CScriptArgs& args) {
    const Vector eye = GetPosition(args, 0);
    // The last coordinate decides whether there is a second point. Without it the eye stands for
    // both, and only what is around the eye is cleared.
    if (EdEventInfo.ground) KeepInView(eye, args.Has(5) ? GetPosition(args, 3) : eye);
    return 1;
}

// 508 DRAW_EDIT_WATER(on)
int EventFunctions::_DRAW_EDIT_WATER(const CScriptArgs& args) {
    // The script says whether to draw, the ground whether to hide: 0 hides the water, any other
    // number shows it.
    if (EdEventInfo.ground) EdEventInfo.ground->waterHidden = args.Int(0) == 0;
    return 1;
}

// 509 DRAW_WATER_SURFACE(on, surfaces...)
int EventFunctions::_DRAW_WATER_SURFACE(const CScriptArgs& args) {
    // Surfaces begin at argument 1. (1, 0, 2) turns on surfaces 0 and 2, and (0, 2) turns off 2.
    // Without a ground the loop doesn't begin.
    for (int i = 1; EdEventInfo.ground && i < args.Count(); i++) {
        if (!Within(args.Int(i, -1), CEditGround::kWaters)) continue;
        CGroundWater& surface = EdEventInfo.ground->water[args.Int(i)];
        // A surface whose w isn't above 0 stays off, even if the script turns it on.
        surface.active = args.Int(0) && surface.water.w > 0;
    }
    return 1;
}

// --- Clock and weather

// 258 GET_NOW_TIME() -> int
int EventFunctions::_GET_NOW_TIME(const CScriptArgs& args) {
    // Worked out from the event's own now_time, whereas _GET_CLOCK() asks the clock itself and
    // gives a float.
    args.Return(0, EdGetTime(EdEventInfo.now_time));
    return 1;
}

// 261 SET_CLOCK(hour)
int EventFunctions::_SET_CLOCK(const CScriptArgs& args) {
    EdSetClock(args.Float(0));
    return 1;
}

// 262 GET_CLOCK() -> float
int EventFunctions::_GET_CLOCK(const CScriptArgs& args) {
    args.Return(0, EdGetClock());
    return 1;
}

// 524 INIT_DRAW_DAY()
int EventFunctions::_INIT_DRAW_DAY(const CScriptArgs&) {
    EdInitDrawDay();
    return 1;
}

// 525 DRAW_DAY()
int EventFunctions::_DRAW_DAY(const CScriptArgs&) {
    EdStartDrawDay();
    return 1;
}

// 528 DRAW_THUNDER(on)
int EventFunctions::_DRAW_THUNDER(const CScriptArgs& args) {
    TownMode.EdThunderEffectFlag = args.Int(0);
    return 1;
}

// 517 SET_DOF_LEVEL(level)
int EventFunctions::_SET_DOF_LEVEL(const CScriptArgs& args) {
    EdSetDOFLevel(args.Int(0));
    return 1;
}

// --- Sounds

// 813 SET_OUT_BGM_NO(pack)
int EventFunctions::_SET_OUT_BGM_NO(const CScriptArgs& args) {
    // Only noted here, and read back by _GET_OUT_BGM_NO(); no music changes by this call.
    TownMode.EdBeforeInBgmNo = args.Int(0);
    return 1;
}

// 814 GET_OUT_BGM_NO() -> int
int EventFunctions::_GET_OUT_BGM_NO(const CScriptArgs& args) {
    args.Return(0, TownMode.EdBeforeInBgmNo);
    return 1;
}

// 826 SOUND_OFF_COUNT(frames)
int EventFunctions::_SOUND_OFF_COUNT(const CScriptArgs& args) {
    EdSetSoundOffCount(args.Int(0));
    return 1;
}

// --- The dungeon below

// 21 SET_DUNGEON_FLOOR(floor)
int EventFunctions::_SET_DUNGEON_FLOOR(const CScriptArgs& args) {
    // Just a number kept in the session, taken as the script gives it, without a check of its
    // range. _GET_DUNGEON_FLOOR() returns the same one.
    Session.BtMapJumpFloor = args.Int(0);
    return 1;
}

// 22 GET_DUNGEON_FLOOR() -> int
int EventFunctions::_GET_DUNGEON_FLOOR(const CScriptArgs& args) {
    args.Return(0, Session.BtMapJumpFloor);
    return 1;
}
