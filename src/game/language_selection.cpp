/*
 * Shows a picture with five languages, of which up and down choose one and start or cross takes
 * it. LangsetInit() loads the picture and resets `selection`; LangsetLoop() then goes through
 * fading in, choosing and fading out, one step a frame, and draws after it. LanguageCode is
 * written only at the very end, when the picture has gone.
 */
#include "game/language_selection.h"

#include <algorithm>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/language.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"

static constexpr int kChoices = 5;
// The cursor is added to this, so the languages must follow one another in the enum as they do in
// the picture.
static constexpr Language kFirstChoice = kBritishEnglish;

namespace {

// A brightness from 0 to 128.
class Fader {
public:
    // True when it was there already.
    bool In() { return Move(4); }
    bool Out() { return Move(-4); }
    uint8_t Get(int alpha) const { return static_cast<uint8_t>(level * alpha / 128); }

private:
    bool Move(int step) {
        const int before = level;
        level = std::clamp(level + step, 0, 128);
        // Reaching the end isn't enough, only staying there: from 0, 32 calls of In() lead to 128
        // and the 33rd returns true. So the last brightness is drawn once before the step changes.
        return level == before;
    }
    int level = 0;
};

enum class Step { FadeIn, Choosing, FadeOut };

struct LanguageSelection {
    Step step = Step::FadeIn;
    int cursor = 0;
    Fader fade;
};

}  // namespace

static LanguageSelection selection;

void LangsetInit() {
    static constexpr LOADTEXTURE_INFO kTextures[] = {{"titledat/lang_set.img", TitleBlock::kPicture, 0}};
    SetMenuDataBuffer();
    MGSetBGColor(0, 0, 0, 128);
    TexManager.Initialize();
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);
    GamePad.SetAutoRepeat(kPadUp | kPadDown, 30, 9);
    GamePad.MenuModeOn(120);
    selection = LanguageSelection();
}

static bool LangsetProc() {
    // One up is four down, modulo 5: 0 becomes 4, and the cursor is never negative.
    if (GamePad.Down(kPadUp)) selection.cursor += kChoices - 1;
    if (GamePad.Down(kPadDown)) selection.cursor++;
    selection.cursor %= kChoices;
    return GamePad.Down(kPadStart | kPadCross);
}

static void LangsetDraw() {
    const CTexture* texture = TexManager.GetTexture("lang_set", TitleBlock::kPicture);
    const auto draw = [&](const RECT& part, int alpha) {
        set2DSprite(GetVif1Packet(), texture, part, part, selection.fade.Get(alpha));
    };
    setbilinear(1);
    TexManager.ReloadTexture(GetVif1Packet(), TitleBlock::kPicture);
    draw({158, 0, 324, 90}, 128);
    for (int i = 0; i < kChoices; i++) draw({158, 95 + 61 * i, 324, 60}, i == selection.cursor ? 128 : 64);
}

int LangsetLoop() {
    switch (selection.step) {
        case Step::FadeIn:
            if (selection.fade.In()) selection.step = Step::Choosing;
            break;
        case Step::Choosing:
            if (LangsetProc()) selection.step = Step::FadeOut;
            break;
        case Step::FadeOut:
            if (!selection.fade.Out()) break;
            LanguageCode = kFirstChoice + selection.cursor;
            return 1;
    }
    LangsetDraw();
    return 0;
}
