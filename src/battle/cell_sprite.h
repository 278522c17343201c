// Sprites that face the camera, cut from a sheet: sparks, shots, things on the floor. actors/billboard.h blends them.

#pragma once

#include "graphics/mglib.h"

struct CTexture;

// A texture by its name, with its block made resident. Null: there is none. Block -1: any.
const CTexture* ShowTexture(const char* name, int block = -1);
// `size` is the width in the world; sheets are seen half as high. Nothing happens without a texture, or out of sight.
void DrawCell(const Vector& pos, const CTexture* texture, float size, const RECT& cell, int alpha);
