// Hit volumes: how every attack reaches its targets.
//
// Whoever attacks puts a sphere into one table, for the frames in which it can hit. Whoever can be hurt looks there.
// The table has room for 96; more attacks than that hit nothing.

#pragma once

#include <cstdint>

#include "party/item_tables.h"
#include "platform/vu0.h"

enum HitMask { kHitsHero = 1, kHitsMonsters = 2 };
// What it does to the hero besides hurting him. Monsters' scripts say it by number; any other one makes him stagger.
enum HitReaction { kStaggers = 2, kThrowsDown = 3 };
// What else a hit does: bits beside those of elements (1 << kFire), the same as of things.
enum HitAilment {
    kHitStops = kCausesStone,  // and lets go who stands still already
    kHitPoisons = kCausesPoison,
    kHitCurses = kCausesCurse,  // the hero alone
    kHitGlues = kCausesGlue,
    kHitStrengthens = kStrengthens,  // monsters alone
};

struct HIT_VOLUME {
    Vector pos{};
    Vector direction{1, 0, 0, 0};  // of shots, and where whoever is thrown down flies: of length 1
    int damage = 0;
    float radius = 0;
    int time = 0;  // frames
    int mask = 0;  // HitMask
    int reaction = kStaggers;
    int attr = 0;                       // bits: elements, HitAilment
    int user = -1;                      // 0 to 5 a member, 200 + 5 * slot a monster
    int exclude = -1;                   // the monster slot that it spares
    int user2 = -1;                     // the maker's attack or shot number
    const int8_t* vsMonster = nullptr;  // the weapon's bonus by a monster's race
    int onlyKind = -1;                  // the only race that it hurts
    int wepStatus = 1;                  // the weapon's abilities
    Vector kickFrom{0, 0, 0, 1};
    float kickPush = 0;  // speed away from there, 0: it pushes no monster;
    float kickLift = 0;  // and how much of it goes in a frame
};

class CCollisionData {
public:
    static constexpr int kVolumes = 96;

    void Clear();
    // Its index. -1: the table is full.
    int Set(const HIT_VOLUME& hit);
    // Of the volume made last; null after a Set that found no room.
    HIT_VOLUME* Last() { return last < 0 ? nullptr : &volume[last]; }
    void SetKickBack(const Vector& from, float push, float lift);
    // The first volume that meets someone upright; -1: none.
    int CheckHitUser(const Vector& foot, int mask, float height) const;
    // A frame has passed: volumes whose time is over go.
    void Step();

    HIT_VOLUME volume[kVolumes];
    int active[kVolumes] = {};
    int last = -1;
};
// The table of the running dungeon.
extern CCollisionData CColData;
