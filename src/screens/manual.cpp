/*
 * Runs a notebook in which the player picks a chapter, then a page, and reads its texts with
 * sliding pictures. InitMenuManual opens the notebook's file; MenuManualKey and MenuManualDraw
 * then run each frame until the first returns 1. The mode in `menu` goes from loading to the
 * lists, from there through a page's loading, fading in and reading, back to the lists, and at
 * last to closing. GoTo sets the frame count back to 0, and fades and waits are measured by it.
 */
#include "screens/manual.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_messages.h"
#include "party/item_numbers.h"
#include "party/save_data.h"
#include "party/thing_rows.h"
#include "script/system_notices.h"

namespace {

constexpr int kChapters = 4, kPagesOfChapter = 5, kPictures = 6;
// Fades go by 4 a frame and reach 128 at frame 32, so a wait of 33 lets the last step be drawn.
constexpr int kFadeFrames = 33;

// Pictures of each page; a page has as many texts, and some one more.
constexpr int8_t ManualTgaNum[kChapters][kPagesOfChapter] = {
    {2, 6, 4, 1, 2}, {1, 5, 3, 3, 3}, {3, 4, 3, 1, 0}, {2, 1, 5, 0, 0}};
// These texts share the picture of the one before.
struct SharedPicture {
    int chapter, page, text;
};
constexpr SharedPicture kSharedPictures[] = {{0, 4, 1}, {1, 1, 5}, {2, 3, 1}};

struct MANUAL_MENU {
    // The order counts: MenuManualDraw takes every mode from kLoadsPage on for reading, so a new
    // mode has to go on the right side of it.
    enum Mode { kLoads, kCloses, kChooses, kLoadsPage, kReads, kPageAppears };

    int block[3] = {};  // the notebook, a page's first pictures, and the rest of them
    Mode mode = kLoads;
    bool onPages = false;  // the list of a chapter's pages is open
    int chapter = 0, page = 0;
    int picture = 0, text = 0;
    int frame = 0;
    int scroll = 0;  // of the row of pictures
    bool pageReady = false;
    CMenuPack notes, pictures;
    const CTexture* image[kPictures] = {};

    // A zero ends a chapter's row, so chapter 3 has 3 pages. A row without a zero gives all 5,
    // since the search then stops at the row's end.
    int Pages() const { return static_cast<int>(std::ranges::find(ManualTgaNum[chapter], 0) - ManualTgaNum[chapter]); }
    int Pictures() const { return ManualTgaNum[chapter][page]; }
    void GoTo(Mode next) {
        mode = next;
        frame = 0;
    }
};
constinit MANUAL_MENU menu;
constinit ClsMes listWindow, textWindow;

bool SharesPicture(int text) {
    return std::ranges::any_of(kSharedPictures, [text](const SharedPicture& shared) {
        return shared.chapter == menu.chapter && shared.page == menu.page && shared.text == text;
    });
}

void PrepareWindow(ClsMes& window) {
    window.Reset();
    window.SetBuff(menu.notes.File("manual.bin"));
    window.SetBuff_system(SystemMes);
    window.Preset(1);
    window.defaultColour = window.colour = kMesDark;
    window.outlineStyle = kOutlineNone;
    window.charWidth = 12;
    window.linePitch = 20;
    window.fontMode = kFontByWidth;
    window.lines = 4;
    window.verticalCentring = false;
}

}  // namespace

int GetGameFlagForManualMenu() {
    // The status in UserStatus comes first, then the save's. With neither, the answer is 1, as if
    // the notes were there.
    const CDngStatusData* party = UserStatus ? UserStatus : SaveData ? SaveData->GetDngStatus() : nullptr;
    return !party || party->SearchItemIndexNo(ThingFor(ThingRole::notes)) >= 0;
}

int GetNowManualMenuMode() { return menu.mode; }

void InitMenuManual(std::span<const int> blocks, Bytes buffer) {
    menu = MANUAL_MENU();
    std::copy_n(blocks.begin(), std::size(menu.block), menu.block);
    menu.notes.Open("manual/mndata.pak", buffer);
}

// --- a page's pictures

static void ManualImgLoad() {
    if (ReadBGSync()) BreakReadBG();
    // File names count pages from 0, but the names inside them from 1: chapter 2, page 3 is read
    // from m33.pac and m33b.pac, and ManualImgEnter then asks for 3_4.img, 3_4b.img and textures
    // from c_4_1 on.
    const int number = (menu.chapter + 1) * 10 + menu.page;
    menu.pictures.Start(menu.notes.Rest());
    for (const char* part : {"", "b"}) {
        char path[32];
        std::snprintf(path, sizeof path, "manual/m%d%s.pac", number, part);
        menu.pictures.Add(path);
    }
    // Keeps `image`, which still points to the old page's pictures, from being drawn until
    // ManualImgEnter has set it anew.
    menu.pageReady = false;
    menu.picture = menu.text = menu.scroll = 0;
    menu.GoTo(MANUAL_MENU::kLoadsPage);
}

static void ManualImgEnter() {
    if (!menu.pictures.Arrived()) return;
    char name[32];
    int pack = 0;
    for (const char* part : {"", "b"}) {
        std::snprintf(name, sizeof name, "%d_%d%s.img", menu.chapter + 1, menu.page + 1, part);
        EnterMenuTextures(menu.block[1 + pack], {menu.pictures.FileOf(pack, name)});
        pack++;
    }
    for (int i = 0; i < kPictures; i++) {
        std::snprintf(name, sizeof name, "%c_%d_%d", 'a' + menu.chapter, menu.page + 1, i + 1);
        menu.image[i] = i < menu.Pictures() ? TexManager.GetTexture(name, -1) : nullptr;
    }
    menu.pageReady = true;
}

// --- keys

static void Choose() {
    int& line = menu.onPages ? menu.page : menu.chapter;
    const int lines = menu.onPages ? menu.Pages() : kChapters;
    if (GamePad.Down(kPadUp | kPadDown)) {
        // Up adds lines - 1, which is one step back in the ring: from 0 of 4 chapters to 3.
        line = (line + (GamePad.Down(kPadDown) ? 1 : lines - 1)) % lines;
        ComMenuSePlay(kSoundCursor);
    } else if (GamePad.Down(kPadCross)) {
        ComMenuSePlay(kSoundDecide);
        if (menu.onPages) return ManualImgLoad();
        menu.onPages = true;
        menu.page = 0;
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        if (!menu.onPages) return menu.GoTo(MANUAL_MENU::kCloses);
        menu.onPages = false;
        menu.page = 0;
    }
}

static void Read() {
    constexpr int kNext = kPadRight | kPadCross | kPadR1 | kPadR2, kBack = kPadLeft | kPadSquare | kPadL1 | kPadL2;
    if (GamePad.Down(kNext)) {
        ComMenuSePlay(kSoundDecide);
        if (textWindow.State() == kMesPageEnd) return textWindow.GoNextPage();
        menu.text++;
        if (!SharesPicture(menu.text)) menu.picture++;
        // In chapter 0, page 4, texts 0, 1, 2 go with pictures 0, 0, 1; one more press makes the
        // picture 2, which is the count, and the lists come back. onPages and page are untouched,
        // so the player stands on the same line as before.
        if (menu.picture == menu.Pictures()) menu.GoTo(MANUAL_MENU::kChooses);
    } else if (GamePad.Down(kBack)) {
        ComMenuSePlay(kSoundCancel);
        if (menu.text == 0) return;
        // Asks about the text being left, so it has to come before `text` goes down. Leaving a
        // shared text keeps the picture.
        if (!SharesPicture(menu.text)) menu.picture--;
        menu.text--;
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        menu.GoTo(MANUAL_MENU::kChooses);
    }
}

int MenuManualKey() {
    menu.frame++;
    switch (menu.mode) {
        case MANUAL_MENU::kLoads:
            if (!menu.notes.Arrived()) return 0;
            EnterMenuTextures(menu.block[0], {menu.notes.File("mncursor.img")});
            PrepareWindow(listWindow);
            PrepareWindow(textWindow);
            listWindow.lines = kPagesOfChapter;
            menu.GoTo(MANUAL_MENU::kChooses);
            return 0;
        case MANUAL_MENU::kCloses:
            if (menu.frame < kFadeFrames) return 0;
            // The textures may go only after the fade, since MenuManualDraw draws the page with
            // them until then.
            MenuTextureDelete(menu.block);
            return 1;
        case MANUAL_MENU::kChooses: Choose(); return 0;
        case MANUAL_MENU::kLoadsPage:
            if (!menu.pageReady) ManualImgEnter();
            // Waits for both the files and the 33 frames, whichever takes longer.
            if (menu.pageReady && menu.frame >= kFadeFrames) menu.GoTo(MANUAL_MENU::kPageAppears);
            return 0;
        case MANUAL_MENU::kPageAppears:
            if (menu.frame >= kFadeFrames) menu.GoTo(MANUAL_MENU::kReads);
            return 0;
        default: Read(); return 0;
    }
}

// --- drawing

static void DrawPictures(int alpha) {
    const int left = -MenuDispRc.w * menu.picture - menu.scroll;
    // Goes a quarter of the way each frame: 400 pixels off moves 100, then 75. From 3 down the
    // division would give 0 and the row would never arrive, so it takes the whole rest.
    menu.scroll += std::abs(left) <= 3 ? left : left / 4;
    const CTexture* shown = nullptr;
    for (int i = 0; i < menu.Pictures(); i++) {
        const bool own = menu.image[i] != nullptr;
        // The last image found stays in `shown`, so a picture without its own repeats it, darker
        // at 112. The loop therefore starts at 0 even when the first pictures are out of sight.
        if (own) shown = menu.image[i];
        const int x = menu.scroll + MenuDispRc.w * i;
        if (!shown || std::abs(x) >= MenuDispRc.w) continue;
        MenuTextureReload(shown->block);
        const int from = std::max(-x, 0), width = MenuDispRc.w - std::abs(x), bright = own ? 128 : 112;
        DrawMenu2DSprite(shown, {std::max(x, 0), 0, width, MenuDispRc.h}, {from, 0, width, MenuDispRc.h}, bright,
                         bright, bright, alpha);
    }
}

static void DrawPrevNextCursor() {
    const CTexture* arrows = TexManager.GetTexture("mncursor", menu.block[0]);
    MenuTextureReload(menu.block[0]);
    const int y = 178;
    if (menu.picture > 0) DrawObjectVibe(56, y, arrows, {64, 0, 32, 32}, 128, 128);
    if (menu.picture < menu.Pictures() - 1) DrawObjectVibe(552, y, arrows, {96, 0, 32, 32}, 128, 128);
}

static void DrawList(ClsMes& window, int message, int line, int x, int y, int alpha) {
    // kPitch has to equal the windows' linePitch, or the hand drifts away from its line.
    constexpr int kPitch = 20, kAboveMiddle = 6;  // the hand wobbles round the middle of its line
    window.alpha = alpha;
    ShowMenuMes(window, message);
    DrawMenuClsMes(&window, x, y);
    // A dimmed list isn't the one the keys move in, so it gets no hand.
    if (alpha < 128) return;
    DrawMenuObjectVibe(x - 12, y - kAboveMiddle + kPitch * line, 1, kHandPoints);
}

void MenuManualDraw() {
    constexpr int kChapterList = 100, kFirstText = 1100;
    if (menu.mode == MANUAL_MENU::kLoads) return;
    setbilinear(0);
    const int fade = std::min(4 * menu.frame, 128);
    const bool reads = menu.mode >= MANUAL_MENU::kLoadsPage;
    const int alpha = menu.mode == MANUAL_MENU::kCloses ? 128 - fade : 128;
    MenuTextureReload(menu.block[0]);
    DrawFullSizePicture(TexManager.GetTexture("mnpage", menu.block[0]), 0, 0, alpha);
    if (!reads && alpha == 128) {
        DrawList(listWindow, kChapterList, menu.chapter, 134, 96, menu.onPages ? 80 : 128);
        if (menu.onPages) DrawList(textWindow, 1000 * (menu.chapter + 1), menu.page, 330, 96, 128);
    }
    if (reads && menu.pageReady && menu.mode != MANUAL_MENU::kLoadsPage) {
        DrawPictures(menu.mode == MANUAL_MENU::kPageAppears ? fade : 128);
        if (menu.mode == MANUAL_MENU::kReads) {
            DrawPrevNextCursor();
            textWindow.alpha = 128;
            // Chapter 2, page 3, text 1 is message 2000 + 1100 + 40 + 1 = 3141, while the list of
            // that chapter's pages is 3000.
            ShowMenuMes(textWindow, 1000 * menu.chapter + kFirstText + 10 * (menu.page + 1) + menu.text);
            DrawMenuClsMes(&textWindow, 90, 320);
        }
    }
    setbilinear(1);
}
