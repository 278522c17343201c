// Somebody who doesn't know what the buttons are for fishes at the pond. Most pictures are made and thrown away. For an
// hour of it: POND_MINUTES=60 build/dev/game_tests --gtest_filter='PondKeys*'

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <random>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/development.h"
#include "fishing/fish.h"
#include "party/possessions.h"
#include "party/save_data.h"
#include "support/pond.h"
#include "town/hero/player_control_local.h"

namespace {

constexpr int kAllBaits[] = {Item::RiverShrimp, Item::WickWorm,    Item::BurrBeetle,   Item::SleepyPlum,
                             Item::GluePear,    Item::CrackQuince, Item::BitterMedlar, Item::SaltSausage,
                             Item::CarrotEnd,   Item::DoughBall,   Item::Mayfly,       Item::Cricket,
                             Item::GlowGrub};

int CountBaits() {
    // The bait on the hook counts as one, so moving it between bag and hook leaves the sum alone,
    // and a smaller sum means that it is gone.
    int count = FishingGetEsaItemNo() >= 0;
    for (const int bait : kAllBaits) count += GetNowItemNum(bait, &SaveData->GetDngStatus()->pack);
    return count;
}

void Step(const PadInput& input, bool draws) {
    SetPadInput(0, input);
    // The input has to be set before the pad is read, and the pad read before EditLoop asks for
    // its buttons.
    GamePad.UpDate();
    MGBeginFrame();
    EditLoop();
    draws ? MGEndFrame() : WaitVBlank();
}

}  // namespace

TEST(PondKeys, ABaitIsEatenOrComesBack) {
    constexpr int kMinute = 3600;
    const char* minutes = std::getenv("POND_MINUTES");
    const int frames = (minutes ? std::atoi(minutes) : 2) * kMinute;
    // A fixed seed and a plain remainder give the same random numbers in each run and with each
    // standard library, whose distributions may differ.
    std::mt19937 random(5);
    const auto below = [&random](unsigned n) { return static_cast<int>(random() % n); };
    // By the water, and over the bag.
    static constexpr int kButtons[] = {kPadCross, kPadCross, kPadSquare, kPadSquare, kPadTriangle,
                                       kPadStart, kPadL1,    kPadRight,  kPadSelect, kPadCircle};
    static constexpr int kChoices[] = {kPadRight, kPadRight, kPadDown,   kPadLeft,  kPadUp,
                                       kPadCross, kPadCross, kPadSquare, kPadCircle};
    DebugMode = 0;
    Pond pond;
    int baits = 0, eaten = 0, changed = 0, visits = 1;
    PadInput input;
    for (int frame = 0, until = 0; frame < frames; frame++) {
        const bool bites = FishingFishStatus(nullptr) == kFishBites;
        if (frame >= until || (bites && below(30) == 0)) {
            // Presses and pauses take turns: a button goes down only if none was held before, so
            // two presses don't melt into one.
            const bool presses = input.buttons == 0, chooses = TownMode.GameMode == kTownEvent;
            int button = chooses ? kChoices[below(std::size(kChoices))] : kButtons[below(std::size(kButtons))];
            // The later line wins: Start while the game is paused, but Cross as soon as a fish
            // bites.
            if (TownMode.GameMode == kTownPause) button = kPadStart;
            if (bites) button = kPadCross;
            if (button == kPadCircle && !chooses && below(4) > 0) button = 0;  // he likes it here
            input = {.buttons = static_cast<uint16_t>(presses ? button : 0)};
            if (below(8) == 0) input.lx = static_cast<uint8_t>(below(256));
            // A press lasts two frames. A pause lasts up to 9 frames over a menu, 899 while he
            // fishes, so that fish have time to come, and 29 elsewhere.
            until = frame + (presses ? 2 : chooses ? below(10) : IsFishing() ? below(900) : below(30));
        }
        const int before = FishingGetEsaItemNo();
        Step(input, frame % 64 == 0);
        if (TownMode.GameMode == kTownWalking) {  // he has left
            pond.GoThere();
            visits++;
            // Zero stands for no count to compare with; the next frame of fishing takes a new one.
            baits = 0;
        }
        if (TownMode.GameMode != kTownFishing) continue;
        const int bait = FishingGetEsaItemNo();
        const int now = CountBaits();
        changed += bait >= 0 && bait != before;
        if (baits > 0) {
            // With 15 baits, one of them on the hook, the next count must be 15, or 14 if the hook
            // had a bait before the step and is empty after it.
            ASSERT_TRUE(now == baits || (now == baits - 1 && before >= 0 && bait < 0)) << frame << ": " << baits << now;
            eaten += now < baits;
        }
        while (CountBaits() < 15) SaveData->GetDngStatus()->GetItem(kAllBaits[below(std::size(kAllBaits))], 0);
        // Counted again after the refill, or the new baits would look like a change in the next
        // frame.
        baits = CountBaits();
        Vector hook;
        FishLineGetHook(hook);
        // One sum is enough: a coordinate that is infinite or not a number makes the sum so too.
        ASSERT_TRUE(std::isfinite(hook.x + hook.y + hook.z)) << frame;
    }
    std::printf("%d visits, %d baits put on, %d eaten, %d points\n", visits, changed, eaten, SaveData->fishingPoint);
    EXPECT_GT(changed, 0);
}

TEST(PondKeys, WhateverBitesHasLooksOfItsOwn) {
    Pond pond;
    for (int kind = 0; kind < kFishKinds; kind++) {
        const auto& likes = GetFishInfo(kind).appetite;
        // Kinds that like none of the baits are left out; the others need a file that loads.
        if (std::ranges::all_of(likes, [](float appetite) { return appetite == 0; })) continue;
        EXPECT_TRUE(LoadFile2(GetFishFileName(kind), read_buffer)) << kind;
    }
}
