// Cameras: an eye and a point that it looks at, each gliding toward a target.
//
// Owners set targets, call Step(1) once a frame and then ask for the matrix. Step(-1) cuts to the targets, Step(10)
// settles a camera that was just placed; SceneStop holds them all. A following camera keeps to a point at a distance, a
// height and an angle.

#pragma once

#include "platform/vu0.h"

class CCamera {
public:
    constexpr explicit CCamera(float newSpeed) : speed(newSpeed > 0 ? newSpeed : 1) {}

    virtual void Step(int steps);
    // Stops where it is.
    virtual void Stay();

    // At once.
    void SetPos(float x, float y, float z) { pos = nextPos = {x, y, z, 1}; }
    void SetPos(const Vector& p) { SetPos(p.x, p.y, p.z); }
    void SetRef(float x, float y, float z) { ref = nextRef = {x, y, z, 1}; }
    void SetRef(const Vector& p) { SetRef(p.x, p.y, p.z); }
    // Over the next steps.
    void SetNextPos(float x, float y, float z) { nextPos = {x, y, z, 1}; }
    void SetNextRef(float x, float y, float z) { nextRef = {x, y, z, 1}; }

    // Each step covers one `newSpeed`-th of the way; 1 is at once.
    void SetSpeed(float newSpeed) { speed = newSpeed; }
    void SetRoll(float angle) { roll = angle; }
    float GetRoll() const { return roll; }

    void GetPos(Vector& out) const { out = pos; }
    void GetRef(Vector& out) const { out = ref; }
    // From the eye to the point, not normalised.
    void GetDir(Vector& out) const { out = {ref.x - pos.x, ref.y - pos.y, ref.z - pos.z, out.w}; }
    // Where the eye stands as seen from the point: 0 on the +Z side, looking toward -Z.
    float GetAngleH() const { return angleH; }

    // World to view.
    void GetCameraMatrix(Matrix& out);

    Vector pos{0, 0, 0, 1};
    Vector ref{0, 0, 0, 1};
    Vector nextPos{0, 0, 0, 1};
    Vector nextRef{0, 0, 0, 1};
    float roll = 0;
    int moveLimit = 0;  // 1: the eye moves at most 2 units a step along each axis
    float speed;
    float angleH = 0;  // as of the last Step
    float angleV = 0;
    float snapRange = 0.01f;  // nearer than this, a coordinate jumps onto its target
};

class CCameraFollow final : public CCamera {
public:
    constexpr CCameraFollow(float newDistance, float newHeight, float newAngle, float newSpeed)
        : CCamera(newSpeed), distance(newDistance), height(newHeight), targetAngle(newAngle), angle(newAngle) {}
    // Takes over what the other one follows and from where, not how it moves.
    CCameraFollow& operator=(const CCameraFollow& other);

    void Step(int steps) override;
    void Stay() override;

    void SetFollow(float x, float y, float z) { followPos = {x, y, z, followPos.w}; }
    // Off: moves like a plain camera, and remembers its heading.
    void FollowOn() { follow = 1; }
    void FollowOff() { follow = 0; }

    void SetAngle(float target) { targetAngle = target; }
    void SetAngleSoon(float now) { targetAngle = angle = now; }
    void AddAngle(float turn) { targetAngle += turn; }
    float GetAngle() const { return angle; }
    void SetDistance(float newDistance) { distance = newDistance; }
    void AddDistance(float more) { distance += more; }
    float GetDistance() const { return distance; }
    void SetHeight(float newHeight) { height = newHeight; }
    void AddHeight(float more) { height += more; }
    float GetHeight() const { return height; }

    Vector followPos{0, 0, 0, 1};
    float distance;  // level
    float height;
    float targetAngle;
    float angle;
    int follow = 1;

private:
    void PlaceTargets();
};
