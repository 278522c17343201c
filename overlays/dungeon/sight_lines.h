// What bars the view of the hero, and how far one sees.

#pragma once

#include <span>

#include "graphics/collision_types.h"

Vector HeroEyes();
// Where the eye would be that looks at a point from another angle, as far away and as high as now.
Vector EyeAt(const Vector& middle, float angle);

// Of the picture, at a distance of 1.
inline constexpr float kPictureHalfWidth = 0.37f, kPictureHalfHeight = 0.26f;

inline constexpr float kNoWall = 1e9f;
// How far the nearest wall on the way is, also a bit aside.
float WallAhead(std::span<const CCPoly> walls, const Vector& from, const Vector& to);
// The share of the way from the hero to the eye that nothing bars.
float FreeShare(std::span<const CCPoly> walls, const Vector& from, const Vector& to);
