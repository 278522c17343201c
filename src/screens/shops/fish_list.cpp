/*
 * Holds what both fishing lists do alike: loading, moving the cursor, fading and drawing the
 * shared parts. A screen calls Open once, sets last, and then calls Load each frame while it
 * opens, since the files arrive later. The state and the frame count belong to the screen that
 * uses the list; Alpha and DrawBehind only read them. Close comes after the last drawing, because
 * it deletes the textures.
 */
#include <algorithm>
#include <cstdlib>

#include "core/gamepad.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "screens/shops/fish_list_local.h"

void FISH_LIST::Open(const char* packName, int textureBlock) {
    *this = FISH_LIST();
    block = textureBlock;
    pack.Open(packName, BtlMenuBufferSet(kMenuInTown));
    MenuPadOn();
    CursorVibeCnt = 0;
}

// True just once, in the call that sets everything up. Before the pack has arrived, and after the
// setup, it does nothing.
bool FISH_LIST::Load(const char* images, const char* boardName) {
    if (loaded || !pack.Arrived()) return false;
    EnterMenuTextures(block, {pack.File(images)});
    board = TexManager.GetTexture(boardName, block);
    InitMenuMesSet(kMesMainMenu, pack.File("fishmes.bin"));
    AtoraNameMes.Preset(1);
    AtoraNameMes.lines = kLines;
    CommonMenuMes1.lines = 4;
    loaded = true;
    return true;
}

bool FISH_LIST::MoveCursor() {
    constexpr int kPageDown = kPadRight | kPadR1 | kPadR2, kPageUp = kPadLeft | kPadL1 | kPadL2;
    // The highest top that still fills all five lines: with last 19 it is 15.
    const int before = cursor, lastTop = last - kLines + 1;
    if (GamePad.Down(kPageDown)) {
        // A page moves top and cursor together, so the hand keeps its line on the board until an
        // end is reached. With last 19, top 12 and cursor 14 become 17 and 19, and the clamps
        // below bring top back to 15.
        top += kLines;
        cursor += kLines;
    }
    if (GamePad.Down(kPageUp)) {
        top -= kLines;
        cursor -= kLines;
        if (top < 0 || cursor < 0) top = cursor = 0;
    }
    if (GamePad.Down(kPadUp)) cursor--;
    if (GamePad.Down(kPadDown)) cursor++;
    cursor = std::clamp(cursor, 0, last);
    // Keeps the cursor within the five lines shown. This needs last to be at least 4; below that
    // the lower bound could exceed the upper one.
    top = std::clamp(top, std::max(cursor - kLines + 1, 0), std::min(cursor, lastTop));
    if (cursor != before) ComMenuSePlay(kSoundCursor);
    return cursor != before;
}

void FISH_LIST::Close() {
    MenuTextureDelete({block});
    MenuPadOff();
}

// --- Drawing

int FISH_LIST::Alpha() const {
    // Full at frame 32, one frame before kFrames ends the fade.
    if (state == kOpens) return std::clamp(4 * frame, 0, 128);
    return state == kCloses ? std::clamp(128 - 4 * frame, 0, 128) : 128;
}

void FISH_LIST::DrawBehind() const {
    int bright = 64;
    if (state == kOpens) bright = 128 - 2 * frame;
    if (state == kCloses) bright = 64 + 2 * frame;
    FrameImageDraw(std::clamp(bright, 64, 128), 128);
    MenuTextureReload(block);
}

void FISH_LIST::DrawTitle(int width, int alpha) const {
    DrawMenu2DSprite(board, {80, 50, width, 40}, {0, 208, width, 40}, alpha);
}

// Two ends of 4 pixels with a stretched middle, so the whole is height + 8 tall.
void FISH_LIST::DrawThumb(int x, int y, int u, int height, int alpha) const {
    DrawMenu2DSprite(board, {x, y, 8, 4}, {u, 208, 8, 4}, alpha);
    DrawMenu2DSprite(board, {x, y + 4, 8, height}, {u, 212, 8, 4}, alpha);
    DrawMenu2DSprite(board, {x, y + 4 + height, 8, 4}, {u, 216, 8, 4}, alpha);
}

void FISH_LIST::DrawHand(int x, int y) {
    handY = std::abs(y - handY) <= 2 ? y : handY + (y - handY) / 4;
    if (state != kOpens && state != kCloses) DrawMenuObjectVibe(x, handY, 1, kHandPoints);
}

void FISH_LIST::ShowNames(std::span<const int, kLines> names) const {
    constexpr int kNames = 200;
    bool changed = AtoraNameMes.openMessage != kNames;
    for (int i = 0; i < kLines; i++) {
        // The slots are compared and filled in one pass, so the loop mustn't stop at the first
        // difference.
        changed |= AtoraNameMes.systemSlot[i] != names[static_cast<size_t>(i)];
        AtoraNameMes.systemSlot[i] = names[static_cast<size_t>(i)];
    }
    if (!changed) return;
    AtoraNameMes.openMessage = -1;
    AtoraNameMes.MakeMesWin(kNames);
}
