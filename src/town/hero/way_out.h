// Whether one gets away from a place.

#pragma once

#include <bitset>
#include <cstddef>

#include "platform/vu0.h"

// In thought, as the hero would among the town's ground and parts. Both are false where he falls out of the world.
bool FallToGround(Vector& at);
bool WalkStraight(Vector& at, float heading, float pace);

// Over the edge at `from`, to what lies below `to`: he climbs up again, or gets away from there. Where the player has
// built all round a place, he stays above.
bool LeadsOnBelow(const Vector& from, const Vector& to);

// Walks about in thought, as the hero would among the town's ground and parts, until he is a good way off. Ground from
// which nobody gets away is looked at once, however many places lie on it. People and boxes aren't asked: he gets round
// them. In open country an answer takes less than a frame.
class WayOut {
public:
    explicit WayOut(const Vector& around) : middle(around) {}  // all places lie within 1280 of it

    // To a good way off, or to a ladder. Nobody begins where walls push him aside: there is no room for him.
    bool Leads(const Vector& from);
    // It belongs to ground that leads nowhere.
    bool IsShut(const Vector& at) const;

private:
    static constexpr float kPace = 10;
    static constexpr int kSide = 256, kMostPlaces = 4096;

    int CellOf(const Vector& at) const;
    void Reach(const Vector& at);
    bool LeadsToLadder() const;

    Vector middle;
    std::bitset<kSide * kSide> seen;
    size_t count = 0, untried = 0;
    Vector places[kMostPlaces];  // where one gets to
    size_t next[kMostPlaces];    // of them, those from which nobody has looked on
};
