/*
 * Runs the menu as a state machine that is stepped and drawn once a frame. BattleMenuInit() resets
 * the shared InGameMenu and the icon bar and starts reading the pack; Appear() slides the icons in
 * and waits for it. ChooseIcon() then opens a screen, and BattleMenuCursor() hands the following
 * frames to that screen by command until BackToIcons() returns control to the column.
 * BattleMenuDraw() reads the same state, phase and counter, so whoever changes one of them changes
 * the fades and the icons too. Close() ends it all through ExitBattleMenu().
 */
#include "screens/in_game_menu.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/sprite.h"
#include "menu/menu_draw.h"
#include "menu/menu_icons.h"
#include "menu/menu_messages.h"
#include "menu/menu_models.h"
#include "menu/menu_rules.h"
#include "party/item_tables.h"
#include "party/journey.h"
#include "party/melting_items.h"
#include "party/party_status.h"
#include "party/possessions.h"
#include "party/tidy_up.h"
#include "party/town_menu.h"
#include "save/save_menu.h"
#include "screens/items/item_screen.h"
#include "screens/manual.h"
#include "screens/members/member_screen.h"
#include "screens/options.h"
#include "screens/towns/town_pieces_board.h"
#include "screens/towns/world_map.h"
#include "screens/weapons/weapon_scenes.h"
#include "screens/weapons/weapon_screen.h"
#include "screens/weapons/weapon_window.h"
#include "sound/music.h"

constinit IN_GAME_MENU InGameMenu;

namespace {

constexpr int kMostIcons = 8;
// Both hosts have the move command at this index, so its picture and help text can be chosen by
// situation.
constexpr int kMoveSlot = 4;
// Six is also the smallest count IconCount() can give (dungeon, no manual), so waiting for this
// many can end for either host.
constexpr int kEnoughIcons = 6;  // that have arrived: the screen goes on

// While a screen enters or leaves, the menu's state is its command and one of these.
constexpr int kScreenEnters = 8, kScreenLeaves = 16;

struct Point {
    float x = 0, y = 0;
};

// What only the menu itself needs.
struct IconBar {
    Point icon[kMostIcons];
    Point hand;
    int helpAlpha = 0;
    int musicVolume = 0;
    bool guestClosed = false;  // the options, the manual, the board of pieces
};
constinit IconBar bar;

// Rows go by host, columns by slot, and kPictures must keep the same order. The manual stands last
// in both rows, so that IconCount() can hide it by counting one less.
constexpr MenuCommand kCommands[][kMostIcons] = {
    {kCommandItems, kCommandWeapons, kCommandMembers, kCommandPieces, kCommandMove, kCommandOptions, kCommandManual},
    {kCommandItems, kCommandWeapons, kCommandMembers, kCommandPieces, kCommandMove, kCommandSave, kCommandOptions,
     kCommandManual},
};
constexpr int8_t kPictures[][kMostIcons] = {
    {kIconItems, kIconWeapons, kIconMembers, kIconPieces, kIconLeaveDungeon, kIconOptions, kIconManual},
    {kIconItems, kIconWeapons, kIconMembers, kIconPieces, kIconWorldMap, kIconSave, kIconOptions, kIconManual},
};

// Without the manual's flag one icon drops out: 7 or 8 in town, 6 or 7 in the dungeon.
int IconCount() { return (InGameMenu.host == kMenuInTown ? kMostIcons : kMostIcons - 1) - !GetGameFlagForManualMenu(); }

int Picture(int slot) {
    if (InGameMenu.host == kMenuInTown && slot == kMoveSlot) {
        switch (NowGetGameFlagForBtlMenu(InGameMenu.host)) {
            case kMoveLeavesHouse: return kIconLeaveHouse;
            case kMoveTownOnly:
            case kMoveNowhere: return kIconToDungeon;
            default: return kIconWorldMap;
        }
    }
    return kPictures[InGameMenu.host][slot];
}

// The column bows to the right.
Point RestPosition(int slot) {
    // From the fifth icon on, the subtraction turns the slope around: x is 96, 112, 128, 144 for
    // slots 0 to 3 and 144, 128, 112, 96 for slots 4 to 7.
    const int x = 16 * (slot + 1) + 80 - (slot >= 4 ? 32 * (slot - 4) + 16 : 0);
    return {static_cast<float>(x), static_cast<float>(40 * slot + 54)};
}

Point HandBeside(int slot) {
    const Point rest = RestPosition(slot);
    return {rest.x - 40, rest.y + 20};
}

// The counter starts again with each state, because the fades and the end of Close() are measured
// by it. The command stays as it was.
void SetState(int state, IN_GAME_MENU::Phase phase) {
    InGameMenu.state = state;
    InGameMenu.phase = phase;
    InGameMenu.counter = 0;
}

}  // namespace

// --- opening

// For development: the member whom somebody made current joins with a weapon.
static void LetCurrentMemberJoin(CDngStatusData& status) {
    const int member = status.member;
    // Nothing happens if the party already includes the member: member 2 joins a party of 2 and
    // makes it 3, but leaves a party of 3 alone.
    if (!DebugMode || !Within(member, kMembers) || status.partySize > member) return;
    status.partySize = static_cast<int8_t>(member + 1);
    status.GetItem(GetDefaultWeaponNo(member) + 1, 0);
    EquipDefaultWeapon(member);
    std::printf("Debug Party Member Get\n");
}

void BattleMenuInit(std::span<const int> blocks, MenuHost host) {
    IN_GAME_MENU& menu = InGameMenu;
    // The reset has to come first, since it would wipe out whatever had been set before it, the
    // blocks and the host included.
    menu = IN_GAME_MENU();
    menu.block = {blocks[0], blocks[1], blocks[2], blocks[3], blocks[4]};
    menu.host = host;
    MenuPadOn();
    if (host == kMenuInDungeon) {
        MenuTextureDelete(blocks);
        EnterMenuTextures(menu.block.menu, {});
    }
    menu.pack.Open("dungeon/dunmenu5.pak", BtlMenuBufferSet(host));
    // The screens load their files into what the pack leaves over, so the pack must be opened
    // before this is asked for.
    menu.buffer = menu.pack.Rest();

    // The steps below work on this party, so the pointer must be set before them.
    menu.status = host == kMenuInDungeon ? UserStatus : &Party();
    MenuMapJumpMode = host == kMenuInDungeon ? 0 : -1;
    SetEscapeDngFlag(host == kMenuInDungeon ? EscapeDungeonMode() : 0);
    SetInteriorOutFlag(0);
    LetCurrentMemberJoin(*menu.status);

    CloseGapsBetweenTools(*menu.status);

    ItemVolumeStep.CheckItemVolume();
    MenuWepLevelUp.Initialize();
    CursorVibeCnt = 0;
    bar = IconBar();
    // Kept for ExitBattleMenu(), which puts the volume back. It must follow the reset of the bar,
    // which would set it to 0.
    bar.musicVolume = SndGetBgmVol();
    for (int i = 0; i < kMostIcons; i++) bar.icon[i] = {-150, static_cast<float>(40 * i + 48)};

    // With too much in the bag the menu skips Appear(), and with it the call of
    // EnterBattleMenuTextures() there. The first icon is put at once where ToFromSelect() would
    // bring it as the chosen one, the others out at the left.
    if (CheckItemThrow(nullptr, nullptr)) {
        menu.state = kMenuThrowAway;
        menu.status->bagFull = 1;
        for (Point& icon : bar.icon) icon.x = -230;
        bar.icon[0] = {70, 28};
    }
}

// The pack must have arrived, since its files are used here directly. Setting loaded lets
// BattleMenuDraw() show the help window.
void EnterBattleMenuTextures() {
    IN_GAME_MENU& menu = InGameMenu;
    EnterMenuTextures(menu.block.menu, {menu.pack.File("btlmenu.img")});
    SetMenuAtoraMessages(menu.pack.File("atrames.bin"));
    InitMenuMesSet(kMesMainMenu, menu.pack.File("allmenu.mes"));
    MenuMes.SetBuffInfo(menu.pack.File("allmenu.mes"));
    menu.loaded = true;
}

static void Appear() {
    IN_GAME_MENU& menu = InGameMenu;
    int arrived = 0;
    for (int i = 0; i < IconCount(); i++) {
        Point& icon = bar.icon[i];
        const Point rest = RestPosition(i);
        const float left = rest.x - icon.x;
        // A quarter of the way each frame: the first icon has 246 to go from -150 to 96 and covers
        // 61.5 in the first frame. Such steps never quite end, so below 3.4 it is set on its
        // place.
        icon.x += left / 4;
        icon.y += (rest.y - icon.y) / 4.2f;
        if (left >= 3.4f) continue;
        icon.x = rest.x;
        arrived++;
    }
    // The picture is fully dimmed at 16, so the counter can stop at 19 while the pack is still
    // being read.
    menu.counter = std::min(menu.counter + 1, 19.0f);
    // Both are needed: the next call uses the pack's files, and the icons should stand before the
    // cursor moves.
    if (arrived < kEnoughIcons || !menu.pack.Arrived()) return;
    EnterBattleMenuTextures();
    SetState(kMenuIcons, IN_GAME_MENU::kRuns);
    bar.hand = {64, 54};
}

// --- closing

// Empty places of the bag look all the same, and its count is right.
static void TidyPack(ITEM_PACK& pack) {
    // The count takes one for each item in the bag and the whole stack for each item at hand: 5 in
    // the bag and stacks of 3 and 2 give 10.
    int count = 0;
    for (int i = 0; i < pack.capacity; i++) {
        if (pack.number[i] < kFirstItem) pack.number[i] = -1;
        count += pack.number[i] >= kFirstItem;
    }
    for (int i = 0; i < static_cast<int>(std::size(pack.active)); i++) {
        if (pack.active[i] < kFirstItem) {
            pack.active[i] = -1;
            // Cleared before the sum below, or the leftover count of an empty place would be
            // added.
            pack.activeCount[i] = 0;
        }
        count += pack.activeCount[i];
    }
    pack.count = static_cast<uint8_t>(count);
}

// Undoes what BattleMenuInit() set up: textures, pad and music volume. It also breaks off
// background reading, so nothing still on its way may be needed afterwards.
void ExitBattleMenu() {
    IN_GAME_MENU& menu = InGameMenu;
    TidyPack(menu.status->pack);
    MenuTextureDelete({menu.block.menu, menu.block.screen, menu.block.extra, menu.block.manual, menu.block.shadow});
    ItemVolumeStep.Initialize();
    MenuWepLevelUp.CheckSnd();
    // Must follow the deletion above, which clears this same block.
    if (menu.host == kMenuInDungeon) EnterMenuTextures(menu.block.menu, {});
    SndSetBgmVol(bar.musicVolume);
    BreakReadBG();
    MenuPadOff();
    menu.loaded = false;
}

static int Close() {
    for (int i = 0; i < IconCount(); i++) Glide(bar.icon[i].x, -198);
    // The counter has to pass 20, which gives the icons time to glide out and the world to
    // brighten. After that the menu still waits for background reading to finish.
    if (++InGameMenu.counter <= 20 || ReadBGSync()) return 0;
    ExitBattleMenu();
    return 1;
}

// --- the icons and their screens

int ToFromSelect(int back) {
    // Where the icon of each slot goes when it is chosen; the others go aside to the left.
    static constexpr Point kChosen[kMostIcons] = {{70, 28}, {100, 48}, {86, 38}, {50, 40},
                                                  {90, 40}, {94, 30},  {80, 40}, {70, 28}};
    int arrived = 0;
    for (int i = 0; i < IconCount(); i++) {
        const Point aside{GetMenuLangFlag() != kJapanese ? -258.0f : -224.0f, static_cast<float>(40 * i + 72)};
        const Point target = back ? RestPosition(i) : i == InGameMenu.slot ? kChosen[i] : aside;
        // Both glides run before the results are joined. Put straight into the && they would leave
        // y standing until x had arrived.
        const bool xArrived = Glide(bar.icon[i].x, target.x, 2);
        const bool yArrived = Glide(bar.icon[i].y, target.y, 2);
        arrived += xArrived && yArrived;
    }
    // Six are enough, so with 7 or 8 icons one or two may still be moving when this returns 1.
    return arrived >= kEnoughIcons;
}

void EnterScreen(MenuCommand command) {
    InGameMenu.command = command;
    SetState(command + kScreenEnters, IN_GAME_MENU::kEnters);
}

// Unlike SetState() this leaves the counter running on from the entrance.
void ScreenHasEntered() {
    InGameMenu.state = InGameMenu.command;
    InGameMenu.phase = IN_GAME_MENU::kRuns;
}

// The command is kept, so BattleMenuCursor() goes on calling the same screen while it leaves.
void ScreenLeaves() { SetState(InGameMenu.command + kScreenLeaves, IN_GAME_MENU::kLeaves); }

void BackToIcons() {
    SetState(kMenuIcons, IN_GAME_MENU::kRuns);
    // The move screen and the manual switch the window off when they open.
    InGameMenu.helpWindow = true;
    InitMenuMesSet(kMesMainMenu, InGameMenu.pack.File("allmenu.mes"));  // each screen left its own traces in them
    bar.hand = HandBeside(InGameMenu.slot);
}

static int BoardTown() {
    const int town = InGameMenu.host == kMenuInDungeon ? InGameMenu.status->dungeon : GetNowMapTransAtraMap(MapNo);
    // The number is used to open the board, so one outside the towns becomes 0.
    return Within(town, kTowns) ? town : 0;
}

// False: not here, or not now.
static bool OpenScreen(MenuCommand command) {
    // Starts the screen but leaves the menu's state alone. After a refusal the caller therefore
    // stays among the icons and only plays the cancel sound.
    IN_GAME_MENU& menu = InGameMenu;
    const int member = menu.status->member;
    switch (command) {
        case kCommandItems: InitItemMode(member); return true;
        case kCommandWeapons: InitWeaponSelect(member); return true;
        case kCommandMembers:
            // In the dungeon, a zone that is itself a valid member number bars the members'
            // screen.
            if (menu.host == kMenuInDungeon && Within(menu.status->zone, kMembers)) return false;
            InitMenuChara(menu.buffer);
            return true;
        case kCommandPieces: {
            const int blocks[] = {menu.block.menu, menu.block.screen};
            InitMenuAtora1(menu.host, BoardTown(), blocks, menu.buffer);
            InitMenuAtoraSelect(BoardTown());
            return true;
        }
        case kCommandMove: {
            const MoveKind kind = NowGetGameFlagForBtlMenu(menu.host);
            // Asked before anything is set up, so a refusal has nothing to undo.
            if (kind == kMoveNowhere) return false;
            InitMenuMove(kind, menu.block.screen, menu.buffer);
            menu.helpWindow = false;
            return true;
        }
        case kCommandOptions: return InitMenuOption(kOptionsOfMenu, menu.block.screen, menu.buffer) != 0;
        case kCommandManual: {
            const int blocks[] = {menu.block.screen, menu.block.extra, menu.block.manual};
            InitMenuManual(blocks, menu.buffer);
            menu.helpWindow = false;
            return true;
        }
        default: return false;
    }
}

static void ChooseIcon() {
    IN_GAME_MENU& menu = InGameMenu;
    const int icons = IconCount();
    const int before = menu.slot;
    if (GamePad.Down(kPadUp | kPadLeft)) {
        // Adding icons - 1 steps back without going below 0: with 7 icons, up from slot 0 gives 6
        // % 7 = 6, the last one.
        menu.slot = (menu.slot + icons - 1) % icons;
    } else if (GamePad.Down(kPadDown | kPadRight)) {
        menu.slot = (menu.slot + 1) % icons;
    }
    if (menu.slot != before) ComMenuSePlay(kSoundCursor);

    if (GamePad.Down(kPadCross)) {
        const MenuCommand command = kCommands[menu.host][menu.slot];
        CommonMenuMes1.frameOn = false;
        if (!OpenScreen(command)) {
            ComMenuSePlay(kSoundCancel);
            return;
        }
        // Left true from an earlier guest, this would keep RunGuest() from asking the options or
        // the manual for keys.
        bar.guestClosed = false;
        EnterScreen(command);
        ComMenuSePlay(kSoundDecide);
    } else if (GamePad.Down(kPadCircle)) {
        ComMenuSePlay(kSoundCancel);
        SetState(kMenuCloses, IN_GAME_MENU::kRuns);
    }
}

// The screens that know nothing of this menu: the icons make room while they open, and come back while they close.
static void RunGuest() {
    // Only the phase changes here. The state stays at command + 8, such as 14 for the options,
    // until BackToIcons(), so ScreenRuns() is false and the icons set aside are still drawn.
    IN_GAME_MENU& menu = InGameMenu;
    int leaves = 0;
    const bool board = menu.command == kCommandPieces;
    if (board) {
        // The board gets no keys before the icons have made room.
        const int result = menu.phase == IN_GAME_MENU::kEnters ? kPiecesOpen : MenuAtoraSelectKey();
        leaves = result != kPiecesOpen;
        bar.guestClosed = result == kPiecesClosed;
    } else if (!bar.guestClosed) {
        // Once closed, the guest isn't asked again; the flag holds until the icons are home.
        bar.guestClosed = menu.command == kCommandOptions ? MenuOptionKey() : MenuManualKey();
        // Leaving can begin before the guest has closed, as soon as it fades out, so that the
        // icons come back during the fade.
        leaves = bar.guestClosed ||
                 (menu.command == kCommandOptions ? OptionMenuFadeOutStart() : GetNowManualMenuMode() == 1);
    }
    // Taken once for each guest, or the counter would be set back every frame.
    if (leaves && menu.phase != IN_GAME_MENU::kLeaves) {
        menu.phase = IN_GAME_MENU::kLeaves;
        menu.counter = 0;
        if (board) return;  // its last picture
    }
    if (menu.phase == IN_GAME_MENU::kLeaves) {
        const int home = ToFromSelect(1);
        menu.counter++;
        // Waits for both, as either the icons or the guest may be done first.
        if (home && bar.guestClosed) BackToIcons();
    } else if (menu.phase == IN_GAME_MENU::kEnters) {
        menu.counter++;
        if (!ToFromSelect(0)) return;
        menu.phase = IN_GAME_MENU::kRuns;
        menu.counter = 0;
    }
}

// --- a frame

int BattleMenuCursor() {
    IN_GAME_MENU& menu = InGameMenu;
    ReadBG();
    menu.status->Step(1);
    ItemVolumeStep.LoopStep(60);
    ItemVolumeStep.CheckItemVolume();

    int closed = 0;
    switch (menu.state) {
        case kMenuAppears: Appear(); break;
        case kMenuIcons: ChooseIcon(); break;
        case kMenuThrowAway: InitItemTrushStart(); break;
        case kMenuCloses: closed = Close(); break;
        default:
            // States 1 to 24 all come here, so entering, running and leaving reach the same
            // function. The members' and the move screen can also end the whole menu through their
            // result.
            switch (menu.command) {
                case kCommandItems: ItemMenuMainKey(); break;
                case kCommandWeapons: WeaponMenuSelect(); break;
                case kCommandMembers: closed = BattleMenuCharaKey(); break;
                case kCommandMove: closed = MenuMoveKey(); break;
                default: RunGuest(); break;
            }
    }
    MenuWepLevelUp.StepSnd();
    // Refreshed every frame because HelpOfIcon() picks the text of the leave icon by it.
    if (menu.host == kMenuInDungeon) SetEscapeDngFlag(EscapeDungeonMode());
    return closed;
}

static int HelpOfIcon(int slot) {
    if (slot != kMoveSlot) return GetMenuIconInfo(Picture(slot)).help;
    // The flag is used as an index and must be 0, 1 or 2: 0 gives message 27, 1 gives 28, 2 gives
    // 15.
    if (InGameMenu.host == kMenuInDungeon) return std::array{27, 28, 15}[static_cast<size_t>(GetEscapeDngFlag())];
    switch (NowGetGameFlagForBtlMenu(InGameMenu.host)) {
        case kMoveLeavesHouse: return 19;
        case kMoveTownOnly: return 18;
        case kMoveNowhere: return 29;
        default: return 17;
    }
}

static void DrawMainView() {
    const int slot = InGameMenu.slot;
    const Point rest = RestPosition(slot);
    // The hand is moved while drawing, so it follows the cursor only in frames that are drawn.
    Glide(bar.hand.x, rest.x - 44);
    Glide(bar.hand.y, rest.y);
    ShowMenuMes(CommonMenuMes2, HelpOfIcon(slot));

    if (InGameMenu.host == kMenuInDungeon) {
        ShowMenuMes(CommonMenuMes1, GetLimmitMsg());
        if (CommonMenuMes1.openMessage >= 0) {
            CommonMenuMes1.frameOn = true;
            const bool wide = GetMenuLangFlag() == kJapanese;
            DrawMenuClsMes(&CommonMenuMes1, wide ? 80 : 68, wide ? 330 : 342);
        }
    }
    const Point& icon = bar.icon[slot];
    // The frame follows the icon's present place and the width of its label: a label 100 wide gets
    // a frame of 174.
    DrawMenuWaku(icon.x - 18, icon.y - 8, GetMenuIconInfo(Picture(slot)).label.w + 74, 34, 0, StayTex, 128);
    DrawMenuObjectVibe(static_cast<int>(bar.hand.x), static_cast<int>(bar.hand.y), 1, kHandPoints);
}

// Not while it moves in or out.
static bool ScreenRuns() { return InGameMenu.state > kMenuIcons && InGameMenu.state <= kCommandManual; }

static void DrawIconBar() {
    const IN_GAME_MENU& menu = InGameMenu;
    const bool fades = menu.phase == IN_GAME_MENU::kEnters || menu.state == kMenuCloses;
    // Ten less each frame: 78 at a counter of 5, and 0 from 13 on. The chosen icon below takes no
    // part and stays at 128.
    const int alpha = fades ? std::max(128 - static_cast<int>(10 * menu.counter), 0) : 128;
    for (int i = 0; i < IconCount(); i++) {
        const int x = static_cast<int>(bar.icon[i].x), y = static_cast<int>(bar.icon[i].y);
        if (i == menu.slot) {
            DrawMainMenuIcon(x - 10, y - 1, Picture(i), 1, 128, 128);
        } else if (!ScreenRuns()) {
            DrawMainMenuIcon(x, y + 3, Picture(i), 0, 128, alpha);
        }
    }
}

// A picture story and the loading of another member have the screen for themselves.
static bool MenuIsHidden() {
    // Outside the screens the command is still that of the last one, so it counts as none there.
    const int screen = InGameMenu.state <= kMenuIcons || InGameMenu.state >= kMenuThrowAway ? 0 : InGameMenu.command;
    return (screen == kCommandPieces && GetMenuAtraEventFlag()) || (screen == kCommandMembers && MemberIsChanging());
}

static void DrawHelpWindow() {
    const bool closes = InGameMenu.state == kMenuCloses;
    // The alpha moves on even while the window is hidden, so it can come back at full strength.
    // Fading in takes 15 frames, fading out 16.
    bar.helpAlpha = closes ? std::max(bar.helpAlpha - 8, 0) : std::min(bar.helpAlpha + 9, 128);
    if (!InGameMenu.helpWindow || MenuIsHidden()) return;
    DrawMenuHelp(bar.helpAlpha);
}

static void DrawScreen() {
    if (InGameMenu.state == kMenuIcons) return DrawMainView();
    // The negative appearing state and those from kMenuThrowAway on draw no screen here.
    if (InGameMenu.state < kMenuIcons || InGameMenu.state >= kMenuThrowAway) return;
    MenuTextureReload(InGameMenu.block.menu);
    switch (InGameMenu.command) {
        case kCommandItems: return ItemMenuModeDraw();
        case kCommandWeapons: return WeaponMenuDraw();
        case kCommandMembers: return DrawCharaSelect();
        case kCommandPieces: return DrawMenuAtoraSelect();
        case kCommandMove: return DrawMenuMove();
        case kCommandOptions: return DrawMenuOption();
        case kCommandManual: return MenuManualDraw();
        case kCommandSave: return;  // refused
    }
}

void BattleMenuDraw() {
    IN_GAME_MENU& menu = InGameMenu;
    setbilinear(0);
    MenuWorldTrans(&MenuCamera);
    // The world darkens from 128 to 64 and brightens again by 4 a frame: at a counter of 10 it
    // stands at 88 when appearing and at 104 when closing.
    const int dimmed = static_cast<int>(4 * menu.counter);
    const int bright = menu.state == kMenuAppears  ? std::max(128 - dimmed, 64)
                       : menu.state == kMenuCloses ? std::min(64 + dimmed, 128)
                                                   : 64;
    // Drawn first, as everything else lies on top of it.
    FrameImageDraw(bright, 128);
    DrawScreen();
    setbilinear(0);
    StepCursorVibe();
    if (menu.loaded) DrawHelpWindow();
    if (!MenuIsHidden()) DrawIconBar();
    if (!WeaponScreenShowsBuildUp()) {
        MenuWepLevelUp.Step();
        MenuWepLevelUp.Draw();
    }
    if (GetInteriorOutFlag()) {
        // The fade starts from whatever the counter holds and adds a step of its own; from 0 it is
        // complete after 43 frames, as 3 * 43 = 129 is cut to 128.
        menu.counter++;
        AllFadeForMenu(std::min(static_cast<int>(3 * menu.counter), 128));
    }
    setbilinear(1);
}
