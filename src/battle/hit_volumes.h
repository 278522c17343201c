// Hit volumes: how every attack reaches its targets.
//
// Whoever attacks puts a sphere into one table, for the frames in which it can hit. Whoever can be hurt looks there.
// The table has room for 96; more attacks than that hit nothing.

#pragma once

#include <cstdint>

#include "platform/vu0.h"

enum HitMask { kHitsHero = 1, kHitsMonsters = 2 };

struct HIT_VOLUME {
    Vector pos{};
    Vector direction{1, 0, 0, 0};  // of shots, and with reaction 3: where the hit pushes, of length 1
    int damage = 0;
    float weight = 0;
    float radius = 0;
    int time = 0;  // frames
    int mask = 0;  // HitMask
    int reaction = 0;
    int attr = 0;  // bits: elements, ailments
    int extra = 0;
    int user = -1;                      // 0 to 5 a member, 200 + 5 * slot a monster
    int exclude = -1;                   // the monster slot that it spares
    int user2 = -1;                     // the maker's attack or shot number
    const int8_t* vsMonster = nullptr;  // the weapon's bonus by a monster's race
    int onlyKind = -1;                  // the only race that it hurts
    int wepStatus = 1;                  // the weapon's abilities
    int testKey = 0;                    // it hits only while both are equal
    int testMatch = 0;
    Vector kickFrom{0, 0, 0, 1};
    float kickPush = 0;  // speed away from there,
    float kickLift = 0;  // and how much of it goes in a frame
    int kickKind = 0;    // 2: pushes
};

class CCollisionData {
public:
    static constexpr int kVolumes = 96;

    void Clear();
    // The volume's index; makers then fill in its other fields. -1: the table is full.
    int Set(const Vector& pos, int damage, int time, float radius, float weight, int mask, int reaction, int attr,
            int extra = 0);
    // Of the volume made last; null after a Set that found no room.
    HIT_VOLUME* Last() { return last < 0 ? nullptr : &volume[last]; }
    void SetKickBack(const Vector& from, float push, float lift, int kind);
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
