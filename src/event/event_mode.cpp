/*
 * Runs an event one frame at a time. EdEventMode() looks first at the developer's stop and at the
 * pause, which both end the frame early. Otherwise the windows step, then either the script or its
 * menu gets its turn, as menu_mode and menu_mode_status in EventState say. Lights, projection and
 * camera ties come last, so that they show what the script has just set. Once the script has ended
 * or set a return code, the event is finished in the same frame.
 */
#include "event/event_mode.h"

#include "actors/character.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/map_numbers.h"
#include "core/read_queue.h"
#include "core/scene_stop.h"
#include "event/event_local.h"
#include "event/event_picture.h"
#include "graphics/camera.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "party/town_menu.h"
#include "script/message_window.h"
#include "script/system_notices.h"
#include "sound/music.h"

constinit CEventHost EdNoHost;

void OpenEventMenu(EVENT_MENU menu, RS_STACKDATA* answer) {
    EventState.menu_mode = menu;
    EventState.menu_answer = answer;
}

static void StopScene(int stop) { SceneStop = {stop, stop, stop, stop}; }

// What the frame takes over from the event, however far that has come.
static void ApplyEventPicture() {
    if (EventPicture.projection > 0) MGSetProjection(EventPicture.projection);
    EdEventLight();
}

void ApplyEventCamera() {
    CCameraFollow* camera = EdEventInfo.camera;
    if (!camera) return;
    Matrix view;
    camera->GetCameraMatrix(view);
    MGSetViewMatrix(view, camera->pos);
}

// While the event is paused: Cross skips it, Circle goes on.
static void PausedFrame() {
    EdEventInfo.host->Pause(1);
    StopScene(1);
    PausedMes();
    // Cross does nothing while a menu is asked for or open, as the script still waits for its
    // answer.
    const bool skips = GamePad.Down(kPadCross) && EventState.menu_mode == kEventMenuNone;
    if (skips) {
        BreakReadBG();
        EdEventSkip();
    }
    // Before the return, so that paused frames keep the event's lights and projection as well.
    ApplyEventPicture();
    if (!skips && !GamePad.Down(kPadCircle)) return;
    SndBgmRePlay();
    EventState.event_pause = 0;
    if (skips) EdResumeEvent();  // or whoever pauses and skips again at once misses what comes behind the mark
}

int EdCheckEventPause() { return EventState.event_pause; }

// While it is dark, scenes load what they show. Whoever skipped that would be left without it, and in the dark.
static bool CanPause() {
    constexpr float kAll = 128;
    Vector cover;
    EdGetFadeColor(cover);
    // A cover of 127 still lets the event pause, one of 128 doesn't.
    return EventState.menu_mode == kEventMenuNone && cover.w < kAll;
}

static void DevelopmentKeys() {
    if (!DebugMode) return;
    if (DevelopmentKey(kPadR3)) EventState.event_stop ^= 1;
    // CanPause() is asked only to begin a pause. One that holds can be ended at any time.
    if (!GamePad.Down(kPadStart) || (!EventState.event_pause && !CanPause())) return;
    // Before the flag changes: its old value tells whether the music stops or goes on.
    EventState.event_pause ? SndBgmRePlay() : SndBgmPause();
    EventState.event_pause ^= 1;
}

static void StepScene() {
    for (ClsMes* window : EdEventInfo.mes) {
        if (window) StepBalloon(*window);
    }
    if (!SceneData.model) return;
    SceneData.motionNo = SceneData.motionFlags = 0;
    SceneData.Step();
}

static void MenuFrame() {
    if (!EdEventInfo.host->MenuMode()) return;
    const EVENT_MENU menu = EventState.menu_mode;
    if (menu == kEventMenuWorldMap) SetVariable(EventState.menu_answer, MenuMapJumpMode + 1);
    if (menu == kEventMenuUseItem || menu == kEventMenuBait)
        SetVariable(EventState.menu_answer, EdEventInfo.host->GetUseItem());
    // Only after the answer is stored, since this call also sets menu_answer to null. The script
    // goes on in the next frame.
    OpenEventMenu(kEventMenuNone);
    EdEventInfo.host->ExitMenu();
}

// A menu moves on by one step a frame at most: accepted by InitMenu() in frame 1, ready in frame 2
// at the earliest, its first MenuMode() in frame 3. Until it is closed, the script isn't resumed.
static void MenuOrScript() {
    EVENT_STATE& state = EventState;
    if (state.menu_mode == kEventMenuNone) {
        // MenuFrame() leaves the status at kMenuRuns. Unless it is taken back before the script
        // asks for another menu, that one would run without InitMenu().
        state.menu_mode_status = EVENT_STATE::kNoMenu;
        EdResumeEvent();
        if (state.menu_mode == kEventMenuNone) return;
    }
    if (state.menu_mode_status == EVENT_STATE::kNoMenu) {  // also from before the script's first wait
        if (!EdEventInfo.host->InitMenu(state.menu_mode)) return OpenEventMenu(kEventMenuNone);
        state.menu_mode_status = EVENT_STATE::kMenuOpens;
        // StopScene() has already run in this frame, so the motions stand still from the next one
        // on.
        state.motion_stop_flag = 1;
    } else if (state.menu_mode_status == EVENT_STATE::kMenuOpens) {
        if (!EdEventInfo.host->InitModeFinish()) return;
        state.menu_mode_status = EVENT_STATE::kMenuRuns;
        state.motion_stop_flag = 0;
        MenuMapJumpMode = kMapNone;
    } else {
        MenuFrame();
    }
}

static Vector AboveHead(const CCharacter& chara) {
    Vector point = chara.GetPosition();
    point.y += 0.8f * chara.bodyHeight;
    return point;
}

static void TieCamera(CCameraFollow& camera) {
    const EVENT_STATE& state = EventState;
    const auto lookAt = [&](Vector point) {
        // The offset shifts only the point looked at, not the one followed nor the camera's own
        // place.
        Lanes(point) += Lanes(state.sync_camera_ref_offset);
        camera.SetRef(point);
    };
    if (state.follow_chara) {
        const Vector point = AboveHead(*state.follow_chara);
        camera.SetFollow(point.x, point.y, point.z);
    }
    if (state.sync_camera_ref_chara) lookAt(AboveHead(*state.sync_camera_ref_chara));
    if (state.sync_camera_ref_obj) lookAt(get_obj_world_pos(*state.sync_camera_ref_obj));
    if (state.sync_camera_pos_obj) camera.SetPos(get_obj_world_pos(*state.sync_camera_pos_obj));
}

int EdEventMode(CCameraFollow* camera) {
    DevelopmentKeys();
    if (EventState.event_stop) {
        EditScene(camera);
        ApplyEventPicture();
        return 0;
    }
    if (EventState.event_pause) {
        PausedFrame();
        return 0;
    }

    EdEventInfo.host->Pause(0);
    StopScene(EventState.motion_stop_flag);
    ReadBG();
    EdEventInfo.camera = camera;
    StepScene();
    MenuOrScript();
    PlayActionSequences();
    ApplyEventPicture();
    if (camera) TieCamera(*camera);

    const int code = EventAfter.return_code;
    // A return code ends the event even if the script could go on. A script that ends without one
    // gives kEventEnded, since 0 would mean that it still runs.
    if (code == kEventRuns && !IsEventScriptFinished()) return kEventRuns;
    EdEventFinish();
    return code != 0 ? code : kEventEnded;
}
