// What scripts can do to the picture as a whole: fades, colours, light, wind.

#include <iterator>

#include "core/numbers.h"
#include "event/event_picture.h"
#include "graphics/now_loading.h"
#include "graphics/screen_fade.h"
#include "script/event_functions.h"

// frames, red?, green?, blue?
static int Fade(const CScriptArgs& args, void (*fade)(int, float, float, float)) {
    // A colour counts only when all three parts are given. With any other number of arguments the
    // fade is to or from black, and the parts that were given are ignored.
    const bool hasColour = args.Count() == 4;
    const auto component = [&](int i) { return hasColour ? args.Float(i) : 0; };
    fade(args.Int(0), component(1), component(2), component(3));
    return 1;
}

// 500 FADE_IN(frames, red?, green?, blue?)
int EventFunctions::_FADE_IN(const CScriptArgs& args) { return Fade(args, EdFadeIn); }

// 501 FADE_OUT(frames, red?, green?, blue?)
int EventFunctions::_FADE_OUT(const CScriptArgs& args) { return Fade(args, EdFadeOut); }

// 502 CHECK_FADE() -> int
int EventFunctions::_CHECK_FADE(const CScriptArgs& args) {
    args.Return(0, EdFadeOutCheck());
    return args.Has(0);
}

// 505 DRAW_BACK(drawMap, red?, green?, blue?)
int EventFunctions::_DRAW_BACK(const CScriptArgs& args) {
    // The script says whether the map is drawn, the picture whether the plain background is, so
    // the value is turned round: 0 switches the background on.
    EventPicture.back_on = args.Int(0) == 0;
    // A single value stands for all three parts: DRAW_BACK(0, 64) gives 64, 64, 64, and
    // DRAW_BACK(0, 10, 20, 30) gives 10, 20, 30. With no colour at all each part becomes -1.
    const bool isGrey = args.Count() < 4;
    for (int i = 0; i < 3; i++) EventPicture.back_color[i] = args.Float(isGrey ? 1 : i + 1, -1);
    return 1;
}

// 506 DRAW_SHADOW(on)
int EventFunctions::_DRAW_SHADOW(const CScriptArgs& args) {
    // Turned round as well, since the picture notes that shadows are off.
    EventPicture.shadow_off = args.Int(0) == 0;
    return 1;
}

// 510 SCREEN_FILTER(red, green?, blue?, alpha?)
int EventFunctions::_SCREEN_FILTER(const CScriptArgs& args) {
    // A negative red or alpha switches the filter off. The last colour then stays in place unused.
    EventPicture.filter_on = args.Int(0) >= 0 && args.Int(3) >= 0;
    if (EventPicture.filter_on) EventPicture.filter = args.Xyz(0, args.Float(3));
    return 1;
}

// 527 MAP_TITLE_OFF()
int EventFunctions::_MAP_TITLE_OFF(const CScriptArgs&) {
    now_loading_off();
    return 1;
}

// 529 SET_WIND(x, y, z, strength)
int EventFunctions::_SET_WIND(const CScriptArgs& args) {
    EventPicture.wind = args.Xyz(0, args.Float(3));
    return 1;
}

// --- Light

static constexpr int kLights = 4;

// Filled by SAVE_LIGHT and read by LOAD_LIGHT. Until a slot has been saved, loading it gives its
// initial contents.
static constinit LIGHT_SET saved[2];

static void SetLightColour(int light, const Vector& colour) {
    // Scripts give three parts, so the fourth value of the row is carried over rather than
    // overwritten.
    Vector& row = EventPicture.lights.colours[light];
    row = {colour.x, colour.y, colour.z, row.w};
}

// 511 SET_LIGHT(light, x, y, z, red?, green?, blue?)
int EventFunctions::_SET_LIGHT(const CScriptArgs& args) {
    // The event's own light is switched on before the number is checked, so even a call with an
    // unknown light does that.
    EventPicture.light_on = 1;
    const int light = args.Int(0, -1);
    if (!Within(light, kLights)) return 0;
    Vector direction;
    // Only the direction counts, not its length: (0, 0, 2) is stored as (0, 0, 1).
    sceVu0Normalize(direction, args.Xyz(1, 0));
    // Directions are stored by axis, with one column for each light, so the x of light 2 is
    // directions[0][2]. Colours are the other way, one row for each light.
    for (int axis = 0; axis < 3; axis++) EventPicture.lights.directions[axis][light] = direction[axis];
    if (args.Has(4)) SetLightColour(light, args.Xyz(4));
    return 1;
}

// 512 SET_LIGHT_COLOR(light, red, green, blue)
int EventFunctions::_SET_LIGHT_COLOR(const CScriptArgs& args) {
    EventPicture.light_on = 1;
    const int light = args.Int(0, -1);
    if (!Within(light, kLights)) return 0;
    SetLightColour(light, args.Xyz(1));
    return 1;
}

// 513 SET_AMBIENT(red, green, blue, alpha?)
int EventFunctions::_SET_AMBIENT(const CScriptArgs& args) {
    EventPicture.light_on = 1;
    // Without a fourth argument alpha is 128.
    EventPicture.lights.ambient = args.Xyz(0, args.Float(3, 128));
    return 1;
}

// 514 SAVE_LIGHT(slot)
int EventFunctions::_SAVE_LIGHT(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), std::size(saved))) return 0;
    saved[args.Int(0)] = EventPicture.lights;
    return 1;
}

// 515 LOAD_LIGHT(slot)
int EventFunctions::_LOAD_LIGHT(const CScriptArgs& args) {
    const int slot = args.Int(0);
    // Negative slots are let through on purpose: below they mean the lights from GetLights, and
    // saved is not indexed for them. Loading leaves light_on as it was.
    if (slot >= 0 && !Within(slot, std::size(saved))) return 0;
    EventPicture.lights = slot < 0 ? GetLights() : saved[slot];
    return 1;
}
