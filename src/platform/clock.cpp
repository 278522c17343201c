#include "platform/clock.h"

#include <time.h>

#include <algorithm>
#include <cerrno>
#include <iterator>

#include "platform/stop.h"

static ClockKind clockKind = ClockKind::Virtual;
static int64_t blanks = 0;
static int64_t startTime = 0;  // of the live clock, in nanoseconds, for blank 0

static int (*blankHandler)(int) = nullptr;
static void (*fieldTasks[4])() = {};
static int fieldTaskCount = 0;

static int64_t resetTime = 0;  // ResetHorizontalBlanks

// A field is 1001/60000 s, which no whole number of nanoseconds gives.
static constexpr int64_t FieldsToNanoseconds(int64_t fields) { return fields * 1001'000'000 / 60; }

static int64_t Now() {
    if (clockKind == ClockKind::Virtual) return FieldsToNanoseconds(blanks);
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return time.tv_sec * 1'000'000'000 + time.tv_nsec;
}

static int64_t NextBlankTime() { return startTime + FieldsToNanoseconds(blanks + 1); }

void StartClock(ClockKind kind) {
    clockKind = kind;
    startTime = Now() - FieldsToNanoseconds(blanks);
    resetTime = Now();
}

ClockKind CurrentClock() { return clockKind; }

static void Blank() {
    blanks++;
    for (int i = 0; i < fieldTaskCount; i++) fieldTasks[i]();
    if (blankHandler) blankHandler(0);
}

// Blanks of the live clock that are a field late. After a long stop (a debugger, a sleeping machine) time goes on from
// there: more than a few blanks at once would only make the game rush.
static int OverdueBlanks() {
    constexpr int64_t kMost = 4;
    const int64_t overdue = (Now() - NextBlankTime()) / FieldsToNanoseconds(1);
    if (overdue <= kMost) return static_cast<int>(overdue);
    startTime += FieldsToNanoseconds(overdue - kMost);
    return kMost;
}

void WaitUntilVBlank() {
    if (clockKind == ClockKind::Virtual || OverdueBlanks() > 0) return;
    const int64_t due = NextBlankTime();
    const timespec time{.tv_sec = due / 1'000'000'000, .tv_nsec = due % 1'000'000'000};
    while (clock_nanosleep(CLOCK_MONOTONIC, TIMER_ABSTIME, &time, nullptr) == EINTR) {
    }
}

void WaitVBlank() {
    WaitUntilVBlank();
    Blank();
}

void PollVBlank() {
    if (clockKind == ClockKind::Virtual) return;
    for (int left = OverdueBlanks(); left > 0; left--) Blank();
}

int64_t VBlankCount() { return blanks; }

int GsField() { return static_cast<int>(blanks & 1); }

int sceGsSyncV(int) {
    WaitVBlank();
    return GsField();
}

void sceGsSyncVCallback(int (*handler)(int cause)) { blankHandler = handler; }

void AddFieldTask(void (*task)()) {
    if (std::find(fieldTasks, fieldTasks + fieldTaskCount, task) != fieldTasks + fieldTaskCount) return;
    if (fieldTaskCount == static_cast<int>(std::size(fieldTasks))) Stop("too many field tasks\n");
    fieldTasks[fieldTaskCount++] = task;
}

uint32_t HorizontalBlanks() { return static_cast<uint32_t>((Now() - resetTime) * 262 / FieldsToNanoseconds(1)); }

void ResetHorizontalBlanks() { resetTime = Now(); }
