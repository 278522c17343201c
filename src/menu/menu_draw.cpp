#include "menu/menu_draw.h"

#include <algorithm>

#include "graphics/framebuffer.h"
#include "graphics/screen_fade.h"
#include "graphics/sprite.h"
#include "script/message_window.h"

static constexpr RECT MenuDispRc{0, 0, kFieldWidth, kPictureHeight};

static uint8_t Opacity(int alpha) { return static_cast<uint8_t>(std::clamp(alpha, 0, 255)); }

void AllFadeForMenu(int alpha) { CoverScreen(0, 0, 0, alpha); }

void DrawFullSizePicture(const CTexture* texture, int x, int y, int alpha) {
    set2DSprite(GetVif1Packet(), texture, {x, y, MenuDispRc.w, MenuDispRc.h}, MenuDispRc, Opacity(alpha));
}

void GetMenuCommonPutXY(ClsMes* window, int x) {
    if (!window) return;
    int needed[4];
    window->NeedMesWinWH(window->openMessage, needed);
    window->text.x = x - needed[2] / 2;
}
