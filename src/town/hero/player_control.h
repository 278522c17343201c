// The player in a town or a house: walking, running, falling, fishing, and what the hero meets.
//
// Everything in town reads the controller through the functions here, because events, menus and notices lock it. A
// caller says which group of keys it belongs to.
//
// EdMoveChara() is the hero's frame. It moves him, his camera and the eyes' one, and reports what he has met; the
// caller starts the events, and opens the doors.

#pragma once

#include <span>

#include "town/map/event_points.h"

class CCamera;
class CCameraFollow;
class CEditGround;
class CMainChara;
class CMapParts;
struct ED_EVENT_INFO;

enum KeyGroup { kKeysWalk = 1, kKeysBuild = 2, kKeysMenu = 4, kKeysAlways = 0xFFFF };

// 0: everything in town but kKeysAlways is locked. kKeysAlways: nothing is.
void EdSetKeyMode(int mode);
float EdGetRXf(int group);
float EdGetRYf(int group);
float EdGetLXf(int group);
float EdGetLYf(int group);
int EdPadOn(int mask, int group);
int EdPadDown(int mask, int group);

struct ED_MOVE_CHARA_INFO {
    float time = 0;  // the town's clock
    CMainChara* chara = nullptr;
    CCameraFollow* camera = nullptr;
    CCamera* view_camera = nullptr;  // looks out of the hero's eyes
    int key_lock = 0;
    int interior = 0;
    CEditGround* ground = nullptr;  // in a town
    std::span<CMapParts> parts;     // in a house
    std::span<ED_EVENT_POINT> points;
    int fishing = 0;  // the hero is at a fishing place

    // What happened.
    int in_event = 0;  // the hero stands at `param`
    ED_EVENT_PARAM param;
    int event_no = -1;         // to start; -1: none
    int system_event_no = -1;  // the same, from the script that all maps share
    int busy = 0;              // he stands at a point, or something starts
    float motion_time_before = 0;
    float motion_time_after = 0;
};

// On arrival.
void EdMoveCharaInit();
void EdMoveChara(ED_MOVE_CHARA_INFO& info);
// Whoever walked or ran stands, until he is asked again.
void EdStopWalking(CMainChara& hero);

// What the scenes of ladders and doors need to know.
void EdInitHashigo(ED_EVENT_INFO& info, const ED_EVENT_PARAM& param);
// The number of the door's scene.
int EdInitGotoInterior(ED_EVENT_INFO& info, const ED_EVENT_PARAM& param);
