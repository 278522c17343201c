// A thing with all that belongs to it, the places where the party's things lie, and the hand that carries one about.

#pragma once

#include "party/held_item.h"

struct THING {
    int16_t number = Item::Nothing;  // below 81: nothing
    int16_t value = 0;               // an item's count or time
    WEAPON_HAVE weapon = {};
    ATTACH_LIST attach = {};
    bool inUse = false;  // a weapon that its owner fights with, wherever it is put down

    bool IsThere() const { return number >= kFirstAttachment; }
};

struct THING_PLACE {
    enum Side : int8_t {
        kNowhere,
        kBoard,   // what the party carries: the bag, the members' weapons, the attachments
        kBeyond,  // what was received when those were full: three items, a weapon a member, three attachments
        kAtHand,  // for the dungeon: three stacks
        kStored,
        kFitted,  // on a weapon of the board: its slot * kAttachSlots + the hole
        // Of a town's pieces, whose numbers are others:
        kPieceList,
        kPieceHole,
    };
    Side side = kNowhere;
    int kind = -1;  // ItemKind: what can lie there, and the board's page for it
    int slot = -1;

    bool operator==(const THING_PLACE&) const = default;
};

// What the player's hand carries in menus and shops.
struct IHAVEITEM : THING {
    THING_PLACE from;
};

inline void InitHaveData(IHAVEITEM* item) { *item = {}; }
inline void InitHaveWep(WEAPON_HAVE* weapon) {
    *weapon = {};
    weapon->number = Item::Nothing;
}
inline void InitHaveAttach(ATTACH_LIST* attachment) { *attachment = {}; }

THING NewThing(int item);  // as shops sell it

// How many places of a kind there are. On the board each member has weapons of their own; beyond it, one each.
int CountPlaces(THING_PLACE::Side side, int kind);

// What lies there; and putting something there, or nothing, in place of it. Not for kAtHand and a town's pieces.
THING ThingAt(const THING_PLACE& place);
void SetThing(const THING_PLACE& place, const THING& thing);
// Both. Returns what lay there.
THING ExchangeThing(const THING_PLACE& place, const THING& thing);

// One more of an item at hand, where it lies already or nothing does.
void PutAtHand(int slot, int item, int value);
