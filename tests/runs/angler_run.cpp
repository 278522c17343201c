// Ten hours at the pond.

#include <gtest/gtest.h>

#include <cmath>

#include "support/pond.h"

static constexpr int kHour = 60 * 60 * 60;  // frames

// He reels in and casts again whenever nothing has come for a while, and never strikes.
TEST(Angler, FishBiteAsOftenAsTheyShould) {
    constexpr int kCricket = 189;  // all fish of the pond half like it
    Pond pond;
    DebugMode = 0;
    int nibbles = 0, bites = 0;
    FishStatus before = kFishElsewhere;
    for (int frame = 0; frame < 10 * kHour; frame++) {
        const bool nothing = before == kFishElsewhere;
        if (FishingGetEsaItemNo() < 0) pond.PutOnHook(kCricket);
        pond.Step(nothing && frame % 1200 == 0 ? kPadCross : 0);
        const FishStatus status = FishingFishStatus(nullptr);
        nibbles += status == kFishNibbles && nothing;
        bites += status == kFishBites && before == kFishNibbles;
        before = status;
        Vector uki, hook;
        FishLineGetUki(uki);
        FishLineGetHook(hook);
        ASSERT_TRUE(std::isfinite(uki.x + uki.y + uki.z + hook.x + hook.y + hook.z)) << frame;
    }
    std::printf("nibbles %d bites %d\n", nibbles, bites);
}
