// What scripts can do to the course of things: buttons, chance, how an event ends and what follows.

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "core/gamepad.h"
#include "core/numbers.h"
#include "event/event_local.h"
#include "event/event_picture.h"
#include "party/journey.h"
#include "script/event_functions.h"

// For scripts Circle and Cross have changed places.
static int exch_ok_cancel(int buttons) {
    const int others = buttons & ~(kPadCircle | kPadCross);
    return others | (buttons & kPadCircle ? kPadCross : 0) | (buttons & kPadCross ? kPadCircle : 0);
}

static int ReturnFirst(const CScriptArgs& args, int value) {
    args.Return(0, value);
    return args.Has(0);
}

// 0 GET_PADON() -> int
int EventFunctions::_GET_PADON(const CScriptArgs& args) {
    return ReturnFirst(args, exch_ok_cancel(GamePad.GetPadOn()));
}

// 1 GET_PADDOWN() -> int
int EventFunctions::_GET_PADDOWN(const CScriptArgs& args) {
    return ReturnFirst(args, exch_ok_cancel(GamePad.GetPadDown()));
}

// 2 GET_PADUP() -> int
int EventFunctions::_GET_PADUP(const CScriptArgs& args) {
    return ReturnFirst(args, exch_ok_cancel(GamePad.GetPadUp()));
}

// 903 GET_APAD(&float leftX, &float leftY?, &float rightX?, &float rightY?)
int EventFunctions::_GET_APAD(const CScriptArgs& args) {
    args.Return(0, GamePad.GetLXf());
    args.Return(1, GamePad.GetLYf());
    args.Return(2, GamePad.GetRXf());
    args.Return(3, GamePad.GetRYf());
    return 1;
}

// 4 GET_RANDOM() -> int
int EventFunctions::_GET_RANDOM(const CScriptArgs& args) { return args.Has(0) ? ReturnFirst(args, GameRand()) : 0; }

// 3 SET_RETURN_CODE(code)
int EventFunctions::_SET_RETURN_CODE(const CScriptArgs& args) {
    EventAfter.return_code = args.Int(0);
    return 1;
}

// 17 FADEOUT_TO_EVENT(event)
int EventFunctions::_FADEOUT_TO_EVENT(const CScriptArgs& args) {
    EventAfter.fade_event = args.Int(0);
    return 1;
}

// 6 GOTO_INTERIOR(entry, text interior, argument?)
int EventFunctions::_GOTO_INTERIOR(const CScriptArgs& args) {
    const char* name = args.Text(1);
    if (!name) return 0;
    EventAfter.interior_no = args.Int(0);
    std::snprintf(EventAfter.interior_name, sizeof EventAfter.interior_name, "%s", name);
    EventAfter.interior_arg = args.Int(2, -1);
    EventAfter.return_code = kEventInterior;
    return 1;
}

// 13 GOTO_OUTSIDE(event)
int EventFunctions::_GOTO_OUTSIDE(const CScriptArgs& args) {
    EventAfter.outside_event = args.Int(0, -1);
    EventAfter.return_code = kEventOutside;
    return 1;
}

// 15 MAP_JUMP(map, event?)
int EventFunctions::_MAP_JUMP(const CScriptArgs& args) {
    MapJump(FromOne(args.Int(0)), args.Int(1, -1));
    EventAfter.return_code = kEventMapJump;
    return 1;
}

// 16 GET_OLD_MAPNO() -> int
int EventFunctions::_GET_OLD_MAPNO(const CScriptArgs& args) {
    args.Return(0, OldMapNo + 1);
    return 1;
}

// 23 MAP_JUMP_BGM_STOP(on)
int EventFunctions::_MAP_JUMP_BGM_STOP(const CScriptArgs& args) {
    EventAfter.bgm_stop_on_jump = args.Int(0);
    return 1;
}

// 7 SET_WORLD_COORD(x?, y?, z?, rx?, ry?, rz?)
int EventFunctions::_SET_WORLD_COORD(const CScriptArgs& args) {
    if (args.Count() == 6) {
        SetWorldCoord(args.Xyz(0), args.Xyz(3, 0));
    } else {
        ResetWorldCoord();
    }
    return 1;
}

// 8 INITIALIZE()
int EventFunctions::_INITIALIZE(const CScriptArgs&) {
    EventPicture.projection = EventPicture.wind.w = -1;
    EventAfter.return_code = 0;
    EventAfter.fade_event = -1;
    EdInitEventParam();
    ClearVillagerBuffer();
    return 1;
}

// 14 FINISH()
int EventFunctions::_FINISH(const CScriptArgs&) {
    EdEventAllClear();
    return 1;
}

// 20 WORLD_MAP(&int map)
int EventFunctions::_WORLD_MAP(const CScriptArgs& args) {
    if (!args.Variable(0)) return 0;
    OpenEventMenu(kEventMenuWorldMap, args.Variable(0));
    return 1;
}

// 24 GOTO_FP_CHANGE()
int EventFunctions::_GOTO_FP_CHANGE(const CScriptArgs&) {
    OpenEventMenu(kEventMenuFishingPoints);
    return 1;
}

// 26 GOTO_FISH_RANKING()
int EventFunctions::_GOTO_FISH_RANKING(const CScriptArgs&) {
    OpenEventMenu(kEventMenuFishRecords);
    return 1;
}

// What nothing asks for.

// 5 NEXT_EVENT(event)
int EventFunctions::_NEXT_EVENT(const CScriptArgs&) { return 1; }

// 9 EXIT_CODE(code)
int EventFunctions::_EXIT_CODE(const CScriptArgs&) { return 1; }

// 12 SKIP(canBeSkipped)
int EventFunctions::_SKIP(const CScriptArgs&) { return 1; }

// 27 MAP_JUMP_BGM_PLAY(on)
int EventFunctions::_MAP_JUMP_BGM_PLAY(const CScriptArgs&) { return 1; }

// 1000 TEST()
int EventFunctions::_TEST(const CScriptArgs&) { return 1; }

// What the place tells an event that it starts.

// 900 GET_V_ARG(vector, &float x, &float y?, &float z?, &float w?)
int EventFunctions::_GET_V_ARG(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), std::size(EdEventInfo.v_arg))) return 0;
    const Vector& value = EdEventInfo.v_arg[args.Int(0)];
    for (int i = 1; i < std::min(args.Count(), 5); i++) args.Return(i, value[i - 1]);
    return 1;
}

// 901 GET_I_ARG(index) -> int
int EventFunctions::_GET_I_ARG(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), std::size(EdEventInfo.i_arg))) return 0;
    args.Return(1, EdEventInfo.i_arg[args.Int(0)]);
    return 1;
}

// 902 GET_F_ARG(index) -> float
int EventFunctions::_GET_F_ARG(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), std::size(EdEventInfo.f_arg))) return 0;
    args.Return(1, EdEventInfo.f_arg[args.Int(0)]);
    return 1;
}
