// Whole-screen work: copies inside graphics memory, fills, and the shadow passes.
//
// Everything is appended to the frame's list. Filled and stretched rectangles count sixteenths of a pixel from the
// top-left of the 640 x 224 screen, copied ones whole pixels of their buffers.

#pragma once

#include "graphics/mglib.h"

class CFrame;

inline constexpr CRect<int> kWholeScreen{0, 0, kFieldWidth * 16, kFieldHeight * 16};

// Drawing into a texture's place in graphics memory, which must start on a page.
constexpr sceGsFrame FrameFromTex0(const sceGsTex0& target) {
    return {.FBP = target.TBP0 / 32u, .FBW = target.TBW, .PSM = target.PSM};
}

// The two corners of a textured sprite, in sixteenths of a texel and of a pixel. The registers are the caller's matter.
void AddPicture(GsRegisterWriter& gs, const CRect<int>& from, const CRect<int>& to);

// The colour buffer that this frame draws, as a texture.
void MGGetFBuffTex(sceGsTex0* out);

void MGMoveImage(const sceGsTex0* source, const CRect<int>& rectangle, const sceGsTex0* destination, int x, int y,
                 int direction);
void MGStretchMoveImage(const sceGsTex0* source, const CRect<int>& from, const sceGsTex0* destination,
                        const CRect<int>& to);
// Both fields, line by line, into a 640 x 448 picture. The numbers aren't used.
void MGMoveFrameBuffImage(const sceGsTex0* destination, int, int, int);

void MGFillBox(const CRect<int>& rectangle, uint8_t r, uint8_t g, uint8_t b, uint8_t a);
void MGClearZBuffer(int depth);
void MGClearScreen(uint8_t r, uint8_t g, uint8_t b, uint8_t a);

// A shadow pass: begin, any number of shadow draws, end. Passes don't nest. The shadows of a frame's models fall on the
// plane through `point`; `alpha` 32 dims by a quarter, 128 to black.
void MGBeginDrawShadow(sceGsTex0 workTexture);
void MGDrawShadow(CFrame* frame, const Vector& point, const Vector& normal);
void MGDrawShade(CFrame* frame);  // the model itself, in white
void MGEndDrawShadow(uint8_t alpha);
