/*
 * Lets the player choose the floor on which to enter a dungeon, or just covers the loading with
 * black when the floor is already given. InitDunEnterMenu resets the board, queues the pictures
 * and picks the first selection; after that DunEnterMenuLoop is called until it returns 1. Each
 * call handles the keys before it draws, going from loading through choosing to closing. The
 * selection and the top row change at once, while the drawn list and its scroll mark glide after
 * them. KeepInList is what keeps both indices valid, so it follows every move.
 */
#include "screens/dungeon_entrance.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "core/dataset.h"
#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_messages.h"
#include "party/dungeon_rows.h"
#include "party/melting_items.h"
#include "party/save_data.h"

namespace {

constexpr int kRowsShown = 5, kRowHeight = 40;
constexpr int kBoardY = 90, kListTop = kBoardY + 28, kListHeight = kRowsShown * kRowHeight;
constexpr int kMostFloors = 100, kMostKills = 999;

// A new board starts in kLoads, and frame counts within the present state. listY and thumbY are
// the drawn positions, which lag behind top.
struct FloorBoard {
    enum State { kChoosing, kLoads, kCloses };

    State state = kLoads;
    int frame = 0;
    int block = 0;
    int dungeon = 0;
    int givenFloor = -1;
    int floors = 1;  // that the party may begin with
    int selected = 0;
    int top = 0;
    float listY = 0, thumbY = 0;
    struct {
        int pieces = 0, taken = 0, kills = 0;
    } floor[kMostFloors];
    CMenuPack pack;
    int picture = 0;  // its number in the pack's batch
    char pictureName[16] = {};
    bool ready = false;
};
constinit FloorBoard board;

// Counts the whole dungeon and not just the floors open to the party, so the row may have at most
// kMostFloors. Kills are capped at 999 to fit three digits.
void CountFloors() {
    for (int i = 0; i < GetDungeonRow(board.dungeon).floors; i++) {
        board.floor[i] = {UserStatus->GetMaxAtraNum(board.dungeon, i), UserStatus->GetAtraNum(board.dungeon, i),
                          std::min(UserStatus->ChkKills(board.dungeon, i), kMostKills)};
    }
}

// The order matters: selected must be valid before it bounds top. Then top moves just far enough
// to show the selection, and last it is held back so that the page stays full. With 12 floors,
// selected 9 and top 0, top becomes 5; it can't go beyond 7.
void KeepInList() {
    board.selected = std::clamp(board.selected, 0, board.floors - 1);
    board.top = std::clamp(board.top, std::max(board.selected - (kRowsShown - 1), 0), board.selected);
    board.top = std::clamp(board.top, 0, std::max(board.floors - kRowsShown, 0));
}

// With 20 floors and top 10 the mark stands at 118 + 200 * 10 / 20 = 218. floors is at least 1, so
// the division holds.
float ThumbTarget() {
    return kListTop + kListHeight * static_cast<float>(board.top) / static_cast<float>(board.floors);
}

// Puts the drawn positions on their targets without a glide: top 3 gives listY = 118 - 120 = -2.
void JumpToTop() {
    board.listY = static_cast<float>(kListTop - kRowHeight * board.top);
    board.thumbY = ThumbTarget();
}

}  // namespace

void InitDunEnterMenu(int block, int dungeon, int floor) {
    board = FloorBoard();
    board.block = block;
    board.dungeon = std::clamp(dungeon, 0, kDungeons - 1);
    board.givenFloor = floor;
    SaveData->QuestDungeon(board.dungeon, 1);

    board.pack.Open("dunenter.pak", read_buffer);
    char path[32];
    std::snprintf(path, sizeof path, "commenu/d0%do.img", board.dungeon + 1);
    std::snprintf(board.pictureName, sizeof board.pictureName, "d0%do", board.dungeon + 1);
    // This picture isn't part of the pack, so its number in the batch is kept to find it again in
    // Keys. Dungeon 0 reads d01o.img and later looks up the texture d01o.
    board.picture = board.pack.AddPath(path);
    // With a given floor there is nothing to choose, so no counts are made and the pad isn't
    // switched on.
    if (floor >= 0) return;

    // deepestFloor is an index and floors a count: a deepest floor of 4 opens 5 floors.
    board.floors = std::clamp(UserStatus->deepestFloor[board.dungeon] + 1, 1, GetDungeonRow(board.dungeon).floors);
    std::printf("maxfloor = %d\n", board.floors - 1);
    CountFloors();
    board.selected = board.floors - 1;
    // Goes downwards and keeps the last hit, which is the first floor with pieces left. If 1 and 3
    // are unfinished, 3 is set and then replaced by 1; if none is, the last open floor stays
    // selected.
    for (int i = board.floors - 1; i >= 0; i--) {
        if (board.floor[i].taken != board.floor[i].pieces) board.selected = i;
    }
    board.top = board.selected;
    KeepInList();
    std::printf("DEnterMenu.select = %d\nDEnterMenu.topline = %d\n", board.selected, board.top);
    JumpToTop();
    MenuPadOn(kPadDirections | kPadL1 | kPadR1 | kPadL2 | kPadR2);
}

// --- keys

static void DevelopmentKeys() {
    if (!DebugMode) return;
    if (GamePad.Down2(kPadR1)) {
        board.floors = GetDungeonRow(board.dungeon).floors;
        // Reads the counts again, which drops kills changed by hand below.
        CountFloors();
        ComMenuSePlay(kSoundDecide);
    }
    int& kills = board.floor[board.selected].kills;
    // Uses held buttons, so the number runs on for as long as one is down. Just the board's copy
    // changes, not the party's status.
    if (GamePad.On2(kPadCross)) kills = std::min(kills + 1, kMostKills);
    if (GamePad.On2(kPadCircle)) kills = std::max(kills - 1, 0);
}

static void Choose() {
    const int selected = board.selected, top = board.top;
    if (GamePad.Down(kPadUp)) {
        board.selected--;
    } else if (GamePad.Down(kPadDown)) {
        board.selected++;
    } else if (GamePad.Down(kPadRight | kPadR1 | kPadR2)) {
        // A page moves both indices by five, so the selection keeps its place on the page unless
        // KeepInList has to correct it.
        board.selected += kRowsShown;
        board.top += kRowsShown;
    } else if (GamePad.Down(kPadLeft | kPadL1 | kPadL2)) {
        board.selected -= kRowsShown;
        board.top -= kRowsShown;
    }
    // Must come before KeepInList, which would hide that top was negative. From selected 6 and top
    // 3 a page back gives 1 and -2, and the selection goes to 0 instead of 1.
    if (board.top < 0) board.selected = 0;  // before the first page there is the first floor
    KeepInList();
    DevelopmentKeys();
    // A full page is shown at once; a shorter move, such as the last page cut off by the end of
    // the list, glides.
    if (std::abs(board.top - top) >= kRowsShown) JumpToTop();
    if (board.selected != selected || board.top != top) ComMenuSePlay(kSoundCursor);
    if (GamePad.Down(kPadCross)) {
        board.state = FloorBoard::kCloses;
        board.frame = 0;
        ComMenuSePlay(kSoundDecide);
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);  // one has to go somewhere
    }
}

// True: closed.
static bool Keys() {
    constexpr int kHelp = 10, kOpenFrames = 31, kCloseFrames = 47;
    switch (board.state) {
        case FloorBoard::kLoads:
            if (!board.ready) {
                // The frame count waits for the files, so the opening takes its full 31 calls
                // however long they were read.
                if (!board.pack.Arrived()) return false;
                EnterMenuTextures(board.block, {board.pack.File("dunenter.img"), board.pack.Whole(board.picture)});
                InitMenuMesSet(kMesDungeonEntrance, board.pack.File("dunlog.bin"));
                ShowMenuMes(CommonMenuMes2, kHelp);
                CommonMenuMes3.Preset(4);
                CommonMenuMes3.lines = 1;
                board.ready = true;
                std::printf("tex enter end \n");
            }
            if (++board.frame < kOpenFrames) return false;
            board.state = FloorBoard::kChoosing;
            board.frame = 0;
            // A given floor ends the menu here, without choosing or closing.
            return board.givenFloor >= 0;
        case FloorBoard::kCloses: return ++board.frame >= kCloseFrames;
        default: Choose(); return false;
    }
}

// --- drawing

static void DrawRow(int floor, int x, int y, int top, int bottom, int alpha) {
    const auto& counts = board.floor[floor];
    const RECT large{0, 158, 12, 18}, small{0, 176, 12, 12}, done{0, 200, 12, 12};
    const int number = GetDungeonRow(board.dungeon).NumberOf(floor);
    DrawMenuNumber(number, x + 74, y + 6, large, StayTex, 0, top, bottom, alpha);
    const CTexture* signs = TexManager.GetTexture("dunenter", board.block);
    const auto sign = [&](int u, int atX) {
        int atY = y, v = 0, h = 32;
        // Signs wholly outside the list are dropped first; MenuTextureClip then cuts the partly
        // visible ones by changing atY, v and h together.
        if (atY + h <= top || atY >= bottom) return;
        MenuTextureClip(atY, v, h, top, bottom);
        DrawMenu2DSprite(signs, {atX, atY, 32, h}, {u, v, 32, h}, alpha);
    };
    sign(0, x + 110);
    // A floor without any pieces counts as finished too, since 0 >= 0.
    const RECT& digit = counts.taken >= counts.pieces ? done : small;
    // Drawn from right to left: the total returns where it began, and the stroke and the number
    // taken are placed from there, whatever the count of digits.
    const int left = DrawMenuNumber(counts.pieces, x + 180, y + 10, digit, StayTex, 3, top, bottom, alpha);
    // The stroke isn't clipped, so it is drawn only when it lies wholly inside the list.
    if (y + 10 >= top && y + 22 <= bottom) {
        DrawMenu2DSprite(StayTex, {left - 9, y + 10, 12, 12}, {120, digit.y, 12, 12}, alpha);
    }
    DrawMenuNumber(counts.taken, left - 9, y + 10, digit, StayTex, 3, top, bottom, alpha);
    sign(32, x + 210);
    DrawMenuNumber(counts.kills, x + 280, y + 10, small, StayTex, 3, top, bottom, alpha);
}

static void DrawList(int x, int alpha) {
    constexpr int kBottom = kListTop + kListHeight;
    MenuHelpWinDraw2(x, kBoardY, 300, kListHeight + 10, alpha, 0, 0, StayTex);
    Glide(board.listY, static_cast<float>(kListTop - kRowHeight * board.top), 2);
    const int listY = static_cast<int>(board.listY);
    for (int i = 0; i < board.floors; i++) {
        const int rowY = listY + kRowHeight * i;
        // Lets rows through that are partly in view, between 78 and 318, and DrawRow cuts them at
        // the edges.
        if (rowY > kListTop - kRowHeight && rowY < kBottom) DrawRow(i, x, rowY, kListTop, kBottom, alpha);
    }
    Glide(board.thumbY, ThumbTarget());
    if (board.floors > kRowsShown) {
        // 20 floors give a mark of 5 * 190 / 20 = 47 pixels. With five floors or fewer the list
        // doesn't scroll and has none.
        const int length = kRowsShown * 190 / board.floors;
        const spRGBA gold{230, 180, 80, static_cast<uint8_t>(alpha)};
        DrawMenuSideGradation({x + 322, static_cast<int>(board.thumbY), 5, length}, gold, gold);
    }
}

static void DrawTitle(int x, int y, int alpha) {
    constexpr int kFirstTitle = 20;
    ClsMes& title = CommonMenuMes3;
    // The message has to be open before it is measured, as the window takes its width from it.
    ShowMenuMes(title, kFirstTitle + board.dungeon);
    int needed[4];
    title.NeedMesWinWH(title.openMessage, needed);
    MenuHelpWinDraw2(x, y, static_cast<float>(needed[2]), 6, alpha, 0, 0, StayTex);
    title.alpha = alpha;
    DrawMenuClsMes(&title, x + 24, y + 14);
}

static void Draw() {
    setbilinear(0);
    // Until the textures are entered there is nothing to draw with, and a given floor stays black
    // throughout.
    if (!board.ready || board.givenFloor >= 0) {
        AllFadeForMenu(128);
        setbilinear(1);
        return;
    }
    const bool loads = board.state == FloorBoard::kLoads;
    const int alpha = loads ? std::min(6 * board.frame, 128) : 128;
    MenuTextureReload(board.block);
    DrawFullSizePicture(TexManager.GetTexture(board.pictureName, board.block), 0, 0, 128);
    DrawList(70, alpha);
    if (board.state == FloorBoard::kChoosing) {
        // Follows top and not listY, so the frame and the hand are in place at once while the rows
        // still glide: two rows below top is 116 + 80 = 196.
        const int y = 116 + kRowHeight * (board.selected - board.top);
        DrawMenuWaku(94, static_cast<float>(y), 286, 26, 0, StayTex, 128);
        DrawMenuObjectVibe(66, y + 6, 1, kHandPoints);
    }
    StepCursorVibe();
    DrawTitle(70, 44, alpha);
    CommonMenuMes2.alpha = alpha;
    CommonMenuMes2.frameOn = true;
    GetMenuCommonPutXY(&CommonMenuMes2, 328 - CommonMenuMes2.charWidth / 2);
    DrawMenuClsMes(&CommonMenuMes2, CommonMenuMes2.text.x, 372);
    // Opening clears the black by frame 22, within its 31 frames. Closing is fully black from
    // frame 15, where 9 * 15 = 135 is capped at 128, and stays so until frame 47.
    const int black = loads ? 128 - 6 * board.frame : board.state == FloorBoard::kCloses ? 9 * board.frame : 0;
    if (black > 0) AllFadeForMenu(std::min(black, 128));
    setbilinear(1);
}

int DunEnterMenuLoop(int* floor) {
    GameRand();  // how long somebody thinks decides what they find
    ReadBG();
    const bool closed = Keys();
    // Comes before the cleanup, because the last picture still needs the textures that are deleted
    // below. The floor is written only when 1 is returned.
    Draw();
    ItemVolumeStep.LoopStep(60);
    if (!closed) return 0;
    MenuPadOff();
    MenuTextureDelete({board.block});
    ItemVolumeStep.CheckItemVolume();
    *floor = board.givenFloor >= 0 ? board.givenFloor : board.selected;
    return 1;
}
