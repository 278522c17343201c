// What the event runtime's own files share.

#pragma once

#include "event/event_mode.h"
#include "event/event_scene.h"
#include "graphics/texture_blocks.h"

// Starts anew with each event.
struct EVENT_STATE {
    // A menu, and where its answer goes.
    EVENT_MENU menu_mode = kEventMenuNone;
    enum MenuStatus { kNoMenu = -1, kMenuOpens = 0, kMenuRuns = 1 } menu_mode_status = kNoMenu;
    RS_STACKDATA* menu_answer = nullptr;

    int event_stop = 0;
    int event_pause = 0;
    int motion_stop_flag = 0;

    CFrameVu1* item_frame = nullptr;  // an item to draw

    // The balloon (event_balloon.cpp).
    const ClsMes* balloon = nullptr;
    const CCharacter* speaker = nullptr;  // at whom it points, wherever they are seen
    const CCharacter* listener = nullptr;
    int balloonWaits = 0;  // frames, at most: it opens when the camera has arrived

    // What the camera follows. Of what it looks at, the object wins.
    const CCharacter* follow_chara = nullptr;
    const CCharacter* sync_camera_ref_chara = nullptr;
    const OBJ_HANDLE* sync_camera_ref_obj = nullptr;
    const OBJ_HANDLE* sync_camera_pos_obj = nullptr;
    Vector sync_camera_ref_offset{};

    // Files.
    char CurrentDir[64] = {};
    int actv_file = 0;
    int actv_buffer = 0;
};
extern EVENT_STATE EventState;

// Between two who talk, as soon as the camera shows them as it will. It keeps off the faces of all who are there.
void SetBalloon(ClsMes& window, const CCharacter& speaker, const CCharacter& listener);
void StepBalloon(ClsMes& window);

// Nobody in the place has been spoken to.
void ForgetTalk();

void ClearObjHandles();
void InitEventSprites();
// The event's sprites, before and behind the scene.
void EdEventSpriteDraw();
void EdEventBackSpriteDraw();
void PlayActionSequences();

// A container without a face: its model holds frames for characters to hang on, its motion can move the camera.
extern CCharacter SceneData;

// One frame of moving characters and the camera by hand, while a developer has stopped the event.
void EditScene(CCameraFollow* camera);

// As it was when the event started, and once it is over.
void EdEventFinish();
void EdResumeEvent();
void EdEventSkip();
bool IsEventScriptFinished();

// Empties the event's second part.
void ClearEventExBuffer();
void PrintMemory();

// Where the view of the script's camera would show things, for windows that are placed in the same frame.
void ApplyEventCamera();
