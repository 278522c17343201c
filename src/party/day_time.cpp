#include "party/day_time.h"

float ConvertTime(float hour) { return (hour < 10 ? hour + 14 : hour - 10) / 2; }
