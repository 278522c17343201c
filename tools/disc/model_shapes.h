// Shapes that model sources are made of.
//
// Texture coordinates come in units of length, along the surface; where a surface closes they fit `tile`, the length of
// one repetition. Seen from outside, textures stand upright.

#pragma once

#include "disc/mesh_builder.h"

using Faces = std::vector<SourceFace>;

// Between two opposite corners.
Faces MakeBox(const Vector& a, const Vector& b);
// A level rectangle at height a.y, in squares of about `cell`.
Faces MakeFloor(const Vector& a, const Vector& b, float cell);
// From point to point, closed at both ends; a radius of 0 makes a tip.
Faces MakeTube(const Vector& from, float fromRadius, const Vector& to, float toRadius, int sides, float tile);
Faces MakeBall(const Vector& centre, const Vector& radius, int sides, float tile);
