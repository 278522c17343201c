/*
 * Covers the screen with a colour whose alpha changes from frame to frame. The Ed functions share
 * the one static fade: a start function sets it up, and EdFadeInOut draws and advances it.
 * CDispCtrl keeps a black fade of its own in each object, and both draw through CoverScreen.
 */
#include "graphics/screen_fade.h"

#include <algorithm>

#include "core/numbers.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"

namespace {

constexpr float kCovered = 128;

enum Direction { kFadingOut = -1, kNoFade = 0, kFadingIn = 1 };

struct ScreenFade {
    Vector colour{};                // w: the level
    Direction direction = kNoFade;  // a fade-out that has ended still covers the screen
    float step = 0;
    bool ended = false;

    void Start(Direction newDirection, float from, int frames, float r, float g, float b) {
        // A fade that is running, or a fade-out that has ended, hands over its level. The step
        // still counts for the full 128: from level 64, a fade-in of 64 frames takes 32.
        const float level = direction == kNoFade || frames < 0 ? from : colour.w;
        *this = {.colour = {r, g, b, level},
                 .direction = newDirection,
                 .step = frames < 0 ? 0 : kCovered / static_cast<float>(std::max(frames, 1))};
    }
};

}  // namespace

static constinit ScreenFade fade;

void EdFadeInit() { fade = {}; }
void EdFadeIn(int frames, float r, float g, float b) { fade.Start(kFadingIn, kCovered, frames, r, g, b); }
void EdFadeOut(int frames, float r, float g, float b) { fade.Start(kFadingOut, 0, frames, r, g, b); }
int EdFadeOutCheck() { return fade.ended; }
void EdGetFadeColor(Vector& colour) { colour = fade.colour; }

void EdFadeInOut() {
    if (fade.direction == kNoFade) return;
    float& level = fade.colour.w;
    CoverScreen(ToInt(fade.colour.x), ToInt(fade.colour.y), ToInt(fade.colour.z), ToInt(level));
    // Drawn first, then stepped: a fade-out of 2 frames draws 0, then 64, and reports its end in
    // that second call; 128 is drawn from the third on.
    level = std::clamp(level - static_cast<float>(fade.direction) * fade.step, 0.0f, kCovered);
    // The clamp returns the limit itself, so the exact comparison holds.
    if (level != (fade.direction == kFadingIn ? 0 : kCovered)) return;
    fade.ended = true;
    if (fade.direction == kFadingIn) fade.direction = kNoFade;
}

void CoverScreen(int r, int g, int b, int alpha) {
    const auto byte = [](int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); };
    MGFillBox(kWholeScreen, byte(r), byte(g), byte(b), byte(alpha));
}

void DrawPause(int block) {
    static constexpr RECT kSign{0, 0, 128, 40}, kMiddle{256, 204, 128, 40};
    TexManager.ReloadTexture(GetVif1Packet(), block);
    CoverScreen(0, 0, 0, 64);
    // Smoothing stays off for later flat sprites too, until somebody turns it on.
    setbilinear(0);
    set2DSprite(GetVif1Packet(), TexManager.GetTexture("pause", block), kMiddle, kSign);
}

void CDispCtrl::FadeOutStart(float newSpeed) {
    speed = newSpeed;
    rate = 0;
    state = kFadingOut;
}

void CDispCtrl::FadeInStart(float newSpeed) {
    speed = newSpeed;
    rate = 128;
    state = kFadingIn;
}

void CDispCtrl::FadeInit(float newRate) {
    rate = newRate;
    state = kIdle;
}

float CDispCtrl::FadeOut(sceVif1Packet*) { return Fade(kFadingOut, 128); }
float CDispCtrl::FadeIn(sceVif1Packet*) { return Fade(kFadingIn, 0); }

float CDispCtrl::Fade(State kind, float target) {
    // A finished fade-in has neither level nor speed and draws nothing more; a finished fade-out
    // goes on drawing black at 128.
    if (state != kind || (rate == 0 && speed == 0)) return rate;
    rate = std::clamp(kind == kFadingOut ? rate + speed : rate - speed, 0.0f, 128.0f);
    CoverScreen(0, 0, 0, ToInt(rate));
    if (rate == target) speed = 0;
    return rate;
}
