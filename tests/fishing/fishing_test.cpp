/*
 * Runs the float and hook, the fish, the baits and the points for a catch against a small pond
 * that is set up in memory. The fixture resets the save data, then describes the water and its
 * walls and hangs the line from a fixed tip; fish that swim get the same walls with their steps.
 * Time passes as calls in a loop, so hours of fishing need no clock.
 */
#include "fishing/fishing.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/dataset.h"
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
    // Half a unit of slack below the ground at -20, so a hook that rests on it still passes.
    EXPECT_GT(hook.y, -20.5f);
    EXPECT_EQ(FishingCheckUkiHook(), 0);

    FishLineSetHook({10, 2, 30, 1}, 1);
    FishLineStep(kTip);
    FishLineGetHook(hook);
    EXPECT_FLOAT_EQ(hook.x, 10);
    EXPECT_FLOAT_EQ(hook.z, 30);
}

// Hours of a bait in the water: it is found, nibbled at, bitten and let go, as often as the fish likes it.
TEST_F(FishingPlaceTest, FishComeForWhatTheyLike) {
    constexpr int kFrames = 4 * 60 * 60 * 60;
    constexpr struct {
        int bait;
        float appetite;
    } kCases[] = {{0, 0}, {3, 0.2f}, {1, 0.5f}, {12, 1}};
    for (const auto& test : kCases) {
        CFish fish;
        fish.Initialize();
        fish.kind = 1;
        fish.SetPosition({0, -12, 0, 1});
        int nibbles = 0, bites = 0;
        for (int frame = 0; frame < kFrames; frame++) {
            // The state before the step is kept, so a nibble or a bite counts once, in the frame
            // in which it begins, however long it lasts.
            const CFish::State before = fish.state;
            fish.SetFoodPos(test.bait, {20, -12, 20, 1}, 60);
            fish.Step(walls);
            nibbles += fish.state == CFish::kNibbles && before != CFish::kNibbles;
            bites += fish.state == CFish::kHooked && before != CFish::kHooked;
            const Vector place = fish.swimModel.GetPosition();
            ASSERT_TRUE(std::abs(place.x) <= 80 && std::abs(place.z) <= 80) << frame;
        }
        // With no appetite there may be no nibble at all, and the ratio below would divide by
        // zero.
        if (test.appetite == 0) {
            EXPECT_EQ(nibbles, 0);
            continue;
        }
        // Each time it makes up its mind it may bite, and one time in ten it leaves instead.
        const float bitesNow = 0.9f * 0.5f * test.appetite;
        EXPECT_GT(nibbles, 500) << test.appetite;
        // For appetite 0.5 a decision ends in a bite with 0.225 and in leaving with 0.1, so about
        // 0.225 / 0.325 = 0.69 of the nibbles become bites; for 1 it is 0.82, for 0.2 it is 0.47.
        // More than 500 nibbles keep chance well inside the 0.06.
        EXPECT_NEAR(static_cast<float>(bites) / static_cast<float>(nibbles), bitesNow / (bitesNow + 0.1f), 0.06f)
            << test.appetite;
    }
}

TEST_F(FishingPlaceTest, ALandedFishCalmsDown) {
    constexpr int kStruggles = 1, kFrames = 200;
    CFish fish;
    fish.Initialize();
    fish.kind = 1;
    fish.Step(walls);
    fish.SetAngleMode();
    fish.Step(walls);
    EXPECT_EQ(fish.landedModel.motionNo, kStruggles);
    for (int frame = 0; frame < kFrames; frame++) fish.Step(walls);
    EXPECT_NE(fish.landedModel.motionNo, kStruggles);
    EXPECT_EQ(fish.landedModel.GetPosition().x, 0) << "it stays on the hook";
}

TEST_F(FishingPlaceTest, ABaitThatIsLeftComesBack) {
    constexpr int kGlowGrub = 190, kMayfly = 188;
    const CDngStatusData& party = *SaveData->GetDngStatus();
    CFrameVu1 model;
    FishingLoadEsa(kGlowGrub, &model, 0);
    // The second load takes the place of the grub, which has to go back to the bag; the mayfly
    // stays on the hook until FishingExit returns it.
    FishingLoadEsa(kMayfly, &model, 0);
    EXPECT_GE(party.SearchItemIndexNo(kGlowGrub), 0) << "another was put on the hook";
    FishingExit();
    EXPECT_GE(party.SearchItemIndexNo(kMayfly), 0) << "he went home";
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
