// What makes each dungeon another one: the rows of demo/dungeons.rows, as the build has turned them into a table.
//
// Rules ask the row of their dungeon; none compares a dungeon's or a floor's number. Floors count from 1 in the text
// and in what the row holds; functions take them from 0, as the party's record counts them.

#pragma once

#include <cstdint>

#include "party/party_status.h"
#include "party/row_list.h"

struct DungeonRow {
    // A floor that is always the same, and its text.
    struct Fixed {
        enum Kind { kOrdinary, kRest, kGreat };
        int floor;
        const char* text;
        Kind kind;
    };
    // What random floors are made of, from one floor on.
    struct Look {
        int floor;
        const char* text;
    };
    struct Alone {
        int floor, member;
    };
    // What only one member opens: on so many of a hundred floors, from one floor on.
    struct Bar {
        int member, firstFloor, from, below;
    };
    struct Waiting {
        int piece, floor;
    };
    struct Lots {
        int kind, count;
    };

    const char* name = "";
    int home = 0;  // the map above, to which one comes home
    int floors = 0;
    int rooms = 0;  // of a random floor
    RowList<Look, 5> looks;
    RowList<Fixed, 8> fixed;
    RowList<Alone, 6> alone;            // floors that one member walks alone, until they have been crossed
    int zoneDraws = 0, zoneFloors = 0;  // for thirst and oblivion, a new game draws so many of the first so many floors
    RowList<int16_t, 25> houseNumbers;  // what its floors are called; none: they are counted

    // Pieces of the town above: early ones lie above the middle floor, late ones below it.
    int middle = 0;
    RowList<int, 12> early;       // kinds of parts, with all that belongs to them
    RowList<Lots, 3> earlyLots;   // of other kinds, which are found by the lot, so many lie early
    RowList<Waiting, 2> waiting;  // people who are met on one floor
    RowList<Waiting, 12> soon;    // early pieces that lie no deeper than this
    int inOrder = 0;              // not 0: all lie in their order, so many on a floor

    // Keys and ways.
    RowList<int16_t, 3> gateKeys;  // the gate asks for one of them
    int openStair = 0;             // a floor whose gate lacks nothing
    int16_t roomKey = 0;           // of locked doors
    int16_t mirror = 0;            // what the mirror wants to see
    int blindsFrom = 0;            // roller blinds, from this floor on; 0: none
    RowList<Bar, 4> bars;
    int fireBell = 0;  // a floor whose doors with bells always want fire

    // What boxes hold.
    int deep = 0;  // from this floor on, better things
    RowList<int16_t, 4> food, remedies, last;
    RowList<int16_t, 8> atFirst;  // above that floor only
    int helpFloor = 0;            // has a list of its own: a tool, then things
    RowList<int16_t, 6> help;
    int firstTier = 0, lastTier = 0, lastOwner = 0;  // of tools
    int treasures = 0;                               // how rare they are

    float thirst = 1;  // how fast water runs out
    int blasts = 1;    // how hard bombs and jars hit

    // What only a few have.
    int hearsShots = 0;         // a floor whose monsters notice each shot of a volley
    int swarm = 0;              // a floor with a sail of moths
    bool bareDoors = false;     // nothing lies beside doors and screens
    bool findsAtPumps = false;  // but beside pumps
    bool looseThings = false;   // stand beside the ways
    bool mist = false;          // in which parts fade
    bool houseFronts = false;   // so large that they are drawn behind one's back, too
    bool hummingBlinds = false;
    bool noBattleMusic = false;

    // What a floor is called: its house's number, or how deep it is.
    int NumberOf(int floor) const { return floor < houseNumbers.count ? houseNumbers.item[floor] : floor + 1; }
    // Null: a random floor.
    const Fixed* FindFixed(int floor) const;
    bool IsFixed(int floor, Fixed::Kind kind) const;
    bool IsLast(int floor) const { return floor + 1 >= floors; }
    bool IsDeep(int floor) const { return floor + 1 >= deep; }
    // Nobody thirsts or forgets where one rests or meets a great one.
    bool MayHaveZone(int floor) const;
    // The member who walks that floor alone; -1: all may.
    int WhoAlone(int floor) const;
    // What a random floor there is made of, and the how many-th of the dungeon's looks it is, from 0.
    const Look& LookOf(int floor, int* number = nullptr) const;
};

// What small boxes hold in all dungeons, besides what each has itself.
struct BoxRow {
    RowList<int16_t, 16> care;
    RowList<int16_t, 64> fittings;
    RowList<int16_t, 16> baits;
    RowList<int16_t, 40> deeper;
    struct Coat {
        RowList<int16_t, 20> wants, gives;
    } coat, deepCoat;  // what it swaps
};
extern const BoxRow& Boxes;

// A number that no dungeon has gives the nearest one's.
const DungeonRow& GetDungeonRow(int dungeon);
// The dungeon that a map's entrance leads to; -1: none.
int DungeonOfMap(int map);
// The same, but the first one where there is none.
int DungeonBelow(int map);
