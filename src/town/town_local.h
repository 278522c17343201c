// What the town mode's own files share: town_mode.cpp (the loop), town_setup.cpp (arriving, saving), town_clock.cpp
// (the world's own step), town_walk.cpp, open_ground.cpp, town_build.cpp, town_events.cpp, town_doors.cpp,
// town_draw.cpp and town_signs.cpp.

#pragma once

#include "graphics/camera.h"
#include "party/options.h"
#include "town/ground/edit_area.h"
#include "town/map/event_points.h"
#include "town/town_mode.h"
#include "town/town_world.h"

inline constexpr float kEyes = 14;  // above the hero's feet: where cameras look

// A camera at another one's place, not following.
void LookFrom(CCameraFollow& camera, const CCamera& from);
// From a fixed place at somebody's eyes, at once.
void WatchFrom(CCameraFollow& camera, const Vector& eye, const Vector& feet);
// There is ground for it and something to build, and the record of the game keeps what stands there.
bool CanBuildHere();
// One step of somebody who stands still.
void StepStanding(CCharacter& chara);
// Counts the frames until the mode ends. True: with this one. Select and Start, where they may, lead back to the menu
// that the game was started from, where it is kept: in a moment, and until then nothing else begins.
bool StepEnd(bool mayLeaveByKeys);

// --- town_walk.cpp

void WalkMode();
// While an event runs: everybody stays on the ground.
void VillagerCollision();
// Where somebody stands who is put there: on steps, too.
Vector OnFloor(const Vector& at);
// By hand, while building.
void MoveCamera(CCameraFollow& camera);

// --- open_ground.cpp

// Where the hero comes down: on open ground at the place, or beside what stands there. 0: nowhere.
int CheckEditToWalk(const Vector& at, Vector& pos);
// Whoever has arrived, or was in a scene, stays where he is if he can walk away from there. Else he stands on the
// nearest open ground from which he can: true.
bool StandOnOpenGround();

// --- town_build.cpp

struct TOWN_BUILDING {
    static constexpr int kNameDelay = 30;  // frames

    Vector start{0, 0, 0, 1};               // where the hero took off
    const CMapParts* startParts = nullptr;  // what stood there
    Vector cursor{0, 0, 0, 1};              // on the ground
    Vector shown{0, 0, 0, 1};               // glides after it
    Vector parts{0, 0, 0, 1};               // where the part in hand is drawn

    int NowSelectParts = -1;  // the kind in hand; -1: none
    int NowSelectAngle = 0;   // quarter turns, -1 to 2
    float NowCursorRotY = 0;  // turns after it
    Vector liftedFrom{};      // where the part in hand stood, if it was picked up
    int liftedAngle = 0;
    const CMapParts* NowFocusParts = nullptr;  // what the cursor points at
    const CMapParts* OldFocusParts = nullptr;
    PlaceCheck refusal;     // why a part can't stand where it was tried last, or be taken from there
    int refusalFrames = 0;  // left, while that is told
    int PartsNameNum = -1;  // its name's length; -1: hidden
    int DrawPartsNameCount = 0;
    Vector askedAt{};  // where it is known whether one can walk from there
    int canWalk = 0;
};
extern TOWN_BUILDING Building;

void EditMode();
void StartBuilding(const Vector& at);
// By what the building menu chose.
void TakeBuildingChoice();
// What is still carried stands again where it was picked up.
void PutBackParts();

// --- town_clock.cpp

void MainEditMode();
// The clock goes on from what a script has set in the game's record, if it has. 1: it has.
int FollowRecordTime();
// To and from the game's record.
void SaveClock();
void LoadClock();
void PlayAmbient(float time);

// --- town_events.cpp

void SetTownEvents();  // on arrival, from wherever
// Each says what the town does next.
TownState StartTownEvents();
TownState EventMode();
TownState TalkMode();
// The event behind a fade-out, once it is black.
void StepFadeEvent();

// --- town_doors.cpp

// 0: there is no such room.
int GotoInterior(const char* name, int partsNo, int doorOpen, const ED_EVENT_PARAM* param, int startEvent);
void DoorMode();
// A frame inside. 0: the town's frame is over; 1: the mode ends.
int InteriorMode();

// --- house_list.cpp

void LoadHouseList();
int HouseListMode();  // 1: the mode ends

// --- town_draw.cpp, town_signs.cpp

void MainDraw();
void ParamDraw();
void DrawStock();
void DrawSysGra();
int FishingDrawCheck();
