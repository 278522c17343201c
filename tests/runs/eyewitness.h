// What one sees in the picture drawn last: its depth tells whether something is nearer there.

#pragma once

#include <vector>

#include "platform/vu0.h"

class CCamera;

struct Ball {
    Vector middle;
    float radius;
};

// The share of a body that one sees: of the middle of each of its balls, and of what lies around that.
float SeenShare(const std::vector<Ball>& body, CCamera& camera);
float SeenShare(const std::vector<Ball>& body);  // below
std::vector<Ball> BodyOfHero();
std::vector<Ball> BodyAt(const Vector& feet);

// Whether the view swings to and fro.
class Swings {
public:
    // One look: how far it has turned since the one before. True: it has begun to swing back, soon after the last
    // swing.
    bool SwingsBack(float step);

private:
    float way = 0, swung = 0;  // to one side; the last swing
    int looks = 0, since = 0;
};
