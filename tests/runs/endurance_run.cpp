// Random keys in all modes: a minute of play each. GAME_RUN_MINUTES=60 makes it an hour.

#include <gtest/gtest.h>
#include <malloc.h>

#include <cmath>
#include <cstdlib>
#include <random>

#include "actors/dungeon_hero.h"
#include "game/mode_machine_local.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/player.h"
#include "town/town_world.h"

namespace {

int64_t Length() { return int64_t{3600} * Asked("GAME_RUN_MINUTES", 1); }

// The game's own memory is static: it shows in the process's size once it has been used.
double MegabytesOnHeap() {
    const auto heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
}

bool IsSomewhere(const CCharacter& hero) {
    const Vector& at = hero.GetPosition();
    return std::abs(at.x) < 1e5f && std::abs(at.y) < 1e5f && std::abs(at.z) < 1e5f;
}

// From the development menu: a new game, a built town, a small place or a dungeon, each time another one.
Play GoSomewhere(unsigned seed) {
    enum Entry { kGameStart, kTown, kSubMap, kDungeon = 4 };
    static constexpr int kSmallPlaces[] = {3, 12, 29, 31, 49, 26};  // Ropewalk to the Garden, and the bridge
    static constexpr Entry kEntries[] = {kGameStart, kTown, kSubMap, kDungeon};
    const Entry entry = kEntries[seed % 4];
    const auto which = static_cast<int>(seed / 4);
    co_await Wait(60);
    co_await Press(kPadDown, entry);
    if (entry == kTown) co_await Press(kPadRight, which % 5);
    if (entry == kSubMap) co_await Press(kPadRight, kSmallPlaces[which % 6]);
    co_await Press(kPadCircle);
    if (entry != kDungeon) co_return;
    co_await Wait(60);
    co_await Press(kPadRight, which % 7);
    co_await Press(kPadCircle);
}

// Like somebody who doesn't know what the buttons are for, but wants to see everything: walks for a while, presses
// something, goes on. Select and Start together lead back to the development menu, and from there anywhere.
Play Fumble(unsigned seed) {
    LookAway(true);
    std::mt19937 random(seed);
    const auto below = [&random](unsigned n) { return static_cast<int>(random() % n); };
    static constexpr int kButtons[] = {kPadCross, kPadCross,  kPadCross, kPadCircle, kPadCircle,   kPadTriangle,
                                       kPadUp,    kPadDown,   kPadLeft,  kPadRight,  kPadSquare,   kPadL1,
                                       kPadR1,    kPadSelect, kPadL2,    kPadR2,     kPadStart,    kPadL3,
                                       kPadR3,    kPadCross,  kPadDown,  kPadRight,  kPadTriangle, kPadCircle};
    co_await GoSomewhere(seed);

    const int64_t end = VBlankCount() + Length(), half = end - Length() / 2;
    double most[2] = {};  // on the heap, in each half
    while (VBlankCount() < end) {
        if (below(400) == 0) co_await Press(kPadSelect | kPadStart);
        PadInput input;
        if (below(3) == 0) {
            input.lx = static_cast<uint8_t>(below(256));
            input.ly = static_cast<uint8_t>(below(256));
            for (int i = below(120); i > 0; i--) co_await NextFrame{input};
        }
        if (below(20) == 0) input.rx = static_cast<uint8_t>(below(256));
        input.buttons = static_cast<uint16_t>(kButtons[below(std::size(kButtons))]);
        for (int i = 2 + below(6); i > 0; i--) co_await NextFrame{input};
        co_await Wait(below(30));
        if (!IsSomewhere(TownWorld.MainChara) || !IsSomewhere(CharaMain)) GiveUp("the hero is nowhere");
        double& peak = most[VBlankCount() > half];
        peak = std::max(peak, MegabytesOnHeap());
    }
    std::printf("%.1f MB on the heap in the first half, %.1f in the second\n", most[0], most[1]);
    // Another place has other sounds and pictures; a leak in an hour of play is more than that.
    constexpr double kPlaces = 40;
    if (most[1] > most[0] + kPlaces) GiveUp("memory has grown");
}

class Endurance : public testing::TestWithParam<unsigned> {};

TEST_P(Endurance, RandomKeys) {
    const unsigned seed = GetParam();
    PlayGame("endurance-" + std::to_string(seed), [seed] { return Fumble(seed); });
}

INSTANTIATE_TEST_SUITE_P(Run, Endurance, testing::Range(0u, 24u));

}  // namespace
