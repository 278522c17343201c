// What a running event does to the picture, wherever it runs.

#include <algorithm>

#include "core/numbers.h"
#include "event/event_local.h"
#include "event/timed_buttons.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"

void EdEventLight() {
    const ED_EVENT_INFO& event = EdEventInfo;
    if (event.light_on) {
        MGSetPLight(event.light_dir, event.light_color);
        MGSetAmbient(event.ambient);
    }
    if (event.back_on && event.back_color[0] >= 0)
        MGSetBGColor(event.back_color[0], event.back_color[1], event.back_color[2], 128);
}

Vector EdEventWind(const Vector& ofPlace) {
    const float* wind = EdEventInfo.wind;
    return wind[3] > 0 ? Vector{wind[0], wind[1], wind[2], wind[3]} : ofPlace;
}

void EdEventDrawBehind() {
    EdEventBackSpriteDraw();
    if (!EdEventInfo.item_frame) return;
    TexManager.ReloadTexture(GetVif1Packet(), EventBlock::kItem);
    MGDraw(EdEventInfo.item_frame);
}

static void DrawFilter() {
    const ED_EVENT_INFO& event = EdEventInfo;
    if (!event.filter_on) return;
    const auto byte = [](float value) { return static_cast<uint8_t>(std::clamp(ToInt(value), 0, 255)); };
    MGFillBox(kWholeScreen, byte(event.filter.x), byte(event.filter.y), byte(event.filter.z), byte(event.filter.w));
}

void EdEventDrawOver() {
    EdEventSpriteDraw();
    EBDraw();
    DrawFilter();
}
