/*
 * Keeps the settings of the haze and the state of the storm, each in one static object that stays
 * from one map to the next until it is set again. The haze is only stored here until EdDrawDOF
 * draws it, no stronger than its caller allows. The storm counts down a step with each call, and
 * at zero it lights the sky, shows the bolt and lets the light sink back to that of the day.
 */
#include "town/town_effects.h"

#include <algorithm>

#include "actors/lens_effects.h"
#include "core/numbers.h"
#include "graphics/render_state.h"
#include "party/day_time.h"
#include "party/place_rows.h"
#include "sound/effects.h"
#include "town/ground/edit_ground.h"
#include "town/map/map_info.h"

// --- Depth of field

static constinit DEPTH_OF_FIELD_INFO dof;

void EdSetDOF(const DEPTH_OF_FIELD_INFO& info) {
    dof = info;
    EdSetDOFLevel(info.level);
}

// Level 0 throws away all that EdSetDOF has just stored and takes the usual settings; any other
// level leaves the rest alone.
void EdSetDOFLevel(int level) {
    dof.level = level;
    if (level == 0) dof = {ConvertTime(0), ConvertTime(24), {400, 1000}, 2, 64, 0};
}

void EdDrawDOF(int limit) {
    if (dof.level >= 0) DepthOfField(dof.range, std::min(dof.level, limit), dof.value_a, dof.value_b);
}

// --- Thunder

namespace {

struct Thunder {
    int boltFrames = 0;
    int wait = 60;  // frames until the next one
    bool started = false;
    Matrix colours{};  // of the lights, as the flash dies away
};

}  // namespace

static constinit Thunder thunder;

void EdInitThunderEffect() { thunder = Thunder(); }

static void Flash() {
    enum { kThunderSound = 67, kThunderSounds = 6, kStormSound = 74 };
    thunder.boltFrames = 4;
    // Gives 20 to 209 frames. It must not be shorter than boltFrames: while the bolt stands nobody
    // looks at the wait, and a zero passed over then would never come again.
    thunder.wait = 20 + GameRand() % 190;  // more than three a second would hurt
    for (int light = 0; light < 2; light++) thunder.colours[light] = {255, 255, 255, thunder.colours[light].w};
    SndSePlay(kThunderSound + GameRand() % kThunderSounds, -1, 0);
    if (!thunder.started) SndSePlay(kStormSound, -1, 0);
    thunder.started = true;
}

void EdThunderEffect(int map, CEditGround& ground, bool on) {
    static constexpr float kFade = 6;
    if (!GetPlaceRow(map).storms) return;
    CFrame* const sky = ground.mapObject[1].frames[0];
    CFrame* const bolt = sky ? sky->SearchFrame("inazuma") : nullptr;
    if (!bolt) return;
    if (!on) {
        bolt->attr.drawState = kFrameNoChildren;
        return;
    }

    Matrix directions, colours;
    MGGetPLight(directions, colours);
    // Until the first flash the storm's light is simply that of the day.
    if (!thunder.started) thunder.colours = colours;
    if (thunder.boltFrames >= 1) {
        bolt->attr.drawState = kFrameOn;
    } else {
        thunder.boltFrames = 0;
        if (thunder.wait == 0) Flash();
        bolt->attr.drawState = kFrameNoChildren;
    }
    thunder.boltFrames--;
    thunder.wait--;
    for (int light = 0; light < 4; light++) {
        Vector& flash = thunder.colours[light];
        const Vector& day = colours[light];
        // Sinks by 6 a frame but never below the day's light: from 255 down to 100 takes 26
        // frames.
        flash = {std::max(flash.x - kFade, day.x), std::max(flash.y - kFade, day.y), std::max(flash.z - kFade, day.z),
                 day.w};
    }
    MGSetPLight(directions, thunder.colours);
}
