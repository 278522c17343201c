/*
 * Works out where each face stands, as an offset from the wheel's centre. Turn changes the order
 * at once and restarts the frame count; PlaceOf then lets the picture catch up.
 */
#include "screens/members/face_wheel.h"

#include <algorithm>
#include <cmath>

#include "graphics/vecmath.h"

void FaceWheel::Turn(int way) {
    direction = way;
    // Adding places keeps the remainder from going negative: with 4 places, front 0 and way 1 give
    // 3.
    front = (front - way + places) % places;
    frame = 0;
}

FaceWheel::Offset FaceWheel::PlaceOf(int place, Movement movement) const {
    const float step = 2 * kPi / static_cast<float>(places);
    const float time = static_cast<float>(frame) / kTurnFrames;
    const float part = std::min(time, 1.0f);
    float angle = kPi + static_cast<float>(place) * step, reach = radius;
    switch (movement) {
        case kComesIn:
            reach *= part;
            angle += step * (part - 1);
            break;
        // With direction 1, place 1 starts at the angle of place 0 and reaches its own at frame
        // 20.
        case kTurns: angle += static_cast<float>(direction) * step * (part - 1); break;
        case kFliesApart:
            reach += static_cast<float>(frame * (frame + 1)) / 2;  // faster and faster
            angle += step * time;
            break;
        default: break;
    }
    return {static_cast<int>(reach * std::cos(angle)), static_cast<int>(reach * std::sin(angle))};
}
