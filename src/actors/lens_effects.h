// What a lens does to the finished scene: the distance blurs, and the sun flares.
//
// Both are drawn once a frame, over the scene.

#pragma once

#include <cstdint>

#include "platform/vu0.h"

struct CTexture;

// Blurs what is farther away than near[0], and more what lies beyond near[1]. `alpha` up to 128; `jitter` above 0 lets
// the farthest things shimmer. Uses the texture "frame_image", 480 x 224 texels or more.
void DepthOfField(const float (&distance)[2], int levels, int alpha, int jitter);

// For a light at that place in the world, with a picture of 64 x 64 texels and the colour that the frame takes on.
// Draws nothing while the light is out of view. A `share` below 1 leaves less of it.
void LensFlare(const CTexture* texture, const Vector& light, uint8_t r, uint8_t g, uint8_t b, float share = 1);
