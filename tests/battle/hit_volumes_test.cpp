/*
 * Checks which hit volumes meet a standing figure and how long each keeps its place in the table.
 * Set gives the index it took, or -1 when the table is full. Step lets time pass and frees the
 * places that have run out.
 */
#include "battle/hit_volumes.h"

#include <gtest/gtest.h>

namespace {

constinit CCollisionData table;

TEST(HitVolumes, MeetWhoStandsInThem) {
    static constexpr struct {
        const char* what;
        float x, foot, height;
        int mask;
        bool isHit;
    } kCases[] = {
        {"at its middle", 0, 0, 20, kHitsHero, true},
        {"at its border", 5, 0, 20, kHitsHero, true},
        {"beside it", 5.1f, 0, 20, kHitsHero, false},
        {"below it", 0, -15, 20, kHitsHero, false},  // the head just touches
        {"a little higher", 0, -14.5f, 20, kHitsHero, true},
        {"above it", 0, 15.5f, 20, kHitsHero, false},
        {"small, within", 0, 8, 3, kHitsHero, true},
        {"somebody else", 0, 0, 20, kHitsMonsters, false},
    };
    table.Clear();
    // It spans the heights 5 to 15. A figure 20 high with its foot at -15 ends at 5 and goes free,
    // while at -14.5 it reaches 5.5 and is hit.
    table.Set({.pos = {0, 10, 0, 1}, .damage = 7, .radius = 5, .time = 2, .mask = kHitsHero});
    for (const auto& c : kCases) {
        EXPECT_EQ(table.CheckHitUser({c.x, c.foot, 0, 1}, c.mask, c.height), c.isHit ? 0 : -1) << c.what;
    }
}

TEST(HitVolumes, LastTheirTimeAndLeaveRoom) {
    table.Clear();
    for (int i = 0; i < CCollisionData::kVolumes; i++) {
        // Only place 3 runs out after one step.
        EXPECT_EQ(table.Set({.damage = 1, .radius = 1, .time = i == 3 ? 1 : 2, .mask = kHitsHero}), i);
    }
    EXPECT_EQ(table.Set({.damage = 1, .radius = 1, .time = 1, .mask = kHitsHero}), -1);
    EXPECT_EQ(table.Last(), nullptr);  // nobody writes into another one's
    table.Step();
    EXPECT_EQ(table.Set({.damage = 1, .radius = 1, .time = 1, .mask = kHitsHero}), 3);
    table.Step();
    // Now all have run out, and the lowest place is taken first.
    EXPECT_EQ(table.Set({.damage = 1, .radius = 1, .time = 1, .mask = kHitsHero}), 0);
}

}  // namespace
