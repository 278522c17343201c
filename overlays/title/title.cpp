// The title: a new game or a saved one.
//
// The opening is a book with the story before the game. The attract movie has no scenes: it ends at once.

#include <algorithm>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "game/opening_book.h"
#include "game/overlays.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "save/game_search.h"
#include "save/save_menu.h"
#include "screens/options.h"
#include "script/message_window.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"

namespace {

constexpr int kTitleTune = 1;
constexpr int kStoryTune = 0;
constexpr int kFadeFrames = 32;

// The lines of the texture "title_text".
constexpr RECT kName{0, 0, 512, 112};
constexpr RECT kNewGameLine{0, 112, 512, 40};
constexpr RECT kContinueLine{0, 152, 512, 40};
constexpr RECT kOptionsLine{0, 192, 512, 40};

void DrawLine(const RECT& line, int y, uint8_t alpha) {
    const CTexture* text = TexManager.GetTexture("title_text", TitleBlock::kPicture);
    // Drawn at its own size and centred across the field.
    set2DSprite(GetVif1Packet(), text, {(kFieldWidth - line.w) / 2, y, line.w, line.h}, line, alpha);
}

void PlayMusic(int tune) {
    SndSetReadBuffer(read_buffer);
    SndSoundLoad(0);
    SndBgmLoad(tune);
    SndBgmPlay(0);
}

// Holds one stay on the title. `guest` decides who gets the frame, and once Leave has set `result`
// the menu takes no more keys while the picture goes on under the fade.
class TitleScreen {
public:
    void Begin() { games.Begin(); }
    // One frame.
    TitleResult Step() {
        if (guest == kLoading) {
            StepLoading();
        } else if (guest == kOptions) {
            StepOptions();
        } else {
            if (result == kTitleStays) StepMenu();
            Draw();
        }
        EdFadeInOut();
        // The result is handed out only when the fade has ended; until then the caller gets
        // kTitleStays, also after a choice was made.
        return result != kTitleStays && EdFadeOutCheck() ? result : kTitleStays;
    }

private:
    enum Choice { kNewGame, kSavedGame, kSetOptions, kChoices };
    enum Guest { kNobody, kLoading, kOptions };  // who has the screen

    // Only starts the end: the fade and the music run out over the next frames, and Step reports
    // `how` after that.
    void Leave(TitleResult how) {
        result = how;
        EdFadeOut(kFadeFrames, 0, 0, 0);
        SndBgmFadeOutStop();
    }

    // "Continue" is chosen if there is a game to go on with. Before that is known, nothing can be taken.
    void StepSearch() {
        knowsGames = games.Step();
        if (knowsGames && games.HasFound()) choice = kSavedGame;
    }

    void StepMenu() {
        // No keys are read during the search, nor in the frame in which it ends.
        if (!knowsGames) return StepSearch();
        const int before = choice;
        // The choice stops at both ends: on the last line, 2, Down gives min(3, 2) = 2, and as
        // nothing changed there is no sound.
        if (GamePad.Down(kPadUp)) choice = std::max(choice - 1, 0);
        if (GamePad.Down(kPadDown)) choice = std::min(choice + 1, kChoices - 1);
        if (choice != before) SndSePlay(kSoundCursor, -1, 0);
        if (!GamePad.Down(kPadCross | kPadStart)) return;

        if (choice == kSavedGame && InitMenuSave(kSaveMenuLoad, TitleBlock::kMenu, read_buffer)) guest = kLoading;
        if (choice == kSetOptions && InitMenuOption(kOptionsOfTitle, TitleBlock::kMenu, read_buffer)) guest = kOptions;
        // Comes after both calls because it needs their outcome: a menu that didn't open leaves
        // `guest` at kNobody, which gives the cancel sound and keeps the title.
        SndSePlay(choice == kNewGame || guest != kNobody ? kSoundDecide : kSoundCancel, -1, 0);
        if (choice == kNewGame) Leave(kTitleNewGame);
    }

    static void DrawPictureBehind() {
        setbilinear(0);
        DrawPicture();
        AllFillBoxForMenu(0, 0, 0, 88);
    }

    // The menu is still drawn in the frame in which it closes; the title's own lines are back in
    // the next.
    void StepOptions() {
        DrawPictureBehind();
        const int closed = MenuOptionKey();
        DrawMenuOption();
        if (closed) guest = kNobody;
    }

    void StepLoading() {
        DrawPictureBehind();
        const int answer = MenuSaveKey();
        DrawMenuSave();
        if (answer != kSaveMenuStays) guest = kNobody;
        // Closing without a loaded game leads back to the title, with `choice` where it was.
        if (answer != kSaveMenuLoaded) return;
        // The map is known only now that a game is loaded, so this can't go above the check.
        MapJump(SaveData->map, -1);
        Leave(kTitleSavedGame);
    }

    static void DrawPicture() {
        TexManager.ReloadTexture(GetVif1Packet(), TitleBlock::kPicture);
        DrawFullSizePicture(TexManager.GetTexture("title", TitleBlock::kPicture), 0, 0, 128);
    }

    void Draw() const {
        constexpr uint8_t kChosen = 128;
        constexpr uint8_t kOther = 64;
        setbilinear(0);
        DrawPicture();
        DrawLine(kName, 36, 128);
        DrawLine(kNewGameLine, 196, choice == kNewGame ? kChosen : kOther);
        DrawLine(kContinueLine, 236, choice == kSavedGame ? kChosen : kOther);
        DrawLine(kOptionsLine, 276, choice == kSetOptions ? kChosen : kOther);
    }

    CGameSearch games;
    bool knowsGames = false;
    int choice = kNewGame;
    TitleResult result = kTitleStays;  // how the title ends, as soon as the screen is black
    Guest guest = kNobody;
};

// TitleInit and OpeningInit set up textures and music, and the matching loop then does one frame
// per call. Both begin with TexManager.Initialize, so neither relies on what the other has loaded.
class TitleModule final : public TitleOverlay {
public:
    void TitleInit() override {
        static constexpr LOADTEXTURE_INFO kTextures[] = {{"titledat/title.img", TitleBlock::kPicture, 0}};
        SetMenuDataBuffer();
        TexManager.Initialize();
        TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
        LoadMessageTextures(read_buffer);  // these two for the choice of a saved game
        LoadStayFrame(read_buffer);
        MGSetBGColor(0, 0, 0, 0);
        TitlePadOn();
        PlayMusic(kTitleTune);
        // A second visit must not see the result of the first, which would keep the menu from
        // taking keys; Begin then starts the search anew.
        screen = TitleScreen();
        screen.Begin();
        EdFadeIn(kFadeFrames, 0, 0, 0);
    }

    int TitleLoop() override {
        const TitleResult result = screen.Step();
        SndStep();
        // Step reports the end only when the fade-out is over, so resetting the fade here doesn't
        // cut it short.
        if (result != kTitleStays) EdFadeInit();
        return result;
    }

    void RushInit() override {}
    int RushLoop() override { return 1; }

    void OpeningInit() override {
        SetMenuDataBuffer();
        TexManager.Initialize();
        LoadMessageTextures(read_buffer);
        LoadStayFrame(read_buffer);  // for the name
        MGSetBGColor(0, 0, 0, 128);
        PlayMusic(kStoryTune);
        InitOpeningBook({}, TitleBlock::kPicture, TitleBlock::kMenu);
    }

    int OpeningLoop() override {
        const int result = OpeningBookKey();
        OpeningBookDraw();
        SndStep();
        return result;  // the tune goes on in Brellin
    }

private:
    TitleScreen screen;
};

TitleModule module;

}  // namespace

// There is one module, owned here. Another call resets it in place, so a pointer from an earlier
// call stays valid but sees the fresh state.
TitleOverlay* MakeTitleOverlay() {
    module = TitleModule();
    return &module;
}
