/*
 * Shows how far a town has come as three bars that rise one after another, each with its
 * percentage. DrawBars() counts everything anew and also moves the bars, so they grow with each
 * drawing and not with the keys. `analysis` links the two halves: a held button sets `hurries`,
 * the drawing sets `complete`, and AnalysisOpens() reports it. InitAnalysis() must come first, or
 * the bars stand where they were left.
 */
#include "screens/towns/town_analysis.h"

#include <algorithm>
#include <cmath>

#include "core/gamepad.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_menu.h"

namespace {

constexpr int kBars = 3, kBarPitch = 181, kBarX = 120, kFloorY = 284, kBarHeight = 144;

struct ANALYSIS {
    float fill[kBars] = {};  // heights
    bool hurries = false;
    bool complete = false;  // the last bar stands
    int scroll = 0;         // of the background
};
constinit ANALYSIS analysis;

}  // namespace

// Found, whole, wished for and true: percent.
static void Analyse(float (&percent)[kBars]) {
    int pieces = 0, found = 0, whole = 0, chips = 0, chipsFound = 0;
    for (const EDITPARTS_INFO& info : EditPartsInfo.parts) {
        // A piece with no count is left out altogether, its holes included.
        if (info.count <= 0) continue;
        pieces++;
        if (info.enabled) {
            found++;
            // Only found pieces are asked, but the share is later taken of all pieces, so one that
            // isn't found counts as not whole.
            whole += EditPartsInfo.CheckComplete(info.kind);
        }
        for (const EDITPARTS_INFO::Element& hole : info.elem) {
            if (hole.id < 0) continue;
            chips++;
            chipsFound += hole.done != 0;
        }
    }
    // Entries from 0 up in the town's own list count as found chips, besides those in the holes.
    // Without a list only the holes count.
    if (const int16_t* list = SaveData->GetElemData(NowEditMap)) {
        chipsFound +=
            static_cast<int>(std::count_if(list, list + CSaveData::kChips, [](int chip) { return chip >= 0; }));
    }
    const int wishes = EditPartsInfo.header;
    const auto met = std::ranges::count_if(EditPartsInfo.request, [](int request) { return request != 0; });
    const auto share = [](auto part, int all) { return 100 * static_cast<float>(part) / static_cast<float>(all); };
    // Pieces and chips go into one share: 5 of 10 pieces and 15 of 30 chips give 20 of 40, so 50.
    // The tests for 0 avoid a division by zero.
    percent[0] = pieces + chips > 0 ? share(found + chipsFound, pieces + chips) : 0;
    percent[1] = pieces > 0 ? share(whole, pieces) : 0;
    // A town without wishes counts as fulfilled. The limit is needed because all requests are
    // counted, whatever number the header gives.
    percent[2] = wishes > 0 ? std::min(share(met, wishes), 100.0f) : 100;
}

void InitAnalysis() { analysis = {}; }

int AnalysisOpens(int& frame) {
    constexpr int kSkipped = 4;
    if (GamePad.AllOn()) {
        // Stays set after the button is let go, so the bars keep their higher speed until the next
        // InitAnalysis().
        analysis.hurries = true;
        frame += kSkipped;
    }
    return analysis.complete;
}

int AnalysisKey() {
    if (!GamePad.Down(kPadCross | kPadCircle)) return 0;
    ComMenuSePlay(kSoundCancel);
    return 1;
}

// --- Drawing

static const CTexture* Bars() { return TexManager.GetTexture("anabar", -1); }
static const CTexture* Captions() { return TexManager.GetTexture("analyzeB", -1); }

static void DrawNumber(int value, int x, int y) {
    int digitX = x + 27;
    // Writes from the last digit to the left, 13 apart: for 42 the 2 stands at x + 27 and the 4 at
    // x + 14. The test comes at the end so that a 0 is written too.
    do {
        const int digit = value % 10;
        // The digits 0 to 8 lie in one row of the texture; the 9 has its place in the row above.
        DrawMenu2DSprite(Bars(), {digitX, y, 16, 24}, {digit < 9 ? 13 * digit : 0, digit < 9 ? 111 : 94, 13, 17}, 128);
        digitX -= 13;
    } while ((value /= 10) > 0);
    DrawMenu2DSprite(Bars(), {x + 40, y, 15, 19}, {13, 94, 13, 17}, 128);
}

// The percentage in pixels: 50 gives 72 of the 144.
static float Target(float percent) { return std::min(kBarHeight * percent / 100, static_cast<float>(kBarHeight)); }

// Each bar waits until the one before it has come some way.
static void DrawBars() {
    constexpr float kHeadStart = 0.4f;
    float percent[kBars];
    Analyse(percent);
    for (int i = 0; i < kBars; i++) {
        const float target = Target(percent[i]);
        float& fill = analysis.fill[i];
        // The limit gives the bar exactly its target in the end, never a little more.
        fill = std::min(fill + (analysis.hurries ? 6.0f : 2.0f), target);
        const int x = kBarX + kBarPitch * i, top = static_cast<int>(286 - fill), height = static_cast<int>(fill);
        const int cap = static_cast<int>(std::min(0.08f * fill, 8.0f));
        DrawMenu2DSprite(Bars(), {x, top, 54, height}, {0, 16 * i + 8, 54, 7}, 128);
        DrawMenu2DSprite(Bars(), {x, top, 54, cap}, {0, 16 * i, 54, 8}, 128);
        if (height > 0) {
            const int shadow = static_cast<int>(static_cast<float>(top) + 0.1f * fill);
            // Just above the floor the shadow would get a negative height: with a fill of 1 it
            // starts at 285, below 284, and is drawn 0 high.
            DrawMenu2DSprite(Bars(), {x + 54, shadow, 10, std::max(kFloorY - shadow, 0)}, {86, 54, 10, 9}, 128);
        }
        DrawNumber(std::min(static_cast<int>(100 * fill / kBarHeight), static_cast<int>(percent[i])), x, top - 30);
        // The next bar waits for 40 percent of this one: a target of 100 holds it back until 40 is
        // reached. A target of 0 holds nothing up, since 0 isn't less than 0.
        if (fill < kHeadStart * target) break;
    }
    // Comparing floats for equality works here, because the fill has been set to this same result
    // by std::min.
    analysis.complete = analysis.fill[kBars - 1] == Target(percent[kBars - 1]);
}

static void DrawBackground(int alpha, int bright) {
    constexpr int kTile = 54, kTop = 80, kFrames = 5;
    analysis.scroll = (analysis.scroll + 1) % (kTile * kFrames);
    // One pixel every 5 drawings. The counter starts over after 270, which is one whole tile of
    // 54, so the jump can't be seen.
    const int offset = analysis.scroll / kFrames;
    for (int row = 0; row < 5; row++) {
        int y = 60 + kTile * row, v = 0, height = kTile;
        MenuTextureClip(y, v, height, kTop, kFloorY);
        for (int column = 0; column < 13; column++) {
            // Starts one tile left of the screen: 13 columns reach from -54 to 648 and cover the
            // 640 at any offset.
            DrawMenu2DSprite(Bars(), {offset - kTile + kTile * column, y, kTile, height}, {54, v, kTile, height},
                             bright, bright, bright, alpha);
        }
    }
}

static void DrawCaptions() {
    for (int i = 0; i < kBars; i++) {
        DrawMenu2DSprite(Captions(), {86 + kBarPitch * i, 310, 126, 80}, {128, 80 * i, 126, 80}, 128);
    }
}

// `all`: also where no bar stands.
static void DrawFloor(int width, bool all) {
    DrawMenu2DSprite(Bars(), {0, kFloorY, width, 24}, {0, 54, 32, 24}, 128);
    for (int i = 0; i < kBars; i++) {
        const int x = kBarX - 3 + kBarPitch * i;
        // Positions grow to the right, so once one lies beyond the drawn width, the rest do too.
        if (x >= width) return;
        if (!all && analysis.fill[i] <= 0) continue;
        DrawMenu2DSprite(Bars(), {x, kFloorY, std::min(width - x, 60), 15}, {32, 54, 54, 15}, 128);
    }
}

void DrawAnalysisOpening(int frame) {
    // A curtain of the world's picture draws back to the left and shows the captions.
    const int edge = 640 - 16 * frame;
    DrawCaptions();
    // The edge moves 16 a frame and reaches the left side at frame 40; then the last 80 shrink to
    // nothing by frame 45. The captions are drawn before, so that the curtain covers them.
    FadeTexX(std::max(edge, 0), edge >= 0 ? 80 : std::max(720 - 16 * frame, 0), 640, 0, "frame_image", 0);
    DrawBackground(std::min(4 * frame, 128), std::min(frame + 16, 64));
    // True from frame 29 on, when the floor is 580 wide; before that the bars neither show nor
    // rise.
    if (20 * frame > 560) DrawBars();
    DrawFloor(std::min(20 * frame, 640), true);
}

void DrawAnalysis() {
    DrawBackground(128, 64);
    DrawCaptions();
    DrawBars();
    DrawFloor(640, false);
}

// Bars and captions are gone at once, and the background fades by 10 a frame until nothing is left
// at frame 13.
void DrawAnalysisClosing(int frame) { DrawBackground(std::max(128 - 10 * frame, 0), 64); }
