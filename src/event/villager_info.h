// Who lives in a place: one villager, as the map's description tells.

#pragma once

#include "platform/vu0.h"

inline constexpr int kMapVillagers = 16;

struct VILLAGER_INFO {
    char name[64] = {};  // of the character's file, without its ending; empty: nobody
    int placed = 0;      // 1: has got a place in the town
    int index = 0;       // the villager's number in the map's list
    int home = -1;       // the kind of part that it lives in; -1: none
    int home_elem = 0;   // the part's element that brings it back
    int extra = 0;
    int move = 0;  // not 0: it walks about
    float speed = 0;
    int hide_before_event = 0;  // not 0: unseen until its home's completion has been told
    int talk_event[2] = {};     // the event of its talks, and its switch
    int talk_rot = 0;           // not 0: doesn't turn to whoever speaks to it indoors
    int talk_dir = 0;           // not 0: can be spoken to from any side
    Vector pos{0, 0, 0, 1};
    Vector rot{};
};
