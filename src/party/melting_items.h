// Things in the bag that change with time: ice melts, and frost flowers with it.

#pragma once

#include <cstdint>

class CMenuItemStep {
public:
    // From now on time counts. Before the first menu was closed, it doesn't.
    void Initialize();
    // Once a frame, in play and in menus. A second is 60 frames; less than 0 stands for that.
    void LoopStep(int period);
    // Applies the seconds that have passed to the party's bag.
    void CheckItemVolume();

private:
    int32_t frames = 0;
    int16_t enabled = 0;
    int32_t seconds = 0;
};
extern CMenuItemStep ItemVolumeStep;
