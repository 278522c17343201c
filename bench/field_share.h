// What an iteration of a benchmark costs on one core, as a share of one field. The console prints it like a time:
// 250ms is a quarter of a field.

#pragma once

#include <benchmark/benchmark.h>

#include <ctime>

#include "platform/clock.h"

// To be called after the loop.
inline void ReportFieldShare(benchmark::State& state) {
    state.counters["field_share"] = benchmark::Counter(static_cast<double>(state.iterations()) * kFieldSeconds,
                                                       benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

// For those who time single frames themselves. Of this thread: what other programs take doesn't count.
inline double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}
