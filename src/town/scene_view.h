// What a scene sees. The ground is the player's, who may have built where a script puts its people and its camera. So
// whatever of that stands in the way is left out until the picture changes: it isn't drawn, and nobody stands on it.
//
// The house before which a scene plays always stays. It is the one from whose place the script counts (goTo()).

#pragma once

#include "platform/vu0.h"

class CCamera;

// Once a frame of an event, before it is drawn.
void KeepSceneInView(const CCamera& camera);
// The same for a view that is to come, until the event ends: what a flight would run into doesn't vanish on its way.
void KeepInView(const Vector& eye, const Vector& seen);
// Whether anything that can't be left out, such as the ground itself, stands between two points.
bool IsViewFree(const Vector& eye, const Vector& seen);
// Everything stands again.
void EndSceneView();
