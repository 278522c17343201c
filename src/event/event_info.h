// Events: stories that run in a town, an interior or a dungeon.
//
// An event is an entry of the place's script program. It starts with EdEventInit() and goes on a frame at a time with
// EdEventMode() (event_mode.h), until the script ends or sets a return code, which says what the mode does next.
//
// Whoever runs a place hands its actors, windows and ground over in EdEventInfo. Scripts act on them. What they want of
// the place itself they leave in three records, which start anew with each event: who is drawn in EventCast, how the
// picture looks in EventPicture (event_picture.h), and where the journey goes in EventAfter.

#pragma once

#include <span>

#include "actors/npc.h"
#include "core/dataset.h"
#include "event/villager_info.h"
#include "graphics/texture_blocks.h"
#include "platform/reader.h"
#include "platform/vu0.h"

class CCameraFollow;
class CEditGround;
class CEventHost;
class ClsMes;

// --- The place

inline constexpr int kEventWindows = 8;

extern CEventHost EdNoHost;  // of places without menus and people

// What a place hands over to its events.
struct ED_EVENT_INFO {
    CEventHost* host = &EdNoHost;               // never null (event_mode.h)
    CCameraFollow* camera = nullptr;            // that a running event moves
    CCharacter* main_chara = nullptr;           // the player: character -1 of the scripts
    std::span<CTexAnimeData> main_tex_anime{};  // the player's own animated textures
    int main_tex_block = TownBlock::kHero;      // for textures that an event adds to the player
    std::span<CNPCharacter> npc{};              // the actors: characters 0 and up, at most kSwitchedActors
    int npc_tex_block = TownBlock::kActors;     // of actor 0; the others' follow
    VILLAGER_INFO* villager_info = nullptr;     // kMapVillagers of them; null: nobody lives here
    CDataAlloc2* villager_buffer = nullptr;     // where the people lie; null: nobody lives here
    ClsMes* mes[kEventWindows] = {};            // 0 talks, 1 events and their texts, 4 notices; null: there is none
    float now_time = 0;                         // time of day, 0 up to 12
    CEditGround* ground = nullptr;              // the town's; null: this is none

    // What it tells an event that it starts.
    Vector v_arg[4] = {};
    int i_arg[8] = {};
    float f_arg[8] = {};
};
extern ED_EVENT_INFO EdEventInfo;

// A place begins, or hands itself over anew. Nothing that events have left holds any longer.
void EdEnterPlace(const ED_EVENT_INFO& place);

// --- Who takes part

inline constexpr int kSwitchedActors = 16;  // that have switches; a place may have fewer
inline constexpr int kOwnFootSound = 2;     // EVENT_SWITCHES::foot_sound: as SET_NPC_FLOOR_ID() has it, not the floor

// What an event does with one character.
struct EVENT_SWITCHES {
    int collision = 0;  // it is kept on the ground
    int draw = 1;
    int shadow = 1;
    int foot_sound = 1;
    int stop = 0;         // its motion stands still
    int draw_before = 0;  // drawn before the others
};

struct EVENT_CAST {
    EVENT_SWITCHES main_switches{};
    EVENT_SWITCHES npc_switches[kSwitchedActors]{};

    EVENT_SWITCHES& Switches(int who) { return who < 0 ? main_switches : npc_switches[who]; }
};
extern EVENT_CAST EventCast;

// --- What comes after the event

// EventAfter.return_code: what the mode does once the event is over. Others: it goes on walking.
enum EVENT_RETURN {
    kEventRuns = 0,
    kEventEnded = 1,
    kEventInterior = 4,  // enters interior_name at interior_no
    kEventDungeon = 5,
    kEventStay = 6,     // does nothing more
    kEventOutside = 7,  // leaves the interior
    kEventMapJump = 8,  // the place ends: MapJump() knows where to go
    kEventTalk = 9,     // a talk, as TalkTopics says (talk.h)
    kEventLeave = 10,   // the place ends
    kEventFishing = 11,
};

// How the place's camera goes on.
struct CAMERA_RESET {
    int way = 0;      // 0 as it was, above 0 behind the player, below 0 as the event's
    float angle = 0;  // behind the player: from his heading
};

struct EVENT_AFTER {
    int event_no = -1;    // the event that runs, or was the last one
    int return_code = 0;  // EVENT_RETURN
    CAMERA_RESET camera_reset{};
    int fade_event = -1;   // another event, behind a fade; -1: none
    int interior_no = -1;  // kEventInterior: which door, of which room
    char interior_name[32] = {};
    int interior_arg = -1;
    int outside_event = -1;    // to run outside, once the interior is left
    int bgm_stop_on_jump = 1;  // no music goes on when the place is left
};
extern EVENT_AFTER EventAfter;

// --- Programs

// Binds a program. Its messages go to window 1: those given, else the program's own. Without a program there are no
// events, and the result is 0.
int EdSetEventScript(ConstBytes program, ConstBytes messages, CDataAlloc2& arena);
// 1: the bound program has that event.
int EdHasEvent(int event_no);

// --- Events

// Starts an event; what it loads goes behind what the arena holds. 1: it goes on, with EdEventMode(). 0: it has ended
// already, or there is none. Either way EventAfter may ask for something.
int EdEventInit(int event_no, CDataAlloc2& arena, ConstBytes program);
// Takes away all that events have loaded. Whoever lives in the place stays.
void EdEventClearScene();
// The same, and the people of the place.
void EdEventAllClear();
// As a town or a room starts: all that events have changed or loaded.
void EdInitEventParam();

// One step of the player and the actors while an event runs.
void EdEventNPCStep();
