/*
 * Opens, runs and closes the town's menus around one shared record of the menu asked for.
 * EdInitMenu() notes the number, EdInitModeFinish() lets some frames pass and opens the screen,
 * EdMenuMode() picks the loop by the same number, and EdExitMenu() takes back the pad, play time
 * and flip settings made on the way. A shop's number must be set before its screen opens.
 * EdMenuLoop() stands apart and leads a message window through its pages.
 */
#include "town/town_menus.h"

#include "core/gamepad.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_draw.h"
#include "menu/menu_rules.h"
#include "party/journey.h"
#include "party/town_menu.h"
#include "screens/in_game_menu.h"
#include "screens/scene_menus.h"
#include "screens/shops/shop.h"
#include "screens/towns/town_menu.h"
#include "script/message_window.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

struct TownMenus {
    int menu = kNoTownMenu;  // asked for, or open
    int framesAsked = 0;
    int shop = 0;
};

}  // namespace

static constinit TownMenus menus;

void EdSetShopNo(int shop) { menus.shop = shop; }

// --- Opening, running, closing

int EdInitMenu(int menu) {
    menus.menu = menu;
    menus.framesAsked = 0;
    if (menu <= 0) return 0;
    PlayTimeCountFlag(0);  // no more than in a pause
    MGFlipWaitVSync(1);
    EdClearSystemMes();
    SetInteriorOutFlag(0);
    return 1;
}

static void OpenScreen() {
    switch (menus.menu) {
        case kBuildingMenu: return EditMenuInit(TownBlock::kMenus, EditMenuStatus.cursor == EDIT_MENU_STATUS::kPlace);
        case kCampMenu:
            EditSave();  // the game can be saved in it
            MenuPlace.inHouse = TownMode.EdInteriorFlag;
            return BattleMenuInit(TownBlock::kMenus, kMenuInTown);
        case kShopMenu:
        case kShopMenu2: return ShopNoInput(TownBlock::kMenus, menus.shop, kMenuInTown);
        default: return OpenSceneMenu(static_cast<EVENT_MENU>(menus.menu), TownBlock::kMenus);
    }
}

int EdInitModeFinish(const CTexture* image) {
    static constexpr int kWaitFrames = 3;
    // Calls one to three count up and return 0; the fourth opens the screen. The picture is only
    // queued here: EdSaveFrameImageTask() copies it later in the frame.
    if (menus.framesAsked < kWaitFrames) {
        menus.framesAsked++;
        return 0;
    }
    if (image) EdSaveFrameImage(*image);
    GamePad.MenuModeOn(120);
    OpenScreen();
    return menus.menu == kBuildingMenu ? kTownBuildingMenu : kTownMenu;
}

int EdMenuMode() {
    switch (menus.menu) {
        case kCampMenu: {
            const int closed = BattleMenuCursor();
            if (!closed) {
                BattleMenuDraw();
                return 0;
            }
            EdClearItemOverFlag();
            // Whoever stays sees the town's picture until the town is drawn again.
            if (MenuMapJumpMode < 0 && !GetInteriorOutFlag()) FrameImageDraw(128, 128);
            return 1;
        }
        case kShopMenu:
        case kShopMenu2: return CommonShopLoop();
        default: return RunSceneMenu();
    }
}

void EdExitMenu() {
    PlayTimeCountFlag(1);
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
    MGFlipWaitVSync(0);
}

int EdMenuLoop(ClsMes* window) {
    // No window counts as read, so that the caller doesn't wait for it for ever.
    if (!window) return 1;
    window->Step();
    if (!GamePad.Down(kPadCircle | kPadCross)) return 0;
    switch (window->State()) {
        case kMesShown: window->Reset(); return 1;
        case kMesPageEnd: window->GoNextPage(); return 0;
        // A press while the text is being written doesn't close the window: that takes another one
        // in kMesShown.
        case kMesWriting: window->revealSpeed = 0; return 0;
        default: return 0;
    }
}
