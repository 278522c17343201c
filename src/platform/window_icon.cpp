/*
 * Paints a lantern from a table of letters into an array of ARGB pixels and hands it to SDL as the
 * window's icon. Each letter becomes a colour and then a square of kScale by kScale pixels, so the
 * picture grows from 16 to 64 pixels a side.
 */
#include "platform/window_icon.h"

#include <SDL.h>

static constexpr int kSize = 16;
static constexpr int kScale = 4;  // desktops would smooth a smaller one

// A lantern: its frame, and the light from its edge to the flame.
static constexpr char kLantern[kSize][kSize + 1] = {
    "......####......",  //
    "......#..#......",  //
    ".....######.....",  //
    "...##########...",  //
    "..############..",  //
    "...#oooooooo#...",  //
    "...#ooyyyyoo#...",  //
    "...#oyywwyyo#...",  //
    "...#oywwwwyo#...",  //
    "...#oywwwwyo#...",  //
    "...#oyywwyyo#...",  //
    "...#ooyyyyoo#...",  //
    "...#oooooooo#...",  //
    "...##########...",  //
    "..############..",  //
    ".....######.....",  //
};

static constexpr uint32_t Colour(char letter) {
    switch (letter) {
        case '#': return 0xFF8A5A2B;
        case 'o': return 0xFFF09A3C;
        case 'y': return 0xFFFFCB5C;
        case 'w': return 0xFFFFF6D2;
        default: return 0;
    }
}

void SetWindowIcon(SDL_Window* window) {
    constexpr int kWidth = kSize * kScale;
    uint32_t pixels[kWidth * kWidth];
    for (int y = 0; y < kWidth; y++) {
        for (int x = 0; x < kWidth; x++) pixels[y * kWidth + x] = Colour(kLantern[y / kScale][x / kScale]);
    }
    // The surface only borrows `pixels`, so it must be freed before the array goes; the row length
    // is in bytes, 64 * 4 = 256.
    SDL_Surface* const icon =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels, kWidth, kWidth, 32, kWidth * 4, SDL_PIXELFORMAT_ARGB8888);
    if (!icon) return;
    SDL_SetWindowIcon(window, icon);
    SDL_FreeSurface(icon);
}
