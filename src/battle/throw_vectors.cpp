/*
 * Works out starting velocities for throws and shots, and moves a thrown thing by one frame under
 * gravity until it meets a monster or bounces.
 */
#include "battle/throw_vectors.h"

#include "actors/dungeon_hero.h"
#include "actors/poly_query.h"
#include "battle/floor.h"
#include "battle/monster_record.h"
#include "core/numbers.h"
#include "graphics/vecmath.h"

void ParabolicInitialVector(Vector& out, const Vector& from, const Vector& to, float gravity, float frames) {
    // Half of gravity's pull over the flight is added to the rise: on level ground, 0.12 over 50
    // frames gives 3.
    out = {SafeDivide(to.x - from.x, frames), SafeDivide(2 * (to.y - from.y) + frames * (gravity * frames), 2 * frames),
           SafeDivide(to.z - from.z, frames), 1};
}

void setShotVector(Vector& out, float speed, float yaw, float pitch) {
    Matrix turn = kUnitMatrix;
    // Pitch comes first, while the vector still lies along z; yaw then turns the tilted vector.
    sceVu0RotMatrixX(turn, turn, pitch);
    sceVu0RotMatrixY(turn, turn, yaw);
    sceVu0ApplyMatrix(out, turn, {0, 0, speed, 1});
}

void getCharacterVector(Vector& out, float pitch) {
    Vector angles{};
    if (CharaMain.model) CharaMain.model->GetRotation(angles);
    setShotVector(out, 1, angles.y, pitch);
}

int ItemThrowStep(Vector& pos, Vector& velocity) {
    static constexpr float kGravity = 0.12f;
    static constexpr float kRadius = 1.5f;
    static constexpr float kAround = 20;
    static constexpr float kOffWall = 1.3f;
    static constexpr float kSpeedKept = 0.4f;
    static CCPoly polys[2000];

    Vector next = {pos.x + velocity.x, pos.y + velocity.y, pos.z + velocity.z, 1};
    velocity.y -= kGravity;
    // Tested before the move: the position stays, though the velocity has already lost this
    // frame's gravity.
    if (MainMonstorUnit.TouchedBody(pos, kRadius)) return kHitMonster;

    const auto around = std::span(polys).first(static_cast<size_t>(NowFloor->setCollisionData(polys, pos, kAround, 1)));
    Vector hit;
    const int index = CheckHit(hit, around, pos, next, 1, 0);
    if (index < 0) {
        pos = next;
        return kFliesOn;
    }
    Vector normal;
    sceVu0Normalize(normal, polys[index].normal);
    // It flies on as the wall throws it back, more slowly.
    const float against = 2 * sceVu0InnerProduct(normal, velocity);
    // On a level floor (1, -2, 0) gives `against` -4 and leaves as (0.4, 0.8, 0). The thing is set
    // 1.3 off the surface so the next path starts clear of it.
    for (int axis = 0; axis < 3; axis++) {
        pos[axis] = hit[axis] + kOffWall * normal[axis];
        velocity[axis] = (velocity[axis] - against * normal[axis]) * kSpeedKept;
    }
    return kBounced;
}
