// One number names every place. Below kMapDungeon: town maps and their interiors.

#pragma once

enum MapNumber {
    kMapNone = -1,
    kMapDungeon = 200,  // and the number of the dungeon
    kMapDungeonEnd = 300,
    kMapOpening = 400,
    kMapTitle = 800,
    kMapAttractMovie = 801,
    kMapSave = 1000,
};
