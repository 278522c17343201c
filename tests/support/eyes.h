// Drawing is most of a frame's work, and most tests need none of it: nothing is drawn until a test looks. Tests of
// drawing itself (tests/platform, graphics and actors) look from the start.

#pragma once

#include "platform/gs.h"

// After so many fields of a still scene nothing of what was there before is left in the picture.
inline constexpr int kFieldsUntilStill = 12;

inline bool takesPictures = false;

// From now on. PictureStrip does it by itself.
inline void TakePictures() {
    takesPictures = true;
    GsWatch(true);
}

// For who says before each picture when to look: GsWatch().
inline void LookByHand() {
    takesPictures = false;
    GsWatch(false);
}

// Before each of several frames, of which so many are left: only the last ones are looked at.
inline void LookAtLast(int framesLeft) {
    const bool looks = framesLeft <= kFieldsUntilStill;
    if (takesPictures && GsIsWatched() != looks) GsWatch(looks);
}
