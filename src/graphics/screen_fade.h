// Fades of the whole screen.
//
// The game has one: EdFadeOut() and EdFadeIn() start it, and every mode that shows it calls EdFadeInOut() once a frame
// behind all that it draws. It outlives modes: what was faded out stays covered until somebody fades in or calls
// EdFadeInit().

#pragma once

#include "graphics/mglib.h"

// No fade, nothing covered.
void EdFadeInit();
// From the colour (0 to 255 each) to the picture, and from the picture to the colour. A fade that is running goes on
// from where it is. Fewer than 0 frames: the screen is covered (in) or clear (out), and stays so.
void EdFadeIn(int frames, float r, float g, float b);
void EdFadeOut(int frames, float r, float g, float b);
// 1: the fade started last has reached its end, in whichever direction.
int EdFadeOutCheck();
// Red, green, blue and, as w, how much is covered: 0 to 128.
void EdGetFadeColor(Vector& colour);
// Draws the cover and takes the next step.
void EdFadeInOut();

// One colour over the whole screen: an alpha of 128 hides all. For screens that count a fade of their own.
void CoverScreen(int r, int g, int b, int alpha);
// The picture stands still, and a sign says so: "pause", in that texture block.
void DrawPause(int block);

// A black cover over the screen, from 0 (clear) to 128 (black).
class CDispCtrl {
public:
    // `speed` is the change at each call of FadeOut or FadeIn.
    void FadeOutStart(float newSpeed);
    void FadeInStart(float newSpeed);
    void FadeInit(float newRate);
    float GetRate() const { return rate; }

    // Go on with a running fade of their kind and draw the cover; return the level.
    float FadeOut(sceVif1Packet* packet);
    float FadeIn(sceVif1Packet* packet);

private:
    enum State { kIdle = -1, kFadingOut = 1, kFadingIn = 2 };

    float Fade(State kind, float target);

    float rate = 0;
    float speed = 0;
    State state = kIdle;
};
