/*
 * Shows a bag as a scrolling grid and lets the player pick one thing from it for an event.
 * InitEventItemSelect resets the single shared state and starts reading the files;
 * EventItemSelectLoop then runs once a frame and returns 1 when the choice is closed. Until the
 * files are there it shows just the background; after that it handles the keys and then draws. The
 * board fades in first, then takes keys, and a wrong bait puts it into a refusing state until a
 * button is pressed. The caller's bag is used through a pointer, so it has to outlive the choice,
 * and changes reach it at once.
 */
#include "screens/items/item_choice.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "core/dataset.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/sprite.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/item_tables.h"
#include "party/tidy_up.h"
#include "screens/items/personal_board.h"

namespace {

constexpr int kColumns = 5, kRowsShown = 2, kCell = 40;
constexpr int kMargin = 62;  // beside the grid: texts are wider

// The things of a bag without the gaps between them, two rows at a time.
struct ItemChoice {
    enum State { kChoosing, kRefuses, kOpens };
    // Longer lists are cut off here.
    static constexpr int kMostAccepted = 13;

    State state = kOpens;
    int frame = 0;
    int block = 0;
    int x = 0, y = 0;
    bool vanishes = false;
    bool isBait = false;
    std::array<int, kMostAccepted> accepted{};
    int acceptedCount = 0;
    ITEM_PACK* bag = nullptr;
    CMenuPack pack;
    // Textures and messages are entered; before that neither keys nor drawing may run.
    bool ready = false;
    // Counts cells of the grid, not places of the bag, and may stand on an empty cell behind the
    // last thing.
    int cursor = 0;
    // The first row shown.
    int top = 0;
    // Positions on the screen, which glide after their targets from frame to frame.
    float gridY = 0, thumbY = 0, handX = 0, handY = 0;

    // The bag's place of the k-th thing; -1: there are fewer.
    int PlaceOf(int k) const {
        // k counts down at filled places alone, because the number is tested first. In a bag of
        // thing, gap, thing, k = 1 passes place 0, skips 1 and gives 2.
        for (int i = 0; i < bag->capacity; i++) {
            if (bag->number[i] >= kFirstItem && k-- == 0) return i;
        }
        return -1;
    }
    int ItemAt(int k) const {
        const int place = PlaceOf(k);
        return place < 0 ? -1 : bag->number[place];
    }
};
constinit ItemChoice choice;

}  // namespace

void InitEventItemSelect(int block, std::span<const int> accepted, ITEM_PACK* pack, int x, int y, int vanish,
                         int fishing) {
    // A fresh state, so that cursor, scrolling and list of an earlier choice don't carry over.
    choice = ItemChoice();
    choice.block = block;
    choice.bag = pack;
    choice.x = x;
    choice.y = GetMenuLangFlag() == kJapanese ? y : y - 16;
    choice.vanishes = vanish != 0;
    choice.isBait = fishing != 0;
    for (const int item : accepted) {
        // Tested before writing, so a list without a negative end can't run over the array.
        if (choice.acceptedCount == ItemChoice::kMostAccepted) break;
        std::printf("itemno = %d\n", item);
        if (item < 0) break;
        choice.accepted[static_cast<size_t>(choice.acceptedCount++)] = item;
    }
    std::printf(vanish ? "vanish after use !\n" : "exist after use \n");
    // Grid and scroll bar start where DrawBoard wants them for the top row, so just the hand
    // glides in.
    choice.gridY = choice.thumbY = static_cast<float>(choice.y + 22);
    choice.handX = static_cast<float>(x);
    choice.handY = choice.gridY;
    // Undone by MenuPadOff when the loop closes.
    MenuPadOn();
    EnterMenuTextures(block, {});
    choice.pack.Open("eventmnu2.pak", read_buffer);
}

static void Ready() {
    EnterMenuTextures(choice.block, {choice.pack.File("eventmnu.img")});
    InitMenuMesSet(kMesItemChoice, choice.pack.File("eventuse.bin"));
    choice.ready = true;
}

// --- keys

static void MoveCursor() {
    const int places = choice.bag->capacity, before = choice.cursor;
    if (GamePad.Down(kPadUp) && choice.cursor >= kColumns) choice.cursor -= kColumns;
    // There must be a cell right below: with 12 places and the cursor on 7, 7 < 7 fails and it
    // stays.
    if (GamePad.Down(kPadDown) && choice.cursor < places - kColumns) choice.cursor += kColumns;
    if (GamePad.Down(kPadLeft) && choice.cursor > 0) choice.cursor--;
    if (GamePad.Down(kPadRight) && choice.cursor < places - 1) choice.cursor++;
    const int row = choice.cursor / kColumns;
    // Scrolls just far enough to keep the cursor's row among the two shown: with top 0 and row 2
    // the range is 1 to 2, so top becomes 1.
    choice.top = std::clamp(choice.top, row - (kRowsShown - 1), row);
    if (choice.cursor != before) ComMenuSePlay(kSoundCursor);
}

static int Decide(int* chosen) {
    const int place = choice.PlaceOf(choice.cursor);
    // The cell is empty, so the board stays open.
    if (place < 0) {
        ComMenuSePlay(kSoundCancel);
        return 0;
    }
    ComMenuSePlay(kSoundDecide);
    *chosen = choice.bag->number[place];
    const std::span accepted(choice.accepted.data(), static_cast<size_t>(choice.acceptedCount));
    if (std::ranges::find(accepted, *chosen) != accepted.end()) {
        // Just an accepted thing is taken away. The gap it leaves in the bag doesn't show, since
        // the grid skips gaps.
        if (choice.vanishes) choice.bag->number[place] = -1;
        return 1;
    }
    std::printf("Miss\tselected itemNo = %d\n", *chosen);
    if (!choice.isBait) return 1;  // the caller says that it's the wrong thing
    // `chosen` already holds the wrong bait here; it counts for the caller once the loop returns
    // 1.
    choice.state = ItemChoice::kRefuses;
    choice.frame = 0;
    return 0;
}

static int Keys(int* chosen) {
    // The press that ends the refusal is used up here, so it can't choose or close in the same
    // frame.
    if (choice.state == ItemChoice::kRefuses && GamePad.Down(kPadCross | kPadCircle)) {
        choice.state = ItemChoice::kChoosing;
        return 0;
    }
    // No keys while the board fades in.
    if (choice.state != ItemChoice::kChoosing) return 0;
    MoveCursor();
    if (GamePad.Down(kPadSquare)) {
        // The cursor stays on its cell, though another thing may lie there afterwards.
        SeitonItemBoard(choice.bag);
        ComMenuSePlay(kSoundDecide);
    } else if (GamePad.Down(kPadCross)) {
        return Decide(chosen);
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        *chosen = -1;
        return 1;
    }
    return 0;
}

// --- drawing

static void DrawBoard(int alpha) {
    constexpr int kWidth = kColumns * kCell, kHeight = kRowsShown * kCell;
    const int left = choice.x + kMargin, top = choice.y + 22, bottom = top + kHeight;
    const int places = choice.bag->capacity;
    MenuHelpWinDraw2(choice.x, choice.y, kWidth + 2 * kMargin - 48, kHeight + 76, alpha, 0, 0, StayTex);

    // The whole grid is moved, 40 pixels up for each row scrolled, and cut off at top and bottom.
    Glide(choice.gridY, static_cast<float>(top - kCell * choice.top), 4);
    const int gridY = static_cast<int>(choice.gridY);
    DrawPerBoardDraw(kRowPairs, places, left, gridY, top, bottom, alpha);
    // Ends at the first k without a thing, as the things fill the cells without gaps.
    for (int k = 0, item; (item = choice.ItemAt(k)) >= 0; k++) {
        DrawIconParts(item, left + 4 + kCell * (k % kColumns), gridY + 4 + kCell * (k / kColumns), top, bottom, alpha,
                      0);
    }

    // The scroll bar.
    const int rows = std::max(places / kColumns, 1), length = std::min(2 * kHeight / rows, kHeight) - 8;
    const float target = static_cast<float>(top + kHeight * choice.top / rows);
    Glide(choice.thumbY, target);
    const int thumb = static_cast<int>(choice.thumbY), barX = left + kWidth + 6;
    DrawMenu2DSprite(PerBoardTex, {barX, thumb, 8, 4}, {174, 20, 8, 4}, alpha);
    DrawMenu2DSprite(PerBoardTex, {barX, thumb + 4, 8, length}, {174, 24, 8, 4}, alpha);
    DrawMenu2DSprite(PerBoardTex, {barX, thumb + 4 + length, 8, 4}, {174, 28, 8, 4}, alpha);

    const int cellX = left + kCell * (choice.cursor % kColumns);
    const int cellY = top + kCell * (choice.cursor / kColumns - choice.top);
    Glide(choice.handX, static_cast<float>(cellX - 28));
    Glide(choice.handY, static_cast<float>(cellY + 8));
    DrawMenuWaku(static_cast<float>(cellX - 2), static_cast<float>(cellY - 4), 32, 34, 0, StayTex, alpha);
    // The hand appears once keys are taken.
    if (choice.state != ItemChoice::kOpens) {
        DrawMenuObjectVibe(static_cast<int>(choice.handX), static_cast<int>(choice.handY), 1, kHandPoints);
    }
}

static void Draw() {
    constexpr int kAsks = 0, kRefused = 1;
    int alpha = 128;
    if (choice.state == ItemChoice::kOpens) {
        // Full after 16 frames. The keys of this frame have been handled by then, so the first
        // press counts in the next one.
        alpha = std::min(8 * choice.frame, 128);
        if (alpha == 128) choice.state = ItemChoice::kChoosing;
    }
    DrawBoard(alpha);
    const int item = choice.ItemAt(choice.cursor);
    // An empty cell shows the question instead of a thing's text.
    ShowMenuMes(CommonMenuMes2, item > 0 ? item + kThingExplains : kAsks);
    CommonMenuMes2.alpha = alpha;
    DrawMenuClsMes(&CommonMenuMes2, choice.x + 28, choice.y + 112);
    if (choice.state == ItemChoice::kRefuses) {
        ShowMenuMes(CommonMenuMes1, kRefused);
        CommonMenuMes1.frameOn = true;
        DrawMenuClsMes(&CommonMenuMes1, 220, 160);
    }
}

int EventItemSelectLoop(int* chosen) {
    ReadBG();
    setbilinear(0);
    // Darkens from 128 to 64 in 16 frames, in step with the board's fading in. While files are
    // still read the frame stays 0 and the background bright.
    const int bright = choice.state == ItemChoice::kOpens ? std::max(128 - 4 * choice.frame, 64) : 64;
    FrameImageDraw(bright, 128);
    if (!choice.ready && choice.pack.Arrived()) Ready();
    const int closed = choice.ready ? Keys(chosen) : 0;
    if (choice.ready) {
        choice.frame++;
        MenuTextureReload(choice.block);
        Draw();
        StepCursorVibe();
    }
    setbilinear(1);
    // After the drawing, because the closing frame still draws with these textures.
    if (closed) {
        MenuTextureDelete({choice.block});
        MenuPadOff();
    }
    return closed;
}
