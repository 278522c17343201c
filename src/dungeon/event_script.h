// Stories and happenings in a dungeon: its event program, run as in towns (event/event_info.h).
//
// The dungeon's loop starts an event with BtSystemScriptInit() and BtSystemScriptRun(), runs it with EdEventMode() and
// ends it with BtSystemScriptAfter(). What the script asks of the loop stands in BtEventInfo.request after each frame;
// answers go into the script's variables.

#pragma once

#include "core/dataset.h"
#include "event/event_mode.h"
#include "platform/vu0.h"

struct RS_STACKDATA;

enum EventRequest {
    kNoRequest,
    kRequestItemWindow,
    kRequestOtherSide,
    kRequestEntranceWindow,
    kRequestDungeon,
    kRequestEvent,
    kRequestEscapeWindow,
    kRequestSceneMenu,  // screens/scene_menus.h
};

struct BT_EVENT_INFO {
    static constexpr int kItems = 15;

    // Of the marker or the monster that started it.
    Vector event_pos{};
    Vector event_rot{};

    int action_mode = 0;  // what the hero does
    int script_arg = 0;
    int item_list[kItems + 1] = {-1};  // that can be chosen, up to the first -1
    int item_list_given = 0;
    // Where answers go; null: nobody waits.
    RS_STACKDATA* item_result = nullptr;
    RS_STACKDATA* entrance_result = nullptr;
    RS_STACKDATA* escape_result = nullptr;
    int title_off = 0;  // 1: the floor's title isn't shown
    int fade_in = 1;    // 1: the event starts behind a fade
    int bee_npc = -1;   // the actor who carries the swarm
    EventRequest request = kNoRequest;
    EVENT_MENU scene_menu = kEventMenuNone;  // kRequestSceneMenu
    int script_no = -1;                      // kRequestEvent
    int clean_script_no = -1;                // a monsters' script to be ended
    int clean_script_arg = 0;
    int main_override = -1;  // the member whom a script has put in front
    int item_box = 0;        // whose trap an event handles
    int no_reset_member = 0;
    int chr_help = 0;
    int no_status_recover = 0;
};
extern BT_EVENT_INFO BtEventInfo;

void BtSystemScriptEventInfoInit();  // a dungeon starts
// Loads the dungeon's program. 0: it has none.
int BtSystemScriptLoad(int dungeon);
void BtSystemScriptInit();
// 1: the event goes on; 0: it has ended already.
int BtSystemScriptRun(int event, CDataAlloc2& arena);
void BtSystemScriptAfter();
// Of the floor's parts, by which scripts move them: each event fetches its own.
void ClearFloorHandles();
