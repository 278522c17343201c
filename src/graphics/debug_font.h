// Text for development screens.
//
// Text is collected during a frame and drawn in one go, on a panel over the picture. Characters have 8 x 16 pixels,
// nothing wraps, and what doesn't fit on the panel is cut. Without the font ("ankfnt24", in img/ankfont.img) or the
// work texture nothing is drawn.

#pragma once

#include <cstdint>

class CDebugFont {
public:
    // Adds to the text, which ends after 511 characters.
    void Print(const char* format, ...) __attribute__((format(printf, 2, 3)));
    // Draws the text into this frame, and empties it.
    void Draw();

    int x = 0;  // of the panel, on a 640 x 448 screen
    int y = 0;
    int width = 0;
    int height = 0;
    const char* textureName = "";  // the texture on which the panel is put together
    uint8_t alpha = 0;             // of texels, if that texture has none of its own
    int length = 0;                // characters in the text
    char text[512] = {};
};
