/*
 * Runs a house from the hero's entry to his leaving, as a state machine around Interior.mode.
 * EditInInit empties the buffers, loads the room, puts the hero at the door and asks for the start
 * event; EditInLoop then does one frame a call. In a frame, events get the first chance to start,
 * then StepMode runs the handler of the current mode, and the picture is taken through
 * Interior.NowCamera, which the handlers choose. A result other than kStaysInside ends the frame
 * at once and tells the caller that the hero is leaving.
 */
#include "town/interior/interior.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string_view>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "event/event_mode.h"
#include "event/event_picture.h"
#include "event/talk.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_rules.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/town_menu.h"
#include "party/town_rows.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"
#include "town/hero/player_control.h"
#include "town/hero/town_cameras.h"
#include "town/interior/interior_local.h"
#include "town/people/villagers.h"
#include "town/place_events.h"
#include "town/town_debug.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_services.h"
#include "town/town_sounds.h"

constinit INTERIOR Interior;

// --- Coming in

static void SetView() {
    const bool byEyes = EdCheckViewMode();
    MGSetRenderInfo(byEyes ? 600 : Interior.house.projection, byEyes ? 4 : 5, kInteriorFar);
}

// The room's own, but for what a running event has lit or covered.
static void SetLights() {
    const INTERIOR_HOUSE& house = Interior.house;
    MGSetPLight(house.light_dir, house.light_col);
    MGSetAmbient(house.ambient);
    MGSetBGColor(house.bg_col);
    // Has to come last: the calls above would put the room's light back over that of an event.
    EdEventLight();
}

static void PlaceHero() {
    CMainChara& hero = TownWorld.MainChara;
    hero.SetPosition(0, 0, 0);
    hero.SetRotation(0, 0, 0);
    hero.velocity = {};
    hero.wind = nullptr;  // that of the town
    EnterThroughDoor(hero);
    hero.ClothStep(-1);
    EdMoveCharaInit();
    // Below 0 the door is silent, as EndEvent makes it for some houses. Otherwise the listener is
    // first put 10 behind the hero along z, so that the door is heard from near him.
    if (TownMode.EdInteriorDoorSound < 0) return;
    const Vector& at = hero.GetPosition();
    SndSetCamera({at.x, at.y, at.z - 10, 1}, {0, 0, 10, 0});
    EdDoorCloseSe(TownMode.EdInteriorDoorSound);
}

static void PrintRoomLeft(CDataAlloc2& arena) { std::printf("buffer %zu\n", arena.Rest().size() / kUnitSize); }

// One house has one script and its texts, at all hours: the hour is the last letter of its name.
static void SetRoomEvents() {
    const std::string_view path = Interior.house.name;
    // For "a/in/i01n" the folder is "a/in/" and the texts are "i01". Without a slash rfind gives
    // npos, and npos + 1 is 0, so the whole path is the name.
    const size_t folder = path.rfind('/') + 1;
    std::string_view texts = path.substr(folder);
    if (texts.ends_with('m') || texts.ends_with('n') || texts.ends_with('e')) texts.remove_suffix(1);
    SetEventPlace(path.substr(0, folder), texts);
}

std::span<CMapParts> GetInteriorParts() { return TownMode.EdInteriorFlag ? Interior.Parts() : std::span<CMapParts>(); }

void EditInInit(float time, const char* path) {
    TownMode.GameMode = kTownInterior;
    TownMode.EdInteriorFlag = 1;
    MGSetFogParm(10000, 50000, 0, 0, 0, 255, 255);
    // Emptied before the name goes in, so `path` must not point into Interior.house itself.
    Interior.house = {};
    std::snprintf(Interior.house.name, sizeof Interior.house.name, "%s", path);
    Interior.time = time;
    PlayTimeCountFlag(1);

    TownWorld.EdNPCBuffer.Clear();
    TownWorld.EdVillagerBuffer.Clear();
    LoadInteriorTexture();
    LoadInterior();
    PrintRoomLeft(TownWorld.EdVillagerBuffer);

    SetView();

    Interior.mode = kInWalking;
    Interior.loop_counter = Interior.door_open_cnt = 0;
    Interior.activeCamera = -1;
    Interior.cameraHoldFrames = 0;
    Interior.freeDistance = 1;
    Interior.MainCamera.FollowOff();
    Interior.NowCamera = &Interior.MainCamera;
    PlaceHero();
    EdFadeIn(64, 0, 0, 0);

    SetRoomEvents();
    RunEvent(TownMode.EdInteriorStartEvent);
    PrintRoomLeft(TownWorld.EdNPCBuffer);
    EdSaveFrameImageInit();
    EdInitMenu(kNoTownMenu);
    EdInitSoundSrc();
}

// --- Its states

static void Walk() {
    if (Interior.loop_counter > 0) WalkInside();
    EdSetCharaCursor(1);
    EdStepVillagers();
    Interior.NowCamera = EdCheckViewMode() ? &Interior.ViewCamera : &Interior.MainCamera;
}

// Holds the hero on the door's spot while the count runs down. The sound comes when it reaches
// 100, so a count that starts at 100 or less stays silent. From there 101 more frames bring it to
// -1, and Leave follows in the next one.
static void GoThroughDoor() {
    static constexpr int kDoorOpens = 100;
    CMainChara& hero = TownWorld.MainChara;
    Interior.NowCamera = &Interior.MainCamera;
    hero.SetPosition(Interior.doorPos);
    hero.SetRotation(Interior.doorRot);
    StepStanding(hero);
    EdStepVillagers();
    Interior.door_open_cnt--;
    if (Interior.door_open_cnt == kDoorOpens) EdDoorOpenSe(TownMode.EdInteriorDoorSound);
    if (Interior.door_open_cnt < 0) Interior.mode = kInLeft;
}

static int Leave() {
    EdStopSoundSrc();
    // With this set, a tune other than the one noted before entering is faded out. Without it the
    // note is wiped with -1 and the music is left alone.
    if (EventAfter.bgm_stop_on_jump) {
        if (SndGetBgmNo() != TownMode.EdBeforeInBgmNo) SndBgmFadeOutStop();  // the house had a tune of its own
    } else {
        TownMode.EdBeforeInBgmNo = -1;
    }
    return kLeftHouse;
}

// Turns the hero's eyes to the villager. True: they look at each other.
static bool LookAtVillager(bool atOnce) {
    static constexpr float kTurn = 0.05f, kNod = 0.03f, kClose = 0.001f;
    const CNPCharacter* const villager = EdNowTalkChara();
    const CMainChara& hero = TownWorld.MainChara;
    if (!villager) return true;
    Vector way;
    hero.GetDir(*villager, way);
    const float heading = std::atan2(way.x, way.z);
    // Aims a little above the villager's height, measured from the hero's. With heights of 15 and
    // 17 on one floor, rise is 15 + 1.3 - 17 = -0.7; at distance 10 the pitch is about 0.07, which
    // is downwards.
    const float rise = villager->bodyHeight + 1.3f + way.y - hero.bodyHeight;
    const float pitch = -std::atan2(rise, hero.GetDistance(*villager));
    // From outside nobody sees the eyes turn, so Talk has it done at once; through the eyes the
    // turn is spread over frames.
    if (atOnce) {
        EdASetViewAngle(heading, pitch);
    } else {
        EdASetViewAngle(AngleInterpolate(EdAGetViewAngleH(), heading, kTurn, kBySteps),
                        AngleInterpolate(EdAGetViewAngleV(), pitch, kNod, kBySteps));
    }
    EdEyeCamera(Interior.ViewCamera, hero);
    return AngleCmp(EdAGetViewAngleH(), heading, kClose) == 0 && AngleCmp(EdAGetViewAngleV(), pitch, kClose) == 0;
}

static void Talk() {
    CMainChara& hero = TownWorld.MainChara;
    const int byEyes = EdCheckViewMode();
    Interior.NowCamera = byEyes ? &Interior.ViewCamera : &Interior.MainCamera;
    EdStandStill(hero);
    StepStanding(hero);
    EdStepVillagers();
    // The talk waits until the look has settled, while everybody goes on stepping above.
    if (!LookAtVillager(!byEyes)) return;

    if (!RunTalk(nullptr, byEyes)) Interior.mode = kInWalking;
}

// The common end of an event, whether it is over in StartRoomEvents or in RunEventFrame. Only
// kEventMapJump and kEventOutside lead out; after other results the hero stays, talking or
// walking.
static int EndEvent(int result) {
    Interior.NowCamera = &Interior.MainCamera;
    Interior.mode = result == kEventTalk ? kInTalk : kInWalking;
    // With no way set for a camera reset, the room's camera takes over the view the event ended
    // with.
    if (EventAfter.camera_reset.way < 0) LookFrom(Interior.MainCamera, TownWorld.EventCamera);
    Interior.cameraHoldFrames = 0;
    if (result == kEventMapJump) return kLeavesTown;
    if (result != kEventOutside) return kStaysInside;
    const std::string_view silent = GetTownRow(MapNo).silentDoor;
    if (!silent.empty() && std::string_view(Interior.house.name).find(silent) != std::string_view::npos) {
        TownMode.EdInteriorDoorSound = -1;
    }
    return kLeftHouse;
}

// They are seen by the room's camera, since the hero is drawn: from his own eyes, one would see him from inside.
static int StartRoomEvents() {
    if (TownMode.end_counter > 0) return kStaysInside;
    const std::optional<int> result = StartEvents(Interior.MainCamera);
    if (!result) return kStaysInside;
    // An event can be over in the frame it starts; its end is then handled here, and kInEvent is
    // not entered.
    if (*result != kEventRuns) return EndEvent(*result);
    Interior.mode = kInEvent;
    return kStaysInside;
}

static int RunEventFrame() {
    Interior.NowCamera = &TownWorld.EventCamera;
    TownWorld.MainChara.velocity = {};
    const int result = StepEvent();
    // EndEvent gives NowCamera back to the room, so it must come after the event's camera is
    // chosen above. The floor and the cast are still seen to in the event's last frame.
    const int next = result == kEventRuns ? kStaysInside : EndEvent(result);
    KeepOnRoomsFloor();
    EdEventNPCStep();
    return next;
}

static void StandFrozen(CCharacter& chara, int flags) {
    chara.motionFlags = flags;
    chara.motionSpeed = -1;
    chara.Step();
    chara.ShadowStep();
}

static void FreezeForMenu() {
    StandFrozen(TownWorld.MainChara, kMotionFreeze);
    for (CNPCharacter& villager : EdVillager) StandFrozen(villager, kMotionFreeze);
}

static int RunMenu() {
    MenuMapJumpMode = -1;
    if (!EdMenuMode()) return kStaysInside;
    EdExitMenu();
    Interior.mode = kInWalking;
    if (GetInteriorOutFlag()) {
        EdViewModeOff();
        return kLeftHouse;
    }
    for (CNPCharacter& villager : EdVillager) StandFrozen(villager, 0);
    return kStaysInside;
}

// --- What the player asks for beside walking

static void OpenMenus() {
    const bool full = !SystemMesCheck() && EdCheckItemOver();
    // The button counts from the third frame on; too many items or goto_menu open a menu without
    // it.
    const bool pressed = Interior.loop_counter >= 2 && EdPadDown(kPadTriangle, kKeysWalk);
    if (Interior.mode != kInWalking || TownMode.end_counter > 0) return;
    if (!pressed && !full && !TownMode.goto_menu) return;
    if (TownMode.goto_menu) std::printf("%d\n", TownMode.goto_menu);
    if (!EdInitMenu(TakeMenu())) return;
    SndSePlay(kSoundDecide, -1, 0);
    Interior.mode = kInMenuOpens;
}

static void Pause(bool start) {
    if (!start) return;
    // Play time stops with the pause and runs on after it, so both branches have to change the
    // mode and the count together.
    if (Interior.mode == kInPause) {
        Interior.mode = kInWalking;
        EdSePlay(kSoundPauseEnds);
        PlayTimeCountFlag(1);
    } else if (Interior.mode == kInWalking && Interior.loop_counter >= 2) {
        Interior.mode = kInPause;
        EdSePlay(kSoundPause);
        PlayTimeCountFlag(0);
    }
}

// Not out of a scene, a door or a menu, as in the town.
static bool LeavesTown() {
    return StepEnd(Interior.mode == kInWalking || Interior.mode == kInTalk || Interior.mode == kInPause);
}

// --- The frame

static void StepRoom() {
    for (OBJ_ANIME_SEQ& animation : std::span(Interior.house.animation).first(Interior.house.animationCount)) {
        if (!EdGetMapFlag(animation.flag)) ObjAnimePlay(&animation);
    }
    StepInteriorWater();
    if (Interior.mode == kInWalking && !Interior.freeCamera) ChooseFixedCamera();
}

static int StepMode() {
    // A mode changed by its handler gets its own handler in the next frame. A pause leaves
    // NowCamera as it was, so the view stays.
    switch (Interior.mode) {
        case kInWalking: Walk(); return kStaysInside;
        case kInDoor: GoThroughDoor(); return kStaysInside;
        case kInLeft: Interior.NowCamera = &Interior.MainCamera; return Leave();
        case kInTalk: Talk(); return kStaysInside;
        case kInEvent: return RunEventFrame();
        case kInPause: return kStaysInside;
        case kInMenuOpens: FreezeForMenu(); return kStaysInside;
        case kInMenu: return RunMenu();
    }
    return kStaysInside;
}

static void LookThroughCamera() {
    CCamera& camera = *Interior.NowCamera;
    camera.Step(1);
    Matrix view;
    camera.GetCameraMatrix(view);
    MGSetViewMatrix(view, camera.pos);

    CMapParts* parts[INTERIOR_HOUSE::kParts] = {};
    for (int i = 0; i < Interior.house.partsCount; i++) parts[i] = &Interior.parts[i];
    Vector direction{};
    camera.GetDir(direction);
    EdSetSoundSrcVol(Interior.time, parts, camera.pos, direction);
}

int EditInLoop() {
    EdEventInfo.now_time = Interior.time;
    EdSetKeyMode(TownMode.end_counter > 0 || EdSystemMesCheck() || EdCheckItemOver() ? 0 : kKeysAlways);
    // Taken now but used only after StartRoomEvents: if an event starts in this frame, the mode is
    // no longer walking and the press does nothing.
    const bool start = EdPadDown(kPadStart, kKeysMenu) != 0;
    const bool wasMenu = Interior.mode == kInMenu;
    // Before anything is drawn: they may load into the memory of what is there.
    if (const int result = StartRoomEvents(); result != kStaysInside) return result;
    Pause(start);  // no event waits now
    SetView();
    // Leans on the order of the modes' values: from kInPause up, the room stands still.
    if (Interior.mode < kInPause) StepRoom();
    EdSetCharaCursor(0);
    const int result = StepMode();
    if (result != kStaysInside) return result;
    // The frame in which a menu closes draws no room and isn't counted in loop_counter.
    if (wasMenu && Interior.mode != kInMenu) return kStaysInside;

    SetLights();
    LookThroughCamera();
    if (Interior.mode == kInMenu) {
        // DrawInterior does the fade itself as its last step, so only the menu needs it here.
        EdFadeInOut();
    } else {
        DrawInterior();
    }
    // The menu waits for the picture of the frame; until that is ready, the room goes on being
    // drawn with its people frozen.
    if (Interior.mode == kInMenuOpens && EdInitModeFinish(TexManager.GetTexture("frame_image", -1))) {
        Interior.mode = kInMenu;
    }
    EdSaveFrameImageTask();
    OpenMenus();
    RestartEvents();
    if (Interior.mode != kInEvent) CheckFloorEvent();
    if (LeavesTown()) return kLeavesTown;
    Interior.loop_counter++;
    SndStep();
    return kStaysInside;
}
