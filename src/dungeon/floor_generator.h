// The layout of random floors: rooms of 3 or 4 cells a side, ways that join each new room to the nearest earlier one,
// doors, screens with doors of their own, a start and two stairs.
//
// A layout follows from its random numbers alone: the same code gives the same floor, on every machine. It takes some
// tens of microseconds and touches nothing outside.

#pragma once

#include <bitset>
#include <cstdint>

#include "battle/floor.h"
#include "core/numbers.h"

struct MAP_ROOM {
    int x = 0, y = 0, w = 0, h = 0;  // in cells; x and y are its top left one

    int CentreX() const { return x + w / 2; }
    int CentreY() const { return y + h / 2; }
};

enum CellFlag : uint32_t {
    kCellRoom = 0x001,
    kCellWay = 0x002,
    kCellDoor = 0x004,    // a room's cell that a way leads to
    kCellNiche = 0x008,   // an object at a wall
    kCellScreen = 0x010,  // a dividing wall
    kCellScreenDoor = 0x020,
    kCellObject = 0x040,  // an object in the middle
    kCellDownStair = 0x080,
    kCellUpStair = 0x100,
    kCellStart = 0x200,
    kCellLocked = 0x400,
};

struct BUILD_MAP_INFO {
    int owner = -1;     // while it is built, the room that a way started from; then the part. -1: empty
    int rot = 0;        // quarter turns
    uint16_t link = 0;  // a bit for each room that the cell belongs to or that a way came from
    uint32_t flags = 0;
};

struct FloorLayout {
    static constexpr int kRooms = 16;

    BUILD_MAP_INFO cells[kFloorCells];
    MAP_ROOM rooms[kRooms];
    int roomCount = 0;

    BUILD_MAP_INFO* CellAt(int x, int y) {
        return Within(x, kFloorSide) && Within(y, kFloorSide) ? &cells[x + kFloorSide * y] : nullptr;
    }
    const BUILD_MAP_INFO* CellAt(int x, int y) const { return const_cast<FloorLayout*>(this)->CellAt(x, y); }
    uint32_t FlagsAt(int x, int y) const {
        const BUILD_MAP_INFO* cell = CellAt(x, y);
        return cell ? cell->flags : 0;
    }
};

// Random floors have codes from 0 to 21,474: a layout's seed.
inline constexpr int kMapCodes = 21475;
int DrawMapCode(CRandom& random);

// Up to so many rooms. `full`: with screens and stairs.
FloorLayout GenerateFloor(CRandom& random, int rooms, bool full);

// The cells to which one can go from a cell.
struct CellNeighbours {
    int cell[4];
    int count = 0;

    const int* begin() const { return cell; }
    const int* end() const { return cell + count; }
};
CellNeighbours OpenNeighbours(const FloorLayout& layout, int cell);
// The cells that a walker reaches from a cell, all ways and doors open but those at `locked`. A bit a cell.
using FloorReach = std::bitset<kFloorCells>;
FloorReach ReachableCells(const FloorLayout& layout, int from, std::span<const int> locked = {});
// Everything that belongs to a floor is there, and can be reached.
bool IsWholeFloor(const FloorLayout& layout, bool full);

// The random floor of a code. One code in forty gives a floor that isn't whole: another one stands for it, the same
// each time. `random` goes on from there, for what lies on the floor.
FloorLayout GenerateFloorOfCode(int code, int rooms, CRandom& random);
