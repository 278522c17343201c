/*
 * Finds out which cells of a random floor can be walked to, and whether the floor hangs together.
 * One test tells if a single cell is open on a side; two neighbours are connected when both are
 * open towards each other. A flood fill over these connections gives the set of reached cells,
 * with doors that may be locked. The check of the whole floor runs that fill from the start cell
 * and looks for the rooms and, if asked, both stairs.
 */
#include <algorithm>

#include "dungeon/floor_generator.h"

// Sides of a cell, in this order: north, east, south, west.
static constexpr int kStep[4][2] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

// Where a way's part is open, turned with it.
static bool WayIsOpen(const BUILD_MAP_INFO& cell, int side) {
    // Bit 0 is north, bit 1 east, bit 2 south, bit 3 west; the column is cell.rot, which has to be
    // 0 to 3. A bend with rot 0 has 0x6, east and south; rot 1 has 0xC, south and west.
    static constexpr int kOpen[5][4] = {
        // north, east, south, west
        {0x5, 0xA, 0x5, 0xA},  // straight
        {0x6, 0xC, 0x9, 0x3},  // bend
        {0xF, 0xF, 0xF, 0xF},  // crossing
        {0xE, 0xD, 0xB, 0x7},  // junction
        {0x4, 0x8, 0x1, 0x2},  // end
    };
    return Within(cell.owner, 5) && kOpen[cell.owner][cell.rot] >> side & 1;
}

// The cell must lie on the floor. Stairs have a single open side. A room cell is open to room
// cells beside it, and a door also to its own side: kRoomDoor + 1 leads east.
static bool IsOpen(const FloorLayout& layout, int x, int y, int side) {
    const BUILD_MAP_INFO& cell = *layout.CellAt(x, y);
    if (cell.flags & kCellWay) return WayIsOpen(cell, side);
    if (cell.flags & kCellDownStair) return side == 2;
    if (cell.flags & kCellUpStair) return side == 0;
    if (!(cell.flags & kCellRoom)) return false;
    if (layout.FlagsAt(x + kStep[side][0], y + kStep[side][1]) & kCellRoom) return true;
    return (cell.flags & kCellDoor) && cell.owner == kRoomDoor + side;
}

CellNeighbours OpenNeighbours(const FloorLayout& layout, int cell) {
    // So a screen cell can be reached, but the walk ends there.
    CellNeighbours open;
    // Nobody goes through a screen; what lies beside it is reached from its own side.
    if ((layout.cells[cell].flags & (kCellScreen | kCellScreenDoor)) == kCellScreen) return open;
    const int x = cell % kFloorSide;
    const int y = cell / kFloorSide;
    for (int side = 0; side < 4; side++) {
        const int nextX = x + kStep[side][0];
        const int nextY = y + kStep[side][1];
        if (!layout.CellAt(nextX, nextY)) continue;
        // The opposite side is two steps on: east, 1, meets west, 3.
        if (IsOpen(layout, x, y, side) && IsOpen(layout, nextX, nextY, (side + 2) % 4)) {
            open.cell[open.count++] = nextX + kFloorSide * nextY;
        }
    }
    return open;
}

FloorReach ReachableCells(const FloorLayout& layout, int from, std::span<const int> locked) {
    FloorReach reached;
    // Large enough, because visit() marks a cell before pushing it, so none is pushed twice.
    int stack[kFloorCells];
    int count = 0;
    const auto visit = [&](int cell) {
        if (reached[static_cast<size_t>(cell)]) return;
        reached.set(static_cast<size_t>(cell));
        stack[count++] = cell;
    };
    // A locked door bars the way to its room, not the room.
    const auto isLocked = [&](int cell, int next) {
        // Counts from both directions, whether one enters or leaves by the locked cell.
        if (std::ranges::none_of(locked, [=](int each) { return each == cell || each == next; })) return false;
        return !(layout.cells[cell].flags & layout.cells[next].flags & kCellRoom);
    };
    // A start outside the floor gives an empty set.
    if (Within(from, kFloorCells)) visit(from);
    while (count > 0) {
        const int cell = stack[--count];
        for (const int next : OpenNeighbours(layout, cell)) {
            if (!isLocked(cell, next)) visit(next);
        }
    }
    return reached;
}

bool IsWholeFloor(const FloorLayout& layout, bool full) {
    const auto find = [&](CellFlag flag) {
        const auto cell = std::ranges::find_if(layout.cells, [flag](const auto& each) { return each.flags & flag; });
        return cell == std::end(layout.cells) ? -1 : static_cast<int>(cell - layout.cells);
    };
    const int start = find(kCellStart);
    if (start < 0) return false;
    const FloorReach reached = ReachableCells(layout, start);
    for (int i = 0; i < layout.roomCount; i++) {
        const MAP_ROOM& room = layout.rooms[i];
        // One cell, at the room's x and y, stands for the whole room.
        if (!reached[static_cast<size_t>(room.x + kFloorSide * room.y)]) return false;
    }
    if (!full) return true;
    const int down = find(kCellDownStair);
    const int up = find(kCellUpStair);
    // A stair that wasn't found is -1, so this is tested before it is used as an index.
    return down >= 0 && up >= 0 && reached[static_cast<size_t>(down)] && reached[static_cast<size_t>(up)];
}
