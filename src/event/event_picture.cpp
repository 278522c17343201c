/*
 * Brings what scripts have left in EventPicture, and the item they show, into the frame that the
 * place draws. Each function belongs to one moment of that frame: after the place's lights,
 * between map and characters, or over everything.
 */
#include "event/event_picture.h"

#include <algorithm>

#include "core/numbers.h"
#include "event/event_local.h"
#include "event/timed_buttons.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"

constinit EVENT_PICTURE EventPicture;

// EdEventInit() keeps these, so a script that turns light_on on starts from the lights that were
// there.
LIGHT_SET GetLights() {
    LIGHT_SET lights;
    MGGetPLight(lights.directions, lights.colours);
    MGGetAmbient(lights.ambient);
    return lights;
}

void EdEventLight() {
    const EVENT_PICTURE& picture = EventPicture;
    if (picture.light_on) {
        MGSetPLight(picture.lights.directions, picture.lights.colours);
        MGSetAmbient(picture.lights.ambient);
    }
    if (picture.back_on && picture.back_color[0] >= 0)
        MGSetBGColor(picture.back_color[0], picture.back_color[1], picture.back_color[2], 128);
}

Vector EdEventWind(const Vector& ofPlace) { return EventPicture.wind.w > 0 ? EventPicture.wind : ofPlace; }

void EdEventDrawBehind() {
    EdEventBackSpriteDraw();
    if (!EventState.item_frame) return;
    TexManager.ReloadTexture(GetVif1Packet(), EventBlock::kItem);
    MGDraw(EventState.item_frame);
}

static void DrawFilter() {
    if (!EventPicture.filter_on) return;
    // Clamped before the cast: 300 becomes 255, where a bare cast would wrap it to 44.
    const auto byte = [](float value) { return static_cast<uint8_t>(std::clamp(ToInt(value), 0, 255)); };
    const Vector& filter = EventPicture.filter;
    MGFillBox(kWholeScreen, byte(filter.x), byte(filter.y), byte(filter.z), byte(filter.w));
}

void EdEventDrawOver() {
    EdEventSpriteDraw();
    EBDraw();
    // Last, so that it covers the sprites, too.
    DrawFilter();
}
