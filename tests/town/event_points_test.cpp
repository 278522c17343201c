/*
 * Feeds hand-made function records of map parts into a small table of event points, then asks what
 * a hero at a given place and facing meets there. The table starts with one map jump that waits
 * for its door, and save data and map flags decide whether a box is there. The last test stands
 * apart and checks the town's clock: its periods, ranges that wrap round, and the conversion of
 * hours.
 */
#include "town/map/event_points.h"

#include <gtest/gtest.h>

#include <cstring>

#include "actors/part_formats.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"
#include "party/day_time.h"
#include "party/journey.h"
#include "party/map_flags.h"
#include "party/save_data.h"
#include "town/map/map_parts.h"

namespace {

// Fields that aren't passed, such as the flag, are zero. The position's w becomes 1 whatever the
// caller wrote, so the tests can leave it 0.
EPARTS_FUNC_DATA Function(int kind, int id, Vector pos, Vector value = {}) {
    EPARTS_FUNC_DATA function{};
    function.kind = kind;
    function.id = id;
    function.pos = {pos.x, pos.y, pos.z, 1};
    function.value = value;
    return function;
}

class EventPoints : public testing::Test {
protected:
    // Save data and map number are global, so they are reset before each test, or a box opened in
    // one would stay open in the next.
    void SetUp() override {
        SaveData->Initialize();
        MapNo = 0;
        points[1].kind = ED_EVENT_POINT::kMapJump;  // as the map description leaves it
        points[1].id = 3;
        std::strcpy(points[1].name, "i01e01");
    }

    // What the hero meets; null: nothing.
    const ED_EVENT_POINT* At(Vector pos, float facing, float time = 0) {
        // The point is only read after EdGetEvent has reported a hit, as nothing sets it here
        // before.
        ED_EVENT_PARAM param;
        return EdGetEvent(points, &param, pos, {0, facing, 0, 0}, time) ? param.point : nullptr;
    }

    ED_EVENT_POINT points[8];
};

TEST_F(EventPoints, ADoorIsThereOnceItsPartHasLoaded) {
    EXPECT_EQ(At({0, 0, 100, 1}, 0), nullptr);
    const EPARTS_FUNC_DATA functions[] = {
        Function(kFuncItemBox, 0, {50, 0, 0, 0}, {5, 1, 0, 0}),  // must not take the waiting door's place
        Function(kFuncDoor, 3, {0, 0, 100, 0}, {42, 0, 0, 0}),
        Function(kFuncDoorLeft, 3, {}, {2, 0, 0, 0}),
        Function(kFuncDoorCamera, 3, {7, 8, 9, 0}),
        Function(kFuncDoor, 4, {0, 0, 900, 0}),  // of another door
    };
    const int16_t links[] = {1, 0, -1};
    // The result counts newly taken slots. Only the box takes one: the records of door 3 go into
    // the jump waiting in slot 1, and door 4 adds nothing.
    EXPECT_EQ(EdInitEventPoint(nullptr, links, functions, points), 1);
    const ED_EVENT_POINT* const door = At({0, 0, 95, 1}, 0.8f);
    ASSERT_EQ(door, &points[1]);
    EXPECT_EQ(door->param[ED_EVENT_POINT::kDoorOpening], -1);
    // The records of one id are merged: the kind 2 comes from kFuncDoorLeft, the event 42 from
    // kFuncDoor, and the target from the place of kFuncDoorCamera.
    EXPECT_EQ(door->param[ED_EVENT_POINT::kDoorKind], 2);
    EXPECT_EQ(door->param[ED_EVENT_POINT::kDoorEvent], 42);
    EXPECT_EQ(door->target, (Vector{7, 8, 9, 1}));
    // Together with the hit above this pins the limits: a facing of 0.8 still counts and 0.82
    // doesn't, a distance of 5 does and 11 doesn't.
    EXPECT_EQ(At({0, 0, 95, 1}, 0.82f), nullptr) << "the hero looks past it";
    EXPECT_EQ(At({0, 0, 89, 1}, 0), nullptr) << "too far";
    EXPECT_EQ(points[2].kind, ED_EVENT_POINT::kItemBox);
    EXPECT_EQ(points[0].kind, ED_EVENT_POINT::kNone);
}

TEST_F(EventPoints, ItemBoxesAreReachedAndWalkedAroundUntilTheyAreOpen) {
    EPARTS_FUNC_DATA box = Function(kFuncItemBox, 0, {0, 10, 0, 0}, {5, 1, 3, 0});
    box.flag = 9;
    EdInitEventPoint(nullptr, {}, {&box, 1}, points);
    CCPoly walls[4];
    // Gives whether the box is met and how many wall polygons it puts around itself. The facing is
    // the same each time, so only place, floor and flag make a difference.
    const auto isThere = [&](Vector player) {
        const bool met = At(player, 2) != nullptr;
        return std::pair(met, EdEventPointCpPoly(player, points, walls, 0));
    };
    // The box asks for floor 3 in its third value, while the save counts floors from 0: 1 is the
    // second floor, 2 the third.
    SaveData->GetDngStatus()->deepestFloor[0] = 1;
    EXPECT_EQ(isThere({8, 10, 0, 1}), std::pair(false, 0)) << "the third floor hasn't been reached";
    SaveData->GetDngStatus()->deepestFloor[0] = 2;
    EXPECT_EQ(isThere({8, 10, 0, 1}), std::pair(true, 2));
    // Height isn't judged evenly: 1.5 above the box is already too much, but 20 below it still
    // reaches.
    EXPECT_FALSE(isThere({8, 11.5f, 0, 1}).first) << "it lies below the hero";
    EXPECT_TRUE(isThere({8, -10, 0, 1}).first);
    EXPECT_FALSE(isThere({15, 10, 0, 1}).first);
    EdSetMapFlag(9, 1);
    EXPECT_EQ(isThere({8, 10, 0, 1}), std::pair(false, 0)) << "it is open";
}

TEST_F(EventPoints, TheSmallestPointAroundTheHeroCounts) {
    const EPARTS_FUNC_DATA functions[] = {Function(kFuncItemBox, 0, {0, 0, 3, 0}), Function(kFuncLadderFoot, 1, {}),
                                          Function(kFuncLadderHead, 1, {0, 80, 0, 0}, {0, 7, 0, 0}),
                                          Function(kFuncLadderFoot, 2, {})};
    // All four records take a slot of their own. The foot still learns from the head with the same
    // id where it leads: height 80, and the 7 in its second value.
    EXPECT_EQ(EdInitEventPoint(nullptr, {}, functions, points), 4);
    const ED_EVENT_POINT* const foot = At({0, 0, 0, 1}, 0);
    ASSERT_NE(foot, nullptr);
    EXPECT_EQ(foot->kind, ED_EVENT_POINT::kLadderFoot);
    EXPECT_EQ(foot->id, 1) << "of two alike the first";
    EXPECT_EQ(foot->target.y, 80);
    EXPECT_EQ(foot->param[1], 7);
    EXPECT_EQ(At({0, 80, 0, 1}, 0), nullptr);
    EXPECT_NE(At({0, 80, 0, 1}, kPi), nullptr) << "down one climbs backwards";
}

TEST_F(EventPoints, AFullTableTakesNoMore) {
    std::vector<EPARTS_FUNC_DATA> functions(20, Function(kFuncItemBox, 0, {}));
    // Of 8 slots, the first stays unused and the second holds the map jump, so 6 of the 20 boxes
    // fit.
    EXPECT_EQ(EdInitEventPoint(nullptr, {}, functions, points), 6);
    EXPECT_EQ(points[1].kind, ED_EVENT_POINT::kMapJump);
}

TEST(DayTime, PeriodsAndHours) {
    const struct {
        float time;
        int period;
    } periods[] = {{0, kPeriodNoon},       {2.5f, kPeriodEvening},   {5.5f, kPeriodNight},
                   {8.5f, kPeriodMorning}, {11.49f, kPeriodMorning}, {11.5f, kPeriodNoon}};
    // A period includes its first moment: 11.49 is still morning, 11.5 is noon. Noon runs on over
    // the end of the clock at 12 to 2.5.
    for (const auto& c : periods) EXPECT_EQ(EdGetTime(c.time), c.period) << c.time;
    // A range whose start is greater than its end wraps: 11.8 lies between 11.5 and 2.5, and 5
    // doesn't.
    EXPECT_TRUE(EdCheckTime(11.8f, 11.5f, 2.5f));
    EXPECT_FALSE(EdCheckTime(5, 11.5f, 2.5f));
    EXPECT_TRUE(EdCheckTime(7, 3, 3)) << "always";
    for (const float hour : {1.0f, 9.5f, 10.0f, 23.0f}) EXPECT_EQ(InvertTime(ConvertTime(hour)), hour);
}

}  // namespace
