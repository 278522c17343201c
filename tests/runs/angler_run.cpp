// Hours at the pond.

#include <gtest/gtest.h>

#include <cmath>

#include "party/save_data.h"
#include "support/pond.h"

static constexpr int kHour = 60 * 60 * 60;  // frames

// He catches all fish but one. That one he leaves alone, however often it bites; he only casts anew now and then.
TEST(Angler, FishBiteAsOftenAsTheyShould) {
    constexpr int kCricket = 189;  // half liked by all of them
    constexpr int kHours = 2;      // ten are fine, too
    Pond pond;
    int nibbles = 0, bites = 0;
    for (int frame = 0; frame < kHours * kHour; frame++) {
        if (FishingGetEsaItemNo() < 0) pond.PutOnHook(kCricket);
        const FishStatus before = FishingFishStatus(nullptr);
        const bool strikes = before == kFishBites && FishingFishCount() > 1 && frame % 8 == 0;
        const bool casts = before == kFishElsewhere && frame % 1200 == 0;
        int size = 0, points = 0;
        if (FishingGetAngleFishSize(&size, &points) >= 0) {
            // The window with its name needs to be drawn.
            pond.Frame({.buttons = static_cast<uint16_t>(frame % 8 == 0 ? kPadCross : 0)});
        } else {
            pond.Step(strikes || casts ? kPadCross : 0);
        }
        const FishStatus now = FishingFishStatus(nullptr);
        if (FishingFishCount() == 1) {
            nibbles += now == kFishNibbles && before == kFishElsewhere;
            bites += now == kFishBites && before == kFishNibbles;
        }

        Vector uki, hook;
        FishLineGetUki(uki);
        FishLineGetHook(hook);
        ASSERT_TRUE(std::isfinite(uki.x + uki.y + uki.z + hook.x + hook.y + hook.z)) << frame;
        if (const Vector* fish = FishingGetBattleFish()) {
            ASSERT_TRUE(std::isfinite(fish->x + fish->z)) << frame;
        }
    }
    // Of fish that nibble, seven in ten bite when the bait hangs still; each tug at the line takes it from some.
    const float share = static_cast<float>(bites) / static_cast<float>(nibbles);
    EXPECT_GT(nibbles, 30 * kHours);
    EXPECT_GT(share, 0.35f);
    EXPECT_LT(share, 0.7f);
}

TEST(Angler, LeavesTownWithHisBait) {
    constexpr int kCricket = 189, kFishing = 1050;
    const CDngStatusData& party = *SaveData->GetDngStatus();
    Pond pond;
    pond.PutOnHook(kCricket);
    EXPECT_LT(party.SearchItemIndexNo(kCricket), 0);
    EditExit();
    EXPECT_GE(party.SearchItemIndexNo(kCricket), 0);

    ArriveAt(0, kMapNone);
    EditInit();
    pond.Frames(60);
    EXPECT_EQ(SaveData->GetGameFlag(kFishing), 0) << "he has no rod any more";
}
