// What the towns can be built of, and who lives there: data of the game, from demo/towns.rows.

#pragma once

#include <cstdint>

inline constexpr int kPartKinds = 24;
inline constexpr int kFirstChip = 40;    // of a town's pieces: what belongs into parts
inline constexpr int kFirstPerson = 40;  // among that: things come first

// An element that completes a part: below 40 something the player brings, from 40 on a villager who moves in.
struct EDITPARTS_ELEMENT {
    int32_t id = -1;  // -1: none
    int32_t arg = -1;
    const char* names[4] = {};  // frames that appear with it, blank-separated; "-" before a name hides that frame
    int32_t value = -1;
};

// A kind of part.
struct EDITPARTS_DATA {
    int32_t count = 0;  // how many there are, and the most that can be held
    int32_t lot = 0;    // above 0: found several at a time
    int32_t group = 0;
    int32_t msgNo = -1;
    int32_t eventType = 0;  // what happens on completion; 2: when the hero comes by
    EDITPARTS_ELEMENT element[6] = {};
};

// How the piece board shows a part (entries 0 to 39) or a chip (40 to 99).
struct EDITATRA_DATA {
    int32_t picture = 0;
    int32_t message = 0;  // within the town's block
    int32_t count = 0;
};

struct TOWN_PERSON {
    const char* name = "";    // of the character's file, without its ending; empty: nobody
    int home = -1;            // the kind of part that they live in; -1: none
    int homeElement = -1;     // the part's element that brings them back
    int hideBeforeEvent = 0;  // 1: unseen until their home's completion has been told
};

// Towns 0 to 5. Null: no such entry.
const EDITPARTS_DATA* GetEditAtraPartsData(int town, int kind);
const EDITATRA_DATA* GetEditAtraData(int town, int entry);
const EDITATRA_DATA* GetEditAtraChipData(int town, int chip);
// Nobody lives under numbers that don't exist.
const TOWN_PERSON& GetEditCharaData(int town, int person);
