/*
 * Starts and runs the one menu that a script has asked for. The script functions store what the
 * menu needs in the shared scene and call OpenEventMenu; OpenSceneMenu later hands it to the right
 * screen, RunSceneMenu advances that screen by a frame until it returns 1, and SceneMenuItem reads
 * the choice. OpenSceneMenu resets only the menu and the choice, so the items or the member have
 * to be stored before it runs.
 */
#include "screens/scene_menus.h"

#include <algorithm>
#include <iterator>

#include "core/dataset.h"
#include "menu/menu_rules.h"
#include "party/fish_table.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "screens/items/item_choice.h"
#include "screens/name_entry.h"
#include "screens/shops/fishing_counter.h"
#include "screens/towns/world_map.h"
#include "script/event_functions.h"

namespace {

struct SceneMenu {
    static constexpr int kItems = 32;

    EVENT_MENU menu = kEventMenuNone;
    // Only the first itemCount entries count; a shorter list leaves older numbers behind them.
    int items[kItems] = {};  // that can be chosen
    int itemCount = 0;
    int chosen = -1;
    int member = 0;  // to be named
};

}  // namespace

static constinit SceneMenu scene;

// What the script has said of it stays.
void OpenSceneMenu(EVENT_MENU menu, std::span<const int> blocks) {
    scene.menu = menu;
    // Without this, a menu that chooses no item, such as the name entry, would still report the
    // choice of an earlier one.
    scene.chosen = -1;
    switch (menu) {
        case kEventMenuUseItem:
        case kEventMenuBait:
            return InitEventItemSelect(blocks[0], std::span(scene.items).first(static_cast<size_t>(scene.itemCount)),
                                       &Party().pack, 158, 210, 1, menu == kEventMenuBait);
        case kEventMenuName: return InitNameRegist(scene.member, blocks[0], {});
        case kEventMenuWorldMap: return InitMenuMove(kMoveAsked, blocks[0], read_buffer);
        case kEventMenuFishingPoints: return InitFishingExchange(blocks);
        case kEventMenuFishRecords: return InitFishRecordView(blocks);
        case kEventMenuNone: return;
    }
}

int RunSceneMenu() {
    switch (scene.menu) {
        case kEventMenuUseItem:
        case kEventMenuBait: return EventItemSelectLoop(&scene.chosen);
        case kEventMenuName:
            if (NameEnterKey()) return 1;
            NameEnterDraw();
            return 0;
        case kEventMenuWorldMap:
            if (MenuMoveKey()) return 1;
            DrawMenuMove();
            return 0;
        case kEventMenuFishingPoints: return FishingExchangeLoop();
        case kEventMenuFishRecords: return FishRecordViewLoop();
        case kEventMenuNone: break;
    }
    // With no menu set it reports closed, so a caller that waits for 1 isn't held up.
    return 1;
}

int SceneMenuItem() { return TransWepNoNewToOld(scene.chosen); }

// --- For scripts. They open when the script waits next

// Up to the first number below 0.
static int AskForItem(EVENT_MENU menu, std::span<const int> items, RS_STACKDATA* answer) {
    if (!answer) return 0;
    scene.itemCount = 0;
    // Takes 32 numbers at most. 5, 9, -1, 7 gives two items, as the -1 ends the list.
    for (const int item : items.first(std::min(items.size(), std::size(scene.items)))) {
        if (item < 0) break;
        scene.items[scene.itemCount++] = TransWepNo(item);
    }
    OpenEventMenu(menu, answer);
    return 1;
}

// 11 GOTO_USE_ITEM(&int chosen, items...)
int EventFunctions::_GOTO_USE_ITEM(const CScriptArgs& args) {
    int items[SceneMenu::kItems];
    // Argument 0 is the variable for the answer, so the items begin at 1. The -1 for an absent one
    // ends the list in AskForItem.
    for (int i = 0; i < SceneMenu::kItems; i++) items[i] = args.Int(i + 1, -1);
    return AskForItem(kEventMenuUseItem, items, args.Variable(0));
}

// 25 GOTO_CHANGE_ESA(&int bait)
int EventFunctions::_GOTO_CHANGE_ESA(const CScriptArgs& args) {
    int baits[kBaits];
    for (int i = 0; i < kBaits; i++) baits[i] = GetBait(i).item;
    return AskForItem(kEventMenuBait, baits, args.Variable(0));
}

// 18 NAME_REGISTRY(character)
int EventFunctions::_NAME_REGISTRY(const CScriptArgs& args) {
    scene.member = args.Int(0);
    OpenEventMenu(kEventMenuName);
    return 1;
}
