/*
 * Holds the rectangles in which things may lie, for each kind of part, and picks the table that
 * suits a dungeon. The longer tables are joined from the shorter ones at compile time. Callers get
 * a view of constant data that lasts as long as the program, so there is nothing to release.
 */
#include "dungeon/free_areas.h"

#include <algorithm>
#include <array>

using Rect = FREE_AREA::Rect;

// A rectangle is its low corner, then its high corner; here 4 by 4 around the middle.
static constexpr Rect kWayArea = {-2, -2, 2, 2};
static constexpr Rect kScreenSides[] = {{-8, -6, -4, 6}, {4, -6, 8, 6}};  // of one that runs north and south
static constexpr Rect kScreenEndSides[] = {{-8, 4, -4, 8}, {4, 4, 8, 8}};
static constexpr Rect kDoorSides[] = {{-8, 2, -4, 8}, {4, 2, 8, 8}};

// A row has the part, the number of rectangles, a turn and the rectangles. The number has to match
// the list after it. Turned walls and corners repeat the same rectangles and differ in the turn
// alone.
static constexpr FREE_AREA kRoomAndWays[] = {
    {kWay, 1, 0, {{-2, -4, 2, 4}}},
    {kWayBend, 1, 0, {kWayArea}},
    {kWayCross, 1, 0, {kWayArea}},
    {kWayJunction, 1, 0, {kWayArea}},
    {kWayEnd, 1, 0, {kWayArea}},
    {kRoomWall, 1, 0, {{-8, 0, 8, 8}}},
    {kRoomWall + 1, 1, 1, {{-8, 0, 8, 8}}},
    {kRoomWall + 2, 1, 2, {{-8, 0, 8, 8}}},
    {kRoomWall + 3, 1, 3, {{-8, 0, 8, 8}}},
    {kRoomCorner, 1, 0, {{3, 3, 8, 8}}},
    {kRoomCorner + 1, 1, 1, {{3, 3, 8, 8}}},
    {kRoomCorner + 2, 1, 2, {{3, 3, 8, 8}}},
    {kRoomCorner + 3, 1, 3, {{3, 3, 8, 8}}},
    {kRoomFloor, 1, 0, {{-8, -8, 8, 8}}},
};
static constexpr FREE_AREA kDoorsAndScreens[] = {
    {kRoomDoor, 2, 0, {kDoorSides[0], kDoorSides[1]}},
    {kRoomDoor + 1, 2, 1, {kDoorSides[0], kDoorSides[1]}},
    {kRoomDoor + 2, 2, 2, {kDoorSides[0], kDoorSides[1]}},
    {kRoomDoor + 3, 2, 3, {kDoorSides[0], kDoorSides[1]}},
    {kScreenEnd, 2, 0, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenEnd + 1, 2, 1, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenEnd + 2, 2, 2, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenEnd + 3, 2, 3, {kScreenEndSides[0], kScreenEndSides[1]}},
    {kScreenDoor, 2, 0, {kScreenSides[0], kScreenSides[1]}},
    {kScreenDoor + 1, 2, 1, {kScreenSides[0], kScreenSides[1]}},
    {kScreen, 2, 0, {kScreenSides[0], kScreenSides[1]}},
    {kScreen + 1, 2, 1, {kScreenSides[0], kScreenSides[1]}},
};
static constexpr FREE_AREA kPumpSide[] = {{kPump, 1, 0, {{-8, 4, 8, 8}}}};

// Copies the tables one after another into an array of their total length: 14 and 12 rows make 26,
// and the pump row makes 27.
template <size_t... Sizes>
static constexpr auto Join(const FREE_AREA (&... tables)[Sizes]) {
    std::array<FREE_AREA, (Sizes + ...)> all{};
    auto end = all.begin();
    ((end = std::ranges::copy(tables, end).out), ...);
    return all;
}
static constexpr auto kAllAreas = Join(kRoomAndWays, kDoorsAndScreens);
static constexpr auto kAllAndPumps = Join(kRoomAndWays, kDoorsAndScreens, kPumpSide);

std::span<const FREE_AREA> GetFreeAreas(const DungeonRow& dungeon) {
    // Tested first, so bareDoors wins over findsAtPumps: such a dungeon gets neither doors,
    // screens nor pumps.
    if (dungeon.bareDoors) return kRoomAndWays;
    if (dungeon.findsAtPumps) return kAllAndPumps;
    return kAllAreas;
}
