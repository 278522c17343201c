#include "town/interior/interior.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "core/numbers.h"
#include "event/event_mode.h"
#include "event/talk.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "menu/menu_rules.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/town_menu.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"
#include "town/hero/player_control.h"
#include "town/hero/town_cameras.h"
#include "town/interior/interior_local.h"
#include "town/people/villagers.h"
#include "town/script/script_functions.h"
#include "town/town_debug.h"
#include "town/town_menus.h"
#include "town/town_mode.h"
#include "town/town_services.h"
#include "town/town_sounds.h"
#include "town/town_world.h"

constinit INTERIOR Interior;

// --- The script

static constinit TOWN_SCRIPTS scripts;

static void LoadScript() {
    // One house has one script and its texts, at all hours: the hour is the last letter of its name.
    std::string_view house = Interior.house.name;
    if (house.ends_with('m') || house.ends_with('n') || house.ends_with('e')) house.remove_suffix(1);
    char texts[96], program[96];
    std::snprintf(texts, sizeof texts, "%.*s_%d.mes", static_cast<int>(house.size()), house.data(), LanguageCode);
    const size_t folder = house.rfind('/') == house.npos ? 0 : house.rfind('/');
    std::snprintf(program, sizeof program, "%.*s/event.stb", static_cast<int>(folder), house.data());

    scripts = LoadTownScripts(program, texts);
    if (scripts.place.empty()) EdInitEventParam();
}

static void LookFrom(const CCamera& camera) {
    Interior.EventCamera.SetPos(camera.pos);
    Interior.EventCamera.SetRef(camera.ref);
    Interior.EventCamera.FollowOff();
}

void AskForEvent(int number, const CCamera& from) {
    if (Interior.start_event_no > 0) return;
    LookFrom(from);
    Interior.EventCamera.SetRoll(0);
    Interior.start_event_no = number;
}

void AskForSystemEvent(int number, const CCamera& from) {
    if (Interior.start_system_event > 0) return;
    LookFrom(from);
    Interior.start_system_event = number;
}

static bool IsEventWaiting() { return Interior.start_event_no > 0 || Interior.start_system_event > 0; }

static void StartEvents() {
    if (!EdDebugEventEnable || !IsEventWaiting()) return;
    LoadScript();
    CDataAlloc2& arena = TownWorld.EdNPCBuffer;
    const int started = Interior.start_system_event > 0
                            ? EdEventInit(Interior.start_system_event, arena, scripts.system)
                            : EdEventInit(Interior.start_event_no, arena, scripts.place);
    Interior.start_event_no = Interior.start_system_event = -1;
    if (started) {
        EdInitMesParam();
        Interior.mode = kInEvent;
    } else if (EdEventInfo.return_code == kEventTalk) {
        EdInitMesParam();
        Interior.mode = kInTalk;
    }
}

// --- Coming in

static void SetView() {
    const bool byEyes = EdCheckViewMode();
    MGSetRenderInfo(byEyes ? 600 : Interior.house.projection, byEyes ? 4 : 5, kInteriorFar);
}

static void PlaceHero() {
    CMainChara& hero = TownWorld.MainChara;
    hero.SetPosition(0, 0, 0);
    hero.SetRotation(0, 0, 0);
    hero.velocity = {};
    EnterThroughDoor(hero);
    hero.ClothStep(-1);
    EdMoveCharaInit();
    if (TownMode.EdInteriorDoorSound < 0) return;
    const Vector& at = hero.GetPosition();
    SndSetCamera({at.x, at.y, at.z - 10, 1}, {0, 0, 10, 0});
    EdDoorCloseSe(TownMode.EdInteriorDoorSound);
}

void EditInInit(float time, const char* path) {
    MGSetFogParm(10000, 50000, 0, 0, 0, 255, 255);
    Interior.house = {};
    std::snprintf(Interior.house.name, sizeof Interior.house.name, "%s", path);
    Interior.time = time;
    PlayTimeCountFlag(1);
    LoadScript();

    TownWorld.EdNPCBuffer.Clear();
    TownWorld.EdVillagerBuffer.Clear();
    for (int i = 0; i < kVillagerSlots; i++) {
        EdVillager[i].Initialize();
        EdVillager[i].textureBlock = EdEventInfo.npc_tex_block + i;
    }
    LoadInteriorTexture();
    LoadInterior();

    SetView();
    MGSetPLight(Interior.house.light_dir, Interior.house.light_col);
    MGSetAmbient(Interior.house.ambient);
    MGSetBGColor(Interior.house.bg_col);

    Interior.mode = kInWalking;
    Interior.loop_counter = Interior.door_open_cnt = 0;
    Interior.activeCamera = -1;
    Interior.cameraHoldFrames = 0;
    Interior.MainCamera.FollowOff();
    Interior.NowCamera = &Interior.MainCamera;
    PlaceHero();
    EdFadeIn(64, 0, 0, 0);

    Interior.start_event_no = TownMode.EdInteriorStartEvent;
    Interior.start_system_event = -1;
    Interior.goto_menu = 0;
    EdEventInfo.interior_parts = Interior.parts;
    EdEventInfo.interior_parts_count = Interior.house.partsCount;
    EdInitEventParam();
    EdSaveFrameImageInit();
    EdInitMenu(kNoTownMenu);
    EdInitSoundSrc();
}

// --- Its states

static void StepVillagers() {
    for (CNPCharacter& villager : EdVillager) {
        villager.Step();
        villager.ShadowStep();
        villager.ClothStep(0);
    }
}

static void StepHero() {
    CMainChara& hero = TownWorld.MainChara;
    hero.velocity = {};
    hero.Step();
    hero.ShadowStep();
    hero.ClothStep(0);
}

static void Walk() {
    if (Interior.loop_counter > 0) WalkInside();
    EdSetCharaCursor(1);
    StepVillagers();
    Interior.NowCamera = EdCheckViewMode() ? &Interior.ViewCamera : &Interior.MainCamera;
}

static void GoThroughDoor() {
    static constexpr int kDoorOpens = 100;
    CMainChara& hero = TownWorld.MainChara;
    Interior.NowCamera = &Interior.MainCamera;
    hero.SetPosition(Interior.doorPos);
    hero.SetRotation(Interior.doorRot);
    StepHero();
    StepVillagers();
    Interior.door_open_cnt--;
    if (Interior.door_open_cnt == kDoorOpens) EdDoorOpenSe(TownMode.EdInteriorDoorSound);
    if (Interior.door_open_cnt < 0) Interior.mode = kInLeft;
}

static int Leave() {
    EdStopSoundSrc();
    if (EdEventInfo.bgm_stop_on_jump) {
        SndBgmFadeOutStop();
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
    const float rise = villager->bodyHeight + 1.3f + way.y - hero.bodyHeight;
    const float pitch = -std::atan2(rise, hero.GetDistance(*villager));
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
    StepHero();
    StepVillagers();
    if (!LookAtVillager(!byEyes)) return;

    int event = -1;
    const int result = EdTalkMode(&hero, nullptr, byEyes, &event);
    if (result == kTalkGoesOn) return;
    if (result == kTalkOpensShop) Interior.goto_menu = kShopMenu;
    if (result == kTalkOpensShopOther) Interior.goto_menu = kShopMenu2;
    if (result == kTalkStartsEvent && event > 0) AskForEvent(event, *Interior.NowCamera);
    Interior.mode = kInWalking;
}

static int RunEventFrame() {
    Interior.NowCamera = &Interior.EventCamera;
    TownWorld.MainChara.velocity = {};
    EdEventInfo.now_time = Interior.time;
    const int result = EdEventMode(&Interior.EventCamera);
    if (result != kEventRuns) {
        Interior.NowCamera = &Interior.MainCamera;
        Interior.mode = result == kEventTalk ? kInTalk : kInWalking;
        if (EdEventInfo.camera_reset < 0) {
            Interior.MainCamera.SetPos(Interior.EventCamera.pos);
            Interior.MainCamera.SetRef(Interior.EventCamera.ref);
        }
        Interior.cameraHoldFrames = 0;
        if (result == kEventOutside) {
            // The chandler's events throw him out of the cellar.
            if (MapNo == 3 && std::string_view(Interior.house.name).find("/i04h04/") != std::string_view::npos) {
                TownMode.EdInteriorDoorSound = -1;
            }
            return kLeftHouse;
        }
        if (result == kEventMapJump) return kLeavesTown;
    }
    KeepEverybodyOnFloor();
    EdEventNPCStep();
    return kStaysInside;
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
    const bool pressed = Interior.loop_counter >= 2 && EdPadDown(kPadTriangle, kKeysWalk);
    if (Interior.mode != kInWalking || !(pressed || full || Interior.goto_menu > 0)) return;
    const int menu = Interior.goto_menu > 0 ? Interior.goto_menu : kCampMenu;
    Interior.goto_menu = 0;
    if (!EdInitMenu(menu)) return;
    SndSePlay(kSoundDecide, -1, 0);
    Interior.mode = kInMenuOpens;
}

static void Pause(bool start) {
    if (!start || IsEventWaiting()) return;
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

// Square on the second controller: the scripts are read anew, and their test scene comes.
static void RestartEvents() {
    static constexpr int kTestEvent = 150;
    static constinit int wait = 0;
    if (GamePad.Down2(kPadSquare)) {
        wait = 4;
        EdEventAllClear();
    }
    wait = std::max(wait - 1, 0);
    if (wait == 1) Interior.start_event_no = kTestEvent;
}

// The development keys, as in the town: back to the menu that the game was started from.
static bool LeavesByDevelopmentKeys() {
    static constexpr int kFrames = 100;
    static constinit int count = 0;
    const bool pressed = GamePad.On(kPadSelect) && GamePad.On(kPadStart);
    if (DebugMode && count == 0 && pressed) {
        count = kFrames;
        EdFadeOut(64, 0, 0, 0);
    }
    if (count == 0 || --count > 0) return false;
    MapJump(kMapTitle, -1);
    return true;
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
    EdSetKeyMode(EdSystemMesCheck() || EdCheckItemOver() ? 0 : kKeysAlways);
    const bool start = EdPadDown(kPadStart, kKeysMenu) != 0;
    const bool wasMenu = Interior.mode == kInMenu;
    StartEvents();  // before anything is drawn: they may load into the memory of what is there
    SetView();
    if (Interior.mode < kInPause) StepRoom();
    EdSetCharaCursor(0);
    const int result = StepMode();
    if (result != kStaysInside) return result;
    if (wasMenu && Interior.mode != kInMenu) return kStaysInside;

    if (EdEventInfo.light_on) {
        MGSetPLight(EdEventInfo.light_dir, EdEventInfo.light_color);
        MGSetAmbient(EdEventInfo.ambient);
    }
    LookThroughCamera();
    if (Interior.mode == kInMenu) {
        EdFadeInOut();
    } else {
        DrawInterior();
    }
    if (Interior.mode == kInMenuOpens && EdInitModeFinish(TexManager.GetTexture("frame_image", -1))) {
        Interior.mode = kInMenu;
    }
    EdSaveFrameImageTask();
    OpenMenus();
    RestartEvents();
    const MoveCheckInfo& ground = TownWorld.MainChara.ground;
    if (Interior.mode != kInEvent && ground.onGround && ground.footPoly.event > 0) {
        Interior.start_event_no = ground.footPoly.event;
    }
    Pause(start);
    if (LeavesByDevelopmentKeys()) return kLeavesTown;
    Interior.loop_counter++;
    SndStep();
    return kStaysInside;
}
