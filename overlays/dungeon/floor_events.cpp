// Events on floors: the dungeon's script takes over, and may ask for a menu or another place.

#include "dungeon/event_script.h"
#include "dungeon/map_events.h"
#include "dungeon_module.h"
#include "event/event_mode.h"
#include "screens/item_choice.h"
#include "screens/quick_member.h"
#include "script/ext_func.h"
#include "script/message_window.h"

// What scripts find under which number.
void DungeonMode::StartEvent(int number) {
    if (!hasScript || Session.BtEventMode) return;
    BtSystemScriptInit();
    if (!BtSystemScriptRun(number, MonstorModelBuffer)) EndEvent();
}

void DungeonMode::StartEventAt(int number, const Vector& pos, float yaw) {
    BtEventInfo.event_pos = pos;
    BtEventInfo.event_rot = {0, yaw, 0, 0};
    StartEvent(number);
}

void DungeonMode::EndEvent() {
    BtSystemScriptAfter();
    walk.StepCamera(false);
}

void DungeonMode::ServeEvent() {
    static constexpr int kChoiceBlock = 24;
    const int request = BtEventInfo.request;
    BtEventInfo.request = kNoRequest;
    switch (request) {
        case kRequestItemWindow:
            InitEventItemSelect(kChoiceBlock, BtEventInfo.item_list, &UserStatus->pack, 180, 210, 1, 0);
            Session.BtGameModeFlag = DungeonSession::kItemChooser;
            break;
        case kRequestOtherSide: Leave(kLeavesSide); break;
        case kRequestEvent:
            EndEvent();
            StartEvent(BtEventInfo.script_no);
            break;
        case kRequestEntranceWindow:
        case kRequestDungeon:
            EndEvent();
            LeaveFloor(UserStatus->floor);
            break;
        case kRequestEscapeWindow:
            SetVariable(BtEventInfo.escape_result, 1);
            BtEventInfo.escape_result = nullptr;
            break;
        default: break;
    }
}

void DungeonMode::StepEvent() {
    const int code = EdEventMode(&SubCamera);
    EdEventNPCStep();
    SubCamera.Step(1);
    ServeEvent();
    if (code == kEventRuns || !Session.BtEventMode) return;
    EndEvent();
    if (code == kEventMapJump || code == kEventLeave) Leave(kLeavesDungeon);
}

// A thing that the script asks for, or another member. False: nothing is to be chosen.
bool DungeonMode::RunChoice() {
    int chosen = -1;
    switch (Session.BtGameModeFlag) {
        case DungeonSession::kItemChooser:
            if (!EventItemSelectLoop(&chosen)) return true;
            SetVariable(BtEventInfo.item_result, chosen);
            BtEventInfo.item_result = nullptr;
            break;
        case DungeonSession::kMemberChooser:
            if (!CharaChangeLoop()) return true;
            break;
        default: return false;
    }
    Session.BtGameModeFlag = DungeonSession::kPlay;
    return false;
}

void DungeonMode::DrawEventWindows() {
    if (!Session.BtEventMode) return;
    EdEventSpriteDraw();
    for (ClsMes* window : EdEventInfo.mes) {
        if (window) window->DrawMesWin();
    }
}
