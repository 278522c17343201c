/*
 * Runs a frame of the town in which the player walks, and holds helpers for floors and for the
 * building camera. WalkMode hands the hero, cameras and ground to EdMoveChara, then acts on what
 * comes back in the same structure: an event, a door, or else a visit to a building. After that
 * come the running effect and the villagers. VillagerCollision and OnFloor share GatherBelow to
 * collect the ground near a place.
 */
#include <cmath>

#include "actors/npc.h"
#include "core/gamepad.h"
#include "event/event_info.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "sound/effects.h"
#include "town/ground/edit_ground.h"
#include "town/hero/ground_contact.h"
#include "town/hero/player_control.h"
#include "town/hero/town_cameras.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_debug.h"
#include "town/town_local.h"
#include "town/town_menus.h"

// --- The hero

static void UseDoor(const ED_EVENT_PARAM& door, bool locked) {
    const ED_EVENT_POINT& point = *door.point;
    // Tested before the lock and the button, so this way down opens by being stepped into.
    if (std::string_view(point.name) == "dungeon") {
        RunEvent(kWayDownEvent);
        return;
    }
    if (locked || EdCheckViewMode() || !EdPadDown(kPadCross, kKeysWalk)) return;
    if (point.param[ED_EVENT_POINT::kDoorNeedsWhole] && !EditPartsInfo.CheckComplete(door.parts_no)) {
        SndSePlay(kSoundCancel, -1, 0);
        return EdLockedDoorMes(door.parts_no);
    }
    if (point.param[ED_EVENT_POINT::kDoorEvent] > 0) {
        RunEvent(EdInitGotoInterior(EdEventInfo, door));
    } else {
        GotoInterior(point.name, door.parts_no, point.param[ED_EVENT_POINT::kDoorOpening], &door, -1);
    }
}

// Some buildings tell their story when the hero steps onto their ground, or up to what stands at its edge.
static void VisitCompletePart(const Vector& at) {
    static constexpr int kFirstFrame = 61, kWhenVisited = 2;
    // Counts 0 to 60 are passed over, so no story starts right after the loop begins.
    if (TownMode.loop_counter < kFirstFrame) return;
    const CMapParts* const part = TownWorld.pEditGround->GetParts(at);
    if (!part) return;
    const EDITPARTS_INFO* const info = EditPartsInfo.GetPartsInfo(part->catalogue_kind);
    if (!info || info->event_type != kWhenVisited || (info->flags & 1)) return;
    if (EditPartsInfo.CheckComplete(part->catalogue_kind)) {
        FadeOutToEvent(kWholeEvent + part->catalogue_kind, kFadeForPart);
    }
}

// Whether a motion passed a frame with this step.
static bool CheckMotionTime(float from, float to, float frame) {
    // The start counts and the end doesn't, so steps that join up report a frame once: 100.2 to
    // 101.1 passes 101, and the next step from 101.1 does not. A change of more than 1.5, such as
    // a loop back from 124 to 100, is no step.
    return std::abs(from - to) <= 1.5f && from <= frame && frame < to;
}

void WalkMode() {
    ED_MOVE_CHARA_INFO walk;
    walk.time = TownMode.NowTime;
    walk.chara = &TownWorld.MainChara;
    walk.camera = &TownWorld.MainCamera;
    walk.view_camera = &TownWorld.ViewCamera;
    walk.key_lock = TownMode.key_lock;
    walk.ground = TownWorld.pEditGround;
    walk.points = TownWorld.EditMapInfo->event;
    walk.fishing = TownMode.GameMode == kTownFishing;
    TownWorld.ViewCamera.FollowOff();
    // Fills in the event fields and the motion times used below, so it has to run first.
    EdMoveChara(walk);

    const Vector& at = TownWorld.MainChara.GetPosition();
    // One thing a frame, in this order: a system event, a place's event, a door. Buildings are
    // looked at if none of these came up.
    if (walk.system_event_no > 0) {
        RunSystemEvent(walk.system_event_no);
    } else if (walk.event_no > 0) {
        RunEvent(walk.event_no);
    } else if (walk.in_event && walk.param.kind == ED_EVENT_POINT::kMapJump) {
        UseDoor(walk.param, TownMode.key_lock);
    } else {
        static constexpr float kStep = 8;
        const float heading = TownWorld.MainChara.GetRotation().y;
        VisitCompletePart(at);
        // Eight units ahead of him: heading 0 looks along z, a quarter turn along x.
        VisitCompletePart({at.x + kStep * std::sin(heading), at.y, at.z + kStep * std::cos(heading), 1});
    }

    static constexpr float kRunningSteps[] = {101, 113};  // as his motions have them
    for (const float footDown : kRunningSteps) {
        if (CheckMotionTime(walk.motion_time_before, walk.motion_time_after, footDown)) TownWorld.RunEffect.Set(at);
    }
    // While fishing, the villagers are not moved from here.
    if (TownMode.GameMode != kTownWalking) return;
    if (IsTownMap(MapNo)) {
        EdMoveVillager();
    } else {
        EdMoveVillagerSubMap();
    }
}

// --- Everybody, while an event moves them

static void GatherBelow(const Vector& at, CNearPolys& polys) {
    polys.Add([&](std::span<CCPoly> room) {
        // A column 4 wide, from 120 above the place to 1000 below it, so a floor somewhat overhead
        // is gathered too.
        const CBoxVu0 column{{at.x + 2, at.y + 120, at.z + 2, 1}, {at.x - 2, at.y - 1000, at.z - 2, 1}};
        return TownWorld.pEditGround->PickUpPoly(room, column, 0);
    });
}

void VillagerCollision() { PutEverybodyOnFloor(GatherBelow); }

Vector OnFloor(const Vector& at) {
    CNearPolys polys;
    GatherBelow(at, polys);
    CCPoly floor;
    Vector foot = at;
    // Only the height is taken from the floor. Where none is found the place comes back unchanged.
    return FindFloor(floor, foot, polys.All(), at) ? Vector{at.x, foot.y, at.z, at.w} : at;
}

// --- By hand, while building

void MoveCamera(CCameraFollow& camera) {
    static constexpr float kHighest = 30, kTurn = 0.03f, kDegree = kPi / 180;
    const float x = EdGetRXf(kKeysBuild);
    camera.AddHeight(-EdGetRYf(kKeysBuild));
    // Only the upper side is limited here, and the debug camera may go beyond it.
    if (!EdDebugCameraFlag && camera.GetHeight() > kHighest) camera.SetHeight(kHighest);
    camera.AddAngle(-x * kTurn);
    // The stick has precedence over the buttons, which turn one degree a call; R1 and L1 together
    // cancel out.
    if (x != 0) return;
    if (EdPadOn(kPadR1, kKeysBuild)) camera.AddAngle(-kDegree);
    if (EdPadOn(kPadL1, kKeysBuild)) camera.AddAngle(kDegree);
}
