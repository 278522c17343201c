// Every map's place on the road: the rows of demo/places.rows, as the build has turned them into a table.
//
// Rules ask the row of their map; none compares a map's number.

#pragma once

#include <cstdint>

#include "party/row_list.h"

struct PlaceRow {
    int board = 0;     // the town whose pieces the board shows there
    int mark = 0;      // where the world's map begins: at the mark that leads there
    int8_t known = 0;  // how much of the world one knows who has been there
    int label = -1;    // of a game that is saved there; -1: none

    int dungeon = -1;  // that its entrance leads to, if the dungeon's own row names another home
    bool knownFromTheFirst = false;
    RowList<int, 2> foundAfter;  // whoever has finished the game and seen these maps finds it

    bool storms = false;
    bool rooms = false;  // one walks in and out of some: the camera keeps out of their walls
    float wall = 0;      // behind it, at this z, the camera can't change sides; 0: there is none
};

// A place on the world's map.
inline constexpr int kWorldMarks = 16;
struct WorldMark {
    const char* frame;  // of the map's model
    int map;
    int name;      // system message
    int question;  // whether to go there, a message of the menus: languages ask otherwise for some names
};

const PlaceRow& GetPlaceRow(int map);
const WorldMark& GetWorldMark(int mark);  // 0 to kWorldMarks - 1
