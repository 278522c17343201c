/*
 * Draws the garden twice per iteration, first without and then with a message, keeps the fastest
 * processor time of either kind and reports their difference over kFieldSeconds.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "disc/message_writer.h"
#include "field_share.h"
#include "script/message_window.h"
#include "support/garden.h"

// What a speech balloon of three lines adds to a frame of the garden, whose textures take its place each time. Each
// frame has another text; the fastest one counts.
static void Balloon(benchmark::State& state) {
    // Built on the first call only, as the library may call this function several times while it
    // seeks an iteration count.
    static const Garden& garden = *[] {
        static Garden made;
        LoadMessageTextures(read_buffer);
        return &made;
    }();
    std::vector<SourceMessage> texts;
    // The last line holds i + 10 letters m, from 10 in text 0 to 29 in text 19.
    for (int i = 0; i < 20; i++) {
        const std::string number = std::to_string(i);
        texts.push_back({i,
                         "Good evening! This is text " + number +
                             " of them,\nand there is {violet}more{plain} to say\n" +
                             std::string(static_cast<size_t>(i + 10), 'm') + ".",
                         "bench", 1});
    }
    const ByteVector file = MakeMessageFile(texts);
    ClsMes window;
    window.SetMesFukidashi(0);
    window.SetBuff(file);
    window.openStep = 1;
    window.revealSpeed = window.baseRevealSpeed = 0;

    double fastest[2] = {1, 1};
    int frame = 0;
    for (auto _ : state) {
        for (const int isOpen : {0, 1}) {
            // Only open frames advance the counter, so they take texts 0 to 19 in turn; closed
            // ones pass -1.
            window.MakeMesWin(isOpen ? frame++ % 20 : -1);
            window.AutoSet({320, 300}, {400, 300});
            // Choosing and placing the text stays outside the measured time.
            const double start = ProcessorSeconds();
            MGBeginFrame();
            garden.DrawGround();
            window.Step();
            window.DrawMesWin();
            MGEndFrame();
            fastest[isOpen] = std::min(fastest[isOpen], ProcessorSeconds() - start);
        }
    }
    state.counters["field_share"] = (fastest[1] - fastest[0]) / kFieldSeconds;
}
BENCHMARK(Balloon);
