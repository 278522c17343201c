// The title: a new game or a saved one.
//
// The opening is a book with the story before the game. The attract movie has no scenes: it ends at once.

#include <cstring>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/mode_machine.h"
#include "core/opening_book.h"
#include "core/overlays.h"
#include "core/render_state.h"
#include "core/save_data.h"
#include "core/sprite.h"
#include "core/texture.h"
#include "save/save_menu.h"
#include "script/message_window.h"
#include "sound/effects.h"
#include "sound/music.h"
#include "sound/sound.h"

namespace {

constexpr int kScreenWidth = 640;
constexpr int kScreenHeight = 448;
constexpr int kPictureBlock = 0;
constexpr int kMenuBlock = 1;
constexpr int kTitleTune = 1;
constexpr int kStoryTune = 0;

// Letters as a texture: white on black, 16 in a row, from the exclamation mark on.
struct Letters {
    const char* texture;
    int width, height;
};
constexpr Letters kName{"title_name", 32, 56};
constexpr Letters kText{"title_text", 14, 28};

// One line, centred. Its light is added to what lies behind it.
void DrawLine(const char* line, const Letters& letters, int y, spRGBA colour) {
    const CTexture* texture = TexManager.GetTexture(letters.texture, kPictureBlock);
    const auto [name, w, h] = letters;
    int x = (kScreenWidth - static_cast<int>(std::strlen(line)) * w) / 2;
    for (; *line; line++, x += w) {
        if (*line == ' ') continue;
        const int glyph = *line - '!';
        set2DSprite(GetVif1Packet(), texture, {x, y, w, h}, {glyph % 16 * w, glyph / 16 * h, w, h}, colour.r, colour.g,
                    colour.b, colour.a);
    }
}

void DrawSky() {
    static constexpr spRGBA kNight{4, 6, 24, 128};
    static constexpr spRGBA kDusk{96, 40, 48, 128};
    set2DSpriteC4(GetVif1Packet(), {0, 0, kScreenWidth, kScreenHeight}, &kNight, &kNight, &kDusk, &kDusk);
}

class TitleModule final : public TitleOverlay {
public:
    void TitleInit() override {
        static constexpr LOADTEXTURE_INFO kTextures[] = {{"titledat/title.img", kPictureBlock, 0}};
        SetMenuDataBuffer();
        TexManager.Initialize();
        TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
        MGSetBGColor(0, 0, 0, 0);
        GamePad.MenuModeOn(120);
        PlayMusic(kTitleTune);
    }

    int TitleLoop() override {
        const int result = loading ? StepLoading() : StepMenu();
        SndStep();
        if (result != kTitleStays) {
            GamePad.MenuModeOff();
            SndBgmFadeOutStop();
        }
        return result;
    }

    void RushInit() override {}
    int RushLoop() override { return 1; }

    void OpeningInit() override {
        SetMenuDataBuffer();
        TexManager.Initialize();
        LoadMessageTextures(read_buffer);
        MGSetBGColor(0, 0, 0, 128);
        PlayMusic(kStoryTune);
        InitOpeningBook({}, kPictureBlock, kMenuBlock);
    }

    int OpeningLoop() override {
        const int result = OpeningBookKey();
        OpeningBookDraw();
        SndStep();
        if (result != 0) SndBgmFadeOutStop();
        return result;
    }

private:
    enum Choice { kNewGame, kSavedGame };

    static void PlayMusic(int tune) {
        SndSetReadBuffer(read_buffer);
        SndSoundLoad(0);
        SndBgmLoad(tune);
        SndBgmPlay(0);
    }

    int StepMenu() {
        const Choice before = choice;
        if (GamePad.Down(kPadUp)) choice = kNewGame;
        if (GamePad.Down(kPadDown)) choice = kSavedGame;
        if (choice != before) SndSePlay(kSoundCursor, -1, 0);
        Draw();
        if (!GamePad.Down(kPadCross | kPadCircle) && !GamePad.Down(kPadStart)) return kTitleStays;
        const bool isNew = choice == kNewGame;
        loading = !isNew && InitMenuSave(kSaveMenuLoad, kMenuBlock, read_buffer) != 0;
        SndSePlay(isNew || loading ? kSoundDecide : kSoundCancel, -1, 0);
        if (isNew) return kTitleNewGame;
        notice = loading ? "" : "There is no memory card to load from";
        return kTitleStays;
    }

    int StepLoading() {
        const int result = MenuSaveKey();
        DrawMenuSave();
        loading = result == kSaveMenuStays;
        if (result != kSaveMenuLoaded) return kTitleStays;
        MapJump(SaveData->map, -1);
        return kTitleSavedGame;
    }

    void Draw() const {
        constexpr spRGBA kGold{128, 108, 64, 128};
        constexpr spRGBA kBright{128, 128, 128, 128};
        constexpr spRGBA kDim{56, 56, 72, 128};
        TexManager.ReloadTexture(GetVif1Packet(), kPictureBlock);
        DrawSky();
        sceGsAlpha add = mgAlpha;
        add.A = kBlendSource;
        add.B = kBlendZero;
        add.C = kBlendSourceAlpha;
        add.D = kBlendDestination;
        setAlphaFlag(GetVif1Packet(), &add);
        DrawLine("Velmoraine", kName, 112, kGold);
        DrawLine("New game", kText, 248, choice == kNewGame ? kBright : kDim);
        DrawLine("Continue", kText, 284, choice == kSavedGame ? kBright : kDim);
        DrawLine(notice, kText, 364, kBright);
        setAlphaFlag(GetVif1Packet(), &mgAlpha);
    }

    Choice choice = kNewGame;
    bool loading = false;  // the save menu is open
    const char* notice = "";
};

TitleModule module;

}  // namespace

TitleOverlay* MakeTitleOverlay() {
    module = TitleModule();
    return &module;
}
