/*
 * Puts the menus' sprites, fills, pictures and numbers into the current packet. The sprite
 * functions limit colours and alpha to a byte and pass on to set2DSprite(); pictures and digits
 * are built on them. The shared texture pointers are looked up by name and must be looked up again
 * whenever texture blocks change. One counter, CursorVibeCnt, moves all that wobbles, so things
 * drawn in the same frame stay in step.
 */
#include "menu/menu_draw.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>

#include "core/gamepad.h"
#include "core/language.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"

constinit CTexture* StayTex = nullptr;
constinit CTexture* WepIcon = nullptr;
constinit CTexture* ItemIcon = nullptr;
constinit CTexture* PerBoardTex = nullptr;
constinit CTexture* WepStatus = nullptr;
constinit CTexture* BtStatus = nullptr;
constinit CTexture* MenuCharaFace = nullptr;
constinit CTexture* CharaStatus = nullptr;
constinit CTexture* VillageName = nullptr;
constinit CTexture* VillageBar = nullptr;

static constexpr int kAnyBlock = -1;

void FindMenuTextures() {
    // The entries refer to the pointers themselves, so the loop sets the shared variables.
    static constexpr struct {
        CTexture*& texture;
        const char* name;
    } kTextures[] = {
        {StayTex, "stayframe"},       {WepIcon, "wepicon"},    {ItemIcon, "itemicon"},  {PerBoardTex, "perbrd"},
        {WepStatus, "wepstatus"},     {BtStatus, "btstatus2"}, {CharaStatus, "status"}, {VillageName, "vilname"},
        {MenuCharaFace, "charaface"}, {VillageBar, "viltag"},
    };
    for (const auto& entry : kTextures) entry.texture = TexManager.GetTexture(entry.name, kAnyBlock);
}

// Without the limits a value would wrap: 256 would become 0 and a fade would jump from full to
// nothing.
static uint8_t Byte(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); }

// --- sprites and fills

void DrawMenu2DSprite(const CTexture* texture, const RECT& destination, const RECT& source, int alpha) {
    set2DSprite(GetVif1Packet(), texture, destination, source, Byte(alpha));
}

void DrawMenu2DSprite(const CTexture* texture, const RECT& destination, const RECT& source, int r, int g, int b,
                      int alpha) {
    set2DSprite(GetVif1Packet(), texture, destination, source, Byte(r), Byte(g), Byte(b), Byte(alpha));
}

void DrawMenu2DSprite(const CTexture* texture, const RECT& destination, const RECT& source, const spRGBA& c0,
                      const spRGBA& c1, const spRGBA& c2, const spRGBA& c3) {
    set2DSprite(GetVif1Packet(), texture, destination, source, &c0, &c1, &c2, &c3, 1);
}

void DrawMenuColorGradation(const RECT& rectangle, const spRGBA& c0, const spRGBA& c1, const spRGBA& c2,
                            const spRGBA& c3) {
    set2DSpriteC4(GetVif1Packet(), rectangle, &c0, &c1, &c2, &c3);
}

void DrawMenuSideGradation(const RECT& rectangle, const spRGBA& left, const spRGBA& right) {
    // Corners go row by row, so left and right alternate.
    DrawMenuColorGradation(rectangle, left, right, left, right);
}

void AllFillBoxForMenu(int r, int g, int b, int alpha) { CoverScreen(r, g, b, alpha); }

void AllFadeForMenu(int alpha) { AllFillBoxForMenu(0, 0, 0, alpha); }

void MenuTextureReload(int block) { TexManager.ReloadTexture(GetVif1Packet(), block); }

void MenuTextureReload(const CTexture* texture) {
    if (texture) MenuTextureReload(texture->block);
}

void MenuTextureDelete(std::initializer_list<int> blocks) {
    MenuTextureDelete(std::span(blocks.begin(), blocks.size()));
}

// The buffer is closed up once, after all blocks are gone. That can move texture records, so the
// shared pointers are looked up last; pointers that a caller keeps itself need the same.
void MenuTextureDelete(std::span<const int> blocks) {
    for (const int block : blocks) {
        TexManager.DeleteTextureBlock(block);
        std::printf("delete block: %d\n", block);
    }
    TexManager.CleanUpBuffer();
    FindMenuTextures();
}

// Rows cut off at the top are skipped in the texture too. With y 90, v 0 and h 22, the limits 100
// and 105 give y 100, v 10 and first h 12, then 5. A sprite wholly outside is left as it is: the
// caller must skip it.
void MenuTextureClip(int& y, int& v, int& h, int top, int bottom) {
    if (y < top && top < y + h) {
        h = y + h - top;
        v += top - y;
        y = top;
    }
    if (y < bottom && bottom < y + h) h = bottom - y;
}

// --- the picture behind the menus

namespace {

// Pictures without alpha of their own: what is black in them is transparent.
class OpaquePicture {
public:
    // Changes the TEXA register until the object is destroyed, so it has to live while its picture
    // is drawn, and no longer than that.
    explicit OpaquePicture(const char* name) {
        const CTexture* texture = TexManager.GetTexture(name, kAnyBlock);
        if (!texture) return;
        found = true;
        // A copy, so that the change to TCC doesn't reach others who draw the same texture.
        copy = *texture;
        copy.tex0.TCC = 0;
        if (!copy.levelData[0].empty()) MenuTextureReload(copy.block);  // others lie where they were drawn
        constexpr sceGsTexa kOpaque{.TA0 = 0x80, .AEM = 1};
        MGSetGsTEXA(&kOpaque);
    }
    ~OpaquePicture() {
        if (found) MGSetGsTEXA(nullptr);
    }
    // A second object would reset the register while the first is still in use.
    OpaquePicture(const OpaquePicture&) = delete;
    OpaquePicture& operator=(const OpaquePicture&) = delete;

    // Points into this object: not to be kept beyond it.
    const CTexture* Texture() const { return found ? &copy : nullptr; }

private:
    CTexture copy;
    bool found = false;
};

}  // namespace

void FrameImageDraw(int bright, int alpha) {
    const OpaquePicture picture("frame_image");
    DrawMenu2DSprite(picture.Texture(), MenuDispRc, MenuDispRc, bright, bright, bright, alpha);
}

void FrameImageCover(const RECT& place, const RECT& source, int topAlpha, int bottomAlpha) {
    const OpaquePicture picture("frame_image");
    // Colour 64 is half of the neutral 128.
    const spRGBA top{64, 64, 64, Byte(topAlpha)}, bottom{64, 64, 64, Byte(bottomAlpha)};
    DrawMenu2DSprite(picture.Texture(), place, source, top, top, bottom, bottom);
}

void DrawFullSizePicture(const CTexture* texture, int x, int y, int alpha) {
    DrawMenu2DSprite(texture, {x, y, MenuDispRc.w, MenuDispRc.h}, MenuDispRc, alpha);
}

// Up to four bands, each showing the part of the picture that belongs at its place on the screen.
// With 200, 40, 400, 40 and mode 0: opaque up to 200, fading out to 240, nothing up to 400, fading
// in to 440, opaque to 640. A width of 0 leaves out the opaque band on that side.
void FadeTexX(int leftEnd, int leftWidth, int rightStart, int rightWidth, const char* name, int mode) {
    const OpaquePicture picture(name);
    if (!picture.Texture()) return;
    const auto band = [&picture](int x, int width, int leftAlpha, int rightAlpha) {
        const auto grey = [](int alpha) { return spRGBA{0x40, 0x40, 0x40, Byte(alpha)}; };
        const spRGBA left = grey(leftAlpha), right = grey(rightAlpha);
        const RECT place{x, 0, width, MenuDispRc.h};
        DrawMenu2DSprite(picture.Texture(), place, {x, 0, width, MenuDispRc.h - 1}, left, right, left, right);
    };
    const int through = mode == 1 ? 0x40 : 0;
    if (leftWidth != 0) band(0, leftEnd, 0x80, 0x80);
    band(leftEnd, leftWidth, 0x80, through);
    band(rightStart, rightWidth, through, 0x80);
    const int end = rightStart + rightWidth;
    if (rightWidth != 0) band(end, MenuDispRc.w - end, 0x80, 0x80);
}

// --- sounds

void ComMenuSePlay(int sound) {
    if (sound >= 0) SndSePlay(sound, -1, 0);
}

// --- the controller

void MenuPadOn(int buttons, int interval) {
    constexpr int kStickThreshold = 120, kRepeatDelay = 30;
    GamePad.MenuModeOn(kStickThreshold);
    GamePad.SetAutoRepeat(buttons, kRepeatDelay, interval);
}

void MenuPadOff() {
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
}

void TitlePadOn() {
    // Earlier settings are dropped first; then up and down alone repeat, every 9 frames.
    MenuPadOff();
    MenuPadOn(kPadUp | kPadDown, 9);
}

// --- the hand

constinit int CursorVibeCnt = 0;

void StepCursorVibe() {
    // Starts over long before an int would overflow.
    if (++CursorVibeCnt >= 1080000000) CursorVibeCnt = 0;
}

bool Glide(float& value, float target, int near) {
    // The distance before this step decides. From 0 to 100 the value goes to 25, then 43.75.
    // Quarter steps alone would never quite arrive, so the last bit is a jump onto the target.
    const float left = target - value;
    value += left / 4;
    if (std::abs(static_cast<int>(left)) >= near) return false;
    value = target;
    return true;
}

void DrawObjectVibe(int x, int y, const CTexture* texture, const RECT& source, int bright, int alpha) {
    const auto t = static_cast<float>(CursorVibeCnt);
    // Sideways 7 pixels in a cycle of 78 steps, up and down 5 in one of 54: the path repeats after
    // 702 steps. At 0 the thing stands 7 to the right of x.
    const int atX = static_cast<int>(static_cast<float>(x) + 7 * std::cos(t * (kPi / 39)));
    const int atY = static_cast<int>(static_cast<float>(y) + 5 * std::sin(t * (kPi / 27)));
    DrawMenu2DSprite(texture, {atX, atY, source.w, source.h}, source, bright, bright, bright, alpha);
}

void DrawMenuObjectVibe(int x, int y, int shadow, int hand) {
    // `hand` is the column of the picture in texels, which is why MenuHand counts in steps of 32.
    const RECT source{hand, 40, 32, 32};
    // The shadow is the same picture in black. It shares the counter and so keeps its distance
    // from the hand.
    if (shadow) DrawObjectVibe(x + 5, y + 3, StayTex, source, 0, 100);
    DrawObjectVibe(x, y, StayTex, source, 128, 128);
}

// --- numbers

int GetNumberKeta(int n) {
    // 0 has one digit too, so it is drawn and not left out.
    int digits = 1;
    for (; n >= 10; n /= 10) digits++;
    return digits;
}

static int DrawDigits(int n, int x, int y, const RECT& digit, const CTexture* texture, int spacing, int clipTop,
                      int clipBottom, const spRGBA& colour) {
    if (!texture) return 0;
    // Decided before clipping, which changes y and h.
    const bool visible = y + digit.h > clipTop && y < clipBottom;
    int v = digit.y, h = digit.h;
    MenuTextureClip(y, v, h, clipTop, clipBottom);
    // The lowest digit comes first, at the right. 50 at x 100, with cells 12 wide and spacing 2,
    // puts the 0 at 90 and the 5 at 80, and 80 is returned. n must not be negative: its remainders
    // would point to the left of the 0.
    for (int left = GetNumberKeta(n); left > 0; left--, n /= 10) {
        x -= digit.w - spacing;
        // Hidden digits still move x, so the returned edge doesn't depend on clipping.
        if (!visible) continue;
        DrawMenu2DSprite(texture, {x, y, digit.w, h - 1}, {digit.x + n % 10 * digit.w, v, digit.w, h}, colour.r,
                         colour.g, colour.b, colour.a);
    }
    return x;
}

int DrawMenuNumber(int n, int x, int y, const RECT& digit, const CTexture* texture, int spacing, int clipTop,
                   int clipBottom, int alpha) {
    return DrawDigits(n, x, y, digit, texture, spacing, clipTop, clipBottom, {128, 128, 128, Byte(alpha)});
}

int DrawMenuNumber(int n, int x, int y, const CTexture* texture, const RECT& digit, int spacing, int alpha) {
    return DrawMenuNumber(n, x, y, digit, texture, spacing, 0, MenuDispRc.h, alpha);
}

int DrawMenuNumber(int n, int x, int y, const RECT& digit, const CTexture* texture, int spacing, int r, int g, int b,
                   int alpha) {
    return DrawDigits(n, x, y, digit, texture, spacing, 0, MenuDispRc.h, {Byte(r), Byte(g), Byte(b), Byte(alpha)});
}

void DrawStatusNumberNowAndMax(int now, int most, int x, int y, int spacing, int alpha) {
    constexpr int kSize = 12, kStrip = 176;
    // The limit itself isn't low: of 100, 29 is.
    const bool low = static_cast<float>(now) < 0.3f * static_cast<float>(most);
    const RECT digit{0, low ? kStrip + kSize : kStrip, kSize, kSize};
    // Built from the right: the maximum, the stroke, then the current value. "12/50" at x 200 with
    // spacing 2 puts the 50 at 180, the stroke at 170 and the 12 at 150.
    const int left = DrawMenuNumber(most, x, y, StayTex, digit, spacing, alpha) - (kSize - spacing);
    // The stroke is the cell behind the 9, in the row of the same colour.
    DrawMenu2DSprite(StayTex, {left, y, kSize, kSize}, {10 * kSize, digit.y, kSize, kSize}, alpha);
    DrawMenuNumber(now, left, y, StayTex, digit, spacing, alpha);
}
