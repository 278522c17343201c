// One picture made from another, for places and creatures that differ in their colours.

#pragma once

#include "disc/picture.h"
#include "platform/vu0.h"

// Multiplies the colours.
void Tint(DiscPicture& picture, const Vector& factors);
// As if it were made of something of that colour (0 to 255): what is lighter or darker than the rest stays so.
void Dye(DiscPicture& picture, const Vector& colour);
// Every second stripe of so many pixels is dyed: upright ones, or level ones.
void DyeStripes(DiscPicture& picture, int width, bool areLevel, const Vector& colour);
