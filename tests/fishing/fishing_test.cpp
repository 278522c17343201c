#include "fishing/fishing.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/dataset.h"
#include "core/development.h"
#include "core/numbers.h"
#include "fishing/fish.h"
#include "fishing/line.h"
#include "graphics/frame.h"
#include "party/save_data.h"

namespace {

constexpr Vector kTip{0, 24, 0, 1};
constexpr CBoxVu0 kPond{{80, 1000, 80, 1}, {-80, -1000, -80, 1}};

// Water at 0, ground at -20, and its walls; fish without models.
class FishingPlaceTest : public testing::Test {
protected:
    void SetUp() override {
        DebugMode = 0;
        SaveData = &save_data;
        SaveData->Initialize();
        FishingInit();
        FishingWater.area = kPond;
        FishingSetWaterLevel(0, -20);
        walls.resize(8);
        FishingPickUpPoly(walls);
        FishingWater.walls = walls;
        FishLineInit(kTip);
    }
    std::vector<CCPoly> walls;
};

}  // namespace

TEST_F(FishingPlaceTest, TheFloatSwimsAndTheHookHangsBelowIt) {
    for (int frame = 0; frame < 3000; frame++) FishLineStep(kTip);
    Vector uki, hook;
    FishLineGetUki(uki);
    FishLineGetHook(hook);
    EXPECT_NEAR(uki.y, 0, 3);
    EXPECT_LT(hook.y, uki.y - 5);
    EXPECT_GT(hook.y, -20.5f);
    EXPECT_EQ(FishingCheckUkiHook(), 0);

    FishLineSetHook({10, 2, 30, 1}, 1);
    FishLineStep(kTip);
    FishLineGetHook(hook);
    EXPECT_FLOAT_EQ(hook.x, 10);
    EXPECT_FLOAT_EQ(hook.z, 30);
}

// A minute of a bait in the water, many times: it is found, nibbled at, bitten and let go, and nothing flies off.
TEST_F(FishingPlaceTest, FishComeForWhatTheyLike) {
    CFish fish;
    int bites[2] = {};
    for (const int likes : {0, 1}) {
        GameSrand(11);
        fish.Initialize();
        fish.kind = 1;
        fish.SetPosition({0, -12, 0, 1});
        CFish::State before = fish.state;
        for (int frame = 0; frame < 60 * 600; frame++) {
            constexpr int kMayfly = 12, kRiverShrimp = 0;
            fish.SetFoodPos(likes ? kMayfly : kRiverShrimp, {20, -12, 20, 1}, 60);
            fish.Step(walls);
            bites[likes] += fish.state == CFish::kHooked && before != CFish::kHooked;
            before = fish.state;
            const Vector place = fish.swimModel.GetPosition();
            ASSERT_TRUE(std::abs(place.x) <= 80 && std::abs(place.z) <= 80) << frame;
        }
    }
    EXPECT_EQ(bites[0], 0);
    EXPECT_GT(bites[1], 5);
}

TEST_F(FishingPlaceTest, LargeFishAreWorthMore) {
    CFish fish;
    fish.kind = 17;
    const struct {
        float size;
        int points;
    } cases[] = {{30, 1000}, {10, 600}, {5, 300}};
    for (const auto& test : cases) {
        fish.size = test.size;
        EXPECT_EQ(fish.GetFP(), test.points) << test.size;
    }
    EXPECT_STREQ(GetFishFileName(17), "chara/f18a.chr");
    EXPECT_EQ(GetFishFileName(18), nullptr);
}
