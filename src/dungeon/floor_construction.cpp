// From a layout to a floor: a locked door and its key, doors for single members, loose roofs in the mist.

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "battle/dungeon_services.h"
#include "core/numbers.h"
#include "dungeon/dungeon_map.h"
#include "graphics/vecmath.h"
#include "party/party_status.h"

static constexpr int kTries = 10000;  // for a place that may not exist

namespace {

// Cells as indices, x + kFloorSide * y, in the order found. Those past the 63rd are dropped
// without notice, and Draw needs at least one.
struct CellList {
    static constexpr int kMost = 63;
    int cell[kMost];
    int count = 0;

    void Add(int index) {
        if (count < kMost) cell[count++] = index;
    }
    int Draw() const { return cell[RandomBelow(count)]; }
};

}  // namespace

static bool IsNextToLockedDoor(const FloorLayout& layout, int x, int y) {
    constexpr int kAround[][2] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
    return std::ranges::any_of(kAround,
                               [&](const auto& d) { return layout.FlagsAt(x + d[0], y + d[1]) & kCellLocked; });
}

static CellList FindParts(const CDungeonMap& map, int first, int last) {
    CellList list;
    for (int y = 1; y < 15; y++) {
        for (int x = 1; x < 15; x++) {
            const int part = map.cells[x + kFloorSide * y].part;
            if (part < first || part > last) continue;
            // Depends on kCellLocked in the layout, which GetRoomLinkInfo sets; it keeps a
            // member's part from standing directly before the locked door.
            if (first == kWay && IsNextToLockedDoor(map.layout, x, y)) continue;
            list.Add(x + kFloorSide * y);
        }
    }
    return list;
}

static CellList FindWays(const CDungeonMap& map) { return FindParts(map, kWay, kWay); }
static CellList FindDoors(const CDungeonMap& map) { return FindParts(map, kRoomDoor, kRoomDoor + 3); }

namespace {

// What only one member opens: a door's part and so much, or a part in place of a straight way.
struct HeroPart {
    bool onDoor;
    int part;
};
// Indexed by member. With onDoor the number is added to the door's part, so the door keeps its
// direction: kRoomDoor + 2 becomes kRoomDoor + 48 with 46. Otherwise the number replaces the way's
// part.
constexpr HeroPart kHeroParts[kMembers] = {{false, kBlind}, {true, 46},    {true, 51},
                                           {true, 55},      {false, kGap}, {false, kFrozenDoor}};

}  // namespace

// How many places there were.
static int PlaceHeroPart(CDungeonMap& map, const HeroPart& part) {
    const CellList list = part.onDoor ? FindDoors(map) : FindWays(map);
    if (list.count == 0) return 0;
    MAPPARTS& cell = map.cells[list.Draw()];
    // The changed cell no longer counts as a plain way or door, so a second call picks another
    // place.
    cell.part = part.onDoor ? cell.part + part.part : part.part;
    return list.count;
}

int CDungeonMap::SetCharaDoor(int member) {
    if (!Within(member, kMembers) || (member == kPell && UserStatus->partySize < 2)) return 0;
    return PlaceHeroPart(*this, kHeroParts[member]);
}

// Which member's part a floor of a dungeon gets, by a lot of 0 to 99. The first that fits counts.
static void PlaceHeroPartByLot(CDungeonMap& map, const DungeonRow& dungeon, int floor, int lot) {
    for (const DungeonRow::Bar& bar : dungeon.bars) {
        // A member has joined when partySize is greater than his index. floor counts from 0 and
        // firstFloor from 1, hence the + 1.
        if (UserStatus->partySize <= bar.member || floor + 1 < bar.firstFloor) continue;
        if (lot < bar.from || lot >= bar.below) continue;
        // A bar that fits the lot but finds no place doesn't end the search: a later bar with an
        // overlapping range still gets its turn.
        if (PlaceHeroPart(map, kHeroParts[bar.member]) > 0) return;
    }
}

// Dungeons with blindsFrom 0 get nothing. A floor in a member's zone gets one part at most;
// elsewhere two separate lots are drawn, so kPell's part and one from the bars can stand on the
// same floor.
static void BuildCharaSpecialParts(CDungeonMap& map) {
    const DungeonRow& dungeon = ThisDungeon();
    const int floor = UserStatus->floor;
    const int zone = UserStatus->zone;
    if (dungeon.blindsFrom == 0) return;
    if (Within(zone, kMembers)) {
        // kRuda's zone gets kPell's part. The number drawn here isn't used, but it moves the
        // random sequence on, so without it the rest of the floor would come out differently.
        if (zone == kRuda) RandomBelow(100);
        map.SetCharaDoor(zone == kRuda ? int{kPell} : zone);
        return;
    }
    const int lot = RandomBelow(100);
    // 51 to 99 pass, which is 49 lots in 100.
    if (lot > 50 && floor + 1 >= dungeon.blindsFrom) map.SetCharaDoor(kPell);
    PlaceHeroPartByLot(map, dungeon, floor, RandomBelow(100));
}

namespace {

// Which side of a door each cell belongs to, seen from the door.
class DoorSides {
public:
    DoorSides(const FloorLayout& layout, int doorX, int doorY) : layout(layout) {
        std::ranges::fill(side, kNone);
        // The door's own mark is neither overwritten nor spread from, so the two sides can meet
        // only by another route.
        Side(doorX, doorY) = kDoor;
    }
    void Seed(int x, int y, int8_t which) {
        if (Within(x, kSide) && Within(y, kSide)) Side(x, y) = which;
    }
    int At(int x, int y) const { return Within(x, kSide) && Within(y, kSide) ? side[x + kSide * y] : kNone; }

    // Repeats whole passes until one changes nothing, since a mark may have to travel against the
    // scan order. Cells on the rim don't spread, which keeps the four neighbours inside the array.
    void Spread() {
        uint32_t mask = 0;
        for (bool changed = true; changed;) {
            changed = false;
            for (int y = 1; y < kSide - 1; y++) {
                for (int x = 1; x < kSide - 1; x++) {
                    if (At(x, y) != kNone && At(x, y) != kDoor) changed |= SpreadFrom(x, y, mask);
                }
            }
        }
    }

private:
    static constexpr int kSide = 16;
    static constexpr int8_t kNone = -1;
    static constexpr int8_t kDoor = 9;

    int8_t& Side(int x, int y) { return side[x + kSide * y]; }

    // From a door to rooms and ways, from a room to its doors, from a way to doors and stairs.
    bool SpreadFrom(int x, int y, uint32_t& mask) {
        const BUILD_MAP_INFO& cell = *layout.CellAt(x, y);
        switch (cell.flags & (kCellRoom | kCellWay | kCellDoor)) {
            case kCellRoom | kCellDoor: mask = kCellRoom | kCellWay; break;
            case kCellRoom: mask = kCellRoom | kCellDoor; break;
            case kCellWay: mask = kCellWay | kCellDoor | kCellDownStair; break;
        }
        constexpr int kAround[][2] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
        bool changed = false;
        for (const auto& [dx, dy] : kAround) {
            const BUILD_MAP_INFO& next = *layout.CellAt(x + dx, y + dy);
            // The first mark to arrive stays. Where a loop joins both sides, the marks depend on
            // the order of the scan, so FindRoomsBefore also asks ReachableCells.
            if (next.owner == -1 || At(x + dx, y + dy) != kNone) continue;
            // Lying side by side isn't enough: the two cells must share a bit in link.
            if (!(next.flags & mask) || !(next.link & cell.link)) continue;
            Side(x + dx, y + dy) = Side(x, y);
            changed = true;
        }
        return changed;
    }

    const FloorLayout& layout;
    int8_t side[kSide * kSide];
};

}  // namespace

static bool FindStair(const CDungeonMap& map, int& stairX, int& stairY) {
    bool found = false;
    for (int y = 0; y < 16; y++) {
        for (int x = 0; x < 16; x++) {
            if (map.cells[x + kFloorSide * y].part != kDownStair) continue;
            stairX = x;
            stairY = y;
            found = true;
            // Leaves only the row, so of several stairs the one in the last row counts.
            break;
        }
    }
    return found;
}

static int DrawDoor(const FloorLayout& layout) {
    static constexpr int kMost = 32;
    CellList doors;
    for (int y = 0; y < 16; y++) {
        for (int x = 0; x < 16; x++) {
            // Doors after the 32nd in scan order can't be drawn.
            if ((layout.FlagsAt(x, y) & kCellDoor) && doors.count < kMost) doors.Add(x + kFloorSide * y);
        }
    }
    return doors.count > 0 ? doors.Draw() : -1;
}

namespace {

struct DoorSide {
    int dx, dy;  // where the way lies that leads to it
    int part;
};
// The direction is in the part's number, which is why GetRoomLinkInfo sets the cell's rot to 0.
constexpr DoorSide kDoorSides[] = {
    {0, -1, kLockedDoor}, {0, 1, kLockedDoor + 2}, {1, 0, kLockedDoor + 1}, {-1, 0, kLockedDoor + 3}};

}  // namespace

// The last one counts. Null: no way leads to it.
static const DoorSide* FindDoorSide(const FloorLayout& layout, int x, int y) {
    const DoorSide* found = nullptr;
    for (const DoorSide& side : kDoorSides) {
        if (layout.FlagsAt(x + side.dx, y + side.dy) & kCellWay) found = &side;
    }
    return found;
}

// The rooms to which the party gets from its stair while the door is locked. How many.
static int FindRoomsBefore(const FloorLayout& layout, int door, const DoorSide& doorSide, int stairX, int stairY,
                           int (&rooms)[FloorLayout::kRooms]) {
    const int x = door % kFloorSide, y = door / kFloorSide;
    DoorSides sides(layout, x, y);
    const bool isUpright = doorSide.dx == 0;
    // The bools count as 0 or 1. For a door at (5, 8) whose way lies above or below, side 0 starts
    // at (5, 7) and side 1 at (5, 9); with the way to the left or right they start at (6, 8) and
    // (4, 8).
    sides.Seed(x + !isUpright, y - isUpright, 0);
    sides.Seed(x - !isUpright, y + isUpright, 1);
    sides.Spread();

    // Corners can fool that: what counts in the end is whether one gets there.
    const int here = sides.At(stairX, stairY + 1);
    const FloorReach reached = ReachableCells(layout, stairX + kFloorSide * stairY, {&door, 1});
    int count = 0;
    for (int i = 0; i < layout.roomCount; i++) {
        const MAP_ROOM& room = layout.rooms[i];
        // One cell stands for the whole room, a step in from its corner on both axes. It must have
        // the same mark as the cell in the row after the stair, and be reached with the door shut.
        const int inside = room.x + 1 + kFloorSide * (room.y + 1);
        if (sides.At(room.x + 1, room.y + 1) == here && reached[static_cast<size_t>(inside)]) rooms[count++] = i;
    }
    if (count == 0) std::printf("//////--------> SET NOOMAL DOOR PUTERR!![%d] ///////// \n", here);
    return count;
}

// Locks a door, and puts its key in a box on the side of the stair that the party comes down.
static void GetRoomLinkInfo(CDungeonMap& map) {
    FloorLayout& layout = map.layout;
    int stairX = 0, stairY = 0;
    const int door = FindStair(map, stairX, stairY) ? DrawDoor(layout) : -1;
    if (door < 0) return;
    // Has to be set before BuildCharaSpecialParts runs, as FindParts reads it there.
    layout.cells[door].flags |= kCellLocked;
    const int x = door % kFloorSide, y = door / kFloorSide;
    const DoorSide* const side = FindDoorSide(layout, x, y);
    if (!side) {
        std::printf("ERROR !!\n");
        return;
    }
    int rooms[FloorLayout::kRooms];
    const int count = FindRoomsBefore(layout, door, *side, stairX, stairY, rooms);
    if (count == 0) return;

    Vector spot{};
    for (int tries = 0;; tries++) {
        if (tries == kTries) return;
        const MAP_ROOM& room = layout.rooms[rooms[RandomBelow(count)]];
        if (map.SearchiDoPutArea(room.x, room.y, room.w, room.h, spot) && map.IsSpotFree(spot, 20)) break;
    }
    // The key is placed first and the door changed last, so a refused box can't leave a locked
    // door without its key.
    if (map.SetTreasureBox(spot, ThisDungeon().roomKey, MAP_ITEM_BOX::kSmall) < 0) return;
    // keyX and keyY keep their fraction. Half a cell is added because FindSealedCells cuts them
    // with ToInt: a spot at 2.6 cells becomes 3.1 and then 3.
    map.lockDoor = {.active = 1,
                    .doorX = x,
                    .doorY = y,
                    .keyX = (spot.x + kCellSize / 2) / kCellSize,
                    .keyY = (spot.z + kCellSize / 2) / kCellSize};
    map.cells[door].part = side->part;
    map.cells[door].rot = 0;
}

// Where only some get to: past seals, and past a locked door whose key lies there.
static FloorReach FindSealedCells(const CDungeonMap& map) {
    int stairX = 0, stairY = 0;
    if (!FindStair(map, stairX, stairY)) return {};
    const int stair = stairX + kFloorSide * stairY;
    int locked[kFloorCells];
    size_t count = 0;
    for (int i = 0; i < kFloorCells; i++) {
        if (IsSealed(map.cells[i].part)) locked[count++] = i;
    }
    // At first only the seals are shut, and the locked door counts as open.
    FloorReach open = ReachableCells(map.layout, stair, {locked, count});
    const MAP_LOCK_DOOR& door = map.lockDoor;
    // With the key behind a seal, whoever can't pass the seal can't open the door either. The door
    // then joins the shut cells and the reach is worked out again.
    if (door.active && !open[static_cast<size_t>(ToInt(door.keyX) + kFloorSide * ToInt(door.keyY))]) {
        locked[count++] = door.doorX + kFloorSide * door.doorY;
        open = ReachableCells(map.layout, stair, {locked, count});
    }
    return ~open;
}

// Whether nothing stands on a square of cells. What lies outside the grid is free.
static bool IsEmptySquare(CDungeonMap& map, int x, int y, int size) {
    for (int row = y; row < y + size; row++) {
        for (int column = x; column < x + size; column++) {
            const MAPPARTS* cell = map.CellAt(column, row);
            if (cell && cell->part != -1) return false;
        }
    }
    return true;
}

// Loose roofs beside the ways, in three sizes.
static void buildDummyModel(CDungeonMap& map) {
    static constexpr float kPlace[] = {80, 160, 240};  // from the corner of the cells that it needs
    static constexpr int kCells[] = {2, 2, 3};
    map.dummyCount = 0;
    for (int tries = 0; tries < 10002 && map.dummyCount < CDungeonMap::kDummies; tries++) {
        // From -1 to 19: a roof may hang over the grid's edge, since IsEmptySquare takes what lies
        // outside for free.
        const int x = RandomBelow(21) - 1;
        const int y = RandomBelow(21) - 1;
        const int kind = RandomBelow(3);
        if (!IsEmptySquare(map, x, y, kCells[kind])) continue;
        const Vector corner = CellCentre(x, y);
        const Vector pos = {corner.x + kPlace[kind], 0, corner.z + kPlace[kind], 1};

        const auto placed = std::span(map.dummyPos).first(static_cast<size_t>(map.dummyCount));
        // 0, 40 or 80, by the kind of the new roof alone. Kind 0 is never refused for nearness, as
        // no distance is below 0.
        const float apart = 40.0f * static_cast<float>(kind);
        if (std::ranges::any_of(placed, [&](const Vector& other) { return DistVector(other, pos) < apart; })) continue;
        bool isNearStart = false;
        for (int i = 0; i < kFloorCells; i++) {
            if (map.cells[i].part != kStart) continue;
            const Vector start = CellCentre(i % kFloorSide, i / kFloorSide);
            const float distance = std::hypot(start.x + 80 - pos.x, start.z + 80 - pos.z);
            // The roof must keep 2, 3 or 4 cells away, by its kind.
            isNearStart |= distance < static_cast<float>(kind + 2) * kCellSize;
        }
        if (isNearStart) continue;
        map.dummyPos[map.dummyCount] = pos;
        map.dummyKind[map.dummyCount++] = kind;
    }
}

void CDungeonMap::DrawGateKey() {
    const auto& keys = ThisDungeon().gateKeys;
    gateKeyNo = keys.item[keys.count > 1 ? RandomBelow(keys.count) : 0];
}

// The steps build on each other: the locked door must be flagged before the members' parts look
// for ways, and sealed can be worked out only when both are in place. With random 0 a floor gets
// neither.
void CDungeonMap::buildRandomMap(int rooms, int random) {
    static constexpr int kLockedDoorChance = 51;
    ClearContents();
    // GetRoomLinkInfo may return without locking a door, so the previous floor's record must be
    // gone by then.
    lockDoor = {};
    if (random) {
        mapCode = DrawMapCode(GameRandom);
        layout = GenerateFloorOfCode(mapCode, rooms, GameRandom);
    } else {
        do {
            layout = GenerateFloor(GameRandom, rooms, false);
        } while (!IsWholeFloor(layout, false));
    }
    for (int i = 0; i < kFloorCells; i++) {
        cells[i].part = layout.cells[i].owner;
        cells[i].rot = layout.cells[i].rot;
    }

    dummyCount = 0;
    if (ThisDungeon().looseThings) buildDummyModel(*this);
    // The lot is drawn before random is tested, so a floor with random 0 uses up the draw as well.
    // 0 to 50 pass, 51 in 100.
    if (RandomBelow(100) < kLockedDoorChance && random) GetRoomLinkInfo(*this);
    if (random) BuildCharaSpecialParts(*this);
    sealed = FindSealedCells(*this);
    DrawGateKey();
    // Comes after the roofs: set earlier, kEdge would make the last column count as occupied in
    // IsEmptySquare.
    for (int y = 0; y < kFloorSide; y++) *CellAt(kFloorSide - 1, y) = {.part = kEdge};
    std::printf("map build success!!\n");
}
