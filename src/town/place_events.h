// Events of the place where the hero is: a town, or a room in one of its houses. Both ask for them, start them and run
// their talks by this code. What comes after an event, each decides for itself.
//
// RunEvent() and RunSystemEvent() (town_mode.h) only note a wish. StartEvents() grants it as a frame begins.

#pragma once

#include <optional>
#include <string_view>

class CCamera;
class CCameraFollow;

inline constexpr int kNoEvent = -1;

// Entries of a place's script that the game starts by itself. All others belong to the place: 10 to 127, and what its
// points, areas and people name.
enum PlaceEvent {
    kArrivalEvent = 128,  // in a town, and in a room
    kWayDownEvent = 130,
    kWishesMetEvent = 131,
    kHourTurnsEvent = 132,
    kLeavesWaterEvent = 133,
    kChoosesBaitEvent = 134,
    kTriedEvent = 150,  // for development: once the scripts have been read anew
    kWholeEvent = 200,  // and the kind of the part that has become whole
    kConversationEvent = 256,
};

// Those of the system's own script.
enum SystemEvent { kLadderScene = 1, kLeaveByMenu = 2 };

// A place begins, and nothing is left of what events did and asked for in the one before: its people are gone, too. The
// script lies in the folder, whose name ends with a stroke, and beside it that one's texts: so their names begin.
void SetEventPlace(std::string_view folder, std::string_view texts);

// Whether the place's script has that event. What it lacks is named.
bool HasEvent(int number);
// Starts what has been asked for, seen from where the picture is seen now. Nothing: there is none, or it is over and
// asks for nothing. kEventRuns: it goes on, with StepEvent(). Else it is over, and this is its return code.
std::optional<int> StartEvents(const CCamera& seenFrom);
bool IsEventWaiting();
// One frame of the running event. kEventRuns: it goes on. Else it is over, and this is its return code.
int StepEvent();
// For development: Square on the second controller cuts off the running event, reads the scripts anew and plays
// kTriedEvent.
void RestartEvents();
// What the floor under the hero asks for.
void CheckFloorEvent();

// One frame of a talk (event/talk.h). False: it is over, and what it asks for, a shop or an event, has been noted.
bool RunTalk(CCameraFollow* camera, int byEyes);
