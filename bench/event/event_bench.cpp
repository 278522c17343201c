/*
 * Measures what an event's actors add to a frame of the town. The game is started from the disc,
 * the town is entered and settles, and the event runs until its actors stand; then the camera is
 * fixed on them. From there frames alternate between actors off and on, and the difference of the
 * two fastest is the result.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "build_paths.h"
#include "core/gamepad.h"
#include "event/event_info.h"
#include "field_share.h"
#include "game/mode_machine_local.h"
#include "graphics/camera.h"
#include "party/journey.h"
#include "platform/disc.h"
#include "town/town_debug.h"
#include "town/town_local.h"

static void Frame() {
    GamePad.UpDate();
    MGBeginFrame();
    EditLoop();
    MGEndFrame();
}

// What an event's ten actors add to the town's frame: all of them stand at Brellin's gate, before the eye.
static void EventWithTenActors(benchmark::State& state) {
    static constexpr int kFarewell = 16, kUntilAllStand = 700;
    OpenDisc(BUILD_DIR "/disc");
    StartGame();
    // Events stay off during the arrival and the first 30 frames, and are switched on just before
    // this one is run.
    EdDebugEventEnable = 0;
    ArriveAt(0, kMapNone);  // from the development menu: the town starts whole
    EditInit();
    for (int i = 0; i < 30; i++) Frame();
    EdDebugEventEnable = 1;
    TownMode.start_event_no = -1;  // the arrival
    RunEvent(kFarewell);
    for (int i = 0; i < kUntilAllStand; i++) Frame();
    // The camera must stop following before it is placed, or it could leave the spot again.
    EdEventInfo.camera->FollowOff();
    EdEventInfo.camera->SetPos({-230, 120, 616, 1});
    EdEventInfo.camera->SetRef({-36, 16, 616, 1});

    double fastest[] = {1, 1};
    for (auto _ : state) {
        // Both kinds of frame are taken in each round, so that changes in the town over time touch
        // both alike. The switches are set before the clock is read.
        for (const int actors : {0, 1}) {
            for (EVENT_SWITCHES& actor : EventCast.npc_switches) {
                actor.draw = actor.shadow = actors;
                actor.stop = !actors;
            }
            const double start = ProcessorSeconds();
            Frame();
            fastest[actors] = std::min(fastest[actors], ProcessorSeconds() - start);
        }
    }
    state.counters["field_share"] = (fastest[1] - fastest[0]) / kFieldSeconds;
    state.counters["town"] = fastest[0] / kFieldSeconds;
}
// With a fixed count the library doesn't call the function repeatedly to find one, which would go
// through the whole start each time.
BENCHMARK(EventWithTenActors)->Iterations(200);
