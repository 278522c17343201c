// Events on floors: the dungeon's script takes over, and may ask for a menu or another place.

#include <memory>
#include <utility>

#include "battle/battle_messages.h"
#include "battle/monster_record.h"
#include "dungeon/event_script.h"
#include "dungeon/map_events.h"
#include "dungeon/member_change.h"
#include "dungeon_module.h"
#include "event/event_info.h"
#include "event/event_mode.h"
#include "event/event_picture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_files.h"
#include "screens/dungeon_entrance.h"
#include "screens/items/item_choice.h"
#include "screens/members/quick_member.h"
#include "screens/name_tags.h"
#include "screens/scene_menus.h"
#include "script/ext_func.h"
#include "script/message_window.h"
#include "script/system_notices.h"

void DungeonMode::StartEvent(int number) {
    if (!hasScript || Session.BtEventMode) return;
    memberBefore = UserStatus->member;
    BtEventInfo.action_mode = BtActStatus.actionMode;
    BtSystemScriptInit();
    EdEventInfo.i_arg[0] = std::exchange(BtEventInfo.script_arg, 0);
    if (!BtSystemScriptRun(number, MonstorModelBuffer)) EndEvent();
}

void DungeonMode::StartEventAt(int number, const Vector& pos, float yaw) {
    BtEventInfo.event_pos = pos;
    BtEventInfo.event_rot = {0, yaw, 0, 0};
    StartEvent(number);
}

// Whom the script has put in front goes back, unless it says otherwise.
void DungeonMode::EndEvent() {
    BtSystemScriptAfter();
    if (UserStatus->member != memberBefore && !BtEventInfo.no_reset_member) selectChrUnit(memberBefore, 0);
    if (EventAfter.camera_reset.way != 0) camera.Cut();
    camera.Step(false);
}

// Monsters that a script has placed under a number go at its word.
static void RemovePlacedMonsters() {
    const int number = std::exchange(BtEventInfo.clean_script_no, -1);
    if (number == -1) return;
    for (int i = 0; i < kMonsters; i++) {
        if (MainMonstorUnit.slot[i].eventNo == number) MainMonstorUnit.CleanSlot(i);
    }
}

// Before the frame is drawn, which mustn't show models that go: another event follows, or the floor begins anew, or its
// other side does.
void DungeonMode::FollowEvent() {
    const int request = BtEventInfo.request;
    if (request != kRequestEvent && request != kRequestDungeon && request != kRequestOtherSide) return;
    BtEventInfo.request = kNoRequest;
    if (Session.BtEventMode) EndEvent();
    if (request == kRequestEvent) return StartEvent(BtEventInfo.script_no);
    if (request == kRequestOtherSide) return Leave(kLeavesSide);
    LeaveFloor(UserStatus->floor);
}

// After the frame has been drawn: some windows keep its picture.
void DungeonMode::ServeEvent() {
    RemovePlacedMonsters();
    switch (BtEventInfo.request) {
        case kRequestItemWindow:
            InitEventItemSelect(DungeonBlock::kChoice, BtEventInfo.item_list, &UserStatus->pack, 180, 210, 1, 0);
            Session.BtGameModeFlag = DungeonSession::kItemChooser;
            KeepPicture(DungeonBlock::kChoice);
            break;
        case kRequestEntranceWindow:
            InitDunEnterMenu(DungeonBlock::kMenus[0], Session.selectMapNo, -1);
            Session.BtGameModeFlag = DungeonSession::kFloorBoard;
            break;
        case kRequestEscapeWindow: AskWhetherHome(); break;
        case kRequestSceneMenu:
            OpenSceneMenu(BtEventInfo.scene_menu, DungeonBlock::kMenus);
            EnterMenuTextures(DungeonBlock::kMenus[0], {});  // room for the picture
            Session.BtGameModeFlag = DungeonSession::kSceneMenu;
            KeepPicture(DungeonBlock::kMenus[0]);
            break;
        default: return;  // the next frame follows
    }
    BtEventInfo.request = kNoRequest;
}

void DungeonMode::StepEvent() {
    const int code = EdEventMode(&SubCamera);
    EdEventNPCStep();
    SubCamera.Step(1);
    if (code == kEventRuns || !Session.BtEventMode) return;
    // Who has seen something is well again, unless it was that which made him ill.
    const int member = UserStatus->member;
    if (!std::exchange(BtEventInfo.no_status_recover, 0)) UserStatus->statusError[member] &= kErrorStrong;
    EndEvent();
    if (code == kEventMapJump || code == kEventLeave) Leave(kLeavesDungeon);
}

// A picture with a question: home, or not yet.
void DungeonMode::AskWhetherHome() {
    static constexpr int kQuestion = 1;
    static constinit ClsMes question, help;
    for (ClsMes* window : {&question, &help}) {
        std::construct_at(window);
        window->Preset(1);
        window->SetBuff(DngMesStb.GetBuff());
        window->SetBuff_system(SystemMes);
    }
    DngEscapeMsgInit(&question, &help, kQuestion);
    Session.BtGameModeFlag = DungeonSession::kWayOut;
}

// What the script, or the stair, wants to know from the player. False: nothing is to be chosen.
bool DungeonMode::RunChoice() {
    static constexpr int kHome = 1;
    int chosen = -1;
    switch (Session.BtGameModeFlag) {
        case DungeonSession::kItemChooser:
            if (!EventItemSelectLoop(&chosen)) return true;
            SetVariable(BtEventInfo.item_result, chosen);
            BtEventInfo.item_result = nullptr;
            break;
        case DungeonSession::kMemberChooser:
            if (!CharaChangeLoop()) return true;
            if (!UserStatus->CheckLife()) LetNextFollow();
            break;
        case DungeonSession::kFloorBoard:
            if (!DunEnterMenuLoop(&chosen)) return true;
            SetVariable(BtEventInfo.entrance_result, chosen);
            BtEventInfo.entrance_result = nullptr;
            break;
        case DungeonSession::kWayOut:
            chosen = DngEscapeMsgLoop();
            if (chosen == 0) return true;
            if (Session.BtEventMode) {
                SetVariable(BtEventInfo.escape_result, chosen);
                BtEventInfo.escape_result = nullptr;
            } else if (chosen == kHome) {
                GoHome();
                fade.FadeOutStart(128);  // the question has left the screen black
            } else {
                PlaceHero(kEventArrival);
                Appear();
            }
            break;
        case DungeonSession::kSceneMenu:
            StepEvent();
            if (Session.BtGameModeFlag == DungeonSession::kSceneMenu) return true;
            break;
        default: return false;
    }
    Session.BtGameModeFlag = DungeonSession::kPlay;
    return false;
}

void DungeonMode::DrawEventWindows() {
    if (!Session.BtEventMode) return;
    EdEventDrawOver();
    for (ClsMes* window : EdEventInfo.mes) {
        if (window) window->DrawMesWin();
    }
}
