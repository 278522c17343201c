// The ways of what is thrown and shot.

#pragma once

#include "platform/vu0.h"

// The speed at the start of a throw that comes down at `to` after `frames`.
void ParabolicInitialVector(Vector& out, const Vector& from, const Vector& to, float gravity, float frames);
// Forward, turned by two angles.
void setShotVector(Vector& out, float speed, float yaw, float pitch);
// The way the hero looks, up or down by an angle.
void getCharacterVector(Vector& out, float pitch);

enum ThrowResult { kFliesOn, kBounced, kHitMonster };
// A frame of a thrown thing.
int ItemThrowStep(Vector& pos, Vector& velocity);
