/*
 * Shows the story page by page as text that fades in and out over a picture, then hands over to
 * the name entry. InitOpeningBook() sets up OpenBook and starts reading the pack in the
 * background. From then on OpeningBookKey() keeps the reading going and moves through the steps,
 * and OpeningBookDraw() shows what they have left in OpenBook.
 */
#include "game/opening_book.h"

#include <algorithm>

#include "core/dataset.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/pack.h"
#include "core/read_queue.h"
#include "game/mode_machine.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_messages.h"
#include "screens/name_entry.h"
#include "script/message_window.h"

static constexpr int kPages = 12;
// The pages are consecutive messages: page 0 is message 100 and page 11 is 111.
static constexpr int kFirstMessage = 100;

namespace {

enum class Step { Opening, FadeIn, Reading, Turning, Closing, NameEntry };

struct OpeningBook {
    bool loaded;
    int textureBlock;
    int nameEntryBlock;
    int page;
    Step step;
    int screenFade;  // 128: black
    int textAlpha;
    Bytes readBuffer;  // what is free of it
};

}  // namespace

static OpeningBook OpenBook;

void InitOpeningBook(Bytes buffer, int textureBlock, int nameEntryBlock) {
    OpenBook = {.loaded = false,
                .textureBlock = textureBlock,
                .nameEntryBlock = nameEntryBlock,
                .page = 0,
                .step = Step::Opening,
                .screenFade = 128,
                .textAlpha = 0,
                .readBuffer = MenuCalcBufAlignment(buffer.empty() ? read_buffer : buffer)};
    StartReadBG();
    LoadFileBGMenuData("openbook.pak", OpenBook.readBuffer);
}

static void OpenPage() { CommonMenuMes2.MakeMesWin(kFirstMessage + OpenBook.page); }

static void StartNameEntry() {
    CommonMenuMes2.MakeMesWin(-1);
    InitNameRegist(0, OpenBook.nameEntryBlock, OpenBook.readBuffer);
    OpenBook.step = Step::NameEntry;
}

static void TakePack(Bytes pack) {
    const LOADTEXTURE_INFO2 textures[] = {{"#frame_image#640#448#4", OpenBook.textureBlock},
                                          {GetPackFile(pack, "opentex.img"), OpenBook.textureBlock}};
    TexManager.DeleteTextureBlock(OpenBook.textureBlock);
    TexManager.LoadTextureBlockEX(OpenBook.textureBlock, textures);
    // The pack lies at the start of the buffer. What follows it is left for the name entry, which
    // would otherwise load over the book's data.
    OpenBook.readBuffer = MenuCalcBufAlignment(OpenBook.readBuffer.subspan(pack.size()));

    MesSetup setup;
    setup.SetStyle(kMesAloneWide);
    setup.revealSpeed = setup.baseRevealSpeed = 0;
    setup.charWidth = 12;
    setup.linePitch = 22;
    setup.text.y = 322;  // below what the picture shows
    setup.lines = 4;
    CommonMenuMes2.SetBuff(GetPackFile(pack, "opmes.bin"));
    CommonMenuMes2.OpenAfresh(kFirstMessage, setup);
    OpenBook.loaded = true;
}

static void StepOpening() {
    // The screen stays black until the pack is there, because screenFade isn't touched before
    // that.
    if (!OpenBook.loaded) {
        if (ReadBGSync()) return;
        const BG_READ_SLOT* file = GetReadBGFile(0);
        if (!file) return StartNameEntry();  // there is no book in this language
        TakePack(file->buffer);
    }
    // Down from 128 by 1 a frame, so the picture takes 128 frames to appear, and the text begins
    // only after it.
    if (--OpenBook.screenFade > 0) return;
    OpenBook.textAlpha = 0;
    OpenBook.step = Step::FadeIn;
}

// True when the text is gone.
static bool FadeTextOut(int speed) {
    OpenBook.textAlpha = std::max(OpenBook.textAlpha - speed, 0);
    return OpenBook.textAlpha == 0;
}

int OpeningBookKey() {
    ReadBG();
    switch (OpenBook.step) {
        case Step::Opening: StepOpening(); break;
        case Step::FadeIn:
            OpenBook.textAlpha = std::min(OpenBook.textAlpha + 2, 128);
            if (OpenBook.textAlpha == 128) OpenBook.step = Step::Reading;
            break;
        case Step::Reading:
            if (GamePad.Down(kPadCross | kPadStart))
                OpenBook.step = OpenBook.page < kPages - 1 ? Step::Turning : Step::Closing;
            // Coming after the normal key, this overrides it and closes the book from whatever
            // page is open.
            if (DebugMode && GamePad.Down2(kPadCross)) OpenBook.step = Step::Closing;
            break;
        case Step::Turning:
            // The message is exchanged only once its alpha is 0, so the change can't be seen. At
            // speed 2 that takes 64 frames from 128, while closing at speed 1 takes 128.
            if (!FadeTextOut(2)) break;
            OpenBook.page++;
            OpenPage();
            OpenBook.step = Step::FadeIn;
            break;
        case Step::Closing:
            if (FadeTextOut(1)) StartNameEntry();
            break;
        // This is the only step whose result reaches the caller; the others end in the 0 below.
        case Step::NameEntry: return NameEnterKey();
    }
    return 0;
}

void OpeningBookDraw() {
    setbilinear(0);
    // Black goes below everything, and it is all there is to see while the pack is being read.
    AllFadeForMenu(128);
    if (OpenBook.loaded) {
        TexManager.ReloadTexture(GetVif1Packet(), OpenBook.textureBlock);
        DrawFullSizePicture(TexManager.GetTexture("openbook", OpenBook.textureBlock), 0, 0, 128);
    }
    // This must return before the fade at the end: without a book screenFade is still 128, and the
    // name entry would be covered in black.
    if (OpenBook.step == Step::NameEntry) return NameEnterDraw();
    if (!OpenBook.loaded) return;
    CommonMenuMes2.alpha = OpenBook.textAlpha;
    GetMenuCommonPutXY(&CommonMenuMes2, 332 - CommonMenuMes2.charWidth / 2);
    CommonMenuMes2.Step();
    CommonMenuMes2.DrawMesWin();
    // Drawn last, so that the picture and the text are darkened together.
    AllFadeForMenu(OpenBook.screenFade);
}
