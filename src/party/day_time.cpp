/*
 * Converts clock hours to town time and back, and sorts town time into periods: 15 o'clock becomes
 * 2.5, where evening starts.
 */
#include "party/day_time.h"

float ConvertTime(float hour) { return (hour < 10 ? hour + 14 : hour - 10) / 2; }

float InvertTime(float time) {
    const float hour = time * 2 + 10;
    // Midnight comes back as 24, not 0.
    return hour > 24 ? hour - 24 : hour;
}

int EdGetTime(float time) {
    if (time < 2.5f || time >= 11.5f) return kPeriodNoon;
    if (time < 5.5f) return kPeriodEvening;
    return time < 8.5f ? kPeriodNight : kPeriodMorning;
}

int EdCheckTime(float time, float on, float off) {
    if (on == off) return 1;
    return on < off ? time >= on && time < off : time >= on || time < off;
}
