/*
 * Glides an eye and its look-at point toward their targets and turns the pair into a view matrix.
 * Setters only store values; Step moves the camera and refreshes angleH and angleV, so both angles
 * keep their old values until the next Step. The following camera sits on top: it turns its own
 * angle, derives both targets from it and leaves the movement to the plain camera.
 */
#include "graphics/camera.h"

#include <algorithm>
#include <cmath>

#include "core/scene_stop.h"
#include "graphics/vecmath.h"

void CCamera::Step(int steps) {
    static constexpr float kMoveLimit = 2;
    if (SceneStop.StopCamera != 0) return;
    if (speed <= 0) speed = 1;

    if (steps < 0 || (steps > 0 && speed == 1)) {
        for (int i = 0; i < 3; i++) pos[i] = nextPos[i];
        for (int i = 0; i < 3; i++) ref[i] = nextRef[i];
    } else {
        for (int n = 0; n < steps; n++) {
            for (int i = 0; i < 3; i++) {
                // The move shrinks with what is left: at speed 4 a gap of 8 closes by 2, then 1.5,
                // then 1.125. It would never quite arrive, hence the snap below.
                float move = (nextPos[i] - pos[i]) / speed;
                if (moveLimit == 1) move = std::clamp(move, -kMoveLimit, kMoveLimit);
                pos[i] += move;
                ref[i] += (nextRef[i] - ref[i]) / std::max(speed, 1.0f);
                if (std::abs(pos[i] - nextPos[i]) < snapRange) pos[i] = nextPos[i];
                if (std::abs(ref[i] - nextRef[i]) < snapRange) ref[i] = nextRef[i];
            }
        }
    }

    Vector d{};
    GetDir(d);
    angleH = DirectionHeading({-d.x, -d.y, -d.z, 0}, angleH);
    angleV = DirectionPitch(d);
}

void CCamera::Stay() {
    nextPos = pos;
    nextRef = ref;
}

void CCamera::GetCameraMatrix(Matrix& out) {
    Vector d{};
    GetDir(d);
    float length = DistVector(d);
    float level = std::sqrt(d.x * d.x + d.z * d.z);
    // Keeps the divisions finite when eye and point coincide, or when the view is straight up or
    // down.
    if (length == 0) length = 1;
    if (level == 0) level = 1;
    // For d = (0, 0, -10) the axes are (1, 0, 0), (0, -1, 0) and (0, 0, -1): view y runs downward
    // and view z away from the eye.
    const Vector axis[3] = {{-d.z / level, 0, d.x / level, 0},
                            {d.x * d.y / (level * length), -level / length, d.y * d.z / (level * length), 0},
                            {d.x / length, d.y / length, d.z / length, 0}};
    for (int i = 0; i < 3; i++) out[i] = {axis[0][i], axis[1][i], axis[2][i], 0};
    out[3] = {-sceVu0InnerProduct(pos, axis[0]), -sceVu0InnerProduct(pos, axis[1]), -sceVu0InnerProduct(pos, axis[2]),
              1};

    if (roll > kPi) roll -= 2 * kPi;
    if (roll < -kPi) roll += 2 * kPi;
    const float s = std::sin(roll);
    const float c = std::cos(roll);
    MulMatrix(out, {{{c, -s, 0, 0}, {s, c, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}}, out);
}

CCameraFollow& CCameraFollow::operator=(const CCameraFollow& other) {
    followPos = other.followPos;
    distance = other.distance;
    height = other.height;
    return *this;
}

void CCameraFollow::PlaceTargets() {
    SetNextPos(followPos.x + distance * std::sin(angle), followPos.y + height,
               followPos.z + distance * std::cos(angle));
    SetNextRef(followPos.x, followPos.y, followPos.z);
}

void CCameraFollow::Step(int steps) {
    // The base class checks this too, but by then the angle would have turned.
    if (SceneStop.StopCamera != 0) return;
    if (steps < 0) {
        if (follow == 1) {
            angle = targetAngle;
            PlaceTargets();
        }
        CCamera::Step(steps);
        return;
    }

    if (targetAngle > 2 * kPi) targetAngle -= 2 * kPi;
    if (targetAngle < 0) targetAngle += 2 * kPi;
    for (int n = 0; n < steps; n++) {
        if (follow == 1) {
            angle = AngleInterpolate(angle, targetAngle, std::max(speed / 2, 1.0f), kByFraction);
            if (speed < 1.1f) angle = targetAngle;
            PlaceTargets();
        }
        // One step at a time, because the targets move along with the angle.
        CCamera::Step(1);
    }
    // While it moves freely the angle copies the real heading, so following resumes from there
    // without a swing.
    if (follow == 0) targetAngle = angle = angleH;
}

void CCameraFollow::Stay() {
    // Has to come first: it sets nextRef to the point looked at now, which then becomes the
    // followed point.
    CCamera::Stay();
    if (follow == 1) {
        followPos = nextRef;
        targetAngle = angle;
    }
}
