/*
 * Steps the building mode's menu as a state machine and then draws it, both from one shared
 * record, `menu`. EditMenuInit starts the loading and the sliding in; once the pack has arrived
 * the player chooses among the icons, and an entry that opens becomes a guest whose functions are
 * called through kEntryRows. While a guest opens or closes, the icons move at the same time, and
 * both have to be done before the state changes. EditMenuLoop steps first and draws after, because
 * the drawing ends by counting the frame that the next step reads.
 */
#include "screens/towns/town_menu.h"

#include <algorithm>
#include <cstdio>

#include "core/gamepad.h"
#include "graphics/sprite.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "menu/menu_rules.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "party/town_menu.h"
#include "screens/manual.h"
#include "screens/options.h"
#include "screens/towns/town_analysis.h"
#include "screens/towns/town_pieces_board.h"

namespace {

constexpr int kEntries = 6;
constexpr int kBoard = 0, kWishes = 2;  // that open in a way of their own

struct Point {
    float x = 0, y = 0;
};

struct TOWN_MENU {
    enum State {
        kAppears,
        kChooses,
        kOpensBoard,   // at once, without the icons
        kScreenOpens,  // the icons make room
        kScreen,
        kScreenCloses,  // they come back
        kCloses,
    };
    State state = kAppears;
    int entry = 0;  // under the cursor
    int frame = 0;  // of the state
    Point icon[kEntries];
    // Where the hand rests at entry 0: Home(0) is (80, 74), and DrawHand aims 32 to the left of
    // that and 2 below.
    Point hand{48, 76};
    int bright = 128;   // of the picture behind
    int textAlpha = 0;  // of the help window
    bool helpWindow = true;
    bool ready = false;  // the pictures have arrived
    // Once the guest has answered kClosed, RunScreen no longer calls it, but its draw function
    // still runs until the icons are home.
    bool guestClosed = false;
    int blocks[4] = {};
    CMenuPack pack;
};
constinit TOWN_MENU menu;

// What an entry's screen is doing.
enum ScreenState { kRefused, kRuns, kLeaves, kClosed, kEndsMenu };
// `run` and `draw` may be null if `open` never answers kRuns, for only that answer leads to the
// states that call them.
struct ENTRY {
    MainMenuIcon icon;
    ScreenState (*open)();
    ScreenState (*run)();
    void (*draw)();
};

int Entries() { return GetGameFlagForManualMenu() ? kEntries : kEntries - 1; }

// The icons stand in a bow, 40 apart in height: the fourth is at (128, 194). With six entries the
// fifth moves out to 128 as well.
Point Home(int i) {
    static constexpr uint8_t kSix[kEntries] = {80, 96, 112, 128, 128, 112};
    static constexpr uint8_t kFive[kEntries] = {80, 96, 112, 128, 112, 112};
    return {static_cast<float>(Entries() == kEntries ? kSix[i] : kFive[i]), static_cast<float>(74 + 40 * i)};
}

void GoTo(TOWN_MENU::State state) {
    menu.state = state;
    menu.frame = 0;
}

}  // namespace

void EditMenuInit(std::span<const int> blocks, int direct) {
    menu = TOWN_MENU();
    std::copy_n(blocks.begin(), std::size(menu.blocks), menu.blocks);
    menu.pack.Open("emenu.pak", BtlMenuBufferSet(kMenuInTown));
    MenuPadOn(kPadDirections, 9);
    CursorVibeCnt = 0;
    ItemVolumeStep.CheckItemVolume();
    for (int i = 0; i < kEntries; i++) {
        static constexpr float kStart[kEntries] = {-192, -176, -160, -144, -128, -128};
        menu.icon[i] = {kStart[i], Home(i).y};
    }
    if (!direct) return;
    menu.bright = 64;
    menu.state = TOWN_MENU::kOpensBoard;
}

static void EditMenuExit() {
    MenuTextureDelete(menu.blocks);
    MenuPadOff();
}

// --- The screens

static ScreenState OpenBoard() {
    std::printf("now atra load area = %d\n", std::max(GetNowMapTransAtraMap(MapNo), 0));
    const int blocks[] = {menu.blocks[0], menu.blocks[1]};
    // This clears the whole state of the board, so it has to come before InitMenuAtoraSelect,
    // which fills in the town.
    InitMenuAtora1(2, NowEditMap, blocks, menu.pack.Rest());
    InitMenuAtoraSelect(NowEditMap);
    return kRuns;
}

static ScreenState RunBoard() {
    if (menu.state == TOWN_MENU::kScreenOpens) return kRuns;
    switch (MenuAtoraSelectKey()) {
        case kPiecesOpen: return kRuns;
        // The board repeats this answer while it fades out, and the icons come back meanwhile.
        case kPiecesCloses: return kLeaves;
        case kPiecesClosed: return kClosed;
        default: return kEndsMenu;  // one goes building, or is told a story
    }
}

static ScreenState PickUp() {
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kPickUp;
    return kEndsMenu;
}

static ScreenState OpenWishes() {
    InitAnalysis();
    menu.helpWindow = false;
    return kRuns;
}

// AnalysisKey ends the screen in one step, without kLeaves; the closing is only drawn, by the
// frame count of kScreenCloses.
static ScreenState RunWishes() { return menu.state == TOWN_MENU::kScreen && AnalysisKey() ? kClosed : kRuns; }

static void DrawWishes() {
    if (menu.state == TOWN_MENU::kScreenOpens) return DrawAnalysisOpening(menu.frame);
    menu.state == TOWN_MENU::kScreen ? DrawAnalysis() : DrawAnalysisClosing(menu.frame);
}

static ScreenState OpenOptions() {
    return InitMenuOption(kOptionsOfMenu, menu.blocks[1], menu.pack.Rest()) ? kRuns : kRefused;
}

static ScreenState RunOptions() { return MenuOptionKey() ? kClosed : OptionMenuFadeOutStart() ? kLeaves : kRuns; }

static ScreenState OpenNotes() {
    const int blocks[] = {menu.blocks[2], menu.blocks[1], menu.blocks[3]};
    InitMenuManual(blocks, menu.pack.Rest());
    menu.helpWindow = false;
    return kRuns;
}

static ScreenState RunNotes() { return MenuManualKey() ? kClosed : GetNowManualMenuMode() == 1 ? kLeaves : kRuns; }

constexpr ENTRY kEntryRows[kEntries] = {
    {kIconTownPieces, OpenBoard, RunBoard, DrawMenuAtoraSelect},
    {kIconMovePieces, PickUp, nullptr, nullptr},
    {kIconWishes, OpenWishes, RunWishes, DrawWishes},
    {kIconSave, [] { return kRefused; }, nullptr, nullptr},  // one saves elsewhere
    {kIconOptions, OpenOptions, RunOptions, DrawMenuOption},
    {kIconManual, OpenNotes, RunNotes, MenuManualDraw},
};

static void EnterTextures() {
    MenuTextureDelete(menu.blocks);
    EnterMenuTextures(menu.blocks[0], {menu.pack.File("editmenu.img")});
    SetMenuAtoraMessages(menu.pack.File("atrames.bin"));
    InitMenuMesSet(kMesMainMenu, menu.pack.File("allmenu.mes"));
    ShowMenuMes(CommonMenuMes2, GetMenuIconInfo(kEntryRows[menu.entry].icon).help);
    menu.ready = true;
}

// Aside, the chosen one into the corner.
static bool IconsLeave() {
    static constexpr Point kCorner[kEntries] = {{80, 52}, {80, 52}, {80, 32}, {94, 30}, {80, 52}, {80, 52}};
    bool arrived = true;
    for (int i = 0; i < Entries(); i++) {
        const Point target = i == menu.entry ? kCorner[i] : Point{-250, menu.icon[i].y};
        // `&` and not `&&`: both coordinates have to move in the same frame. With `&&`, y would
        // stand still until x had arrived.
        arrived &= Glide(menu.icon[i].x, target.x, 4) & Glide(menu.icon[i].y, target.y, 4);
    }
    return arrived;
}

static bool IconsReturn() {
    bool arrived = true;
    for (int i = 0; i < Entries(); i++) {
        arrived &= Glide(menu.icon[i].x, Home(i).x, 2) & Glide(menu.icon[i].y, Home(i).y, 2);
    }
    return arrived;
}

// Not 0: the whole menu closes.
static int RunScreen() {
    if (menu.guestClosed) return 0;
    const ScreenState state = kEntryRows[menu.entry].run();
    if (state == kEndsMenu) return 1;
    menu.guestClosed = state == kClosed;
    // A leaving guest answers kLeaves frame after frame. Entering kScreenCloses again each time
    // would set the count back to 0, and kAtLeast would never be reached.
    if (state != kRuns && menu.state != TOWN_MENU::kScreenCloses) GoTo(TOWN_MENU::kScreenCloses);
    return 0;
}

// 1: the menu closes.
static int Choose() {
    menu.guestClosed = false;
    const ScreenState state = kEntryRows[menu.entry].open();
    ComMenuSePlay(kSoundDecide);
    if (state == kRefused) ComMenuSePlay(kSoundCancel);
    if (state == kRuns) GoTo(TOWN_MENU::kScreenOpens);
    if (state != kEndsMenu) return 0;
    EditMenuExit();
    return 1;
}

// --- A frame

static int StepIcons() {
    const int entries = Entries(), before = menu.entry;
    // Adding entries - 1 steps back without a negative remainder: from 0 of 5 it gives 4.
    if (GamePad.Down(kPadUp | kPadLeft)) menu.entry = (menu.entry + entries - 1) % entries;
    if (GamePad.Down(kPadDown | kPadRight)) menu.entry = (menu.entry + 1) % entries;
    if (menu.entry != before) ComMenuSePlay(kSoundCursor);
    if (GamePad.Down(kPadCross)) return Choose();
    if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        GoTo(TOWN_MENU::kCloses);
    }
    return 0;
}

static void Appear() {
    constexpr int kFrames = 16;
    if (menu.frame > 0) {
        for (int i = 0; i < Entries(); i++) Glide(menu.icon[i].x, Home(i).x, 1);
        // From 128 down to 64 takes 16 frames, as long as kFrames.
        menu.bright = std::max(menu.bright - 4, 64);
    }
    if (!menu.ready && menu.pack.Arrived()) EnterTextures();
    if (menu.frame > kFrames && menu.ready) GoTo(TOWN_MENU::kChooses);
}

static int Close() {
    constexpr int kFrames = 22;
    for (Point& icon : menu.icon) Glide(icon.x, -220);
    // Steps of 3 need 22 frames from 64 back to 128, which is kFrames, so the picture behind is
    // bright again when the menu goes.
    menu.bright = std::min(menu.bright + 3, 128);
    if (menu.frame < kFrames) return 0;
    EditMenuStatus.cursor = EDIT_MENU_STATUS::kFree;
    EditMenuStatus.parts = -1;
    EditMenuExit();
    return 1;
}

static int Step() {
    switch (menu.state) {
        case TOWN_MENU::kAppears: Appear(); return 0;
        case TOWN_MENU::kOpensBoard:
            if (!menu.pack.Arrived()) return 0;
            EnterTextures();
            // Set by hand, since this way passes over kScreenOpens and with it IconsLeave.
            menu.icon[kBoard] = {80, 52};
            OpenBoard();
            GoTo(TOWN_MENU::kScreen);
            return 0;
        case TOWN_MENU::kChooses: return StepIcons();
        case TOWN_MENU::kScreenOpens: {
            const bool away = IconsLeave();
            // menu.frame goes in by reference, so hurrying the bars also hurries DrawWishes and
            // the fading of the icons, which read the same count.
            const bool opened = menu.entry != kWishes || AnalysisOpens(menu.frame);
            const int closes = RunScreen();
            // The guest may have left during RunScreen already; then the state is kScreenCloses
            // and must not be overwritten.
            if (away && opened && menu.state == TOWN_MENU::kScreenOpens) GoTo(TOWN_MENU::kScreen);
            return closes;
        }
        case TOWN_MENU::kScreen: return RunScreen();
        case TOWN_MENU::kScreenCloses: {
            // The icons gain 8 of alpha a frame in this state, so after 16 frames they are back at
            // 128.
            constexpr int kAtLeast = 16;
            const bool home = IconsReturn();
            RunScreen();
            if (!home || !menu.guestClosed || menu.frame < kAtLeast) return 0;
            menu.helpWindow = true;
            InitMenuMesSet(kMesMainMenu, menu.pack.File("allmenu.mes"));  // each screen left its own traces in them
            GoTo(TOWN_MENU::kChooses);
            return 0;
        }
        case TOWN_MENU::kCloses: return Close();
    }
    return 0;
}

// --- Drawing

static void DrawIcons() {
    const bool guest = menu.state == TOWN_MENU::kScreen || menu.state == TOWN_MENU::kOpensBoard;
    int alpha = 128;
    if (menu.state == TOWN_MENU::kAppears) alpha = 7 * menu.frame;
    if (menu.state == TOWN_MENU::kScreenOpens || menu.state == TOWN_MENU::kCloses) alpha = 128 - 8 * menu.frame;
    if (menu.state == TOWN_MENU::kScreenCloses) alpha = 8 * menu.frame;
    // The count runs on past the end of a fade: frame 19 of kAppears gives 133, frame 20 of
    // kScreenOpens gives -32.
    alpha = std::clamp(alpha, 0, 128);
    for (int i = 0; i < Entries(); i++) {
        const int x = static_cast<int>(menu.icon[i].x), y = static_cast<int>(menu.icon[i].y);
        if (i == menu.entry) {
            DrawMainMenuIcon(x - 6, y - 2, kEntryRows[i].icon, 1, 128, 128);
        } else if (!guest) {
            DrawMainMenuIcon(x, y, kEntryRows[i].icon, 0, 128, alpha);
        }
    }
}

static void DrawHand() {
    const Point home = Home(menu.entry);
    const Point target{home.x - 32, home.y + 2};
    Glide(menu.hand.x, target.x);
    menu.hand.y += (target.y - menu.hand.y) / 3;
    const MENU_ICON& icon = GetMenuIconInfo(kEntryRows[menu.entry].icon);
    DrawMenuWaku(18 + target.x, target.y - 15, icon.label.w + 74, 40, 0, StayTex, 128);
    DrawMenuObjectVibe(static_cast<int>(menu.hand.x), static_cast<int>(menu.hand.y), 1, kHandPoints);
    ShowMenuMes(CommonMenuMes2, icon.help);
}

static void DrawHelpWindow() {
    // Counted while the window is hidden too, so it doesn't fade in again after the wishes or the
    // notes.
    menu.textAlpha = std::clamp(menu.textAlpha + (menu.state == TOWN_MENU::kCloses ? -8 : 8), 0, 128);
    if (!menu.ready || !menu.helpWindow || GetMenuAtraEventFlag()) return;
    DrawMenuHelp(menu.textAlpha);
}

static void EditMenuDraw() {
    setbilinear(0);
    FrameImageDraw(menu.bright, 128);
    MenuTextureReload(menu.blocks[0]);
    // Relies on the order of the enum. kOpensBoard stands before this range because the board
    // isn't set up until the pack has arrived.
    const bool guest = menu.state >= TOWN_MENU::kScreenOpens && menu.state <= TOWN_MENU::kScreenCloses;
    if (guest) {
        kEntryRows[menu.entry].draw();
        // The guest draws with settings and textures of its own; the icons need the menu's again.
        setbilinear(0);
        MenuTextureReload(menu.blocks[0]);
    }
    if (!GetMenuAtraEventFlag()) DrawIcons();
    if (menu.state == TOWN_MENU::kChooses) DrawHand();
    StepCursorVibe();
    DrawHelpWindow();
    setbilinear(1);
    menu.frame++;
}

int EditMenuLoop() {
    const int closed = Step();
    if (closed) {
        FrameImageDraw(128, 128);  // its own pictures are gone
    } else {
        EditMenuDraw();
    }
    return closed;
}
