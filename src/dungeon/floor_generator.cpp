/*
 * Builds a random floor in two passes over one grid. The first notes rooms, ways, objects,
 * screens, the start and the stairs as flags and link bits, while owner holds a room number or
 * kRoomFloor; the second, mapPartsFilter, turns flags and neighbours into parts and rotations.
 * Each step looks at what earlier ones marked, so their order in Run matters. The steps share one
 * CRandom, so a draw added, dropped or moved changes what comes after it. GenerateFloorOfCode
 * repeats the whole with further seeds until a floor passes IsWholeFloor.
 */
#include "dungeon/floor_generator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace {

// Sides as bits, in the order in which the tables below count them.
enum Side : uint32_t { kNorth = 1, kEast = 2, kWest = 4, kSouth = 8 };
struct Neighbour {
    Side side;
    int dx, dy;
    int stairRot;  // of a stair on that side which leads here
};
constexpr Neighbour kNeighbours[] = {{kNorth, 0, -1, 0}, {kEast, 1, 0, 1}, {kWest, -1, 0, 3}, {kSouth, 0, 1, 2}};

// SetPart leaves a cell as it is if no entry has its mask: a floor cell with room on all four
// sides keeps kRoomFloor in this way.
struct PartFor {
    uint32_t mask;
    int part;
    int rot = -1;  // stays as it is
};

// By the sides that are closed.
constexpr PartFor kWays[] = {{6, kWay, 0},         {9, kWay, 1},         {5, kWayBend, 0},     {3, kWayBend, 1},
                             {10, kWayBend, 2},    {12, kWayBend, 3},    {0, kWayCross, 0},    {1, kWayJunction, 0},
                             {2, kWayJunction, 1}, {8, kWayJunction, 2}, {4, kWayJunction, 3}, {7, kWayEnd, 0},
                             {11, kWayEnd, 1},     {14, kWayEnd, 2},     {13, kWayEnd, 3}};
// A corner has two closed sides: 5 is north (1) plus west (4), the top left one. Rooms are at
// least 3 cells a side, so opposite sides are not closed together and need no entry.
constexpr PartFor kWalls[] = {{1, kRoomWall, 0},        {2, kRoomWall + 1, 0},   {8, kRoomWall + 2, 0},
                              {4, kRoomWall + 3, 0},    {5, kRoomCorner, 0},     {3, kRoomCorner + 1, 0},
                              {10, kRoomCorner + 2, 0}, {12, kRoomCorner + 3, 0}};
// By the sides where the room goes on.
constexpr PartFor kDoors[] = {{14, kRoomDoor}, {13, kRoomDoor + 1}, {7, kRoomDoor + 2}, {11, kRoomDoor + 3}};
// By the sides where the screen goes on; four bits higher, those where the room does.
constexpr PartFor kScreens[] = {{0xE8, kScreenEnd},     {0xD4, kScreenEnd + 1}, {0x71, kScreenEnd + 2},
                                {0xB2, kScreenEnd + 3}, {0xF9, kScreen},        {0xF6, kScreen + 1}};
// 9 is north plus south, a door in an upright screen; 6 is east plus west, one in a level screen.
constexpr PartFor kScreenDoors[] = {{9, kScreenDoor}, {6, kScreenDoor + 1}};

// Niches, objects and screens still count as plain here; only a door makes a room cell one that a
// way can open to.
bool IsPlainRoom(uint32_t flags) { return (flags & (kCellRoom | kCellDoor)) == kCellRoom; }

class FloorGenerator {
public:
    FloorGenerator(CRandom& random, FloorLayout& layout) : random(random), layout(layout) {}

    void Run(int rooms, bool full) {
        // The upper limit is also the number of bits in a cell's link, one for each room.
        rooms = std::clamp(rooms, 2, FloorLayout::kRooms);
        MakeRooms(2, 64);
        if (layout.roomCount == 2) joinRoom(0, 1);
        // Each new room is joined before the next is placed, so later rooms also keep clear of the
        // ways. If the call above placed just one room, this loop adds and joins the second.
        while (layout.roomCount < rooms && MakeRooms(layout.roomCount + 1, 512)) {
            joinRoom(layout.roomCount - 1, NearestRoom(layout.roomCount - 1));
        }
        // Objects come before screens, which need a line free of them, and the start before the
        // stairs, so that a stair can't take the vacant cell north of it. The parts come last,
        // since they overwrite the owner that SetStair reads.
        setRoomObject();
        if (full) setRoomDivid();
        setUnderDungeonStart();
        if (full) {
            SetStair(-1, kCellDownStair, 0);
            SetStair(1, kCellUpStair, 2);
        }
        mapPartsFilter();
    }

private:
    // Until there are so many. False: too many places in a row were taken.
    bool MakeRooms(int count, int mostTries) {
        for (int tries = 0; layout.roomCount < count && tries < mostTries;) {
            MAP_ROOM room;
            room.w = random.Below(2) + 3;
            room.h = random.Below(2) + 3;
            room.x = random.Below(16 - room.w);
            room.y = random.Below(16 - room.h);
            // A success resets the count, so the limit is on failures in a row, not on tries in
            // all.
            tries = buildRoom(room) ? 0 : tries + 1;
        }
        return layout.roomCount == count;
    }

    // A room keeps a cell away from everything.
    bool buildRoom(const MAP_ROOM& room) {
        // The test covers the room and a rim of one cell: a room with y 5 and h 3 looks at rows 4
        // to 8. Cells outside the floor are null and count as free, so a room may touch the
        // floor's edge.
        for (int y = room.y - 1; y <= room.y + room.h; y++) {
            for (int x = room.x - 1; x <= room.x + room.w; x++) {
                const BUILD_MAP_INFO* cell = layout.CellAt(x, y);
                if (cell && cell->owner != -1) return false;
            }
        }
        for (int y = room.y; y < room.y + room.h; y++) {
            for (int x = room.x; x < room.x + room.w; x++) {
                *layout.CellAt(x, y) = {.owner = kRoomFloor, .link = Link(layout.roomCount), .flags = kCellRoom};
            }
        }
        layout.rooms[layout.roomCount++] = room;
        return true;
    }

    int NearestRoom(int to) const {
        const MAP_ROOM& room = layout.rooms[to];
        int nearest = 0;
        int best = 10000;
        for (int i = 0; i < to; i++) {
            const int dx = layout.rooms[i].CentreX() - room.CentreX();
            const int dy = layout.rooms[i].CentreY() - room.CentreY();
            // The distance is cut to a whole number: 3 across and 2 down give 3.6, so 3, the same
            // as 3 straight across. In a tie the earlier room stays, as only a smaller distance
            // replaces it.
            const int distance = static_cast<int>(std::sqrt(static_cast<double>(dx * dx + dy * dy)));
            if (distance >= best) continue;
            best = distance;
            nearest = i;
        }
        return nearest;
    }

    static uint16_t Link(int room) { return static_cast<uint16_t>(1u << room); }

    // True: something was there already.
    bool Carve(int x, int y, int from) {
        BUILD_MAP_INFO* cell = layout.CellAt(x, y);
        // The floor's edge counts as something met, which is what ends the last loop of joinRoom
        // in any case.
        if (!cell) return true;
        // The bit is added to cells that were already there too. A crossed way then shares a bit
        // with both ways, and IsConnected opens it to both.
        cell->link |= Link(from);
        if (cell->owner == -1) {
            cell->owner = from;
            cell->flags |= kCellWay;
            return false;
        }
        // The room cell that a way runs into becomes its door.
        if (cell->flags & kCellRoom) cell->flags |= kCellDoor;
        return true;
    }

    // A way leaves room a toward room b, bends half way, and goes on until it meets anything.
    void joinRoom(int a, int b) {
        const MAP_ROOM& from = layout.rooms[a];
        const MAP_ROOM& to = layout.rooms[b];
        const int dx = from.x - to.x;
        const int dy = from.y - to.y;
        // The way sets out along the axis on which the rooms' top left corners lie further apart;
        // a tie goes up or down.
        const bool sideways = dy * dy < dx * dx;
        const int stepX = sideways ? (dx < 0 ? 1 : -1) : 0;
        const int stepY = sideways ? 0 : (dy < 0 ? 1 : -1);

        int x = from.CentreX();
        int y = from.CentreY();
        if (sideways) x = stepX > 0 ? from.x + from.w - 1 : from.x;
        if (!sideways) y = stepY > 0 ? from.y + from.h - 1 : from.y;
        BUILD_MAP_INFO* door = layout.CellAt(x, y);
        door->flags |= kCellDoor;
        door->link |= Link(a);

        int gap = 0;
        if (sideways) gap = stepX > 0 ? to.x - (from.x + from.w) : from.x - (to.x + to.w);
        if (!sideways) gap = stepY > 0 ? to.y - (from.y + from.h) : from.y - (to.y + to.h);
        // Half the cells between the rooms, and one more. With a room on columns 2 to 4 and the
        // other from 9 on, the gap is 4 and straight is 3: the way takes columns 5 to 7, turns in
        // column 7 and goes on through 8 to the door at 9.
        int straight = (gap >> 1) + 1;
        // A gap of 0 occurs when the corners lie 4 cells apart both ways. One step would turn in
        // the other room's outermost row and enter at its corner, for which kDoors has no part;
        // two steps enter one row further in.
        if (!sideways && gap == 0) straight = std::max(straight, 2);

        for (; straight > 0; straight--) {
            x += stepX;
            y += stepY;
            if (Carve(x, y, a)) return;
        }

        const int turnX = sideways ? 0 : to.CentreX() - x;
        const int turnY = sideways ? to.CentreY() - y : 0;
        bool met = false;
        // One of the two turns is 0, so the sum is the length of the other. This leg runs to its
        // end even after it has met something, and met then only spares the last leg.
        for (int i = std::abs(turnX + turnY); i > 0; i--) {
            x += turnX < 0 ? -1 : turnX > 0;
            y += turnY < 0 ? -1 : turnY > 0;
            met |= Carve(x, y, a);
        }
        while (!met) {
            x += stepX;
            y += stepY;
            met = Carve(x, y, a);
        }
    }

    void setRoomObject() {
        static constexpr float kChance = 30;
        static constexpr int kMostNiches = 2;
        int niches = 0;
        for (const MAP_ROOM& room : Rooms()) {
            if (niches < kMostNiches) {
                // The last plain cell of the north wall wins, the one furthest east; the corners
                // are left out.
                BUILD_MAP_INFO* place = nullptr;
                for (int i = 1; i < room.w - 1; i++) {
                    BUILD_MAP_INFO* cell = layout.CellAt(room.x + i, room.y);
                    if (IsPlainRoom(cell->flags)) place = cell;
                }
                // The number is drawn before place is tested, so a room without a fitting cell
                // uses up a draw as well. Swapping the two conditions would change the floors of
                // existing codes.
                if (random.Percentage() <= kChance && place) {
                    place->flags |= kCellNiche;
                    niches++;
                }
            }
            BUILD_MAP_INFO* place = nullptr;
            for (int j = 1; j < room.h - 1; j++) {
                for (int i = 1; i < room.w - 1; i++) {
                    BUILD_MAP_INFO* cell = layout.CellAt(room.x + i, room.y + j);
                    if (IsEmptyRoom(*cell)) place = cell;
                }
            }
            if (random.Percentage() <= kChance && place) place->flags |= kCellObject;
        }
    }

    // Screens aren't tested, because setRoomDivid sets them after its last look at a room's lines.
    static bool IsEmptyRoom(const BUILD_MAP_INFO& cell) {
        return (cell.flags & (kCellRoom | kCellDoor | kCellNiche | kCellObject)) == kCellRoom;
    }

    // A row or column of a room.
    struct Line {
        int x, y, dx, dy, length;
    };

    void setRoomDivid() {
        static constexpr float kChance = 40;
        for (const MAP_ROOM& room : Rooms()) {
            // Four are enough: a room of 4 by 4 has two inner rows and two inner columns, and
            // smaller ones have fewer.
            Line lines[4];
            int count = 0;
            const auto add = [&](const Line& line) {
                // A line counts only if its whole length is empty, so a screen doesn't cut through
                // a door, a niche or an object.
                for (int i = 0; i < line.length; i++) {
                    if (!IsEmptyRoom(*layout.CellAt(line.x + i * line.dx, line.y + i * line.dy))) return;
                }
                lines[count++] = line;
            };
            for (int j = 1; j < room.h - 1; j++) add({room.x, room.y + j, 1, 0, room.w});
            for (int i = 1; i < room.w - 1; i++) add({room.x + i, room.y, 0, 1, room.h});
            if (count == 0 || random.Percentage() > kChance) continue;

            const Line& line = lines[random.Below(count)];
            // The door keeps off both ends, which stand at the walls: a length of 3 gives cell 1,
            // a length of 4 gives cell 1 or 2.
            const int door = random.Below(line.length - 2) + 1;
            for (int i = 0; i < line.length; i++) {
                layout.CellAt(line.x + i * line.dx, line.y + i * line.dy)->flags |=
                    i == door ? kCellScreen | kCellScreenDoor : kCellScreen;
            }
        }
    }

    // The cells in row order that fulfil a condition, 60 at most.
    struct CellList {
        static constexpr int kMost = 60;
        std::pair<int, int> cell[kMost];
        int count = 0;
    };
    template <typename Condition>
    CellList FindCells(Condition condition) const {
        CellList list;
        for (int y = 0; y < kFloorSide; y++) {
            for (int x = 0; x < kFloorSide; x++) {
                // Once the list is full, cells further down are passed over, so a floor with many
                // candidates chooses among its upper rows.
                if (list.count < CellList::kMost && condition(x, y)) list.cell[list.count++] = {x, y};
            }
        }
        return list;
    }

    bool IsVacant(int x, int y) const {
        const BUILD_MAP_INFO* cell = layout.CellAt(x, y);
        return cell && cell->flags == 0;
    }

    // In a room, at its north wall.
    void setUnderDungeonStart() {
        static constexpr int kTries = 5000;
        const CellList list = FindCells([this](int x, int y) {
            return (layout.FlagsAt(x, y) & (kCellRoom | kCellDoor | kCellScreen)) == kCellRoom;
        });
        for (int tries = 0; tries < kTries; tries++) {
            const auto [x, y] = list.cell[random.Below(list.count)];
            // The cell to the north must exist and be empty, which rules out rooms in row 0. Plain
            // cells on both sides rule out corners and places beside a door.
            if (!IsVacant(x, y - 1) || !IsPlainRoom(layout.FlagsAt(x - 1, y)) ||
                !IsPlainRoom(layout.FlagsAt(x + 1, y))) {
                continue;
            }
            // This replaces the flags instead of adding to them, so a niche on the chosen cell
            // gives way to the start.
            layout.CellAt(x, y)->flags = kCellRoom | kCellStart;
            return;
        }
    }

    // North (-1) or south (1) of a way that has nothing there.
    void SetStair(int dy, CellFlag flag, int rot) {
        const CellList list =
            FindCells([&](int x, int y) { return (layout.FlagsAt(x, y) & kCellWay) && IsVacant(x, y + dy); });
        const int chosen = random.Below(list.count);
        const auto [x, y] = list.count > 0 ? list.cell[chosen] : std::pair(1, 1);
        const BUILD_MAP_INFO& way = *layout.CellAt(x, y);
        // The stair takes over the way's room bit, without which IsConnected would keep the two
        // apart. The range test guards the shift in Link, since the fallback cell (1, 1) may be
        // empty with owner -1 or belong to a room.
        const int owner = way.owner;
        *layout.CellAt(x, y + dy) = {.owner = owner,
                                     .rot = rot,
                                     .link = Within(owner, FloorLayout::kRooms) ? Link(owner) : uint16_t{0},
                                     .flags = flag};
    }

    template <size_t N>
    static void SetPart(BUILD_MAP_INFO& cell, const PartFor (&table)[N], uint32_t mask) {
        for (const PartFor& entry : table) {
            if (entry.mask != mask) continue;
            cell.owner = entry.part;
            // Doors and screens have no rotation of their own and keep the one that kWalls gave
            // the cell.
            if (entry.rot >= 0) cell.rot = entry.rot;
            return;
        }
    }

    // The sides whose neighbour has a flag.
    uint32_t SidesWith(int x, int y, CellFlag flag) const {
        uint32_t mask = 0;
        for (const Neighbour& to : kNeighbours) {
            if (layout.FlagsAt(x + to.dx, y + to.dy) & flag) mask |= to.side;
        }
        return mask;
    }

    // Neighbouring ways without a common room bit stay closed to each other. A stair opens only to
    // the way it was set for: the down stair lies to the north with rot 0, which matches the north
    // entry of kNeighbours.
    bool IsConnected(const BUILD_MAP_INFO& way, const BUILD_MAP_INFO* other, const Neighbour& to) const {
        if (!other || !(way.link & other->link) || IsPlainRoom(other->flags)) return false;
        return !(other->flags & (kCellDownStair | kCellUpStair)) || other->rot == to.stairRot;
    }

    void mapPartsFilter() {
        static constexpr uint32_t kAllSides = 15;
        static constexpr float kShelfChance = 50;
        for (int y = 0; y < kFloorSide; y++) {
            for (int x = 0; x < kFloorSide; x++) {
                BUILD_MAP_INFO& cell = *layout.CellAt(x, y);
                // Flags, links and the stairs' rot stay the same throughout this pass, so
                // neighbours that already have their part still answer correctly. Later lines
                // overwrite earlier ones: a door in the north wall first gets kRoomWall and then,
                // with room on sides 14, kRoomDoor.
                const uint32_t flags = cell.flags;
                if (flags & kCellWay) {
                    uint32_t closed = kAllSides;
                    for (const Neighbour& to : kNeighbours) {
                        if (IsConnected(cell, layout.CellAt(x + to.dx, y + to.dy), to)) closed &= ~to.side;
                    }
                    SetPart(cell, kWays, closed);
                }
                const uint32_t room = SidesWith(x, y, kCellRoom);
                if (flags & kCellRoom) SetPart(cell, kWalls, kAllSides & ~room);
                if (flags & kCellDoor) SetPart(cell, kDoors, room);
                if (flags & kCellNiche) cell = {kNiche, 0, cell.link, flags};
                if (flags & kCellObject) {
                    cell = {random.Percentage() <= kShelfChance ? kShelf : kPump, 0, cell.link, flags};
                }
                const uint32_t screen = SidesWith(x, y, kCellScreen);
                // At the north end of an upright screen the room goes on to the east, west and
                // south (14) and the screen to the south (8): 14 << 4 | 8 is 0xE8, kScreenEnd.
                if (flags & kCellScreen) SetPart(cell, kScreens, screen | room << 4);
                if (flags & kCellScreenDoor) SetPart(cell, kScreenDoors, screen);
                if (flags & kCellDownStair) cell.owner = kDownStair;
                if (flags & kCellUpStair) cell.owner = kUpStair;
                if (flags & kCellStart) cell.owner = kStart;
            }
        }
    }

    std::span<const MAP_ROOM> Rooms() const {
        return std::span(layout.rooms).first(static_cast<size_t>(layout.roomCount));
    }

    CRandom& random;
    FloorLayout& layout;
};

}  // namespace

// The fraction is cut off: a draw of 250000 gives code 2.
int DrawMapCode(CRandom& random) { return static_cast<int>(static_cast<double>(random.DrawFloat()) / 100000); }

FloorLayout GenerateFloor(CRandom& random, int rooms, bool full) {
    FloorLayout layout;
    FloorGenerator(random, layout).Run(rooms, full);
    return layout;
}

FloorLayout GenerateFloorOfCode(int code, int rooms, CRandom& random) {
    // The step is the number of codes, so two codes don't share a seed: code 5 tries 5, then
    // 21480, then 42955. The caller's random is replaced on each try and keeps the state after the
    // accepted floor.
    for (int seed = code;; seed += kMapCodes) {
        random = CRandom(static_cast<uint32_t>(seed));
        const FloorLayout layout = GenerateFloor(random, rooms, true);
        if (IsWholeFloor(layout, true)) return layout;
    }
}
