// One number names every place. Below kMapDungeon: town maps and their interiors.

#pragma once

enum MapNumber {
    kMapNone = -1,
    kMapHouseList = 99,  // for development: all interiors
    kMapDungeon = 200,   // and the number of the dungeon
    kMapDungeonEnd = 300,
    kMapOpening = 400,
    kMapTitle = 800,
    kMapAttractMovie = 801,
    kMapSave = 1000,
};

inline constexpr int kStoryTowns = 5;  // maps 0 to 4: what is built there is saved

// The dungeon that belongs to a map, for maps around a dungeon's entrance; any other map's own number.
constexpr int DungeonOfMap(int map) {
    switch (map) {
        case 11:
        case 13:
        case 33: return 1;
        case 19: return 2;
        case 42: return 3;
        case 23: return 4;
        case 38:
        case 40: return 5;
        default: return map;
    }
}
