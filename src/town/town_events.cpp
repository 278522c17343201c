#include <cmath>
#include <string>

#include "actors/npc.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "event/event_mode.h"
#include "event/talk.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/melting_items.h"
#include "town/ground/edit_ground.h"
#include "town/hero/town_cameras.h"
#include "town/people/villagers.h"
#include "town/script/script_functions.h"
#include "town/town_debug.h"
#include "town/town_local.h"
#include "town/town_menus.h"

static constexpr int kNoEvent = -1;
static constexpr int kRestartedEvent = 150;  // that the second controller starts

namespace {

struct TownEvents {
    TOWN_SCRIPTS scripts;
    int restartCount = 0;
};

}  // namespace

static constinit TownEvents events;

// --- Scripts

void ReloadScripts() {
    const std::string folder = TownWorld.EditDataDir;
    const std::string messages = folder + TownWorld.EditMapName + "_" + std::to_string(LanguageCode) + ".mes";
    events.scripts = LoadTownScripts((folder + "event.stb").c_str(), messages.c_str());
}

void ForgetEvents() { events = {}; }

// --- Asking for events

int RunEvent(int number, const CCamera* from) {
    if (TownMode.start_event_no > 0) return 0;
    if (from) {
        LookFrom(TownWorld.EventCamera, *from);
        TownWorld.EventCamera.SetRoll(0);
    }
    TownMode.start_event_no = number;
    return 1;
}

void RunSystemEvent(int number, const CCamera* from) {
    TownMode.start_event_no = kNoEvent;
    if (TownMode.start_system_event > 0) return;
    if (from) LookFrom(TownWorld.EventCamera, *from);
    TownMode.start_system_event = number;
}

int FadeOutToEvent(int number, int level) {
    if (!EdDebugEventEnable) return 0;
    if (TownMode.goto_cmp_event && TownMode.goto_cmp_event_level >= level) return 0;
    TownMode.goto_cmp_event = 1;
    TownMode.goto_cmp_event_no = number;
    TownMode.goto_cmp_event_level = level;
    EdFadeOut(60, 0, 0, 0);
    return 1;
}

void StepFadeEvent() {
    if (!TownMode.goto_cmp_event || !EdFadeOutCheck()) return;
    if (TownMode.goto_cmp_event_no < 0 && TownMode.GameMode == kTownWalking) {
        EdExitLoop();
    } else {
        RunEvent(TownMode.goto_cmp_event_no, nullptr);
        EdFadeIn(60, 0, 0, 0);
    }
    TownMode.goto_cmp_event = 0;
}

void RestartEvents() {
    if (GamePad.Down2(kPadSquare)) {
        EdEventAllClear();
        events.restartCount = 4;
    }
    if (events.restartCount > 0 && --events.restartCount == 1) TownMode.start_event_no = kRestartedEvent;
}

void StartEvents() {
    if (!EdDebugEventEnable || (TownMode.start_event_no <= 0 && TownMode.start_system_event <= 0)) return;
    ReloadScripts();
    LookFrom(TownWorld.EventCamera, *TownWorld.NowCamera);
    EdEventInfo.camera = &TownWorld.EventCamera;  // the first step runs at once
    const bool system = TownMode.start_system_event > 0;
    const int number = system ? TownMode.start_system_event : TownMode.start_event_no;
    TownMode.start_event_no = TownMode.start_system_event = kNoEvent;
    if (EdEventInit(number, TownWorld.EdNPCBuffer, system ? events.scripts.system : events.scripts.place)) {
        EdInitMesParam();
        TownMode.GameMode = kTownEvent;
        if (!system) ItemVolumeStep.CheckItemVolume();
    }
    if (!system && EdEventInfo.return_code == kEventTalk) {
        EdInitMesParam();
        TownMode.GameMode = kTownTalk;
    }
}

// --- Running events

static void ResetCamera() {
    CCameraFollow& camera = TownWorld.MainCamera;
    const ED_EVENT_INFO& event = EdEventInfo;
    if (event.camera_reset > 0) {
        const CMainChara& hero = TownWorld.MainChara;
        const Vector& at = hero.GetPosition();
        camera.FollowOn();
        camera.SetAngleSoon(AngleLimit(hero.GetRotation().y + event.camera_reset_angle));
        camera.SetFollow(at.x, at.y + hero.bodyHeight - 3, at.z);
        EdInitCameraParam(&camera);
        camera.Step(-1);
    } else if (event.camera_reset < 0) {
        LookFrom(camera, TownWorld.EventCamera);
        camera.Step(1);
        const Vector& eye = camera.pos;
        const Vector& seen = camera.ref;
        camera.FollowOn();
        camera.SetHeight(eye.y - seen.y);
        camera.SetFollow(seen.x, seen.y, seen.z);
        camera.SetAngleSoon(std::atan2(eye.x - seen.x, eye.z - seen.z));
        camera.Step(-1);
        camera.Step(1);
    }
}

void EventMode() {
    const int result = EdEventMode(&TownWorld.EventCamera);
    switch (result) {
        case kEventRuns:
        case kEventStay: return;
        case kEventInterior:
            return GotoInterior(EdEventInfo.interior_name, EdEventInfo.interior_no, 0, nullptr,
                                EdEventInfo.interior_arg);
        case kEventDungeon: GotoDungeon(); return;
        case kEventMapJump:
        case kEventLeave: EdExitLoop(); return;
        case kEventTalk: TownMode.GameMode = kTownTalk; return;
        case kEventFishing: TownMode.GameMode = kTownFishing; return ResetCamera();
        default: break;
    }
    TownMode.GameMode = kTownWalking;
    ResetCamera();
    if (EdEventInfo.fade_event >= 0) FadeOutToEvent(EdEventInfo.fade_event, kFadeForPart);
}

void TalkMode() {
    CMainChara& hero = TownWorld.MainChara;
    EdStandStill(hero);
    StepStanding(hero);
    // Only the partner stays to be seen.
    for (CNPCharacter& villager : EdVillager) {
        villager.fadeSpeedOnce = 128;
        villager.shown = 0;
    }
    int event = kNoEvent;
    const int result = EdTalkMode(&hero, &TownWorld.TalkCamera, 0, &event);
    if (result == kTalkGoesOn) {
        for (CNPCharacter& villager : EdVillager) {
            villager.Step();
            villager.ShadowStep();
            villager.ClothStep(0);
        }
        return;
    }
    if (result == kTalkOpensShop) TownMode.goto_menu = kShopMenu;
    if (result == kTalkOpensShopOther) TownMode.goto_menu = kShopMenu2;
    if (result == kTalkStartsEvent && event > 0) RunEvent(event, TownWorld.NowCamera);
    TownMode.GameMode = kTownWalking;
    TownWorld.NowCamera = &TownWorld.MainCamera;
}
