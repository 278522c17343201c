// What all menu screens draw with. Everything goes into the frame's list at once.

#pragma once

#include "graphics/mglib.h"

class ClsMes;
struct CTexture;

void AllFadeForMenu(int alpha);  // black over the whole screen: 128 hides it
void DrawFullSizePicture(const CTexture* texture, int x, int y, int alpha);

// Puts the text of a window in the middle around x.
void GetMenuCommonPutXY(ClsMes* window, int x);
