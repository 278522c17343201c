// Scripts, the town's menus, and what the party gets there. A menu opens when the script waits next.

#include <algorithm>
#include <iterator>

#include "event/event_mode.h"
#include "event/event_scene.h"
#include "party/item_tables.h"
#include "script/event_functions.h"
#include "town/town_menus.h"

static constexpr int kListEnd = -1;

// 11 GOTO_USE_ITEM(&int chosen, items...)
int EventFunctions::_GOTO_USE_ITEM(const CScriptArgs& args) {
    if (!args.Variable(0)) return 0;
    int items[32];
    // One place is kept for the end of the list: of 40 items the first 31 are taken, and the mark
    // goes to items[31]. Without items the list is just the mark.
    const int count = std::min(args.Count() - 1, static_cast<int>(std::size(items)) - 1);
    for (int i = 0; i < count; i++) items[i] = args.Int(i + 1);
    items[count] = kListEnd;
    EdUseItemInit();
    EdSetUseItem(items);
    // The menu gets the variable itself, since the choice is made only after this function has
    // returned.
    OpenEventMenu(kEventMenuUseItem, args.Variable(0));
    return 1;
}

// 25 GOTO_CHANGE_ESA(&int bait)
int EventFunctions::_GOTO_CHANGE_ESA(const CScriptArgs& args) {
    static constexpr int kBaits[] = {193, 197, 199, 166, 167, 168, 169, 170, 186, 187, 188, 189, 190, kListEnd};
    // Without a variable there is nowhere to put the bait, so no menu opens and the call fails.
    if (!args.Variable(0)) return 0;
    EdUseItemInit();
    EdSetUseItem(kBaits);
    OpenEventMenu(kEventMenuBait, args.Variable(0));
    return 1;
}

// 18 NAME_REGISTRY(character)
int EventFunctions::_NAME_REGISTRY(const CScriptArgs& args) {
    // Whose name it is has to be set before the menu opens.
    EdSetNameRegChara(args.Int(0));
    OpenEventMenu(kEventMenuName);
    return 1;
}

// --- Things

// 702 SITEM_GET(item)
int EventFunctions::_SITEM_GET(const CScriptArgs& args) {
    EdGetItem(args.Int(0), 1, GetAddAttachItem(args.Int(0)) ? 3 : 0);
    return 1;
}

// 707 SITEM_CHECK(item) -> int
int EventFunctions::_SITEM_CHECK(const CScriptArgs& args) {
    // The answer goes to the argument behind the item.
    args.Return(1, EdCheckItem(args.Int(0)));
    return 1;
}

// 717 SADD_MAXITEM(amount)
int EventFunctions::_SADD_MAXITEM(const CScriptArgs& args) {
    EdAddMaxItem(args.Int(0));
    return 1;
}
