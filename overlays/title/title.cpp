// The title: a new game or a saved one.
//
// The attract movie and the opening have no scenes: both end at once.

#include <cstring>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/mode_machine.h"
#include "core/overlays.h"
#include "core/render_state.h"
#include "core/save_data.h"
#include "core/sprite.h"
#include "core/texture.h"
#include "save/save_menu.h"

namespace {

constexpr int kScreenWidth = 640;
constexpr int kScreenHeight = 448;
constexpr int kFontBlock = 0;
constexpr int kMenuBlock = 1;

// One line of text, centred. White letters on black are added to what lies behind them.
void DrawLine(const char* text, int y, int scale, spRGBA colour) {
    constexpr int kWidth = 8;
    constexpr int kHeight = 16;
    const CTexture* font = TexManager.GetTexture("ankfnt24", kFontBlock);
    int x = (kScreenWidth - static_cast<int>(std::strlen(text)) * kWidth * scale) / 2;
    for (; *text; text++, x += kWidth * scale) {
        if (*text == ' ') continue;
        const int glyph = *text - '!';
        const CRect<int> source{glyph % 16 * kWidth, glyph / 16 * kHeight, kWidth, kHeight};
        set2DSprite(GetVif1Packet(), font, {x, y, kWidth * scale, kHeight * scale}, source, colour.r, colour.g,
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
        static constexpr LOADTEXTURE_INFO kTextures[] = {{"img/ankfont.img", kFontBlock, 0}};
        SetMenuDataBuffer();
        TexManager.Initialize(kVramTop);
        TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
        MGSetBGColor(0, 0, 0, 0);
        GamePad.MenuModeOn(120);
    }

    int TitleLoop() override {
        const int result = loading ? StepLoading() : StepMenu();
        if (result != kTitleStays) GamePad.MenuModeOff();
        return result;
    }

    void RushInit() override {}
    int RushLoop() override { return 1; }
    void OpeningInit() override {}
    int OpeningLoop() override { return 1; }

private:
    enum Choice { kNewGame, kSavedGame };

    int StepMenu() {
        if (GamePad.Down(kPadUp)) choice = kNewGame;
        if (GamePad.Down(kPadDown)) choice = kSavedGame;
        Draw();
        if (!GamePad.Down(kPadCross | kPadCircle) && !GamePad.Down(kPadStart)) return kTitleStays;
        if (choice == kNewGame) return kTitleNewGame;
        loading = InitMenuSave(kSaveMenuLoad, kMenuBlock, read_buffer) != 0;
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
        TexManager.ReloadTexture(GetVif1Packet(), kFontBlock);
        DrawSky();
        sceGsAlpha add = mgAlpha;
        add.A = kBlendSource;
        add.B = kBlendZero;
        add.C = kBlendSourceAlpha;
        add.D = kBlendDestination;
        setAlphaFlag(GetVif1Packet(), &add);
        DrawLine("Velmoraine", 96, 5, kGold);
        DrawLine("New game", 248, 2, choice == kNewGame ? kBright : kDim);
        DrawLine("Continue", 288, 2, choice == kSavedGame ? kBright : kDim);
        DrawLine(notice, 360, 1, kBright);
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
