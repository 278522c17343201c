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
inline constexpr int kTowns = 6;       // that have pieces: these, and the road's end
inline constexpr int kMaps = 80;       // that the record of a game knows of

// Towns come first, then the places around them.
inline constexpr int kFirstPlace = 11;
constexpr bool IsTownMap(int map) { return map < kFirstPlace; }
