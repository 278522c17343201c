#include "town/place_events.h"

#include <cstdio>
#include <memory>

#include "core/gamepad.h"
#include "core/language.h"
#include "event/event_mode.h"
#include "event/talk.h"
#include "town/ground/edit_ground.h"
#include "town/hero/player_control.h"
#include "town/map/map_info.h"
#include "town/people/villagers.h"
#include "town/scene_view.h"
#include "town/script/script_functions.h"
#include "town/town_debug.h"
#include "town/town_local.h"
#include "town/town_menus.h"

namespace {

struct PlaceEvents {
    char program[128] = "";
    char texts[128] = "";  // without the language's number
    TOWN_SCRIPTS scripts;
    bool areRead = false;  // the last event ended at once: one in the next frame finds the scripts as they were
    int restartCount = 0;
    int missing = kNoEvent;  // the one that was named last
};

}  // namespace

static constinit PlaceEvents events;

// What scripts find there.
static void HandOver() {
    TOWN_WORLD& town = TownWorld;
    EdEnterPlace({.host = TownEventHost(),
                  .main_chara = &town.MainChara,
                  .main_tex_anime = town.CharaTexAnimeData,
                  .npc = EdVillager,
                  .villager_info = town.EditMapInfo->villager,
                  .villager_buffer = &town.EdVillagerBuffer,
                  .mes = {&town.EditMes1, &town.EditEventMes1, nullptr, nullptr, &town.EditSystemMes},
                  .ground = town.pEditGround});
}

void SetEventPlace(std::string_view folder, std::string_view texts) {
    events = {};
    const int length = static_cast<int>(folder.size());
    std::snprintf(events.program, sizeof events.program, "%.*sevent.stb", length, folder.data());
    std::snprintf(events.texts, sizeof events.texts, "%.*s%.*s", length, folder.data(), static_cast<int>(texts.size()),
                  texts.data());
    TownMode.start_event_no = TownMode.start_system_event = kNoEvent;
    TownMode.exclamation_mark = 0;
    HandOver();
    EdInitEventParam();
}

static void ReadScripts() {
    char texts[144];
    std::snprintf(texts, sizeof texts, "%s_%d.mes", events.texts, LanguageCode);
    if (TownMode.EdInteriorFlag) std::printf("mes = %s\n", texts);
    events.scripts = LoadTownScripts(events.program, texts);
}

bool HasEvent(int number) {
    if (events.scripts.system.empty()) ReadScripts();  // all places share it: none has been read
    if (EdHasEvent(number)) return true;
    if (events.missing != number) std::printf("%s has no event %d\n", events.program, number);
    events.missing = number;
    return false;
}

// --- Asking for events

int RunEvent(int number) {
    // One that ended at once, and is asked for in each frame, keeps no other away.
    if (TownMode.start_event_no > 0 && !events.areRead) return 0;
    TownMode.start_event_no = number;
    return 1;
}

void RunSystemEvent(int number) {
    TownMode.start_event_no = kNoEvent;
    if (TownMode.start_system_event <= 0) TownMode.start_system_event = number;
}

bool IsEventWaiting() { return EdDebugEventEnable && (TownMode.start_event_no > 0 || TownMode.start_system_event > 0); }

void RestartEvents() {
    if (GamePad.Down2(kPadSquare)) {
        EdEventClearScene();
        events.areRead = false;
        events.restartCount = 4;
    }
    if (events.restartCount > 0 && --events.restartCount == 1) TownMode.start_event_no = kTriedEvent;
}

void CheckFloorEvent() {
    MoveCheckInfo& ground = TownWorld.MainChara.ground;
    if (!ground.onGround || ground.footPoly.event <= 0) return;
    RunEvent(ground.footPoly.event);
    ground.footPoly.event = 0;  // once a step: he may stand there for the length of a talk
}

// --- Running them

// What only the event was to see so.
static void PutGroundBack() {
    if (EdEventInfo.ground) EdEventInfo.ground->clipRadius = -1;
    EndSceneView();
}

std::optional<int> StartEvents(const CCamera& seenFrom) {
    if (!IsEventWaiting()) {
        events.areRead = false;
        return {};
    }
    if (!events.areRead) ReadScripts();
    // It may begin with the camera.
    std::construct_at(&TownWorld.EventCamera, 60.0f, 20.0f, 0.0f, 4.0f);
    LookFrom(TownWorld.EventCamera, seenFrom);
    EdEventInfo.camera = &TownWorld.EventCamera;

    const bool system = TownMode.start_system_event > 0;
    const int number = system ? TownMode.start_system_event : TownMode.start_event_no;
    TownMode.start_event_no = TownMode.start_system_event = kNoEvent;
    const int motion = TownWorld.MainChara.motionNo;
    // As quick as talks: the player may have chosen so since the last event.
    TownWorld.EditEventMes1.revealSpeed = TownWorld.EditEventMes1.baseRevealSpeed = TownWorld.EditMes1.baseRevealSpeed;
    const int goesOn =
        EdEventInit(number, TownWorld.EdNPCBuffer, system ? events.scripts.system : events.scripts.place);
    // Or he would run on the spot, unless the event has something else for him to do.
    if (goesOn && TownWorld.MainChara.motionNo == motion) EdStopWalking(TownWorld.MainChara);
    const int result = goesOn ? kEventRuns : EventAfter.return_code;
    if (!goesOn) PutGroundBack();
    events.areRead = !goesOn && result == 0;
    if (events.areRead) return {};
    EdInitMesParam();
    return result;
}

int StepEvent() {
    const int result = EdEventMode(&TownWorld.EventCamera);
    if (result != kEventRuns) PutGroundBack();
    return result;
}

// --- Talks

bool RunTalk(CCameraFollow* camera, int byEyes) {
    int event = kNoEvent;
    const int result = EdTalkMode(&TownWorld.MainChara, camera, byEyes, &event);
    if (result == kTalkOpensShop) GotoMenu(kShopMenu);
    if (result == kTalkOpensShopOther) GotoMenu(kShopMenu2);
    if (result == kTalkStartsEvent && event > 0) RunEvent(event);
    return result == kTalkGoesOn;
}
