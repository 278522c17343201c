// Whether one sees the hero wherever he stands, in all towns as planned and in all small places: the stick turns the
// view round him, and the picture's depth tells how much of him nothing covers. The development menu leads there.
//
//     build/release/game_runs --gtest_filter='*LookRound*'
//
// GAME_ROUND=60 looks at so many places of each. GAME_ROUND_SHOW=1 takes a picture whenever he is hidden.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <set>
#include <utility>
#include <vector>

#include "graphics/vecmath.h"
#include "runs/developer.h"
#include "runs/eyewitness.h"
#include "runs/town_player.h"
#include "town/hero/way_out.h"
#include "town/town_world.h"

namespace {

constexpr int kSides = 8;

int looks, hidden;

Play Arrive(int map) {
    looks = hidden = 0;
    co_await BeginInBuiltTown(map);
    co_await PressUntil(kPadCross, WalksInTown, "the end of the arrival");
    SetPatience(0);
}

std::vector<Vector> PlacesToStand() {
    constexpr float kPace = 20;
    std::vector<Vector> places = {TownWorld.MainChara.GetPosition()};
    std::set<std::pair<long, long>> seen;
    for (size_t i = 0; i < places.size(); i++) {
        for (int way = 0; way < kSides; way++) {
            Vector at = places[i];
            if (!WalkStraight(at, static_cast<float>(way) * 2 * kPi / kSides, kPace)) continue;
            if (seen.emplace(std::lround(at.x / kPace), std::lround(at.z / kPace)).second) places.push_back(at);
        }
    }
    return places;
}

Play LookRound(const Vector at) {
    constexpr int kTurns = 26, kSettles = 25, kDrawn = 3;  // frames
    constexpr float kHidden = 0.4f;
    for (int side = 0; side < kSides; side++) {
        if (!WalksInTown()) co_await SeeScene();
        TownWorld.MainChara.SetPosition(at);
        LookAway(true);
        if (side == 0) co_await Wait(2 * kSettles);  // it comes from afar
        co_await Hold({.rx = 255}, kTurns);
        co_await Wait(kSettles);
        LookAway(false);
        co_await Wait(kDrawn);
        looks++;
        const float share = SeenShare(BodyAt(TownWorld.MainChara.GetPosition()), *TownWorld.NowCamera);
        if (share > kHidden) continue;
        hidden++;
        std::printf("hidden %d: at %.0f %.0f, view from %.1f\n", hidden, at.x, at.z, TownWorld.MainCamera.GetAngle());
        if (Asked("GAME_ROUND_SHOW")) Show(std::to_string(hidden));
    }
}

class LookRoundTowns : public testing::TestWithParam<std::pair<const char*, int>> {};

TEST_P(LookRoundTowns, ShowsHimWhereverHeStands) {
    constexpr float kMostHidden = 0.15f;  // with few looks: one bush is eight of them
    const auto& [name, map] = GetParam();
    PlayGame(std::string("round-") + name, [map = map]() -> Play {
        co_await Arrive(map);
        const std::vector<Vector> places = PlacesToStand();
        const size_t count = static_cast<size_t>(Asked("GAME_ROUND", 10));
        for (size_t i = 0; i < count; i++) co_await LookRound(places[places.size() * i / count]);
    });
    std::printf("%s: hidden in %d of %d looks\n", name, hidden, looks);
    EXPECT_LT(static_cast<float>(hidden), kMostHidden * static_cast<float>(looks));
}
INSTANTIATE_TEST_SUITE_P(Run, LookRoundTowns,
                         testing::Values(std::pair{"brellin", 0}, std::pair{"tavoraki", 1}, std::pair{"vovazi", 2},
                                         std::pair{"quessa", 3}, std::pair{"rorezo", 4}, std::pair{"ropewalk", 14},
                                         std::pair{"brickfield", 23}, std::pair{"lockhouse", 42},
                                         std::pair{"bridge", 37}, std::pair{"roadsend", 40}, std::pair{"garden", 60}),
                         [](const auto& info) { return std::string(info.param.first); });

// Its wall reaches up to his chest.
TEST(Run, LookRoundBesideTheLock) {
    PlayGame("round-lock", []() -> Play {
        constexpr int kLockHouse = 42;
        co_await Arrive(kLockHouse);
        co_await LookRound({-215, 0, 32, 1});
    });
    EXPECT_EQ(looks, kSides);
    EXPECT_EQ(hidden, 0);
}

}  // namespace
