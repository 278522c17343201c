// What is heard in a town, by the hour and by place; and doors.
//
// Things that sound (water, fires, machines) hang on the parts of the map. Each frame EdSetSoundSrcVol() gathers those
// near the camera and mixes them into at most four looping effects.

#pragma once

#include <span>

#include "platform/vu0.h"

class CMapParts;

// Music is for daylight: it fades from 16 to 18 o'clock and comes back at 8.
void EdSetBgmVol(float time);
void EdAmbientPlay(float time);
void EdSetAmbientVol(float fraction);

void EdInitSoundSrc();
// Eye and direction are the camera's.
void EdSetSoundSrcVol(float time, std::span<CMapParts* const> parts, const Vector& eye, const Vector& direction);
void EdStopSoundSrc();
// From a point to the segment a b; `out` is its nearest point.
float GetDistLine(const Vector& point, const Vector& a, const Vector& b, Vector& out);

inline constexpr int kDoorKinds = 8;
void EdDoorOpenSe(int kind);
void EdDoorCloseSe(int kind);
// The hero's motion at a door, which may open the other way.
int EdGetDoorMotion(int kind, int other);
