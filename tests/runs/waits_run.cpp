// Whose house is put away waits with what they have to say or to give until it stands again. The development menu
// leads to the town; it is put away as players do it, before the hour of the scene.

#include <gtest/gtest.h>

#include <vector>

#include "party/item_numbers.h"
#include "party/parts_catalogue.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "runs/developer.h"
#include "runs/story_player.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/town_local.h"
#include "town/town_menus.h"
#include "town/town_world.h"

namespace {

struct Waiting {
    const char* name;
    int town, house, scene;
    std::vector<int> brings;
    int gives;
};
void PrintTo(const Waiting& who, std::ostream* out) { *out << who.name; }

bool Has(int thing) { return PlayerAllItemCheck(thing) != 0; }

Play PutAway(float x, float z) {
    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await Press(kPadTriangle);
    co_await Wait(60);
    co_await Press(kPadDown);
    co_await Press(kPadCross);
    co_await Wait(60);
    co_await PointAt(x, z);
    co_await Press(kPadSquare);
    co_await Wait(60);
}

Play WalkAgain() {
    co_await Press(kPadSelect);
    co_await PressUntil(kPadCross, WalksInTown, "the town");
    co_await Wait(60);
}

// A day, with whatever else comes then.
Play PassHours(const std::string& name) {
    for (int hours = 0; hours < 4; hours++) {
        co_await PassHour();
        co_await Watch(name + "-without-house");
    }
}

Play WaitForHouse(const Waiting& who) {
    const std::string name = who.name;
    co_await BeginInBuiltTown(who.town);
    co_await SeeScene();
    LookAway(true);
    for (int kind = 0; kind < kPartKinds; kind++) EditPartsInfo.SetCompEvent(kind, 1);
    const CMapParts* const house = TownWorld.pEditGround->GetPartsObject(who.house);
    constexpr float kIntoCell = 10;  // the middle of an even number of cells lies between them
    Vector at = house->GetPosition();
    at.x += kIntoCell;
    at.z += kIntoCell;
    const int turns = house->GetRotY();
    TownWorld.MainChara.SetPosition(at);  // one builds on the hill where one is
    StandOnOpenGround();
    co_await Wait(60);
    co_await PutAway(at.x, at.z);
    if (TownWorld.pEditGround->GetPartsObject(who.house)) GiveUp("the house still stands");
    co_await WalkAgain();
    for (const int thing : who.brings) EdGetItem(thing, 1, 0);

    co_await PassHours(name);
    EXPECT_FALSE(IsTold(who.scene)) << "a scene without its house";
    for (const int thing : who.brings) EXPECT_TRUE(Has(thing)) << thing << " is lost";
    EXPECT_FALSE(Has(who.gives));

    co_await Press(kPadSelect);
    co_await Wait(60);
    co_await SetDown(who.house, at.x, at.z, turns);
    if (!TownWorld.pEditGround->GetPartsObject(who.house)) GiveUp("the house doesn't stand again");
    co_await WalkAgain();
    co_await PassTimeUntil(who.scene, name);
    for (const int thing : who.brings) EXPECT_FALSE(Has(thing)) << thing << " isn't handed over";
    EXPECT_TRUE(Has(who.gives));
}

class Waits : public testing::TestWithParam<Waiting> {};

TEST_P(Waits, UntilTheHouseStandsAgain) {
    const Waiting& who = GetParam();
    PlayGame(std::string("waits-") + who.name, [&who] { return WaitForHouse(who); });
}

const Waiting kWaiting[] = {
    {"tilo", 2, 8, 1214, {Item::SunPenny, Item::MoonPenny}, Item::TwelfthHour},
    {"sorrow", 3, 6, 1314, {}, Item::ReedPipe},
};

INSTANTIATE_TEST_SUITE_P(Run, Waits, testing::ValuesIn(kWaiting),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
