// Goes through every place of the road, as the development menu has built it, from where one arrives to the way down,
// and looks round: build/pictures/PLACE-N.png.

#include <gtest/gtest.h>

#include <vector>

#include "core/map_numbers.h"
#include "game/mode_machine_local.h"
#include "party/journey.h"
#include "runs/developer.h"
#include "runs/town_player.h"

namespace {

struct Place {
    const char* name;
    int map;
    std::vector<std::pair<float, float>> way;  // x, z
    int below = kMapNone;                      // the dungeon, and where it is entered
    std::pair<float, float> down = {};
};

// GoogleTest finds this through argument-dependent lookup and prints the name in its messages;
// without it the struct would come out as raw bytes.
void PrintTo(const Place& place, std::ostream* out) { *out << place.name; }

class Places : public testing::TestWithParam<Place> {};

Play Enter(int map) {
    co_await BeginInBuiltTown(map);
    co_await PressUntil(kPadCross, WalksInTown, "the end of the arrival");
    co_await Wait(60);
}

TEST_P(Places, FromTheArrivalToTheWayDown) {
    const Place& place = GetParam();
    // The closure holds the reference that the coroutine reads after each pause, so it must
    // outlive the run. PlayGame keeps it, as it returns only when the run is over.
    PlayGame(place.name, [&place]() -> Play {
        co_await Enter(place.map);
        // 0 is the arrival, and each point of the way adds one: the seven points of tavoraki end
        // with tavoraki-7.
        int picture = 0;
        Show(std::to_string(picture++));
        for (const auto& [x, z] : place.way) {
            co_await WalkTo(x, z);
            Show(std::to_string(picture++));
        }
        if (place.below == kMapNone) co_return;
        const auto [x, z] = place.down;
        // The direction is reckoned anew each frame, until the town's mode ends. Running out of
        // the 1800 frames is no failure yet: PressUntil gives up later if the dungeon's map
        // doesn't come.
        for (int i = 0; i < 1800 && mode == kModeTown; i++) co_await NextFrame{TowardInTown(x, z)};
        co_await PressUntil(
            kPadCross, [&place] { return MapNo == place.below; }, "the way down");
    });
}

const Place kPlaces[] = {
    {"tavoraki",
     1,
     {{1550, 1150}, {1390, 1300}, {1130, 1450}, {350, 2150}, {350, 2300}, {350, 2420}, {350, 2150}},
     201,
     {190, 1700}},
    {"vovazi",
     2,
     {{780, 550}, {1000, 560}, {1250, 450}, {1600, 900}, {1450, 1250}, {620, 1450}, {420, 1200}},
     202,
     {1000, 350}},
    {"quessa", 3, {{350, 900}, {800, 650}}, 203, {350, 1530}},
    {"rorezo", 4, {{500, 470}}, 204, {540, 240}},
    {"ropewalk", 14, {{-500, 60}}},
    {"brickfield", 23, {{120, -160}}},
    {"lockhouse", 42, {{-500, 240}}},
    {"roadsend", 40, {{0, 60}}, 205, {380, 0}},
    {"garden", 60, {{0, 0}, {0, -100}, {0, 40}}, 206, {62, 40}},
};

// The name becomes part of the test's name, so it must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Run, Places, testing::ValuesIn(kPlaces),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
