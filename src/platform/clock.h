// Time: vertical blanks, 59.94 a second.
//
// One thread runs the game. Blanks happen only inside the two functions below, and there they call the one handler
// that the game installed. On the virtual clock a blank takes no time at all, which makes runs repeatable to the bit.

#pragma once

#include <cstdint>

inline constexpr double kFieldSeconds = 1001.0 / 60000.0;

enum class ClockKind { Virtual, Live };
// Virtual until called. The next blank of a live clock is a field away.
void StartClock(ClockKind kind);
ClockKind CurrentClock();

// Sleeps to the next vertical blank; one whose time has come happens at once. Stands in the body of every loop that
// waits for something.
void WaitVBlank();

// Sleeps as long, but the blank is still to come: WaitVBlank then doesn't sleep. So a picture is shown on time, and the
// next frame has a whole field.
void WaitUntilVBlank();

// Makes up the blanks that are a field late, at most 4; never waits. Nothing on the virtual clock. Stands in long work
// without frames, such as blocking file reads.
void PollVBlank();

// Blanks since the start.
int64_t VBlankCount();

// The field that the display shows: alternates 0 and 1 with every blank.
int GsField();

// Waits for the next blank and returns the field.
int sceGsSyncV(int);
// The handler that every blank calls.
void sceGsSyncVCallback(int (*handler)(int cause));

// Work of the console itself at each blank, after the field has changed and before the game's handler: the window, a
// field of sound. At most 4 tasks, called in the order in which they were added; one that is there already isn't added
// again.
void AddFieldTask(void (*task)());

// Horizontal blanks since ResetHorizontalBlanks, 262 a field.
uint32_t HorizontalBlanks();
void ResetHorizontalBlanks();
