// The town's clock: 0 up to 12, two hours each, from 10 o'clock.

#pragma once

// From clock hours, 0 to 24.
float ConvertTime(float hour);
