// Scripts, the town's menus, and what the party gets there. A menu opens when the script waits next.

#include <algorithm>
#include <iterator>

#include "event/event_mode.h"
#include "event/event_scene.h"
#include "party/item_tables.h"
#include "script/event_functions.h"
#include "town/hero/timed_buttons.h"
#include "town/town_menus.h"

static constexpr int kListEnd = -1;

// 11 GOTO_USE_ITEM(&int chosen, items...)
int EventFunctions::_GOTO_USE_ITEM(const CScriptArgs& args) {
    if (!args.Variable(0)) return 0;
    int items[32];
    const int count = std::min(args.Count() - 1, static_cast<int>(std::size(items)) - 1);
    for (int i = 0; i < count; i++) items[i] = args.Int(i + 1);
    items[count] = kListEnd;
    EdUseItemInit();
    EdSetUseItem(items);
    OpenEventMenu(kEventMenuUseItem, args.Variable(0));
    return 1;
}

// 25 GOTO_CHANGE_ESA(&int bait)
int EventFunctions::_GOTO_CHANGE_ESA(const CScriptArgs& args) {
    static constexpr int kBaits[] = {193, 197, 199, 166, 167, 168, 169, 170, 186, 187, 188, 189, 190, kListEnd};
    if (!args.Variable(0)) return 0;
    EdUseItemInit();
    EdSetUseItem(kBaits);
    OpenEventMenu(kEventMenuBait, args.Variable(0));
    return 1;
}

// 18 NAME_REGISTRY(character)
int EventFunctions::_NAME_REGISTRY(const CScriptArgs& args) {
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
    args.Return(1, EdCheckItem(args.Int(0)));
    return 1;
}

// 717 SADD_MAXITEM(amount)
int EventFunctions::_SADD_MAXITEM(const CScriptArgs& args) {
    EdAddMaxItem(args.Int(0));
    return 1;
}

// --- Buttons in time

// 950 EB_INIT(speed)
int EventFunctions::_EB_INIT(const CScriptArgs& args) {
    EBInit(args.Float(0));
    return 1;
}

// 953 EB_SET_MOTION(who, motions...)
int EventFunctions::_EB_SET_MOTION(const CScriptArgs& args) {
    int motions[32];
    if (args.Count() < 2) return 0;
    const int count = std::min(args.Count() - 1, static_cast<int>(std::size(motions)) - 1);
    for (int i = 0; i < count; i++) motions[i] = args.Int(i + 1);
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    EBSetMotion(chara, {motions, static_cast<size_t>(count)});
    return 1;
}

// 951 EB_SET_KEY(time, buttons, presses?)
int EventFunctions::_EB_SET_KEY(const CScriptArgs& args) {
    EBSetKey(args.Float(0), args.Int(1), args.Int(2));
    return 1;
}

// 952 EB_LOOP() -> int
int EventFunctions::_EB_LOOP(const CScriptArgs& args) {
    args.Return(0, EBLoop());
    return 1;
}

// 955 EB_INTRO_START()
int EventFunctions::_EB_INTRO_START(const CScriptArgs&) {
    EBInitIntro();
    return 1;
}

// 956 EB_INTRO_LOOP() -> int
int EventFunctions::_EB_INTRO_LOOP(const CScriptArgs& args) {
    args.Return(0, EBIntroLoop());
    return 1;
}

// 957 EB_INTRO_END()
int EventFunctions::_EB_INTRO_END(const CScriptArgs&) {
    EBExit();
    return 1;
}

// 954 EB_DEBUG(on)
int EventFunctions::_EB_DEBUG(const CScriptArgs& args) {
    EBDebug(args.Int(0));
    return 1;
}

// 958 EB_FINISH_SOUND(fadeMusic, fanfare)
int EventFunctions::_EB_FINISH_SOUND(const CScriptArgs& args) {
    EBFinishSound(args.Int(0), args.Int(1));
    return 1;
}
