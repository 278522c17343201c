/*
 * Plays one picture story: it loads a pack and the music, fades the picture in, turns pages of
 * text with Cross, and ends in black with the earlier music back. InitDawnLordEvent() sets `tale`
 * up, then DawnLordEventKey() moves it on once a frame until it returns 1, and DawnLordEventDraw()
 * shows where it stands. The volume has to be remembered by its own call before the music sinks.
 */
#include "screens/stories.h"

#include <algorithm>
#include <cstdio>

#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_messages.h"
#include "party/save_data.h"
#include "script/system_notices.h"
#include "sound/music.h"
#include "sound/sound.h"

namespace {

constexpr int kStories = 12, kMusic = 22;
constexpr int kFirstSeen = 230;  // flags
// Pages after the first.
constexpr int DawnLordMsgMax[kStories] = {2, 2, 3, 3, 2, 3, 2, 2, 2, 2, 6, 1};
constexpr int kSecondPicture = 303;  // the page from which on story 2 shows another one

struct DAWN_LORD {
    enum State { kOpens, kEnds, kReads, kPageGoes, kPageComes };

    int block = 0;
    int story = 0;
    int message = 0;
    int textAlpha = 0;
    State state = kOpens;
    int frame = 0;
    bool loaded = false;
    CMenuPack pack;

    ConstBytes Text() const { return pack.File("dawnlord.bin"); }
    // Messages run from 100 * (story + 1): story 10 begins at 1100 and, with 6 pages after the
    // first, ends at 1106.
    int LastMessage() const { return 100 * (story + 1) + DawnLordMsgMax[story]; }
    // Every change of state goes through here, because the fades and the steps of the ending count
    // their frames from 0.
    void GoTo(State next) {
        state = next;
        frame = 0;
    }
};
constinit DAWN_LORD tale;
constinit ClsMes window;

// What played before, and how loud. The volume is remembered while it can still be heard.
struct MusicBefore {
    // A negative number means that there is no music to bring back.
    int number = -1, volume = 0;
};
constinit MusicBefore musicBefore;

}  // namespace

void GetPrevDawnLordSndVol() { musicBefore.volume = SndGetBgmVol(); }

void InitDawnLordEvent(int story, std::span<const int> blocks, Bytes buffer) {
    tale = DAWN_LORD();
    tale.block = blocks[0];
    // Keeps the index inside the table of pages, whatever number the caller gives.
    tale.story = std::clamp(story, 0, kStories - 1);
    tale.message = 100 * (tale.story + 1);
    musicBefore.number = SndGetBgmNo();
    char name[32];
    std::snprintf(name, sizeof name, "dawnl/st%d.pak", tale.story + 1);
    tale.pack.Open(name, buffer);
    SndBgmLoadBG(kMusic, tale.pack.Rest());
    SaveData->SetGameFlag(kFirstSeen + tale.story, 1);
}

// --- a frame

static void Load() {
    // Tried again each frame until both the pack and the music are in; until then the screen stays
    // black and the text's alpha stays 0.
    if (!tale.pack.Arrived() || SndBgmSyncBG()) return;
    EnterMenuTextures(tale.block, {tale.pack.File("st.img")});
    window.Reset();
    window.SetBuff(tale.Text());
    window.SetBuff_system(SystemMes);
    window.Preset(1);
    window.charWidth = GetMenuLangFlag() == kJapanese ? 16 : 12;
    window.linePitch = 30;
    window.fontMode = kFontByWidth;
    window.lines = 3;
    window.verticalCentring = false;
    tale.loaded = true;
    SndBgmPlay(0);
}

// The music from before comes back. True: all is as it was.
static bool End() {
    // The black cover grows by 2 a frame and is full at frame 64, so at 65 the textures can go
    // without being missed.
    constexpr int kMusicStops = 50, kMusicReads = 58, kOver = 65;
    // The frame grows by one a call, so the tests for equality each hit exactly once.
    if (tale.frame == kMusicStops) SndBgmStop();
    if (tale.frame == kMusicReads && musicBefore.number >= 0) {
        tale.pack.Start(tale.pack.Rest());
        SndBgmLoadBG(musicBefore.number, tale.pack.Rest());
    }
    // If the old music is still loading, the end waits behind the black screen.
    if (tale.frame < kOver || SndBgmSyncBG()) return false;
    if (musicBefore.number >= 0) {
        SndBgmPlay(0);
        SndBgmFadeIn(60, musicBefore.volume, 0);
    }
    MenuTextureDelete({tale.block});
    return true;
}

int DawnLordEventKey() {
    constexpr int kOpeningFrames = 65, kMusicFades = 90;
    tale.frame++;
    SndStep();
    if (!tale.loaded) Load();
    const bool gets =
        tale.state == DAWN_LORD::kOpens || tale.state == DAWN_LORD::kReads || tale.state == DAWN_LORD::kPageComes;
    // Runs from 0 to 128 by 2, so a page takes 64 frames to come or go.
    if (tale.loaded) tale.textAlpha = std::clamp(tale.textAlpha + (gets ? 2 : -2), 0, 128);
    switch (tale.state) {
        case DAWN_LORD::kOpens:
            // GoTo() sets the frame to 0, so the test on the next line fails and can't turn this
            // ending into reading.
            if (tale.loaded && tale.Text().empty()) tale.GoTo(DAWN_LORD::kEnds);  // nobody has written it down
            if (tale.frame >= kOpeningFrames && tale.textAlpha == 128) tale.GoTo(DAWN_LORD::kReads);
            return 0;
        case DAWN_LORD::kEnds: return End();
        case DAWN_LORD::kReads:
            if (GamePad.Down(kPadCircle)) {
                tale.GoTo(DAWN_LORD::kEnds);
            } else if (GamePad.Down(kPadCross)) {
                const bool last = tale.message >= tale.LastMessage();
                if (last) SndBgmFadeOut(kMusicFades, 0);
                tale.GoTo(last ? DAWN_LORD::kEnds : DAWN_LORD::kPageGoes);
            }
            return 0;
        case DAWN_LORD::kPageGoes:
            // The message changes only once the old text can't be seen any more.
            if (tale.textAlpha > 0) return 0;
            tale.message++;
            tale.GoTo(DAWN_LORD::kPageComes);
            return 0;
        case DAWN_LORD::kPageComes:
            if (tale.textAlpha == 128) tale.GoTo(DAWN_LORD::kReads);
            return 0;
    }
    return 0;
}

// --- drawing

static int BlackCover() {
    switch (tale.state) {
        case DAWN_LORD::kOpens: return 128 - 2 * tale.frame;
        case DAWN_LORD::kEnds: return 2 * tale.frame;
        // While the page goes, `message` is still the old one, 302; while the new one comes, it is
        // 303. At 3 a frame the cover is full after 43 frames, before the text's 64 are over, so
        // the picture changes unseen.
        case DAWN_LORD::kPageGoes: return tale.message == kSecondPicture - 1 ? 3 * tale.frame : 0;
        case DAWN_LORD::kPageComes: return tale.message == kSecondPicture ? 128 - 3 * tale.frame : 0;
        default: return 0;
    }
}

void DawnLordEventDraw() {
    constexpr int kMiddle = 332, kY = 336;
    setbilinear(0);
    AllFadeForMenu(128);
    if (tale.loaded) {
        MenuTextureReload(tale.block);
        // The story is tested too, since the messages of all later stories also lie above 303.
        const char* picture = tale.message >= kSecondPicture && tale.story == 2 ? "st1" : "st";
        DrawFullSizePicture(TexManager.GetTexture(picture, tale.block), 0, 0, 128);
        window.alpha = tale.textAlpha;
        ShowMenuMes(window, tale.message);
        GetMenuCommonPutXY(&window, kMiddle - window.charWidth / 2);
        DrawMenuClsMes(&window, window.text.x, kY);
    }
    // BlackCover() runs past both ends, for instance to 130 at frame 65 of the ending, so it is
    // clamped here.
    AllFadeForMenu(std::clamp(BlackCover(), 0, 128));
    setbilinear(1);
}
