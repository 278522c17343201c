// Shapes that model sources are made of.
//
// Texture coordinates come in units of length, along the surface; where a surface closes they fit `tile`, the length of
// one repetition. Seen from outside, textures stand upright.

#pragma once

#include "disc/mesh_builder.h"

using Faces = std::vector<SourceFace>;

// Between two opposite corners.
Faces MakeBox(const Vector& a, const Vector& b);
// Upright, from its lower left corner to its upper right one, as seen from the side that it faces; in squares of about
// `cell`.
Faces MakeWall(const Vector& a, const Vector& b, float cell);
// A level rectangle at height a.y, in squares of about `cell`.
Faces MakeFloor(const Vector& a, const Vector& b, float cell);
// From point to point, closed at both ends; a radius of 0 makes a tip.
Faces MakeTube(const Vector& from, float fromRadius, const Vector& to, float toRadius, int sides, float tile);
Faces MakeBall(const Vector& centre, const Vector& radius, int sides, float tile);
// A closed, rounded shape through level ellipses; x and z of `radius` count.
struct Ring {
    Vector centre;
    Vector radius;
};
Faces MakeRings(std::vector<Ring> rings, int sides, float tile);
// A grid of points between two edges, as cloth is made of: `rows` from the left edge to the right one, each with
// `columns` points from top to bottom. The texture covers it once. In the middle it stands out by `bulge` toward -z.
struct Sheet {
    Vector topLeft, topRight, bottomLeft, bottomRight;
    float bulge;
    int rows, columns;
};
std::vector<Vector> SheetPoints(const Sheet& sheet);
Faces MakeSheet(const Sheet& sheet);

// A gable roof over a house: a slab of tiles that hangs over the walls, flatter beyond them, with a ridge along x that
// has sunk a little with the years.
struct Roof {
    Vector a, b;   // opposite corners of the walls, at their upper edge
    float height;  // of the ridge above them
    float overhang;
    float thickness;
};
Faces MakeRoof(const Roof& roof);
// The wall below it: a prism with a ridge along x, over a level rectangle.
Faces MakeWedge(const Vector& a, const Vector& b, float height);
