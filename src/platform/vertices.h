// Vertices of a mesh on their way to the screen: what the vector unit's inner loop is told.
//
// vu1_mesh.cpp prepares a VertexSetup once a mesh; the loop in vertex_loops.h transforms and lights a batch with it,
// eight vertices at a time. It is built several times, like the rasteriser's loops and together with them (raster.h).

#pragma once

#include "platform/gs.h"
#include "platform/vu0.h"

inline constexpr int kMaxLights = 4;

struct VertexSetup {
    Matrix toScreen;  // to be divided by w, the distance from the eye

    int lights = 0;               // how many of these shine
    Vector lightDir[kMaxLights];  // times a normal of the mesh: how much of its light arrives
    Vector lightColour[kMaxLights];
    Vector ambient;
    Vector material;       // scales the light; w: opacity
    bool isPlain = false;  // white, whatever the lights are

    float fogA = 0, fogB = 0, fogNear = 255, fogFar = 255;  // fogA + fogB / distance, between the two others

    // What lies outside must be clipped. Pixels reach from 0 to `range`.
    float nearest = 0, farthest = 0, range = 0;
};

// What is true of some of a batch's vertices.
enum VertexFlags {
    kVerticesOutside = 1,      // where nothing can be drawn; of those only the colour is good
    kVerticesTranslucent = 2,  // their alpha isn't 128
};

// `positions` is the start of the batch's arrays: so many positions, normals, texture coordinates and, if there are
// any, colours. Returns VertexFlags.
using TransformVertices = int(const VertexSetup& setup, const Vector* positions, int count, bool hasColours,
                              GsVertex* out);
