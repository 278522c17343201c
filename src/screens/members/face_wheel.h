// Faces on a wheel, the first place left of its centre. It turns by a place at a time, and flies apart when another
// member takes over.

#pragma once

#include "party/held_item.h"

struct FaceWheel {
    static constexpr int kTurnFrames = 20;
    enum Movement { kRests, kComesIn, kTurns, kFliesApart };

    int places = kMembers;
    float radius = 0;
    int front = 0;  // the member in the first place
    int frame = 0;  // of a movement
    int direction = 0;

    // 1: everybody moves on by a place, -1: back.
    void Turn(int way);
    int MemberAt(int place) const { return (front + place) % places; }
    struct Offset {
        int x, y;
    };
    // Where the middle of a place is, seen from the wheel's.
    Offset PlaceOf(int place, Movement movement) const;
};
