// What makes each town another one: the rows of demo/towns.rows, as the build has turned them into a table.
//
// Rules ask the row of their town; none compares a town's number. What a map looks like, where its areas lie and how
// large their cells are says its own text on the disc (mapinfo.cfg).

#pragma once

#include <cstdint>

#include "party/row_list.h"
#include "party/town_tables.h"

// What the people of a house want of the place where it stands. All of the terms must be true. `it` is their house, or
// the first part of its kind. Others are kinds of parts, distances are counted in cells.
struct Wish {
    enum Word {
        faces,       // SIDE
        within,      // AREA X Z W H...: it has a cell in one of these rectangles
        outside,     // AREA X Z W H: it has none there
        in_area,     // AREA
        away_from,   // KIND: it isn't in the same area
        near,        // DISTANCE KIND: it is within so many cells of that one
        far,         // DISTANCE KIND: it isn't
        around,      // DISTANCE COUNT KIND...: so many of those stand within so many cells of it
        before,      // DISTANCE KIND: it stands before that one's front
        at_door,     // DISTANCE KIND TURNS: that one lies before its front, turned by so many quarters against it
        alike,       // KIND: both are turned the same way
        beside,      // KIND X Z: that one has this cell, counted from its own corner as it stands unturned
        not_beside,  // KIND X Z: it hasn't
        has_cell,    // KIND X Z: it has that cell, counted from the other one's corner
        raised,      // it stands on raised ground
        after_feast,
        counted,  // VARIABLE COUNT: the game has counted so many
        river,    // the town's river runs, in and out of all its areas
    };
    enum Side { west = -1, south = 0, east = 1, north = 2 };
    struct Term {
        Word word = faces;
        RowList<int16_t, 10> value = {};
    };

    int kind = 0;
    RowList<Term, 4> terms = {};
};

struct TownRow {
    static constexpr int kPieces = 100;  // of its board: parts, and from kFirstChip on what belongs into them
    static constexpr int kPeople = 20;

    // Where a river enters an area and leaves it. These two cells are part of the landscape.
    struct River {
        int area, inX, inZ, outX, outZ;
    };
    // A part whose name the player chooses: its first name is this many messages behind its own, its variable counts
    // on.
    struct Named {
        int kind = -1, variable = 0, message = 0;
    };
    // What happens as soon as a wish has come true, if this flag of the game isn't set.
    struct Story {
        int kind = -1, flag = 0, event = 0;
    };
    // Drops that a waterfall sprays, side by side.
    struct Spray {
        int count = 0;
        float x = 0, y = 0, z = 0, apart = 0;
    };
    // A frame of a part of the map that fades into the mist like the land, though it is water.
    struct Sea {
        const char* part = "";
        const char* frame = "";
    };

    const char* name = "";

    // What it is built of, who lives there, and what they wish for.
    EDITPARTS_DATA part[kPartKinds];
    EDITATRA_DATA piece[kPieces];
    TOWN_PERSON person[kPeople];
    RowList<Wish, kPartKinds> wishes;
    Named named;
    Story story;
    const char* doorway = "";     // a frame that shows where rooms fit; empty: none
    bool tellsStories = false;    // its pieces are pages
    bool canBeTakenAway = false;  // with all that was built there

    // The ground.
    int footSound = 0;
    int riverKind = -1;
    RowList<River, 3> rivers;

    // Building. Cells can be of another size.
    float cursorSpeed = 10;  // between the areas
    float buildDistance = 1000, buildHeight = 1000;
    int placingSound = 13;

    // How much is drawn.
    float otherAreas = 0;              // beside the nearest area: those within this distance. 0: all
    int eitherArea = -1, orArea = -1;  // only the nearer one of these is seen
    float farParts = 0;                // what is built is drawn up to here. 0: all

    // Other things that only it has.
    bool tellsHours = false;  // an event for each time of day
    Spray spray;
    Sea sea;
    int hides = -1;               // nobody is shown where this person is
    const char* silentDoor = "";  // in this room, events throw one out without a door's sound
};

// Of a town's board (0 to kTowns - 1), or of its map, which has the same number. Other maps have nothing of all this.
const TownRow& GetTownRow(int town);
