// Doors: the scene in which the hero goes through one, the house behind it, and coming out again.

#include <cstdio>

#include "actors/npc.h"
#include "core/read_queue.h"
#include "event/event_info.h"
#include "graphics/framebuffer.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "platform/clock.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "town/interior/interior.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_services.h"
#include "town/town_sounds.h"

namespace {

// Holds both the clock and the memory of the scene. The clock runs down from kFrames: reading
// begins at kReads, the door sounds at kSounds, and below kMayEnd the scene may end as soon as the
// fade-out is over. The memory outlasts the scene: ReturnToTown still needs the name, the hero's
// place and the camera's to put him outside again.
struct DoorScene {
    static constexpr int kFrames = 160, kReads = 156, kSounds = 100, kMayEnd = 150;

    int count = 0;         // frames left
    int opening = 0;       // 1 one way, -1 the other, 0: no door is seen to open
    bool reads = false;    // the house's files are on their way
    bool ofEvent = false;  // nobody opened the door himself
    Vector charaPos{};     // the hero is held there
    Vector charaRot{};
    Vector cameraPos{};
    char name[32] = {};   // of the house
    char path[144] = {};  // of its files
};

}  // namespace

static constinit DoorScene door;

// --- Going in

static void HoldAtDoor() {
    // While a door opens, DoorMode calls this after the hero's own step in each frame, so that
    // whatever the step did to his place is undone.
    CMainChara& hero = TownWorld.MainChara;
    hero.SetPosition(door.charaPos.x, door.charaPos.y, door.charaPos.z);
    hero.SetRotation(door.charaRot.x, door.charaRot.y, door.charaRot.z);
    WatchFrom(TownWorld.MainCamera, door.cameraPos, door.charaPos);
}

// In this event the target is where the camera stands, not what it looks at: it looks at the hero.
static void StandAtDoor(const ED_EVENT_PARAM& param) {
    door.charaPos = OnFloor(param.pos);
    door.charaRot = param.rot;
    door.cameraPos = param.target;
    HoldAtDoor();
    TownWorld.MainChara.ClothStep(-1);
}

// Returns 0 if the house has no files for this hour; the town's mode and camera are then
// untouched, but the previous door is already forgotten. A door that is to open needs a param with
// a point, since the kind of door is read from there. Without a param, doorOpen is ignored.
int GotoInterior(const char* name, int partsNo, int doorOpen, const ED_EVENT_PARAM* param, int startEvent) {
    static constexpr char kHour[kDayPeriods] = {'m', 'e', 'n', 'm'};
    CMainChara& hero = TownWorld.MainChara;
    door = {};
    std::snprintf(door.name, sizeof door.name, "%s", name);
    // House "h" under the directory "d/" gives "d/in/h/he" in the second period. The first and the
    // last period share the files that end in m.
    std::snprintf(door.path, sizeof door.path, "%sin/%s/%s%c", TownWorld.EditDataDir, door.name, door.name,
                  kHour[EdGetTime(TownMode.NowTime)]);
    if (!FindHouse(door.path)) {
        std::printf("The disc has no room %s\n", door.path);
        return 0;
    }
    door.count = DoorScene::kFrames;
    door.opening = param ? doorOpen : 0;
    door.ofEvent = !param;
    TownMode.EdInteriorPartsNo = partsNo;
    TownMode.EdInteriorJumpID = param && param->point ? param->point->id : 0;
    // -1 means that no door is heard: DoorMode and ReturnToTown play its sound only from 0 up.
    TownMode.EdInteriorDoorSound = -1;
    TownMode.EdInteriorStartEvent = startEvent < 0 ? kArrivalEvent : startEvent;
    TownMode.GameMode = kTownDoor;
    TownWorld.NowCamera = &TownWorld.MainCamera;
    TownWorld.EdNPCBuffer.Clear();

    if (door.opening) {
        TownMode.EdInteriorDoorSound = param->point->param[ED_EVENT_POINT::kDoorKind];
        hero.motionNo = EdGetDoorMotion(TownMode.EdInteriorDoorSound, door.opening > 0);
        hero.motionFlags = kMotionHold | kMotionRestart;
        hero.motionSpeed = -1;
        StandAtDoor(*param);
    } else {
        TownMode.sound_off_cnt = DoorScene::kFrames;
        ED_EVENT_PARAM found;
        // With no door to open, a place is looked up by the house's name. If there is none, the
        // hero stays where he is, and that place is kept for coming out.
        if (EdSearchEvent(&found, door.name, 0, TownMode.NowTime)) {
            StandAtDoor(found);
        } else {
            door.charaPos = hero.GetPosition();
            door.charaRot = hero.GetRotation();
            door.cameraPos = TownWorld.MainCamera.pos;
            WatchFrom(TownWorld.MainCamera, door.cameraPos, door.charaPos);
        }
    }
    EdFadeOut(100, 0, 0, 0);
    for (CNPCharacter& villager : EdVillager) villager.shown = 0;
    return 1;
}

// Ends the frame that is open, so the caller has to begin another before it draws again. Both
// callers load in between, while the black picture stands.
static void DrawBlackFrame() {
    MGFillBox(kWholeScreen, 0, 0, 0, 128);
    MGEndFrame();
}

static void EnterInterior() {
    static constexpr float kThroughWalls = 0.3f;
    EdStopSoundSrc();
    EdSetAmbientVol(kThroughWalls);
    // ReturnToTown loads this number again; a negative one would leave the music as it is.
    TownMode.EdBeforeInBgmNo = OldMapNo == kMapOpening ? 0 : SndGetBgmNo();
    // Half as loud, but never silent: 100 becomes 50, and 1 stays 1 where halving would give 0.
    SndSetBgmVol(std::max(SndGetBgmVol() / 2, 1));
    if (door.ofEvent && EventAfter.bgm_stop_on_jump) {  // who opens a door himself hears the town through the wall
        SndBgmFadeOutStop();
        SndBgmInit();
    }
    DrawBlackFrame();
    for (int block = TownBlock::kActors; block < TownBlock::kActorsEnd; block++) TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();
    while (ReadBGSync()) WaitVBlank();
    // Comes after the wait above: the room's files, asked for in DoorMode, have to be read to the
    // end before the room is set up.
    EdSelectVillager(TownMode.NowTime, *TownWorld.EditMapInfo);
    EditInInit(TownMode.NowTime, door.path);
    // Replaces the frame that DrawBlackFrame ended, so that the caller finds one open again, and
    // black.
    MGBeginFrame();
    MGFillBox(kWholeScreen, 0, 0, 0, 128);
    ItemVolumeStep.CheckItemVolume();
}

// One frame of the scene. The first call finds the count at 160, so reading begins in the fifth
// call, the door sounds in the sixtieth, and the scene can end from the eleventh on. What ends it
// is the fade-out, not a count of zero.
void DoorMode() {
    CMainChara& hero = TownWorld.MainChara;
    // Tested before the count goes down and by equality, so that the files are asked for just
    // once; from then on ReadBG moves the reading along in each frame.
    if (door.count == DoorScene::kReads) {
        EdMapJump(door.path);
        door.reads = true;
    }
    if (door.reads) ReadBG();
    StepStanding(hero);
    if (door.opening) HoldAtDoor();
    door.count--;
    if (door.count == DoorScene::kSounds && TownMode.EdInteriorDoorSound >= 0) {
        SndSetCamera(TownWorld.MainCamera);
        EdDoorOpenSe(TownMode.EdInteriorDoorSound);
    }
    if (door.count < DoorScene::kMayEnd && EdFadeOutCheck()) EnterInterior();
}

// --- Coming out

static void PlaceOutside(const ED_EVENT_PARAM& at) {
    CMainChara& hero = TownWorld.MainChara;
    CCameraFollow& camera = TownWorld.MainCamera;
    const Vector place = OnFloor(at.pos);
    hero.SetPosition(place.x, place.y, place.z);
    // The event's heading leads into the house, so he is turned by half a circle to come out with
    // his back to it. The same holds for the place remembered from going in.
    hero.SetRotation(0, AngleLimit(at.rot.y + kPi), 0);
    WatchFrom(camera, at.target, place);
    // The camera starts at the event's fixed place and follows him from there. It is asked for the
    // heading that it already has, so that it doesn't swing round.
    camera.SetFollow(place.x, place.y + kEyes, place.z);
    camera.SetAngleSoon(camera.GetAngleH());
    camera.FollowOn();
    hero.ClothStep(-1);
}

static void ReturnToTown() {
    CMainChara& hero = TownWorld.MainChara;
    TownMode.GameMode = kTownWalking;
    TownMode.EdInteriorFlag = 0;
    // The house list has no town around it to set up again, so only the room's textures go.
    if (MapNo == kMapHouseList) {
        TexManager.DeleteTextureBlock(TownBlock::kRoom);
        return;
    }
    for (int i = 0; i < 4; i++) WaitVBlank();
    // Read before SetTownEvents sets up the events anew, and run only at the end, when the hero
    // stands outside.
    const int event = EventAfter.outside_event;
    SetTownEvents();
    // Has to come before the villagers are chosen and the exit is looked up, since both go by
    // NowTime.
    FollowRecordTime();
    DrawBlackFrame();
    TexManager.DeleteTextureBlock(TownBlock::kRoom);
    TownWorld.EdNPCBuffer.Clear();
    TownWorld.EdVillagerBuffer.Clear();
    EdSelectVillager(TownMode.NowTime, *TownWorld.EditMapInfo);
    EdInitVilager();
    EdInitVilagerPosition(*TownWorld.pEditGround);
    MGBeginFrame();
    MGFillBox(kWholeScreen, 0, 0, 0, 128);

    // Without a door of its own, the house is left where he stood when he came in.
    ED_EVENT_PARAM exit{.pos = door.charaPos, .target = door.cameraPos, .rot = door.charaRot};
    // The jump ID is that of the point by which he went in, or 0 if there was none.
    EdSearchEvent(&exit, door.name, TownMode.EdInteriorJumpID, TownMode.NowTime);
    PlaceOutside(exit);
    EdStopSoundSrc();  // who leaves by the menu would else hear the fire for ever
    PlayAmbient(TownMode.NowTime);
    // Undoes the lower volume that EnterInterior set for the time inside.
    EdSetAmbientVol(1);
    if (TownMode.EdBeforeInBgmNo >= 0) SndBgmLoad(TownMode.EdBeforeInBgmNo);
    EdFadeIn(64, 0, 0, 0);
    TownWorld.NowCamera = &TownWorld.MainCamera;
    if (TownMode.EdInteriorDoorSound >= 0) {
        SndSetCamera(TownWorld.MainCamera);
        EdDoorCloseSe(TownMode.EdInteriorDoorSound);
    }
    if (CanBuildHere()) EdWalkToEditMes(60);
    if (event >= 0) RunEvent(event);
    hero.velocity = {};
}

int InteriorMode() {
    const int result = EditInLoop();
    // Any result but these two brings the hero out into the town, and the mode goes on.
    if (result == kStaysInside) return 0;
    if (result == kLeavesTown) {
        EditExit();
        return 1;
    }
    ReturnToTown();
    return 0;
}
