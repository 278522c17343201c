// The menu that opens in play, in town and in the dungeon.
//
// A column of icons over the stilled picture of the world ("frame_image") leads to the screens. Its owner calls
// BattleMenuInit() once, and then each frame BattleMenuCursor() and BattleMenuDraw(), until the former returns 1.
//
// A screen belongs to a command. Only the screen knows when its pictures are there, so it tells how far it is:
// ScreenHasEntered(), ScreenLeaves(), and at its end BackToIcons(). With ToFromSelect() the icons make room and come
// back. Whoever ends the whole menu calls ExitBattleMenu() and has BattleMenuCursor() return 1.

#pragma once

#include <span>

#include "menu/menu_files.h"
#include "party/party_status.h"

enum MenuCommand {
    kCommandItems = 1,
    kCommandWeapons = 2,
    kCommandMembers = 3,
    kCommandPieces = 4,
    kCommandMove = 5,
    kCommandOptions = 6,
    kCommandSave = 7,  // refused
    kCommandManual = 8,
};
enum MenuState {
    kMenuAppears = -1,
    kMenuIcons = 0,
    // 1 to 8: the screen of that command runs. Up to 24: one enters or leaves
    kMenuThrowAway = 25,  // the party holds too much
    kMenuCloses = 28,
};

struct IN_GAME_MENU {
    // What the host gives it. Texture blocks, in this order.
    struct Blocks {
        int menu = 0, screen = 0, extra = 0, manual = 0, shadow = 0;
    } block;
    MenuHost host = kMenuInTown;
    CDngStatusData* status = nullptr;  // the party that all screens read and change

    // For the screens.
    enum Phase { kRuns = -1, kLeaves = 0, kEnters = 1 };
    int state = kMenuAppears;
    Phase phase = kRuns;
    float counter = 0;  // frames since the phase began
    MenuCommand command = kCommandItems;
    int slot = 0;            // the cursor in the icon column
    Bytes buffer;            // free memory for the screen's files
    bool helpWindow = true;  // the window at the lower right shows
    bool loaded = false;     // the menu's own pictures and messages are there
    CMenuPack pack;          // "dunmenu5.pak"; stays until the menu closes
};
extern IN_GAME_MENU InGameMenu;

// Five texture blocks.
void BattleMenuInit(std::span<const int> blocks, MenuHost host);
int BattleMenuCursor();  // 1: the menu has closed
void BattleMenuDraw();
void ExitBattleMenu();

// When the menu's pack has arrived.
void EnterBattleMenuTextures();
// Moves the icons for a frame: 0 aside, 1 back. 1: they have arrived.
int ToFromSelect(int back);
void EnterScreen(MenuCommand command);
void ScreenHasEntered();
void ScreenLeaves();
// It has left: the icons take over again.
void BackToIcons();
