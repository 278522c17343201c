/*
 * Draws the save menu from the state that the key handling left in SaveMenu and the file list in
 * McAccess. DrawMenuSave glides the column of boards after the cursor, paints a filled or an empty
 * board for each file in view, and puts the message window and the title on top. BoardPainter
 * places the pieces of a board and gives them the fade for their height on the screen. Drawing
 * also moves the menu on, since it counts the frames that end the fade.
 */
#include <algorithm>

#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/place_rows.h"
#include "save/save_menu_local.h"

static constexpr int kBoardWidth = 384, kBoardHeight = 135, kBoardPitch = 150;
static constexpr int kScreenHeight = 448;

// The boards fade towards the top and the bottom of the screen.
static int AlphaAt(int y, int alpha) {
    // Both fades are 128 lines long, which is why a shift by 7 does the division. With an alpha of
    // 128, y = 64 gives 64 and so does y = 384, from (448 - 384) * 128 >> 7.
    constexpr int kFadeTop = 128, kFadeBottom = 320;
    if (y < 0 || y > kScreenHeight) return 0;
    if (y <= kFadeTop) return y * alpha >> 7;
    return y <= kFadeBottom ? alpha : (kScreenHeight - y) * alpha >> 7;
}

// One alpha for each horizontal edge; the sprite blends between them, so a tall piece fades within
// itself.
static void GetSaveBoardAlphaInfo(int y, int height, int* top, int* bottom, int alpha) {
    *top = AlphaAt(y, alpha);
    *bottom = AlphaAt(y + height, alpha);
}

// Pieces of the board's picture at places of one board.
struct BoardPainter {
    int x, y, alpha;

    spRGBA Colour(int value) const { return {128, 128, 128, static_cast<uint8_t>(value)}; }
    void Draw(const RECT& place, const RECT& source) const {
        int top = 0, bottom = 0;
        GetSaveBoardAlphaInfo(y + place.y, place.h, &top, &bottom, alpha);
        DrawMenu2DSprite(SaveMenu.board, {x + place.x, y + place.y, place.w, place.h}, source, Colour(top), Colour(top),
                         Colour(bottom), Colour(bottom));
    }
    // The number's last digit stands at (right, row).
    void Number(int value, int right, int row) const {
        do {
            Draw({right, row, 12, 15}, {136 + 12 * (value % 10), 202, 12, 16});
            right -= 11;
        } while ((value /= 10) > 0);
    }
    // Two digits with a leading zero, for 0 to 99. A value of 100 would take its first digit from
    // column 136 + 12 * 10 = 256, where the colon is.
    void Time(int value, int column) const {
        constexpr int kRow = 54;
        Draw({column, kRow, 12, 18}, {136 + 12 * (value / 10), 184, 12, 18});
        Draw({column + 12, kRow, 12, 18}, {136 + 12 * (value % 10), 184, 12, 18});
    }
    void Colon(int column) const { Draw({column, 54, 12, 18}, {256, 184, 12, 18}); }
};

// The label of the place where a game goes on, by its map's number.
static void DrawSaveBoard(const SAVEDATA_INFO& info, int x, int y, int alpha) {
    const BoardPainter board{x, y, alpha};
    board.Draw({0, 0, kBoardWidth, kBoardHeight}, {0, 0, kBoardWidth, 136});
    board.Number(info.number, 73, 8);

    int top = 0, bottom = 0;
    // The name isn't drawn by the painter, so the fade for its strip, 22 high, is worked out
    // separately.
    GetSaveBoardAlphaInfo(y + 28, 22, &top, &bottom, alpha);
    DrawSaveBoardCharaName2(x + 34, y + 28, info.name, SaveMenu.glyphs, board.Colour(top), board.Colour(bottom));

    // 359999 seconds of 60 frames; the limit keeps the hours at two digits for Time.
    constexpr int kMostFrames = 21599940;  // 99:59:59
    const int seconds = std::clamp(info.playTime, 0, kMostFrames) / 60;
    board.Time(seconds / 3600, 96);
    board.Colon(118);
    board.Time(seconds / 60 % 60, 126);
    board.Colon(148);
    board.Time(seconds % 60, 156);
    board.Number(info.questTotal, 125, 82);

    const int label = GetPlaceRow(info.mapNo).label;
    if (label >= 0) {
        // Labels stand in blocks of 14, two columns of seven. Label 9 is at (136, 224) in the
        // upper block; label 16 becomes place 2 of the lower one, at (0, 364). A negative label
        // draws nothing.
        const int place = label < 14 ? label : label - 14;
        board.Draw({35, 99, 136, 21}, {136 * (place / 7), (label < 14 ? 184 : 324) + 20 * (place % 7), 136, 20});
    }
    for (int i = 0; i < std::min(info.partySize, kMembers); i++) {
        // Three portraits to a row: member 4 stands at (263, 78) and comes from column 192 of the
        // picture.
        board.Draw({207 + 56 * (i % 3), 26 + 52 * (i / 3), 48, 49}, {48 * i, 136, 48, 48});
    }
}

static void DrawNewFileTemplete(int x, int y, int alpha) {
    constexpr int kPiece = 16, kRight = kBoardWidth - kPiece, kBottom = 120;
    constexpr int kMiddleWidth = kBoardWidth - 2 * kPiece, kMiddleHeight = 105;
    // An odd y is moved down to the next even line, so 37 becomes 38.
    const BoardPainter board{x, y + (y & 1), alpha};
    // The corners keep their size, while the edges between them are one piece of 16 pixels
    // stretched to length. The inside stays open except for the label in the middle.
    board.Draw({0, 0, kPiece, kPiece}, {288, 136, kPiece, kPiece});
    board.Draw({kRight, 0, kPiece, kPiece}, {320, 136, kPiece, kPiece});
    board.Draw({0, kBottom, kPiece, kPiece}, {288, 168, kPiece, kPiece});
    board.Draw({kRight, kBottom, kPiece, kPiece}, {320, 168, kPiece, kPiece});
    board.Draw({kPiece, 0, kMiddleWidth, kPiece}, {304, 136, kPiece, kPiece});
    board.Draw({kPiece, kBottom, kMiddleWidth, kPiece}, {304, 168, kPiece, kPiece});
    board.Draw({0, kPiece, kPiece, kMiddleHeight}, {288, 152, kPiece, kPiece});
    board.Draw({kRight, kPiece, kPiece, kMiddleHeight}, {320, 152, kPiece, kPiece});
    board.Draw({134, 53, 116, 30}, {268, 184, 116, 30});
}

bool SAVE_MENU::ShowsFiles() const {
    const int job = McAccess.GetFuncNo();
    // Work enters kChooseFile before the listing has finished, so the job has to be tested before
    // the state.
    if (job == kCardListFiles || job == kCardSave) return false;
    switch (state) {
        case kChooseFile:
        case kSaveCheck:
        case kAskOverwrite:
        case kAskLoad:
        case kStartLoading: return true;
        // After a load the boards fade out with the menu; a cancel comes from a place without
        // boards.
        case kSaveLeaves: return loaded;
        default: return false;
    }
}

// A running job has a message of its own, so the window is up whatever the state. When idle, the
// states listed here go without one.
static bool HelpIsShown() {
    if (McAccess.GetFuncNo() != kCardIdle) return true;
    switch (SaveMenu.state) {
        case kSaveLeaves:
        case kCheckCardType:
        case kCheckCard:
        case kReadOptions:
        case kChooseFile:
        case kSaveCheck:
        case kStartSaving:
        case kStartLoading:
        case kFormatChanged:
        case kSaveCleared: return false;
        default: return true;
    }
}

static void DrawHand(int alpha) {
    constexpr RECT kHand{352, 214, 32, 32};
    DrawObjectVibe(125, 191, SaveMenu.board, kHand, 0, alpha);
    DrawObjectVibe(120, 188, SaveMenu.board, kHand, 128, alpha);
    StepCursorVibe();
}

void DrawMenuSave() {
    if (!SaveMenu.ready) return;
    setbilinear(0);
    if (SaveMenu.mode == kSaveMenuGameCleared) AllFillBoxForMenu(0, 0, 0, 128);
    const int alpha = SaveMenu.state == kSaveLeaves ? std::max(0, 128 - 4 * SaveMenu.frame) : 128;
    MenuTextureReload(SaveMenu.textureBlock);

    // Keeps the chosen board at y = 150: the first board's target is 150 for cursor 0, 0 for
    // cursor 1 and -150 for cursor 2. A quarter of the way is covered per call, so from 0 to 150
    // it goes 37, 65, 86.
    const int target = kBoardPitch - kBoardPitch * SaveMenu.cursor;
    SaveMenu.scrollY =
        static_cast<int>(static_cast<float>(SaveMenu.scrollY) + static_cast<float>(target - SaveMenu.scrollY) / 4);
    if (SaveMenu.ShowsFiles()) {
        // Behind a question they step back, so that it can be read.
        const bool asks = SaveMenu.state == kAskOverwrite || SaveMenu.state == kAskLoad;
        const int boardAlpha = asks ? alpha / 4 : alpha;
        for (int i = 0; i < kSaveFiles; i++) {
            const int y = SaveMenu.scrollY + kBoardPitch * i;
            if (y <= -kBoardHeight || y >= kScreenHeight) continue;
            if (McAccess.saves[i].exists) {
                DrawSaveBoard(McAccess.saves[i], 140, y, boardAlpha);
            } else {
                DrawNewFileTemplete(140, y, boardAlpha);
            }
        }
        if (SaveMenu.state == kChooseFile) DrawHand(alpha);
    }

    constexpr int kCentred = 5;
    CommonMenuMes2.anchor = HelpIsShown() ? kCentred : -1;
    CommonMenuMes2.alpha = alpha;
    const bool choosesCard = SaveMenu.state == kChooseCard && McAccess.GetFuncNo() == kCardIdle;
    CommonMenuMes2.selectedLine = choosesCard ? SaveMenu.cursor + 2 : -1;
    if (HelpIsShown()) DrawMenuClsMes(&CommonMenuMes2, -20, -20);

    // kSaveLeaves in RunState waits for this count, so a call left out here delays the end of the
    // menu.
    if (SaveMenu.state == kSaveLeaves || SaveMenu.state == kChooseCard) {
        SaveMenu.frame++;
    } else {
        SaveMenu.frame = 0;
    }
    if (SaveMenu.Loads()) {
        DrawMenu2DSprite(SaveMenu.board, {70, 50, 58, 39}, {272, 216, 58, 40}, alpha);
        DrawMenu2DSprite(SaveMenu.board, {134, 55, 74, 30}, {272, 256, 74, 30}, alpha);
    } else if (SaveMenu.mode == kSaveMenuGameCleared) {
        DrawMainMenuIcon(70, 50, kIconSave, 1, 128, alpha);
    }
}
