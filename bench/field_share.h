// What a frame's work costs on one core, as a share of one field.

#pragma once

#include <benchmark/benchmark.h>

#include <ctime>

#include "platform/clock.h"

// Of this thread: what other programs take doesn't count.
inline double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Made just before a benchmark's loop and asked just after it: the mean of all iterations.
class FieldShare {
public:
    void Report(benchmark::State& state) const {
        const double fields = static_cast<double>(state.iterations()) * kFieldSeconds;
        state.counters["field_share"] = (ProcessorSeconds() - start) / fields;
    }

private:
    const double start = ProcessorSeconds();
};
