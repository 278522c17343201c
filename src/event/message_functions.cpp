// What scripts can do with message windows and notices.

#include <algorithm>

#include "core/numbers.h"
#include "event/event_local.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "script/event_functions.h"
#include "script/message_window.h"
#include "script/system_notices.h"

// The window that the first argument names.
static ClsMes* GetMes(const CScriptArgs& args) {
    // A missing argument reads as -1, which is no window, so the caller gets null just as it does
    // for a number past the last window. Each function that works on a window tests for null
    // before it changes anything.
    const int window = args.Int(0, -1);
    return Within(window, kEventWindows) ? EdEventInfo.mes[window] : nullptr;
}

// A balloon that only waits for the camera is opening.
static MES_STATE StateOf(const ClsMes& window) {
    // The window's own State() is passed over only if three things hold together: it is the
    // current balloon, balloonWaits is still above 0, and it is opening with a message to open.
    // Without this, a script that asks during the wait would get whatever State() says of a window
    // that is not up yet.
    const bool waits = &window == EventState.balloon && EventState.balloonWaits > 0;
    return waits && window.opening && window.openMessage >= 0 ? kMesOpening : window.State();
}

// The three CHECK functions differ only in the state they hand in here. The answer, 1 or 0, goes
// into argument 1, while the returned value only says whether the call worked: with an unknown
// window or no place for the answer it is 0 and nothing is written.
static int ReturnState(const CScriptArgs& args, MES_STATE state) {
    const ClsMes* window = GetMes(args);
    if (!window || !args.Has(1)) return 0;
    args.Return(1, StateOf(*window) == state);
    return 1;
}

// 192 MES_MAKE(window, message text, number?, inserted...)
int EventFunctions::_MES_MAKE(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    // The camera is brought up to date before the window is made, the same order as in
    // _SET_MES_AUTOSET.
    ApplyEventCamera();
    // Without a third argument the window keeps the number from an earlier call.
    if (args.Has(2)) window->value = args.Int(2);
    constexpr int kFirstInserted = 3;
    // Once a single inserted value is given, all four slots are emptied first, so that none from
    // an earlier message shows up beside the new ones. If none is given, the old slots stay.
    if (args.Has(kFirstInserted)) std::fill_n(window->systemSlot, 4, -1);
    // With five arguments this is 5 - 3 = 2, so slots 0 and 1 are filled and the rest keep -1.
    // With fewer than three it is negative and the loop does not run; values beyond the last slot
    // are dropped.
    const int inserted = std::min(args.Count() - kFirstInserted, static_cast<int>(std::size(window->systemSlot)));
    for (int i = 0; i < inserted; i++) window->systemSlot[i] = args.Int(kFirstInserted + i);
    // The text comes last, once the number and the slots that belong to it are in place.
    window->MakeMesWin(args.Int(1));
    return 1;
}

// 193 MES_CLOSE(window)
int EventFunctions::_MES_CLOSE(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->Close();
    return 1;
}

// 194 MES_NEXTPAGE(window)
int EventFunctions::_MES_NEXTPAGE(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->GoNextPage();
    return 1;
}

// 195 SET_MES_AUTOSET(window, speaker, listener, x2?, y2?)
int EventFunctions::_SET_MES_AUTOSET(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    ApplyEventCamera();
    // The old balloon is forgotten before the arguments are checked, so StateOf stops treating any
    // window as waiting even if this call then fails.
    EventState.balloon = nullptr;
    // The number of arguments chooses the form: five give two points, three give two characters.
    // Any other count fails below, but by then the camera has been applied and the balloon
    // forgotten.
    if (args.Count() == 5) {
        window->AutoSet({args.Int(1), args.Int(2)}, {args.Int(3), args.Int(4)});
        return 1;
    }
    const CCharacter* speaker = GetChara(args.Int(1));
    const CCharacter* listener = GetChara(args.Int(2));
    if (args.Count() != 3 || !speaker || !listener) return 0;
    SetBalloon(*window, *speaker, *listener);
    return 1;
}

// 196 SET_MES_SHIPPO(window, on, length?, halfWidth?)
int EventFunctions::_SET_MES_SHIPPO(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->tailOn = args.Int(1) != 0;
    // The present value serves as the default, so a script can switch the tail on or off without
    // touching its size.
    window->tailLength = args.Int(2, window->tailLength);
    window->tailHalfWidth = args.Int(3, window->tailHalfWidth);
    return 1;
}

// 197 SET_MES_POS(window, place)
int EventFunctions::_SET_MES_POS(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->anchor = args.Int(1);
    return 1;
}

// 198 SET_MES_DRAWSPEED(window, speed)
int EventFunctions::_SET_MES_DRAWSPEED(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->revealSpeed = args.Float(1);
    return 1;
}

// 199 SET_MES_CURSOR(window, line)
int EventFunctions::_SET_MES_CURSOR(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->selectedLine = args.Int(1);
    return 1;
}

// 203 SET_MES_OKURI(window, on)
int EventFunctions::_SET_MES_OKURI(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->pageCursorOn = args.Int(1) != 0;
    return 1;
}

// 204 SET_MES_FUKIDASHI(window, shape)
int EventFunctions::_SET_MES_FUKIDASHI(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->SetMesFukidashi(args.Int(1));
    return 1;
}

// 205 SET_MES_WIN_FLAG(window, on)
int EventFunctions::_SET_MES_WIN_FLAG(const CScriptArgs& args) {
    ClsMes* window = GetMes(args);
    if (!window) return 0;
    window->frameOn = args.Int(1) != 0;
    return 1;
}

// 200 CHECK_MES_COMPLETE(window) -> int
int EventFunctions::_CHECK_MES_COMPLETE(const CScriptArgs& args) { return ReturnState(args, kMesShown); }

// 201 CHECK_MES_WAIT(window) -> int
int EventFunctions::_CHECK_MES_WAIT(const CScriptArgs& args) { return ReturnState(args, kMesPageEnd); }

// 202 CHECK_MES(window) -> int
int EventFunctions::_CHECK_MES(const CScriptArgs& args) { return ReturnState(args, kMesClosed); }

// Notices.

static constexpr int kNoticeFrames = 40;

// 206 ITEM_GET_MES(item, count?)
int EventFunctions::_ITEM_GET_MES(const CScriptArgs& args) {
    const int item = args.Int(0);
    // The usual count is used unless the script gives exactly two arguments: 3 for an item that
    // GetAddAttachItem finds, otherwise -1.
    const int usual = GetAddAttachItem(item) ? 3 : -1;
    ItemGetMes(item, args.Count() == 2 ? args.Int(1) : usual, kNoticeFrames, 1);
    return 1;
}

// 207 INIT_SYS_MES()
int EventFunctions::_INIT_SYS_MES(const CScriptArgs&) {
    ClearSystemMes();
    return 1;
}

// 208 SKILL_GET_MES(technique)
int EventFunctions::_SKILL_GET_MES(const CScriptArgs& args) {
    TecGetMes(args.Int(0), kNoticeFrames);
    return 1;
}

// 209 ADD_MAXITEM_MES(value)
int EventFunctions::_ADD_MAXITEM_MES(const CScriptArgs& args) {
    // A negative argument asks for the party's present capacity: with a capacity of 60, -1
    // announces 60, while 80 announces 80 whatever the pack holds. The capacity itself is not
    // changed here.
    const int room = Party().pack.capacity;
    MaxUpMes(args.Int(0) < 0 ? room : args.Int(0), kNoticeFrames);
    return 1;
}
