// What the scripts of talks can do. Such a script says what is spoken about, and ends; the talk itself follows.

#include <algorithm>

#include "actors/npc.h"
#include "core/numbers.h"
#include "event/event_local.h"
#include "event/talk.h"
#include "script/event_functions.h"

// 384 GET_TALKNPC_INFO_ID() -> int
int EventFunctions::_GET_TALKNPC_INFO_ID(const CScriptArgs& args) {
    // The number given to EdTalkModeInit(), or the villager's own if that was negative; -1 when
    // there is no talk.
    args.Return(0, EdNowTalkCharaInfoID());
    return args.Has(0);
}

// 385 GET_TALKNPC_ID() -> int
int EventFunctions::_GET_TALKNPC_ID(const CScriptArgs& args) {
    const CNPCharacter* villager = EdNowTalkChara();
    // Counted from the start of EdEventInfo.npc, so the villager must be an element of that list.
    args.Return(0, villager ? static_cast<int>(villager - EdEventInfo.npc.data()) : -1);
    return args.Has(0);
}

// 389 GET_TALKNPC_STATUS() -> int
int EventFunctions::_GET_TALKNPC_STATUS(const CScriptArgs& args) {
    const CNPCharacter* villager = EdNowTalkChara();
    args.Return(0, villager ? villager->turnsToTalk : 0);
    return 1;
}

// 386 SET_TALK_CAMERA(view)
int EventFunctions::_SET_TALK_CAMERA(const CScriptArgs& args) {
    const CNPCharacter* villager = EdNowTalkChara();
    const int view = args.Int(0);
    // The view must be in range even for a villager that doesn't turn to talk, for whom view 0 is
    // used anyway.
    if (!villager || !EdEventInfo.main_chara || !Within(view, kTalkViews)) return 0;
    // Without a camera there is nothing to place, which counts as success.
    if (!EdEventInfo.camera) return 1;
    PlaceTalkCamera(*EdEventInfo.camera, *EdEventInfo.main_chara, *villager, villager->turnsToTalk ? view : 0);
    ApplyEventCamera();
    return 1;
}

// 387 SET_TALK_MES(message texts...)
int EventFunctions::_SET_TALK_MES(const CScriptArgs& args) {
    constexpr int kMost = std::size(TalkTopics.mes);
    // Clearing to -1 first ends the list right after the last argument: 12 and 13 give 12, 13, -1
    // and so on. Of more than 16 arguments the first 16 are kept, and the call reports failure.
    std::ranges::fill(TalkTopics.mes, -1);
    for (int i = 0; i < std::min(args.Count(), kMost); i++) TalkTopics.mes[i] = args.Int(i);
    return args.Count() <= kMost;
}

// 388 SET_TALK_SELECT_MES(kind, message prompt)
int EventFunctions::_SET_TALK_SELECT_MES(const CScriptArgs& args) {
    TalkTopics.kind = args.Int(0);
    TalkTopics.select_mes = args.Int(1);
    return 1;
}

// 390 EVERY_TALK_EVENT(villager, event?)
int EventFunctions::_EVERY_TALK_EVENT(const CScriptArgs& args) {
    constexpr int kFirstEvent = 260;
    const int villager = args.Int(0, -1);
    if (!Within(villager, kMapVillagers)) return 0;
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        // Without a second argument, villager 5 gets event 265. Every actor with this infoIndex is
        // changed.
        if (actor->infoIndex == villager) actor->talkEvent = args.Int(1, villager + kFirstEvent);
    }
    return 1;
}
