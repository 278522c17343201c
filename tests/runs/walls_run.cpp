// Whether one sees the hero beside walls, posts and racks below: the stick turns the view round him, and the picture's
// depth tells how much of him nothing covers, and how much of the floor isn't there. The development menu leads there.
//
//     build/release/game_runs --gtest_filter='Run/Walls.*'
//
// GAME_WALLS=60 looks at so many places in each dungeon. GAME_WALLS_SHOW=1 takes a picture of each bad look.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <random>

#include "actors/poly_query.h"
#include "battle/dungeon_services.h"
#include "battle/monster_record.h"
#include "dungeon/dungeon_map.h"
#include "graphics/mglib.h"
#include "graphics/vecmath.h"
#include "platform/gs_memory.h"
#include "runs/developer.h"
#include "runs/dungeon_player.h"
#include "runs/eyewitness.h"

namespace {

int looks, hidden, empty;

// Right before the first thing on some way from some cell.
Vector SomeWall(std::minstd_rand& dice) {
    constexpr float kFar = 120, kBody = 8;
    static CCPoly polys[4000];
    int cell;
    do {
        cell = static_cast<int>(dice() % kFloorCells);
    } while (!(NowDngMap->layout.cells[cell].flags & (kCellRoom | kCellWay)));
    Vector from = CellCentre(cell % kFloorSide, cell / kFloorSide), hit;
    from.y = 6;
    const float heading = static_cast<float>(dice() % 628) / 100, x = std::sin(heading), z = std::cos(heading);
    const Vector to = {from.x + kFar * x, from.y, from.z + kFar * z, 1};
    const std::span walls(polys, static_cast<size_t>(NowDngMap->setCollisionData(polys, from, kFar, 1)));
    if (CheckHit(hit, walls, from, to, 1, 0) < 0) hit = to;
    return {hit.x - kBody * x, 0, hit.z - kBody * z, 1};
}

// Of the picture's lower half: where nothing was drawn. On roofs one sees what lies beside them.
float EmptyShare() {
    if (NowDngMap->bgModel[0]) return 0;
    constexpr int kStep = 8, kRows = kFieldHeight / 2;
    int all = 0, none = 0;
    for (int y = kRows; y < 2 * kRows; y += kStep) {
        uint32_t row[kFieldWidth];
        GsReadPixels({mgZBufferAdr, kFieldWidth / 64, kPSMZ24}, 0, y, row);
        for (int x = 0; x < kFieldWidth; x += kStep) all++, none += row[x] == 0;
    }
    return static_cast<float>(none) / static_cast<float>(all);
}

Play LookRound(const Vector at) {
    constexpr int kSides = 16, kTurns = 12, kDrawn = 3;  // frames
    constexpr float kHidden = 0.5f, kEmpty = 0.15f;
    for (int slot = 0; slot < kMonsters; slot++)  // nobody disturbs him
        MainMonstorUnit.slot[slot].state = MONSTOR_STATUS::kFree;
    CharaMain.SetPosition(at);
    co_await Wait(60);
    for (int side = 0; side < kSides && WalksOnFloor(); side++) {
        LookAway(true);
        co_await Hold({.rx = 255}, kTurns - kDrawn);
        LookAway(false);
        co_await Hold({.rx = 255}, kDrawn);
        const bool isHidden = SeenShare(BodyOfHero()) < kHidden;
        const bool isEmpty = EmptyShare() > kEmpty;
        looks++;
        hidden += isHidden;
        empty += isEmpty;
        if (Asked("GAME_WALLS_SHOW") && (isHidden || isEmpty)) Show(std::to_string(looks));
    }
    LookAway(true);
}

class Walls : public testing::TestWithParam<int> {};

TEST_P(Walls, DontHideHim) {
    constexpr int kFloor = 3, kOnFloor = 6;  // a random floor everywhere
    looks = hidden = empty = 0;
    PlayGame("walls-" + std::to_string(GetParam()), []() -> Play {
        std::minstd_rand dice(static_cast<uint32_t>(GetParam() + 1));
        LookAway(true);
        co_await Wait(60);
        for (int place = 0; place < Asked("GAME_WALLS", kOnFloor); place++) {
            if (place % kOnFloor == 0) co_await BeginOnFloor(GetParam(), kFloor);
            co_await LookRound(SomeWall(dice));
        }
    });
    std::printf("dungeon %d: hidden in %d and empty in %d of %d looks\n", GetParam(), hidden, empty, looks);
    EXPECT_GT(looks, 0);
    EXPECT_EQ(hidden, 0);
    EXPECT_EQ(empty, 0);
}
INSTANTIATE_TEST_SUITE_P(Run, Walls, testing::Range(0, kDungeons));

}  // namespace
