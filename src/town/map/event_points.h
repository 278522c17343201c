// Event points: spots of a map at which something happens when the hero comes near. Doors, item boxes, areas that start
// an event, the ends of ladders.
//
// They are made while a map's parts load and live as long as the table of their map or interior. A point that hangs on
// a part is kept in the part's own space, so it goes where the player builds the part.

#pragma once

#include <cstdint>
#include <span>

#include "graphics/collision_types.h"
#include "platform/vu0.h"

class CFrame;
class CMapObject;
class CMapParts;
struct EPARTS_FUNC_DATA;

struct ED_EVENT_POINT {
    enum Kind {
        kNone = 0,
        kMapJump = 1,  // a door
        kItemBox = 2,
        kArea = 3,        // starts an event without a button
        kLadderFoot = 4,  // entered facing along the point
        kLadderHead = 5,  // entered facing against it
    };
    // What `param` holds, by kind.
    enum MapJumpParam {
        kDoorOpening = 0,     // 1 one way, -1 the other, 0: no door is seen to open
        kDoorKind = 1,        // its sound and the hero's motion
        kDoorEvent = 2,       // above 0: going through starts this event
        kDoorNeedsWhole = 3,  // not 0: it is locked until the house is whole
    };
    enum ItemBoxParam {
        kItem = 0,
        kItemCount = 1,
        kItemFloor = 2,  // above 0: the box appears once the dungeon's floor of this number has been reached
    };
    enum AreaParam {
        kAreaEvent = 0,
        kAreaMarker = 1,  // above 0: a marker blinks there
    };

    int use = 0;  // 1: the point is complete. A door waits with 0 until its part has loaded
    int kind = kNone;
    int id = 0;                   // of a door: its place among those with one name
    int flag = 0;                 // a map flag that switches the point off; 0 or less: none
    int parts_no = -1;            // the kind of placed part that carries it; -1: none
    CMapObject* parts = nullptr;  // or the fixed part that does
    CFrame* frame = nullptr;      // the point is there while this frame of the part is shown
    int param[4] = {};
    char name[16] = {};  // of the place that a door leads to
    float time_on = 0;   // the town's clock; equal: always
    float time_off = 0;
    Vector pos{};
    Vector size{};    // x: the radius; w: a ladder's length
    Vector rot{};     // y: the facing
    Vector target{};  // a door's camera, or the ladder's other end
};

// A point as the hero met it. Places are the world's.
struct ED_EVENT_PARAM {
    int kind = 0;
    int parts_no = -1;
    Vector pos{};
    Vector target{};
    Vector rot{};
    Vector camera{};  // only from EdGetEvent
    const ED_EVENT_POINT* point = nullptr;
};

// Builds the points of a part from its function points. `links` are the part's doors, by their place in the table, made
// by the map description. Returns how many points are new.
int EdInitEventPoint(CMapParts* part, std::span<const int16_t> links, std::span<const EPARTS_FUNC_DATA> functions,
                     std::span<ED_EVENT_POINT> points);

// 1: it is there at that time.
int CheckEventPoint(const ED_EVENT_POINT* point, float time);

// The point that the hero stands at, of several the smallest. 0: none, and `out` stays.
int EdGetEvent(std::span<const ED_EVENT_POINT> points, ED_EVENT_PARAM* out, const Vector& playerPos,
               const Vector& playerRot, float time);
// The town's door with that name and number. 0: it isn't there, and `out` stays.
int EdSearchEvent(ED_EVENT_PARAM* out, const char* name, int id, float time);

void EdEventPointDraw(std::span<const ED_EVENT_POINT> points, float time);
// Item boxes are walked around: two triangles each. Returns how many were written.
int EdEventPointCpPoly(const Vector& playerPos, std::span<const ED_EVENT_POINT> points, std::span<CCPoly> out,
                       float time);

// From an object's space into the world. 0: it has no model.
int GetPosRot(CMapObject* object, Vector& pos, Vector& rot);
