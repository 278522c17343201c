// The catalogue of a town: the kinds of parts that it can be built of.
//
// Of each kind it knows how many there are, how many stand in the town, and which of its six elements (things that the
// player brought, people who moved in) are in place. Numbers without a kind answer null, 0 or -1.

#pragma once

#include "party/town_tables.h"

class CSaveData;
struct EPARTS_INFO_HEADER;

inline constexpr int kPartsElements = 6;

struct EDITPARTS_INFO {
    struct Element {
        int id = -1;  // below 40 a thing, from 40 on a villager; -1: none
        int arg = -1;
        int done = 0;               // it is in place
        const char* names[4] = {};  // frames that come with it: GetElementObjName
        int value = -1;
    };

    int kind = 0;
    int flags = 0;    // bit 0: the completion event has been seen
    int enabled = 0;  // the player has found it
    int placed = 0;
    int group = 0;
    int event_type = 0;  // of the completion event; 0: none. 2: when the hero comes by
    int count = 0;       // how many there are
    int width = 0;       // unturned
    int height = 0;
    Element elem[kPartsElements];
    const EPARTS_INFO_HEADER* header_info = nullptr;  // the footprint; null: none
};

class CEditPartsInfo {
public:
    // From the game's tables; footprints stay.
    void Initialize(int town);
    // The footprint of a kind, and its size. Null: it has none.
    void Initialize(int kind, const EPARTS_INFO_HEADER* info, int width, int height);
    // Nothing stands in the town any more.
    void Clear();

    EDITPARTS_INFO* GetPartsInfo(int kind);
    const EDITPARTS_INFO* GetPartsInfo(int kind) const;

    // 1: all its elements are in place.
    int CheckComplete(int kind) const;
    int GetCompEvent(int kind) const;
    void SetCompEvent(int kind, int on);
    // 1: what the people wished for it has come true.
    int GetRequest(int kind) const;

    // The next kind that can be placed, -1: none; and how many follow.
    int GetNextParts(int kind) const;
    int GetNextPartsNum(int kind) const;

    void Save(int town, CSaveData* saveData) const;
    // Without `full`, what stands in the town and the wishes stay as they are: placing parts counts them anew.
    void Load(int town, CSaveData* saveData, int full);

    int header = 0;                // how many wishes the town has
    int request[kPartKinds] = {};  // 1: came true
    EDITPARTS_INFO parts[kPartKinds];
};
extern CEditPartsInfo EditPartsInfo;

// 1: the player has found it, and there are any.
int CheckPartsInfo(const EDITPARTS_INFO* info);

// The frames that come with an element, as a list of words; empty behind the last. "-" before one hides it, "*" shows
// and hides only its own mesh.
struct ElementObjNames {
    static constexpr int kNames = 32;
    char name[kNames][32] = {};
};
void GetElementObjName(const EDITPARTS_INFO* info, ElementObjNames& out, int element, int variant);
