#include "town/town_menus.h"

#include <algorithm>

#include "core/gamepad.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_rules.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/town_menu.h"
#include "screens/in_game_menu.h"
#include "screens/items/item_choice.h"
#include "screens/name_entry.h"
#include "screens/shops/fishing_counter.h"
#include "screens/shops/shop.h"
#include "screens/towns/town_menu.h"
#include "screens/towns/world_map.h"
#include "script/message_window.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

struct TownMenus {
    static constexpr int kUseItems = 32;

    int menu = kNoTownMenu;  // asked for, or open
    int framesAsked = 0;
    int useItems[kUseItems + 1] = {100, -1};  // ends with a negative one
    int usedItem = -1;
    int shop = 0;
    int namedMember = 0;
};

}  // namespace

static constinit TownMenus menus;

// --- What the menus are told

void EdUseItemInit() {
    menus.useItems[0] = 100;
    menus.useItems[1] = menus.usedItem = -1;
}

void EdSetUseItem(const int* items) {
    int count = 0;
    while (count < TownMenus::kUseItems && items[count] >= 0) {
        menus.useItems[count] = TransWepNo(items[count]);
        count++;
    }
    menus.useItems[count] = -1;
}

int EdGetUseItem() { return TransWepNoNewToOld(menus.usedItem); }
void EdSetNameRegChara(int member) { menus.namedMember = member; }
void EdSetShopNo(int shop) { menus.shop = shop; }

// --- Opening, running, closing

int EdInitMenu(int menu) {
    menus.menu = menu;
    menus.framesAsked = 0;
    if (menu <= 0) return 0;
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
        case kItemChoiceMenu:
        case kBaitMenu:
            return InitEventItemSelect(TownBlock::kMenu, menus.useItems, &Party().pack, 158, 210, 1,
                                       menus.menu == kBaitMenu);
        case kNameMenu: return InitNameRegist(menus.namedMember, TownBlock::kMenu, {});
        case kMapMenu: return InitMenuMove(kMoveAsked, TownBlock::kMenu, read_buffer);
        case kFishingPointsMenu: return InitFishingExchange(TownBlock::kMenus);
        case kFishRecordsMenu: return InitFishRecordView(TownBlock::kMenus);
        default: return;
    }
}

int EdInitModeFinish(const CTexture* image) {
    static constexpr int kWaitFrames = 3;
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
            closed ? EdClearItemOverFlag() : BattleMenuDraw();
            return closed;
        }
        case kShopMenu:
        case kShopMenu2: return CommonShopLoop();
        case kItemChoiceMenu:
        case kBaitMenu: return EventItemSelectLoop(&menus.usedItem);
        case kNameMenu: {
            const int closed = NameEnterKey();
            if (!closed) NameEnterDraw();
            return closed;
        }
        case kMapMenu: {
            const int closed = MenuMoveKey();
            if (!closed) DrawMenuMove();
            return closed;
        }
        case kFishingPointsMenu: return FishingExchangeLoop();
        case kFishRecordsMenu: return FishRecordViewLoop();
        default: return 0;
    }
}

void EdExitMenu() {
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
    MGFlipWaitVSync(0);
}

int EdMenuLoop(ClsMes* window) {
    if (!window) return 1;
    window->Step();
    if (!GamePad.Down(kPadCircle | kPadCross)) return 0;
    switch (window->State()) {
        case kMesShown: window->Reset(); return 1;
        case kMesPageEnd: window->GoNextPage(); return 0;
        case kMesWriting: window->revealSpeed = 0; return 0;
        default: return 0;
    }
}
