/*
 * Checks the order of events at a vertical blank on the virtual clock, then the timing of blanks
 * on the live one.
 */
#include "platform/clock.h"

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <thread>

static std::string events;

TEST(Clock, BlankTurnsTheFieldThenServesTheConsoleThenTheGame) {
    AddFieldTask([] { events += "picture" + std::to_string(GsField()) + " "; });
    AddFieldTask([] { events += "sound" + std::to_string(GsField()) + " "; });
    sceGsSyncVCallback([](int) {
        events += "game" + std::to_string(GsField()) + " ";
        return 0;
    });
    // The field turns before the tasks run, so they already see the field that this call returns.
    // The later count of 2 needs a process in which no blank came before.
    EXPECT_EQ(sceGsSyncV(0), 1);
    PollVBlank();  // no time passes on the virtual clock
    EXPECT_EQ(sceGsSyncV(0), 0);
    EXPECT_EQ(events, "picture1 sound1 game1 picture0 sound0 game0 ");
    EXPECT_EQ(VBlankCount(), 2);
}

TEST(Clock, LiveBlanksKeepTimeAndLongStopsAreForgotten) {
    using Clock = std::chrono::steady_clock;
    StartClock(ClockKind::Live);
    int64_t before = VBlankCount();
    const Clock::time_point start = Clock::now();
    for (int i = 0; i < 12; i++) {
        WaitUntilVBlank();  // it doesn't happen yet
        EXPECT_EQ(VBlankCount(), before + i);
        WaitVBlank();
    }
    EXPECT_GT(std::chrono::duration<double>(Clock::now() - start).count(), 11.9 * kFieldSeconds);

    std::this_thread::sleep_for(std::chrono::duration<double>(20 * kFieldSeconds));
    // Of the 20 fields slept through only 4 are made up for, and the rest are dropped.
    before = VBlankCount();
    PollVBlank();
    EXPECT_EQ(VBlankCount(), before + 4);
}
