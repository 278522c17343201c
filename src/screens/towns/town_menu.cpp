#include "screens/towns/town_menu.h"

#include <algorithm>

#include "core/gamepad.h"
#include "graphics/sprite.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "party/melting_items.h"
#include "party/town_menu.h"
#include "screens/manual.h"
#include "screens/options.h"
#include "screens/towns/town_analysis.h"
#include "screens/towns/town_pieces_board.h"

namespace {

constexpr int kEntries = 6;
enum Entry { kBoard, kPickUp, kWishes, kSave, kOptions, kNotes };
constexpr int8_t kPictures[kEntries] = {kIconTownPieces, kIconMovePieces, kIconWishes,
                                        kIconSave,       kIconOptions,    kIconManual};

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
    Point hand{48, 76};
    int bright = 128;   // of the picture behind
    int textAlpha = 0;  // of the help window
    bool helpWindow = true;
    bool ready = false;  // the pictures have arrived
    bool guestClosed = false;
    int blocks[4] = {};
    CMenuPack pack;
};
constinit TOWN_MENU menu;

int Entries() { return GetGameFlagForManualMenu() ? kEntries : kEntries - 1; }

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

static void EnterTextures() {
    MenuTextureDelete(menu.blocks);
    EnterMenuTextures(menu.blocks[0], {menu.pack.File("editmenu.img")});
    SetMenuAtoraMessages(menu.pack.File("atrames.bin"));
    InitMenuMesSet(kMesMainMenu, menu.pack.File("allmenu.mes"));
    ShowMenuMes(CommonMenuMes2, GetMenuIconInfo(kPictures[menu.entry]).help);
    menu.ready = true;
}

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

static void OpenBoard() {
    const int blocks[] = {menu.blocks[0], menu.blocks[1]};
    InitMenuAtora1(2, NowEditMap, blocks, menu.pack.Rest());
    InitMenuAtoraSelect(NowEditMap);
}

// Aside, the chosen one into the corner.
static bool IconsLeave() {
    static constexpr Point kCorner[kEntries] = {{80, 52}, {80, 52}, {80, 32}, {94, 30}, {80, 52}, {80, 52}};
    bool arrived = true;
    for (int i = 0; i < Entries(); i++) {
        const Point target = i == menu.entry ? kCorner[i] : Point{-250, menu.icon[i].y};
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
    switch (menu.entry) {
        case kBoard: {
            const int result = menu.state == TOWN_MENU::kScreen ? MenuAtoraSelectKey() : kPiecesOpen;
            if (result == kPiecesChosen || result == kPiecesComplete) return 1;
            if (result == kPiecesClosed) {
                menu.guestClosed = true;
                GoTo(TOWN_MENU::kScreenCloses);
            }
            break;
        }
        case kWishes:
            if (menu.state == TOWN_MENU::kScreen && AnalysisKey()) {
                menu.guestClosed = true;
                GoTo(TOWN_MENU::kScreenCloses);
            }
            break;
        default:
            if (menu.guestClosed) break;
            menu.guestClosed = menu.entry == kOptions ? MenuOptionKey() : MenuManualKey();
            if (menu.state != TOWN_MENU::kScreenCloses &&
                (menu.guestClosed ||
                 (menu.entry == kOptions ? OptionMenuFadeOutStart() : GetNowManualMenuMode() == 1))) {
                GoTo(TOWN_MENU::kScreenCloses);
            }
    }
    return 0;
}

static void DrawScreen() {
    switch (menu.entry) {
        case kBoard: return DrawMenuAtoraSelect();
        case kWishes:
            if (menu.state == TOWN_MENU::kScreenOpens) return DrawAnalysisOpening(menu.frame);
            return menu.state == TOWN_MENU::kScreen ? DrawAnalysis() : DrawAnalysisClosing(menu.frame);
        case kOptions: return DrawMenuOption();
        case kNotes: return MenuManualDraw();
        default: return;
    }
}

// 1: the menu closes.
static int Choose() {
    ComMenuSePlay(kSoundDecide);
    menu.guestClosed = false;
    switch (menu.entry) {
        case kPickUp:
            EditMenuExit();
            EditMenuStatus.cursor = EDIT_MENU_STATUS::kPickUp;
            return 1;
        case kSave: ComMenuSePlay(kSoundCancel); return 0;  // one saves elsewhere
        case kBoard: OpenBoard(); break;
        case kWishes:
            InitAnalysis();
            menu.helpWindow = false;
            break;
        case kOptions: InitMenuOption(kOptionsOfMenu, menu.blocks[1], menu.pack.Rest()); break;
        case kNotes: {
            const int blocks[] = {menu.blocks[2], menu.blocks[1], menu.blocks[3]};
            InitMenuManual(blocks, menu.pack.Rest());
            menu.helpWindow = false;
            break;
        }
        default: break;
    }
    GoTo(TOWN_MENU::kScreenOpens);
    return 0;
}

// --- A frame

static int StepIcons() {
    const int entries = Entries(), before = menu.entry;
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
        menu.bright = std::max(menu.bright - 4, 64);
    }
    if (!menu.ready && menu.pack.Arrived()) EnterTextures();
    if (menu.frame > kFrames && menu.ready) GoTo(TOWN_MENU::kChooses);
}

static int Close() {
    constexpr int kFrames = 22;
    for (Point& icon : menu.icon) Glide(icon.x, -220);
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
            menu.icon[kBoard] = {80, 52};
            OpenBoard();
            GoTo(TOWN_MENU::kScreen);
            return 0;
        case TOWN_MENU::kChooses: return StepIcons();
        case TOWN_MENU::kScreenOpens: {
            const bool away = IconsLeave();
            const bool opened = menu.entry != kWishes || AnalysisOpens(menu.frame);
            const int closes = RunScreen();
            if (away && opened && menu.state == TOWN_MENU::kScreenOpens) GoTo(TOWN_MENU::kScreen);
            return closes;
        }
        case TOWN_MENU::kScreen: return RunScreen();
        case TOWN_MENU::kScreenCloses: {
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
    alpha = std::clamp(alpha, 0, 128);
    for (int i = 0; i < Entries(); i++) {
        const int x = static_cast<int>(menu.icon[i].x), y = static_cast<int>(menu.icon[i].y);
        if (i == menu.entry) {
            DrawMainMenuIcon(x - 6, y - 2, kPictures[i], 1, 128, 128);
        } else if (!guest) {
            DrawMainMenuIcon(x, y, kPictures[i], 0, 128, alpha);
        }
    }
}

static void DrawHand() {
    const Point home = Home(menu.entry);
    const Point target{home.x - 32, home.y + 2};
    Glide(menu.hand.x, target.x);
    menu.hand.y += (target.y - menu.hand.y) / 3;
    const MENU_ICON& icon = GetMenuIconInfo(kPictures[menu.entry]);
    DrawMenuWaku(18 + target.x, target.y - 15, icon.label.w + 74, 40, 0, StayTex, 128);
    DrawMenuObjectVibe(static_cast<int>(menu.hand.x), static_cast<int>(menu.hand.y), 1, kHandPoints);
    ShowMenuMes(CommonMenuMes2, icon.help);
}

static void DrawHelpWindow() {
    menu.textAlpha = std::clamp(menu.textAlpha + (menu.state == TOWN_MENU::kCloses ? -8 : 8), 0, 128);
    if (!menu.ready || !menu.helpWindow || GetMenuAtraEventFlag()) return;
    DrawMenuHelp(menu.textAlpha);
}

static void EditMenuDraw() {
    setbilinear(0);
    FrameImageDraw(menu.bright, 128);
    MenuTextureReload(menu.blocks[0]);
    const bool guest = menu.state >= TOWN_MENU::kScreenOpens && menu.state <= TOWN_MENU::kScreenCloses;
    if (guest) {
        DrawScreen();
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
    if (!closed) EditMenuDraw();
    return closed;
}
