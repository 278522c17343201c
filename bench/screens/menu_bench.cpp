#include <benchmark/benchmark.h>

#include <algorithm>

#include "build_paths.h"
#include "field_share.h"
#include "platform/disc.h"
#include "platform/pad.h"
#include "screens/in_game_menu.h"
#include "screens/menu_stage.h"

// A frame of the in-game menu over the stilled picture of the world: its icons (0), things (1), tools (2), people (3),
// pieces of the town (4). The fastest of all frames counts.
static void Menu(benchmark::State& state) {
    [[maybe_unused]] static const bool made = [] {
        DevInit();
        MGInit();
        SetMenuDataBuffer();
        TexManager.Initialize();
        OpenDisc(BUILD_DIR "/disc");
        SetUpMenuStage();
        PackForAJourney();
        return true;
    }();
    const auto frame = [](int buttons) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
        MGBeginFrame();
        BattleMenuCursor();
        BattleMenuDraw();
        MGEndFrame();
    };
    BattleMenuInit(kMenuBlocks, kMenuInTown);
    for (int i = 0; i < 40; i++) frame(0);
    if (state.range(0)) {
        for (int i = 1; i < state.range(0); i++) {
            frame(kPadDown);
            frame(0);
        }
        frame(kPadCross);
        for (int i = 0; i < 60; i++) frame(0);
    }
    double fastest = 1;
    for (auto _ : state) {
        const double start = ProcessorSeconds();
        frame(0);
        fastest = std::min(fastest, ProcessorSeconds() - start);
    }
    state.counters["field_share"] = fastest / kFieldSeconds;
    ExitBattleMenu();
}
BENCHMARK(Menu)->DenseRange(0, 4);
