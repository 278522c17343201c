// The town's clock: 0 up to, never, 12. A unit is two hours, and 0 is 10 o'clock. town/town_clock.cpp moves it.

#pragma once

enum DayPeriod {
    kPeriodNoon = 0,     // from 9 o'clock
    kPeriodEvening = 1,  // from 15
    kPeriodNight = 2,    // from 21
    kPeriodMorning = 3,  // from 3
};
inline constexpr int kDayPeriods = 4;

// From clock hours, 0 to 24, and back.
float ConvertTime(float hour);
float InvertTime(float time);

int EdGetTime(float time);  // DayPeriod
// 1 from `on` up to, not at, `off`, midnight or not. Equal: always.
int EdCheckTime(float time, float on, float off);
