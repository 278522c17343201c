// The town as a mode of the program: walking, talking, building, menus, houses and events in one loop.
//
// EditLoop() is a machine with one state, GameMode. Whoever wants something from it (a talk opens a shop, a script
// leaves the town) asks with a function that only notes the wish; the loop grants it at a fixed point of its frame,
// when nothing else is on.

#pragma once

#include <span>

#include "town/place_events.h"
#include "town/town_menus.h"

struct ED_EVENT_POINT;

void EditInit();
// 0: it goes on. 3: into the dungeon. Else the town has ended; with the development keys, for the development menu.
int EditLoop();

// The town's state to and from the record of the game. The save menu calls them, too.
void EditSave();
void EditLoad();
// Saves the town and silences it. Whoever ends the mode calls it first.
void EditExit();

enum TownState {
    kTownSetUp = 0,
    kTownWalking = 1,
    kTownTalk = 2,
    kTownBuilding = 4,
    kTownBuildingMenuOpens = 5,
    kTownBuildingMenu = 6,
    kTownMenuOpens = 7,
    kTownMenu = 8,
    kTownPause = 9,
    kTownBuildingPause = 10,
    kTownDoor = 11,
    kTownInterior = 12,
    kTownEvent = 14,
    kTownFishing = 16,
};

struct TOWN_MODE {
    TownState GameMode = kTownSetUp;
    TownState pausedMode = kTownSetUp;  // what a pause interrupts
    int loop_counter = 0;               // frames since the town was entered
    float NowTime = 0;                  // the clock. 0 where time stands still
    float recordTime = 0;               // that of the game's record, as the clock has left it
    bool clockRuns = true;              // unless somebody who develops the game holds it

    // --- Wishes

    int goto_menu = 0;       // the TownMenu that a talk opens; 0: none
    int goto_dungeon = 0;    // a script leaves for the dungeon
    int goto_cmp_event = 0;  // set: an event comes when the fade-out has ended
    int goto_cmp_event_no = -1;
    int goto_cmp_event_level = -1;  // a higher one takes its place
    int change_time_event = 0;      // a new part of the day has begun
    int start_event_no = -1;        // of the script of the town, or of the room
    int start_system_event = -1;    // of the script that all maps share
    int exit_loop = 0;
    int end_counter = 0;  // frames until the mode ends, with end_code
    int end_code = 0;

    // --- What holds or hides things

    int key_lock = 0;
    int sound_off_cnt = 1;  // frames for which the place's own sounds are silent
    int EdDrawOffFlag = 0;  // nothing of the town is drawn
    int EdDrawOffMap = 0;
    int EdDrawOffMapShadow = 0;
    int EdPauseFlag = 0;  // an event stands still
    int EdThunderEffectFlag = 1;
    int clear_screen = 0;  // one black frame

    // --- How the state is drawn

    int move_count = 0;  // frames of the camera's way between walking and building
    int depth_of_field = 1;
    int edit_mode_lighting = 0;
    int draw_sky = 1;
    int edit_mode_draw = 0;
    int draw_clock = 0;
    int draw_npc_cursor = 0;
    int exclamation_mark = 0;  // 1: over the hero, in this frame. Who draws it clears it

    // --- Houses

    int EdInteriorFlag = 0;                    // the hero is inside
    int EdInteriorDoorSound = -1;              // the kind of its door; -1: it makes no sound
    int EdInteriorJumpID = 0;                  // which of its doors
    int EdInteriorPartsNo = -1;                // the kind of part that it is the inside of; -1: none
    int EdInteriorStartEvent = kArrivalEvent;  // what happens on entering
    int EdBeforeInBgmNo = -1;                  // the music to come back to; -1: it never stopped
};
extern TOWN_MODE TownMode;

// 1: the mode ends with this frame.
int EdExitLoop();
void EdDrawOffAll();
void EdDrawOnAll();
void EdSetSoundOffCount(int frames);
void EdSetCharaCursor(int on);
void EdDrawExclamationMark();  // over the hero, in this frame
// Signs over villagers and the hero, item boxes and markers of events; in a house, too.
void EdDrawSysCursor(std::span<const ED_EVENT_POINT> points);
int GotoDungeon();
void GotoMenu(TownMenu menu);  // as soon as the hero walks again
int TakeMenu();                // the one that opens now: what a talk asked for, or the party's own

// Asks for an event of the place's script, which begins with the next frame. 0: another one is pending.
int RunEvent(int number);
void RunSystemEvent(int number);
// The same behind a fade to black. 0: one of the same level or a higher one is pending, or there is no such event.
enum FadeEventLevel { kFadeForPart = 0, kFadeForTown = 9, kFadeForStory = 10 };
int FadeOutToEvent(int number, int level);

// The windows as talks and events expect them.
void EdInitMesParam();

// The clock in hours. Only 0 to 24 sets it.
float EdGetClock();
void EdSetClock(float hour);
// "Day 3, evening" across the screen.
void EdStartDrawDay();
void EdInitDrawDay();
// Shows in every part what its elements bring, and counts the wishes that came true.
void EditPartsObjectOnOff();
// Empties what has been built in town 4.
void EdDeleteE05RoboParts();
