/*
 * Describes the shots that heroes and jars let fly. GetHeroShot copies a fixed pattern for the
 * member into one static record and adds what depends on the element. LoadJarShots builds a
 * description for each place in MasekiEffect and enters it there, with BtJarBuffer shared among
 * them. The descriptions stay in static storage; the hero's is overwritten by the next call, so it
 * must be used or copied before that.
 */
#include "battle/hero_shots.h"

#include <algorithm>
#include <cstdio>

#include "battle/dungeon_services.h"
#include "battle/hit_volumes.h"
#include "battle/shot_effect.h"
#include "core/numbers.h"
#include "graphics/texture_blocks.h"

// Motions of all shots: 0 how it appears, 1 how it flies, 2 how it bursts, 3 how it vanishes.
static constexpr BT_SHOT_EFFECT kNoShot;
// The patterns leave out attr, because GetHeroShot sets it from the element at each call.
static constexpr BT_SHOT_EFFECT kWhirl = {.name = "whirl",
                                          .type = 1,
                                          .radius = {20, 20, 0, 0},
                                          .flight = 30,
                                          .reaction = 2,
                                          .mask = kHitsMonsters,
                                          .motion = {-1, 1, 2, 3}};
static constexpr BT_SHOT_EFFECT kBell = {.name = "bell",
                                         .face = 1,
                                         .speed = {2.2f, 2.2f, 0, 0},
                                         .radius = {6, 6, 0, 0},
                                         .flight = 50,
                                         .reaction = 2,
                                         .mask = kHitsMonsters,
                                         .motion = {-1, 1, 2, 3}};
static constexpr BT_SHOT_EFFECT kQuake = {.name = "quake",
                                          .type = 1,
                                          .radius = {24, 24, 0, 0},
                                          .flight = 20,
                                          .reaction = 2,
                                          .mask = kHitsMonsters,
                                          .motion = {-1, 1, 2, 3}};
static constexpr BT_SHOT_EFFECT kWave = {.name = "wave",
                                         .face = 1,
                                         .speed = {2.5f, 2.5f, 0, 0},
                                         .radius = {7, 7, 0, 0},
                                         .flight = 50,
                                         .reaction = 2,
                                         .mask = kHitsMonsters,
                                         .motion = {-1, 1, 2, 3}};

BT_SHOT_EFFECT* GetHeroShot(int member, int element) {
    // The places follow the members' numbers. Number 1 has no shot, which is why GetHeroShot falls
    // back on it for a member out of range.
    static constexpr const BT_SHOT_EFFECT* kShots[kMembers] = {&kWhirl, &kNoShot, &kQuake, &kBell, &kWave, &kNoShot};
    static BT_SHOT_EFFECT shot;
    // Copying the whole pattern also wipes the name and bits that the call before left behind.
    shot = *kShots[Within(member, kMembers) ? member : 1];
    // Element 3 gives the bit 8. An element out of range, such as -1, gives no bit at all.
    shot.attr = Within(element, kElements) ? 1 << element : 0;
    // One sees which of them a bell says: some doors want to hear one.
    if (member == kOsane) std::snprintf(shot.name, sizeof shot.name, "bell%d", std::clamp(element, 0, kElements - 1));
    return &shot;
}

void LoadJarShots() {
    static constexpr int kAtOnce = 2;
    // Static, because Entry receives their addresses, which must not end with this function.
    static BT_SHOT_EFFECT shots[std::size(MasekiEffect)];
    // Emptied once, ahead of the loop: the jars are entered into it one after another.
    BtJarBuffer.Clear();
    for (int jar = 0; jar < static_cast<int>(std::size(MasekiEffect)); jar++) {
        BT_SHOT_EFFECT& shot = shots[jar];
        // The jar's number doubles as its element: jar 2 gets the bit 4.
        shot = {.type = 1,
                .radius = {14, 14, 0, 0},
                .flight = 60,
                .attr = 1 << jar,
                .reaction = 2,
                .mask = kHitsMonsters,
                .motion = {-1, 1, 2, 3}};
        std::snprintf(shot.name, sizeof shot.name, "jar%d", jar);
        MasekiEffect[jar].Initialize();
        MasekiEffect[jar].Entry(&shot, read_buffer, DungeonBlock::kJars + jar, BtJarBuffer, kAtOnce);
    }
}
